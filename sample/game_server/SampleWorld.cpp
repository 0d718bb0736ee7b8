#include "sample/game_server/SampleWorld.h"
#include "ZorvikCore/UniqueId.h"
#include "sample/game_server/SampleGameServer.h"
#include "sample/match_server/ServerGameData.h"
#include <nlohmann/json.hpp>

namespace
{
std::map<std::string, SampleAddress::Answer>& Addresses()
{
    static std::map<std::string, SampleAddress::Answer> addresses;
    return addresses;
}
} // namespace

static constexpr int ofAll = -1; // the owner of all records that belong to no player

SampleWorld::SampleWorld(std::filesystem::path folder, std::filesystem::path gameData, int server)
    : _first((server - 1) * SamplePlayer::mostOnAServer), _folder(std::move(folder)),
      _gameData(std::make_unique<ServerGameData>(std::move(gameData))),
      _database(_folder.empty() ? _folder : _folder / "players.db")
{
    _sessions.push_back({_first, SampleGameServer::playersDevice, SampleGameServer::playersToken});
    _records.Add<Accounts>(*this);
    if (!Begin()) return;
    Records::TellOfUnknownNames(_database);
    End(true);
}

SampleWorld::~SampleWorld()
{
    if (Begin()) End(true); // saves a match that may have just ended
}

bool SampleWorld::Begin()
{
    onlyAsks = false;
    if (!_database.Begin()) return false;
    if (_database.MustBeRead())
    {
        _records.KeepIn(_database, ofAll);
        for (const auto& [number, known] : _known) known->isRead = false;
    }
    if (accounts.empty()) ReadOldFiles();
    const Account first = Find(&SampleAccount::number, _first);
    MoveDevice(SampleGameServer::playersDevice,
               first ? *first : Add({.number = _first, .email = "player@example.com", .emailStatus = 2}));
    for (const auto& [number, known] : _known)
        if (const Account account = known->player.HasNews() ? Find(&SampleAccount::number, number) : nullptr)
            PlayerOf(*account).HearNews();
    return true;
}

bool SampleWorld::End(bool isGood)
{
    std::vector<Records::Settle> changes;
    _records.Write(changes);
    for (SamplePlayer* player : _asked) player->records.Write(changes);
    if (_keepAnswer) _keepAnswer(!changes.empty());
    _keepAnswer = nullptr;
    isGood = isGood && _database.Commit();
    if (!isGood) _database.Rollback();
    for (const auto& settle : changes) settle(isGood);
    for (SamplePlayer* player : std::exchange(_asked, {})) player->HasAnswered(isGood);
    return isGood;
}

std::optional<std::string> SampleWorld::FindAnswer(const SampleAccount& account, const std::string& request)
{
    std::optional<std::string> answer;
    _database.Run("select reply from answers where owner = ? and request = ?", {account.number, request},
                  [&](const Database::Row& row) { answer = row[0]; });
    return answer;
}

void SampleWorld::KeepAnswer(const SampleAccount& account, std::string request, std::string answer, bool tellsNews)
{
    _keepAnswer = [=, this, owner = account.number](bool hasChanged) {
        if (!hasChanged && !tellsNews) return;
        _database.Run("insert or replace into answers values(?, ?, ?)", {owner, request, answer});
        _database.Run("delete from answers where rowid in "
                      "(select rowid from answers where owner = ? order by rowid desc limit -1 offset 20)",
                      {owner});
    };
}

SampleAccount& SampleWorld::Add(SampleAccount account)
{
    if (account.createdOn == 0) account.createdOn = DateTime::UtcNow().UnixSeconds();
    return accounts[std::to_string(account.number)] = std::move(account);
}

SampleWorld::Account SampleWorld::FindByToken(const std::string& token)
{
    const auto session = std::ranges::find(_sessions, token, &Session::token);
    return session == _sessions.end() ? nullptr : Find(&SampleAccount::number, session->account);
}

void SampleWorld::BeginSession(const std::string& token)
{
    const auto fresh = std::ranges::find(_sessions, token, &Session::token);
    if (fresh == _sessions.end()) return;
    for (Session& session : _sessions)
        if (session.account == fresh->account && session.state == Session::Playing) session.state = Session::Ended;
    fresh->state = Session::Playing;
}

bool SampleWorld::HasEnded(const std::string& token) const
{
    const auto session = std::ranges::find(_sessions, token, &Session::token);
    return session != _sessions.end() && session->state == Session::Ended;
}

