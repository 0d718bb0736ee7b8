#pragma once
// A player of the sample's game server: what they own, and the rules for getting and spending it. For the server only,
// on its thread.
//
// Each feature answers its requests in a file of its own, with one function for each:
//
//     struct Mail
//     {
//         SamplePlayer& player;
//         ClaimMailResponseT Answer(const ClaimMailRequestT& request) { ... player.Give(...) ... }
//     };
//     static const SampleFeature mail([](SamplePlayer& player) {
//         player.Learn<GetMailRequestT, ClaimMailRequestT>(Mail{player});
//     });
//
// The records of a single feature are a plain struct in its file, and outlive the server (see Records.h):
//
//     player.Of<Letters>().unread++;
//
// A failed request changes nothing. What the player owns is kept even if the game data change.
//
// What a feature does for others is a member function, defined in the feature's file, such as SendMail.
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoNetworking/Messages.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/campaigns_generated.h"
#include "KeltoNetworking/game/envelopes_generated.h"
#include "KeltoNetworking/game/players_generated.h"
#include "KeltoNetworking/game/session_generated.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/PcgRandom.h"
#include "sample/game_server/Objectives.h"
#include "sample/game_server/Records.h"
#include "sample/match_server/MatchServer.h"
#include <functional>
#include <map>
#include <set>

namespace data
{
struct AbTestsDataT;
struct AccountLevelDataT;
struct LevelDataT;
struct LootTableDataT;
} // namespace data

namespace gamemsg
{
enum class CompleteQuestResult : std::int8_t;
struct MessagesInfoT;
} // namespace gamemsg

template <class T>
using ById = std::map<std::string, T>;

using Rewards = std::vector<std::shared_ptr<gamemsg::RewardT>>;

struct Amount
{
    std::string id;
    int count = 1;
};

// Reads amounts such as "energy 5, soft_currency 100"; the comma may also be "|", or missing.
std::vector<Amount> ReadAmounts(const std::string& text);
// Reads rewards such as "currency soft_currency 100".
Rewards ReadRewards(const std::vector<Text>& phrases);
void AddTo(Rewards& rewards, const gamemsg::RewardT& reward); // adds its amount to the same reward, if there is one

std::int64_t WeekOf(DateTime time); // weeks begin on Mondays
Text FileTimeText(DateTime time);
DateTime ReadFileTime(const Text& text);

// Whether all ids are different: a repeated one would count twice.
inline bool AreDifferent(const std::vector<Text>& ids)
{
    return std::set<std::string>(ids.begin(), ids.end()).size() == ids.size();
}

inline bool Contains(const std::vector<Text>& texts, const std::string& text)
{
    return std::find(texts.begin(), texts.end(), text) != texts.end();
}

// Puts a record into a list of updates, replacing its earlier state there.
template <class T>
void Tell(std::vector<std::shared_ptr<T>>& list, const T& record)
{
    for (const auto& told : list)
        if (told->Id == record.Id) return void(*told = record);
    list.push_back(std::make_shared<T>(record));
}

template <class T>
void TellAll(std::vector<std::shared_ptr<T>>& list, const ById<T>& records)
{
    for (const auto& [id, record] : records) Tell(list, record);
}

struct GearGrade
{
    data::LootQuality quality = data::LootQuality::Common;
    int stars = 1;
};

// The player's belongings that several features share.
struct Belongings
{
    struct Gear
    {
        std::string type; // the id of its row
        data::EquipmentSlot slot;
        data::LootQuality quality = data::LootQuality::Common;
        int stars = 1, level = 1;
        int storedXp = 0;   // towards the next level
        ById<int> paid;     // other currencies paid towards it
        std::string wornBy; // a hero's id, or empty
    };

    gamemsg::AccountDetailsT account;
    std::vector<Text> seen;

    ById<gamemsg::CurrencyPairT> wallet;
    ById<gamemsg::HeroSnapshotT> heroes;
    ById<std::string> books; // the ids of their rows of game data
    ById<Gear> gear;
    int lastCollectible = 0;

    ById<gamemsg::TeamT> teams;

    ById<gamemsg::CampaignProgressT> campaigns;
    ById<gamemsg::LevelRunInfoT> runs;
    ById<DateTime> dungeonPasses;                     // when they end, by campaign
    ById<std::string> battles;                        // ids of levels, by battle
    ById<gamemsg::AutoPlayLogResponseT> autoPlayLogs; // by level
};

struct SamplePlayer : Belongings
{
    // A new player. Number 0 is the sample's player, who has all heroes and has finished the tutorials, and so is the
    // first player of each further server; all others begin as newcomers. Players have different ids, also for their
    // heroes: they may meet in a match.
    explicit SamplePlayer(const IGameDataProvider& data, DateTime born = DateTime::UtcNow(), int number = 0);

