// Players from before the database: their accounts, and for each player a journal of all requests. The journal is
// replayed once; from then on the player is kept in the database. The files stay. Where today's rules would give
// something else, the old ones apply.
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "ZorvikCore/Logger.h"
#include "sample/game_server/SampleWorld.h"
#include <fstream>
#include <nlohmann/json.hpp>

namespace
{
constexpr std::int64_t mark = 0x31'6c'61'6e'72'75'6f'6a; // "journal1"
enum OwnTypes
{
    newsOfMatch = -1,
    lockMessage = -2, // "1 12" locks number 12, "0 12" unlocks it
    newsOfLink = -3
};

std::string ReadAll(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// The loot tables used at that time, by today's names. One different draw would change all later ones, too.
const ById<std::string> lootOfBefore{{"forge_gear", "any_gear"}, {"fine_gear", "any_gear"}};

// Account levels once gave more energy: adds what would be missing today for a battle that was paid for then.
void GiveEnergyFor(const gamemsg::StartBattleRequestT& battle, SamplePlayer& player)
{
    const auto* level = player.rows.GetItem<SO_LevelData>(battle.LevelId);
    for (const auto& [currency, amount] : ReadAmounts(level ? level->Cost : Text()))
        if (const int missing = amount - player.Balance(currency); missing > 0) player.Add(currency, missing);
}

void Repeat(SamplePlayer& player, const gamemsg::RequestT& request)
{
    if (request.MessageType == MessageTypeOf<gamemsg::StartBattleRequestT>().id)
        if (const auto battle = ParseMessage<gamemsg::StartBattleRequestT>(request.MessageData))
            GiveEnergyFor(*battle, player);
    const std::string text(request.MessageData.begin(), request.MessageData.end());
    if (request.MessageType == newsOfLink)
        player.HearOfLink();
    else if (request.MessageType == lockMessage && text.size() > 2)
        player.Lock(text.substr(2), text[0] == '1');
    else if (request.MessageType >= 0)
        player.Answer(request);
    else if (const auto match = ParseMessage<gamemsg::EndBattleRequestT>(request.MessageData))
        player.HearOfMatch({!match->PerformanceInfo       ? MatchNews::Kind::Began
                            : match->PerformanceInfo->Won ? MatchNews::Kind::Won
                                                          : MatchNews::Kind::Lost,
                            match->BattleId});
}

// Replays a journal. After damage, continues with the next readable request.
void RepeatAll(SamplePlayer& player, const std::string& journal)
{
    const auto number = [&]<class T>(std::size_t place, T) {
        T value{};
        std::memcpy(&value, journal.data() + place, sizeof value);
        return value;
    };
    constexpr std::size_t head = sizeof(std::int64_t) + sizeof(std::uint32_t);
    std::size_t damaged = 0;
    for (std::size_t place = 2 * sizeof mark; place + head <= journal.size();)
    {
        const DateTime time(number(place, std::int64_t()), TimeKind::Utc);
        const std::size_t size = number(place + sizeof(std::int64_t), std::uint32_t());
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(journal.data()) + place + head;
        const bool isWhole = time.Year() > 2000 && time.Year() < 2200 && size <= journal.size() - place - head;
        const auto request = isWhole ? ParseMessage<gamemsg::RequestT>({bytes, size}) : nullptr;
        damaged += !request;
        place += request ? head + size : 1;
        if (!request) continue;
        player.present = time;
        try
        {
            Repeat(player, *request);
        }
        catch (const std::exception&)
        {
            Logger::Exception(std::current_exception(), "An old request failed", Owner::Default);
        }
    }
    if (damaged > 0)
        Logger::Error("An old journal is damaged; what could be read of it counts", Owner::Default,
                      {{"player", player.account.Id}, {"lostBytes", std::to_string(damaged)}});
}
} // namespace

void SampleWorld::ReadOldFiles()
{
    std::error_code error;
    if (const std::string text = ReadAll(_folder / "accounts.json"); !_folder.empty() && !text.empty())
    {
        const auto json = nlohmann::json::parse(text, nullptr, false);
        if (json.is_discarded())
            Logger::Error("Who has played here can't be read", Owner::Default, {{"file", _folder / "accounts.json"}});
        std::vector<SampleAccount> old;
        kept::Read(json, old);
        for (SampleAccount& account : old) Add(std::move(account));
    }
    for (const auto& file : std::filesystem::directory_iterator(_folder, error))
    {
        const std::string name = file.path().filename();
        int number = _first;
        if (file.path().extension() != ".journal") continue;
        if (name.starts_with("player-")) number = std::atoi(name.c_str() + std::strlen("player-"));
        Account account = Find(&SampleAccount::number, number);
        if (!account) account = &Add({.number = number}); // so that the next new player gets another number
        const std::string journal = ReadAll(file.path());
        std::int64_t head[2]{};
        if (journal.size() < sizeof head) continue;
        std::memcpy(head, journal.data(), sizeof head);
        SamplePlayer& player = Meet(*account, head[0] == mark ? DateTime(head[1], TimeKind::Utc) : DateTime::UtcNow());
        player.isLive = false;
        player.lootOfBefore = lootOfBefore;
        RepeatAll(player, journal);
        player.lootOfBefore.clear();
        player.isLive = true;
        player.HasAnswered(false); // the client got these updates at the time
    }
}
