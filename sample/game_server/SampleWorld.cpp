#include "sample/game_server/SampleWorld.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/UniqueId.h"
#include "sample/game_server/SampleGameServer.h"
#include "sample/match_server/ServerGameData.h"
#include <fstream>
#include <nlohmann/json.hpp>

REFLECT(SampleAccount, void, Field(number), Field(name), Field(installIds), Field(email), Field(secret),
        Field(emailStatus), Field(google), Field(dravoni), Field(createdOn), Field(lastLogin))

namespace
{
std::map<std::string, SampleAddress::Answer>& Addresses()
{
    static std::map<std::string, SampleAddress::Answer> addresses;
    return addresses;
}
} // namespace

struct SampleWorld::Known
{
    Journal journal;
    SamplePlayer player;

    Known(const std::filesystem::path& file, const IGameDataProvider& data, const SampleAccount& account)
        : journal(file), player(data, journal.Born(), account.number)
    {
        if (!account.name.empty()) player.account.AccountName = account.name;
        player.isLive = false;
        journal.Read([this](DateTime time, std::span<const std::uint8_t> bytes) {
            player.present = time;
            if (const auto request = ParseMessage<gamemsg::RequestT>(bytes)) player.Answer(*request);
        });
        player.isLive = true;
        player.summoned.clear(); // that was told then
    }
};

SampleWorld::SampleWorld(std::filesystem::path folder, std::filesystem::path gameData, int server)
    : _first((server - 1) * SamplePlayer::mostOnAServer), _folder(std::move(folder)),
      _gameData(std::make_unique<ServerGameData>(std::move(gameData)))
{
    std::vector<SampleAccount> read;
    if (std::ifstream file(_folder / "accounts.json"); !_folder.empty() && file)
        if (const std::string text(std::istreambuf_iterator<char>(file), {}); !ReadJson(text, read))
        {
            const std::string aside = _folder / "accounts.json.damaged";
            std::error_code error;
            std::filesystem::rename(_folder / "accounts.json", aside, error);
            Logger::Error("Who has played here can't be read", Owner::Default, {{"file", aside}});
        }
    for (SampleAccount& account : read) Add(std::move(account));
    if (!Find(&SampleAccount::number, _first))
        Add({.number = _first,
             .installIds = {SampleGameServer::playersDevice},
             .email = "player@example.com",
             .emailStatus = 2});
    Find(&SampleAccount::number, _first)->token = SampleGameServer::playersToken;
}

SampleWorld::~SampleWorld() = default;

SampleWorld::Account SampleWorld::Add(SampleAccount account)
{
    account.token = UniqueId::NewRandom();
    if (account.createdOn == 0) account.createdOn = DateTime::UtcNow().UnixSeconds();
    return accounts.emplace_back(std::make_shared<SampleAccount>(std::move(account)));
}

SampleWorld::Account SampleWorld::FindByToken(const std::string& token) const
{
    return Find(&SampleAccount::token, token);
}

SampleWorld::Account SampleWorld::FindByDevice(const std::string& installId)
{
    for (const Account& account : accounts)
        if (std::ranges::find(account->installIds, installId) != account->installIds.end()) return account;
    int number = _first;
    for (const Account& account : accounts) number = std::max(number, account->number + 1);
    const Account account = Add({.number = number, .installIds = {installId}});
    Remember();
    return account;
}

void SampleWorld::MoveDevice(const std::string& installId, SampleAccount& to)
{
    for (const Account& account : accounts) std::erase(account->installIds, installId);
    to.installIds.push_back(installId);
    Remember();
}

void SampleWorld::Remember()
{
    if (_folder.empty()) return;
    std::vector<SampleAccount> all;
    for (const Account& account : accounts) all.push_back(*account);
    std::error_code error;
    std::filesystem::create_directories(_folder, error);
    const auto fresh = _folder / "accounts.json.new";
    if (std::ofstream(fresh) << WriteJson(all) << std::flush)
        std::filesystem::rename(fresh, _folder / "accounts.json", error);
}

SampleWorld::Known& SampleWorld::KnownAs(const SampleAccount& account)
{
    const int number = account.number;
    auto& known = _known[number];
    const std::string file = number == _first ? "player.journal" : "player-" + std::to_string(number) + ".journal";
    if (!known) known = std::make_unique<Known>(_folder.empty() ? _folder : _folder / file, *_gameData, account);
    return *known;
}

SamplePlayer& SampleWorld::PlayerOf(const SampleAccount& account)
{
    SamplePlayer& player = KnownAs(account).player;
    player.token = account.token;
    player.present = DateTime::UtcNow();
    return player;
}

SamplePlayer* SampleWorld::OwnerOf(const std::string& collectible)
{
    const Account owner = Find(&SampleAccount::number, std::atoi(collectible.c_str()) / SamplePlayer::mostCollectibles);
    return owner ? &PlayerOf(*owner) : nullptr;
}

void SampleWorld::Write(const SampleAccount& account, DateTime time, std::span<const std::uint8_t> request)
{
    KnownAs(account).journal.Write(time, request);
}

bool SampleWorld::OpenLink(const std::string& link) const
{
    std::lock_guard guard(_lock);
    if (_openLink) _openLink(link);
    return static_cast<bool>(_openLink);
}

void SampleWorld::SetLinkOpener(std::function<void(const std::string&)> open)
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
    Answer best = nullptr; // they are sorted: a longer one comes later
    for (const auto& [beginning, answer] : Addresses())
        if (url.starts_with(beginning)) best = answer;
    return best;
}

std::string BearerOf(const HttpRequest& request)
{
    for (const auto& [name, value] : request.headers)
        if (name == "Authorization" && value.starts_with("Bearer ")) return value.substr(7);
    return {};
}

HttpResponse JsonReply(const nlohmann::json& json, int status)
{
    return {status, {{"Content-Type", "application/json"}}, json.dump()};
}

nlohmann::json BodyOf(const HttpRequest& request)
{
    auto body = nlohmann::json::parse(request.body, nullptr, false);
    return body.is_discarded() ? nlohmann::json::object() : body;
}