    static constexpr int mostOnAServer = 1000;
    static constexpr int termsVersion = 1; // of the terms that every player has to accept
    // A newcomer's heroes: enough for the first levels, and no more than a team may have in the arena. Others come from
    // books and as rewards.
    static constexpr std::string_view firstTeam[] = {"hero_tide_guard", "hero_thorn_archer", "hero_ember_knight",
                                                     "hero_night_blade", "hero_sun_lancer"};
    bool IsNewcomer() const { return _number % mostOnAServer > 0; }

    gamemsg::ResponseT Answer(const gamemsg::RequestT& request);

    template <class... Requests, class Feature>
    void Learn(Feature feature)
    {
        ((_handlers[MessageTypeOf<Requests>().id] =
              [feature](const gamemsg::RequestT& request, gamemsg::ResponseT& response) mutable {
                  const auto message = ParseMessage<Requests>(request.MessageData);
                  if (!message) return Fail(gamemsg::FailureReason::InvalidMessageData, response);
                  const auto reply = feature.Answer(*message);
                  response.MessageType = MessageTypeOf<std::remove_const_t<decltype(reply)>>().id;
                  response.MessageData = PackMessage(reply);
              }),
         ...);
    }

    // Like Learn, for requests that change nothing, or will be repeated: they are answered even on a full disk.
    template <class... Requests, class Feature>
    void LearnQuestions(Feature feature)
    {
        (_questions.insert(MessageTypeOf<Requests>().id), ...);
        Learn<Requests...>(std::move(feature));
    }
    bool OnlyAsks(const gamemsg::RequestT& request) const { return _questions.contains(request.MessageType); }

    // Returns the records of one feature.
    template <class T>
    T& Of()
    {
        return records.Of<T>();
    }
    Records records;
    void KeepIn(Database& database); // all records

    MatchServer& Matches(); // the match server starts with the first search
    bool HasSearched() const { return _matches != nullptr; }
    bool HasNews(); // from the match server
    void HearNews();
    void HearOfMatch(const MatchNews& match);
    void HasAnswered(bool isKept);
    // Called with the next request, which shows that this answer has arrived; dropped if the game restarts first.
    void OnceArrived(std::function<void()> then) { _onceArrived = std::move(then); }
    bool isLive = true;             // false while old requests are replayed
    ById<std::string> lootOfBefore; // for old requests: the tables used at the time, by today's names

    // The periods that have ended since the client last asked.
    struct Due
    {
        DateTime since; // when the client last asked
        bool day = false, week = false, month = false;
    };
    std::vector<std::function<void(const Due&)>> resets;

    DateTime Now() const;                                  // by the account's clock
    bool IsOpen(const std::vector<Text>& timespans) const; // true if the list is empty
    bool IsOpen(const std::vector<Text>& timespans, DateTime then) const;
    std::function<bool(const std::string& timespan, DateTime then)> isOpenForPlayer; // for timespans named "dt_..."

    const data::AccountLevelDataT* LevelRow(int level) const;
    void AccountChanged();

    int Balance(const std::string& currency) const;
    void Add(const std::string& currency, int amount);
    bool Pay(const std::vector<Amount>& prices); // all prices or none
    void AddEach(const std::vector<Text>& currencies, const std::vector<int>& amounts);

    // Each hero, book and piece of gear is a reward of its own, with its id.
    void Give(const Rewards& rewards, Rewards& given, gamemsg::RewardCategory category = gamemsg::RewardCategory::Other,
              const GearGrade& grade = {});

    gamemsg::HeroSnapshotT* Hero(const std::string& id); // null if the player has none with this id
    void AddHero(const std::string& id, const std::string& heroId);
    void RemoveHero(const std::string& id);
    bool RemoveMissingHeroes(gamemsg::TeamT& team) const; // does nothing if all are missing
    void AddGear(const std::string& id, const std::string& type, const GearGrade& grade = {});
    std::string NextNumber();                     // a free number for a new collectible; empty if there is none
    void Changed(const std::string& collectible); // makes the client fetch it again
    bool OpenTreasury(const std::string& id);     // replaces it with a piece of gear
    void Lock(const std::string& id, bool isLocked);
    bool IsLocked(const std::string& id); // then it can't be consumed
    void SellSomebody();                  // puts a hero up for sale, which fails after five seconds