std::string SampleWorld::TokenFor(const std::string& installId, const SampleAccount& account)
{
    const auto known = std::ranges::find_if(_sessions, [&](const Session& session) {
        return session.account == account.number && session.installId == installId && !installId.empty();
    });
    return known == _sessions.end() ? _sessions.emplace_back(account.number, installId, UniqueId::NewRandom()).token
                                    : known->token;
}

std::string SampleWorld::TokenOf(const SampleAccount& account)
{
    const auto playing = std::ranges::find_if(_sessions, [&](const Session& session) {
        return session.account == account.number && session.state == Session::Playing;
    });
    return playing == _sessions.end() ? TokenFor(account.installIds.empty() ? "" : account.installIds.back(), account)
                                      : playing->token;
}

std::string SampleWorld::DeviceOf(const std::string& token) const
{
    const auto session = std::ranges::find(_sessions, token, &Session::token);
    return session == _sessions.end() ? "" : session->installId;
}

SampleWorld::Account SampleWorld::FindByDevice(const std::string& installId)
{
    int number = _first;
    for (auto& [key, account] : accounts)
    {
        if (std::ranges::count(account.installIds, installId)) return &account;
        number = std::max(number, account.number + 1);
    }
    // A new player doesn't get the number of a lost account either, if its records are still there.
    _database.Run("select max(owner) + 1 from kept", {},
                  [&](const Database::Row& row) { number = std::max(number, std::atoi(std::string(row[0]).c_str())); });
    return &Add({.number = number, .installIds = {installId}});
}

void SampleWorld::MoveDevice(const std::string& installId, SampleAccount& to)
{
    if (installId == SampleGameServer::playersDevice && to.number != _first) return;
    if (std::ranges::count(to.installIds, installId)) return;
    for (auto& [key, account] : accounts) std::erase(account.installIds, installId);
    to.installIds.push_back(installId);
}

SamplePlayer& SampleWorld::PlayerOf(const SampleAccount& account)
{
    return Meet(account, DateTime::UtcNow());
}

SamplePlayer& SampleWorld::Meet(const SampleAccount& account, DateTime born)
{
    if (!_known.contains(account.number))
    {
        auto fresh = std::make_unique<Known>(*_gameData, born, account.number); // throws if the game data are damaged
        if (!account.name.empty()) fresh->player.account.AccountName = account.name;
        fresh->player.account.HasLinkedAccount = !account.email.empty();
        _known[account.number] = std::move(fresh);
    }
    Known& known = *_known[account.number];
    SamplePlayer& player = known.player;
    if (!std::exchange(known.isRead, true)) player.KeepIn(_database);
    _asked.insert(&player);
    player.token = TokenOf(account);
    player.present = DateTime::UtcNow();
    return player;
}

SamplePlayer* SampleWorld::OwnerOf(const std::string& collectible)
{
    const Account owner = Find(&SampleAccount::number, std::atoi(collectible.c_str()) / SamplePlayer::mostCollectibles);
    return owner ? &PlayerOf(*owner) : nullptr;
}

bool SampleWorld::OpenLink(const std::string& link) const
{
    std::lock_guard guard(_lock);
    return _openLink && _openLink(link);
}

void SampleWorld::SetLinkOpener(std::function<bool(const std::string&)> open)
{
    std::lock_guard guard(_lock);
    _openLink = std::move(open);
}

SampleAddress::SampleAddress(std::string beginning, Answer answer)
{
    Addresses().emplace(std::move(beginning), answer);
}

SampleAddress::Answer SampleAddress::Find(const std::string& url)
{
    Answer best = nullptr; // addresses are sorted, so the longest match comes last
    for (const auto& [beginning, answer] : Addresses())
        if (url.starts_with(beginning)) best = answer;
    return best;
}

std::string HeaderOf(const HttpRequest& request, std::string_view name)
{
    const auto header = std::ranges::find(request.headers, name, &HttpHeaders::value_type::first);
    return header == request.headers.end() ? "" : header->second;
}

std::string BearerOf(const HttpRequest& request)
{
    const std::string header = HeaderOf(request, "Authorization");
    return header.starts_with("Bearer ") ? header.substr(7) : "";
}

HttpResponse JsonReply(const nlohmann::json& json, int status)
{
    // Names come from players: not all are valid UTF-8.
    return {status,
            {{"Content-Type", "application/json"}},
            json.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace)};
}

nlohmann::json BodyOf(const HttpRequest& request)
{
    auto body = nlohmann::json::parse(request.body, nullptr, false);
    return body.is_discarded() ? nlohmann::json::object() : body;
}