    bool HasCompleted(const std::string& level) const;
    bool HasPurchased(const std::string& offer);
    // Whether all are met: "is_level_completed level_1_4, min_account_level 5". Only the game can judge some of them:
    // those count as `ifUnknown`.
    bool Meets(const std::string& conditions, bool ifUnknown = false);
    bool IsShown(const std::vector<Text>& conditionsShow, const std::vector<Text>& conditionsHide);
    void OpenCampaigns(); // those whose conditions are met by now
    enum class Loss
    {
        Fought,
        GameWasClosed,
        PlayedItself // by a recording that once won
    };
    // Refunds some of the price; returns true if all of it.
    bool LoseBattle(const std::string& levelId, Rewards& given, Loss loss);
    void SettleMatches();                // settles matches that ended without the player
    void WriteOfMatch(double after = 0); // mails a result that the player hasn't seen after so many seconds

    // The player's place on a leaderboard.
    struct Standing
    {
        int score = 0, tier = 0, bestTier = 0, acknowledgedTier = 0;
        gamemsg::PromotionStatusCode promotion = gamemsg::PromotionStatusCode::Acknowledged;
        bool isInSeason = false; // has had a rank since the season began
    };

    void SetQuestProgress(const std::string& quest, int progress);
    // Advances quests by what the player does: a level won, a currency spent. A quest that names levels or currencies
    // counts only those.
    void Count(CountedObjective objective, const std::string& what = {}, int amount = 1);
    void CountBattle(const data::LevelDataT& level, bool isWon);
    gamemsg::CompleteQuestResult CompleteQuest(const std::string& id, Rewards& given);
    bool AddBounty(const std::string& dataId);                    // false if there is no such bounty
    gamemsg::MessagesInfoT* SendMail(const std::string& mailbox); // null if there is no such mailbox
    void CheckLeaderboardWeek();                                  // ends the week if another one has begun
    Standing& StandingOn(const std::string& leaderboard);
    void SetScore(const std::string& leaderboard, int score); // other players see it at once
    void RankOpponent(const std::string& leaderboard, const std::string& player, int score); // met in a match
    void HearOfLink(); // the player's account is linked now

    // Picks a random one of the choices, by their weights; without any weight, the first.
    template <class Rows, class Weight>
    const auto& Choose(const Rows& choices, Weight weight)
    {
        const auto weightOf = [&](const auto& choice) { return std::max<int>(0, std::invoke(weight, choice)); };
        int total = 0;
        for (const auto& choice : choices) total += weightOf(choice);
        int left = total > 0 ? random.Next(total) : -1;
        auto choice = choices.begin();
        while ((left -= weightOf(*choice)) >= 0) ++choice;
        return *choice;
    }

    // The same with the rows of a table; if there are none, an empty row.
    template <class Table, class Row>
    Row ChooseFrom(const Text& table, int Row::* weight)
    {
        const auto* rows = gameData.GetItem<Table>(table);
        return rows && !rows->empty() ? Choose(*rows, weight) : Row();
    }

    // In every A/B test the player belongs to the first group, unless a developer has chosen another one.
    struct TestGroups : IHasAbDataConfig
    {
        const AbTests& GetActiveNonDefaultTestTypes() const override { return types; }
        ById<const data::AbTestsDataT*> chosen; // by test
        AbTests types;                          // of the chosen groups
    };

  private:
    const int _number;

  public:
    const IGameDataProvider& gameData;
    TestGroups groups;
    AbGameDataProvider rows{gameData, groups};
    Constants constants{gameData};
    DateTime present; // the time of the request that is being answered
    PcgRandom random;

    std::string token;                          // identifies the player on the platform at present
    gamemsg::PlayerLookupInfoT Profile() const; // as other players see it
    gamemsg::CheckPlannedMaintenanceResponseT maintenance;
    static constexpr int mostCollectibles = 100'000; // the number of a collectible tells whose it is
    std::vector<std::string> summoned;               // heroes that the chat hasn't announced yet

    std::shared_ptr<gamemsg::UpdatesT> updates; // for the next answer
    bool HasUpdates() const;

  private:
    static void Fail(gamemsg::FailureReason reason, gamemsg::ResponseT& response);
    void TakeWhatIsNew(); // in the game data
    void BeginUpdates();
    const data::LootTableDataT* Draw(const std::vector<data::LootTableDataT>& table); // null if nothing can be drawn

    std::map<int, std::function<void(const gamemsg::RequestT&, gamemsg::ResponseT&)>> _handlers;
    std::set<int> _questions;
    std::function<void()> _onceArrived;
    int _latestRequest = 0; // its number; each start of the game begins with 1
    std::shared_ptr<MatchServer> _matches;
    std::vector<MatchNews> _news; // until their consequences are saved
};

// Teaches every player the requests of a feature.
struct SampleFeature
{
    explicit SampleFeature(void (*learn)(SamplePlayer&));
};
