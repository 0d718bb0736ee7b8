// What the sample's player gets and loses, by the server's rules alone.
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/account_generated.h"
#include "KeltoNetworking/game/bounties_generated.h"
#include "KeltoNetworking/game/calendars_generated.h"
#include "KeltoNetworking/game/campaigns_generated.h"
#include "KeltoNetworking/game/collectibles_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/equipment_generated.h"
#include "KeltoNetworking/game/heroes_generated.h"
#include "KeltoNetworking/game/mail_generated.h"
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "KeltoNetworking/game/players_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "sample/game_server/Chat.h"
#include "sample/game_server/SamplePlayer.h"
#include "sample/match_server/ServerGameData.h"
#include "tests/support/Amounts.h"
#include "tests/support/Support.h"
#include <fstream>

using namespace gamemsg;

namespace
{
// A copy of the sample's game data, with one family changed.
struct OtherGameData
{
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("kelto-rows-" + std::to_string(getpid()));

    OtherGameData()
    {
        std::filesystem::remove_all(folder);
        std::filesystem::copy(GameDataFolders::BesideProgram(), folder);
    }
    ~OtherGameData() { std::filesystem::remove_all(folder); }

    void Replace(const char* family, std::string_view text, std::string_view by) const // of the same length
    {
        const auto file = folder / (std::string(family) + ".bin");
        std::ifstream before(file, std::ios::binary);
        std::string bytes(std::istreambuf_iterator<char>(before), {});
        for (std::size_t place = 0; (place = bytes.find(text, place)) != bytes.npos;)
            bytes.replace(place, text.size(), by);
        std::ofstream(file, std::ios::binary) << bytes;
    }
};

template <class Reply, class Request>
Reply Ask(SamplePlayer& player, const Request& request, int number = 0)
{
    const auto response = player.Answer(
        {.RequestId = number, .MessageType = MessageTypeOf<Request>().id, .MessageData = PackMessage(request)});
    EXPECT_EQ(response.MessageType, MessageTypeOf<Reply>().id);
    const auto reply = ParseMessage<Reply>(response.MessageData);
    return reply ? *reply : Reply();
}

class SampleRules : public testing::Test
{
  protected:
    const ServerGameData data{GameDataFolders::BesideProgram()};
    SamplePlayer player{data};
};
} // namespace

TEST_F(SampleRules, ACalendarIsThereFromTheDayOnWhichItOpens)
{
    const OtherGameData other;
    other.Replace("CalendarData", "timespan_open", "timespan_over"); // in January 2020
    const ServerGameData january(other.folder);
    const DateTime eve(2019, 12, 30);
    SamplePlayer guest(january, eve);
    const auto harvestOn = [&](SamplePlayer& whose, int day) {
        whose.present = eve + TimeSpan::FromDays(day);
        for (const auto& calendar : Ask<GetCalendarRewardsResponseT>(whose, GetCalendarRewardsRequestT()).Calendars)
            if (calendar->Id == "calendar_harvest" && calendar->CurrentlyActive) return calendar->Unlocked;
        return 0;
    };
    const auto claim = [](SamplePlayer& whose, int day) {
        ClaimCalendarRewardRequestT request;
        request.CalendarDays = {
            std::make_shared<CalendarDayT>(CalendarDayT{.CalendarId = "calendar_harvest", .Day = day})};
        return Ask<ClaimCalendarRewardResponseT>(whose, request).Rewards.size();
    };
    EXPECT_EQ(harvestOn(guest, 0), 0);
    EXPECT_EQ(harvestOn(guest, 3), 1);
    EXPECT_EQ(harvestOn(guest, 4), 2);
    EXPECT_EQ(claim(guest, 1), 1u);
    EXPECT_EQ(harvestOn(guest, 60), 0);

    // The calendar is missing from the next game data.
    Database database;
    guest.KeepIn(database);
    std::vector<Records::Settle> changes;
    guest.records.Write(changes);
    other.Replace("CalendarData", "calendar_harvest", "calendar_harvesu");
    const ServerGameData later(other.folder);
    SamplePlayer same(later, eve);
    same.KeepIn(database);
    EXPECT_EQ(harvestOn(same, 5), 0);
    EXPECT_EQ(claim(same, 2), 0u);
}

TEST_F(SampleRules, TimespansCloseAtTheirHour)
{
    const OtherGameData other;
    other.Replace("TimespanData", "saturday", "friday-9");
    const ServerGameData rows(other.folder);
    const SamplePlayer guest(rows);
    const auto isOpen = [&](const char* timespan, int day, int hour) { // the 12th is a Friday
        return guest.IsOpen({timespan}, DateTime(2024, 1, day, hour));
    };
    EXPECT_TRUE(isOpen("timespan_friday", 12, 8));
    EXPECT_FALSE(isOpen("timespan_friday", 12, 9));
    EXPECT_FALSE(isOpen("timespan_weekend", 12, 8));
    EXPECT_TRUE(isOpen("timespan_weekend", 12, 9));
    EXPECT_TRUE(isOpen("timespan_weekend", 14, 23));
    EXPECT_FALSE(isOpen("timespan_weekend", 15, 0));
    EXPECT_FALSE(isOpen("timespan_over", 12, 9));
}

TEST_F(SampleRules, APlayersOwnTimespanBeginsWithThePlayer)
{
    const DateTime first(2024, 1, 12, 10, 45, 0);
    player.present = first;
    Ask<AccountInitResponseT>(player, AccountInitRequestT());
    const auto isOpen = [&](const char* timespan, int hours) {
        return player.IsOpen({timespan}, first + TimeSpan::FromHours(hours));
    };
    EXPECT_TRUE(isOpen("dt_newcomer+1+d", 13));
    EXPECT_FALSE(isOpen("dt_newcomer+1+d", 14)); // the next day
    EXPECT_TRUE(isOpen("dt_newcomer+1", 23));
    EXPECT_FALSE(isOpen("dt_newcomer+1", 24));
    EXPECT_FALSE(isOpen("dt_newcomer+0-12+3", 11));
    EXPECT_TRUE(isOpen("dt_newcomer+0-12+3", 12));
}

TEST_F(SampleRules, AnyEarlierBattleCountsAsTheFirst)
{
    player.runs["dungeon_gold_1"] = {.Id = "dungeon_gold_1", .Attempts = 1};
    Ask<StartQuestsResponseT>(player, StartQuestsRequestT{.QuestIds = {"quest_chain_1"}});
    EXPECT_EQ(Ask<CompleteQuestResponseT>(player, CompleteQuestRequestT{.QuestId = "quest_chain_1"}).Result,
              CompleteQuestResult::Success);
}

TEST_F(SampleRules, QuestsCountWhatThePlayerDoes)
{
    using enum data::QuestObjective;
    const auto loseBattle = [this] {
        EndBattleRequestT end;
        end.BattleId = Ask<StartBattleResponseT>(player, StartBattleRequestT{.LevelId = "level_1_1"}).BattleId;
        end.PerformanceInfo = std::make_shared<BattlePerformanceInfoT>();
        Ask<EndBattleResponseT>(player, end);
    };
    const auto finishBounty = [this] {
        player.AddBounty("bounty_cat");
        Ask<StartBountyResponseT>(player, StartBountyRequestT{.BountyUniqueId = "bounty_1", .VarnoIds = {"1"}});
        player.present += TimeSpan::FromDays(1);
        Ask<ClaimBountyResponseT>(player, ClaimBountyRequestT{.BountyUniqueId = "bounty_1"});
    };
    const auto claimDay = [this] {
        Ask<AccountInitResponseT>(player, AccountInitRequestT());
        ClaimCalendarRewardRequestT request;
        request.CalendarDays = {std::make_shared<CalendarDayT>(CalendarDayT{.CalendarId = "calendar_week", .Day = 1})};
        Ask<ClaimCalendarRewardResponseT>(player, request);
    };
    const auto openBook = [this] { // the hero in it is always the same
        player.heroes.erase("921");
        player.books["921"] = "meta_tutorial_1_currency";
        Ask<RevealNftResponseT>(player, RevealNftRequestT{.NftId = "921"});
    };
    const auto winMatch = [this] {
        player.isLive = false; // so that no search begins
        Ask<FindMatchResponseT>(player, FindMatchRequestT{.LevelId = "pvp_arena_1", .TeamId = "team_1"});
        for (const auto news : {MatchNews::Kind::Began, MatchNews::Kind::Won}) player.HearOfMatch({news, "match"});
    };
    const struct
    {
        data::QuestObjective objective;
        const char* what;
        std::function<void()> deed;
    } cases[] = {
        {HeroSkillUp, "hero_tide_guard",
         [&] { Ask<RankUpHeroSkillResponseT>(player, RankUpHeroSkillRequestT{.HeroUniqueId = "901"}); }},
        {HeroAscend, "hero_tide_guard",
         [&] {
             Ask<AscendHeroResponseT>(player,
                                      AscendHeroRequestT{.HeroUniqueId = "901", .HeroUniqueIdToConsume = "902"});
         }},
        {EquipmentAssignedToHero, "gear_vigor",
         [&] { Ask<EquipmentEquipResponseT>(player, EquipmentEquipRequestT{.EquipmentId = "911", .VarnoId = "901"}); }},
        {HeroSummonTome, "meta_tutorial_1_currency", openBook},
        {HeroSummonElement, "Nature", openBook},
        {HeroSummonStar, "3", openBook},
        {CollectCalendarReward, "calendar_week", claimDay},
        {BountyStarComplete, "1", finishBounty},
        {PlayLevel, "level_1_1", loseBattle},
        {DefeatCategory, "Pvp", winMatch},
    };
    for (const char* hero : {"901", "902"}) player.AddHero(hero, "hero_tide_guard");
    player.AddGear("911", "gear_vigor");
    for (const char* currency : {"soft_currency", "water_shard", "defender_notes"}) player.Add(currency, 10'000);
    auto& quest = const_cast<data::QuestDataT&>(*data.GetItem<SO_QuestData>("quest_chain_1"));
    for (const auto& [objective, what, deed] : cases)
    {
        quest.Objective = objective;
        quest.ObjectiveParameters = {what};
        player.SetQuestProgress("quest_chain_1", 0);
        deed();
        EXPECT_EQ(Ask<CompleteQuestResponseT>(player, CompleteQuestRequestT{.QuestId = "quest_chain_1"}).Result,
                  CompleteQuestResult::Success)
            << data::EnumNameQuestObjective(objective);
    }
}

TEST_F(SampleRules, LootComesByTheOddsThatAreShown)
{
    player.account.Level = 1'000'000'000; // the higher, the more books are in the chests
    Rewards given;
    player.Give(ReadRewards({"loottable big_chest 20"}), given);
    ASSERT_EQ(given.size(), 20u);
    for (const auto& reward : given) EXPECT_EQ(reward->Id, "summoning_tome");
}

TEST_F(SampleRules, EqualLootIsReportedOnceWithItsSum)
{
    const std::string loot = "currency soft_currency 5";
    Rewards given;
    player.Give(ReadRewards({loot, loot}), given);
    player.Give(ReadRewards({loot}), given, RewardCategory::FirstClear); // another category is reported separately
    ASSERT_EQ(given.size(), 2u);
    EXPECT_EQ(given[0]->Amount, 10);
    EXPECT_EQ(given[1]->Amount, 5);
}

TEST_F(SampleRules, APriceIsPaidInFullHoweverItIsWritten)
{
    for (const char* price : {"energy 5, pvp_energy 2", "energy 5|pvp_energy 2", "energy 5 pvp_energy 2"})
    {
        const auto amounts = ReadAmounts(price);
        ASSERT_EQ(amounts.size(), 2u);
        EXPECT_EQ(amounts[1].id, "pvp_energy");
        EXPECT_EQ(amounts[1].count, 2);
    }
}

TEST_F(SampleRules, WhatIsLockedCantBeConsumed)
{
    for (const char* hero : {"901", "902"}) player.AddHero(hero, "hero_tide_guard");
    for (const char* piece : {"911", "912"}) player.AddGear(piece, "gear_vigor");
    for (const char* currency : {"soft_currency", "water_shard", "defender_notes"}) player.Add(currency, 10'000);
    player.Hero("901")->Level = 10;
    const auto consumeAll = [&] {
        return std::tuple(
            Ask<BurnVarnoResponseT>(player, BurnVarnoRequestT{.NftId = "902"}).Result,
            Ask<AscendHeroResponseT>(player, AscendHeroRequestT{.HeroUniqueId = "901", .HeroUniqueIdToConsume = "902"})
                .Result,
            Ask<EvolveHeroResponseT>(player,
                                     EvolveHeroRequestT{.HeroUniqueId = "901", .HeroUniqueIdsToConsume = {"902"}})
                .Result,
            Ask<EquipmentLevelUpResponseT>(player, EquipmentLevelUpRequestT{.EquipmentId = "911", .FodderIds = {"912"}})
                .Result,
            Ask<EquipmentBurnResponseT>(player, EquipmentBurnRequestT{.EquipmentId = "912"}).Result);
    };
    for (const char* one : {"902", "912"}) player.Lock(one, true);
    EXPECT_EQ(consumeAll(), std::tuple(BurnVarnoResult::ErrorVarnoIsLocked, AscendHeroResult::ErrorHeroIsLocked,
                                       EvolveHeroResult::ErrorHeroIsLocked, EquipmentLevelUpResult::ErrorUnknown,
                                       EquipmentBurnResult::ErrorEquipmentIsLocked));
}

// Another device has claimed one of the letters meanwhile.
TEST_F(SampleRules, LettersAreClaimedEvenIfOneAlreadyWas)
{
    for (int i = 0; i < 2; i++) player.SendMail("mail_festival");
    ClaimMailRequestT request{.Messages = {"mail_2"}};
    EXPECT_TRUE(Ask<ClaimMailResponseT>(player, request).Success);
    EXPECT_FALSE(Ask<ClaimMailResponseT>(player, request).Success);
    request.Messages.push_back("mail_3");
    const auto both = Ask<ClaimMailResponseT>(player, request);
    EXPECT_TRUE(both.Success);
    EXPECT_EQ(both.Messages.size(), 1u);
}

TEST_F(SampleRules, ClosingTheGameInTheMiddleOfAMatchLosesIt)
{
    constexpr const char* arena = "leaderboard_arena";
    player.StandingOn(arena).score = 50;
    player.isLive = false; // so that no search begins
    Ask<FindMatchResponseT>(player, FindMatchRequestT{.LevelId = "pvp_arena_1", .TeamId = "team_1"});
    player.isLive = true;
    player.HearOfMatch({MatchNews::Kind::Began, "match"});
    const GetMatchRewardsRequestT question{.MatchId = "match"};
    EXPECT_EQ(Ask<GetMatchRewardsResponseT>(player, question).Result, GetMatchRewardsResult::MatchNotFinished);

    for (int start = 0; start < 2; start++) Ask<LoginResponseT>(player, LoginRequestT());
    EXPECT_EQ(player.StandingOn(arena).score, 44);
    const auto consolation = AmountsIn(data.GetResource<SO_PvpRewardData>()->begin()->DefeatRewards);
    EXPECT_EQ(player.Balance("arena_coin"), consolation.at("arena_coin"));
    EXPECT_EQ(Ask<GetMailResponseT>(player, GetMailRequestT()).Messages.back()->Subject, "mail_match_lost");
    EXPECT_EQ(Ask<GetMatchRewardsResponseT>(player, question).TrophiesEarned, -6);

    // The next match was against a person, and ended with its server: nobody has lost it.
    const int tickets = player.Balance("pvp_energy");
    player.HearOfMatch({MatchNews::Kind::Began, "match of two", "bo"});
    EXPECT_EQ(player.Balance("pvp_energy"), tickets - 1);
    Ask<LoginResponseT>(player, LoginRequestT());
    EXPECT_EQ(player.Balance("pvp_energy"), tickets);
    EXPECT_EQ(player.StandingOn(arena).score, 44);
}

TEST_F(SampleRules, ALetterTellsOfAMatchWhoseResultWasOnItsWayWhenTheGameWasClosed)
{
    const auto letters = [&] { return Ask<GetMailResponseT>(player, GetMailRequestT()).Messages.size(); };
    player.isLive = false; // so that no search begins
    Ask<FindMatchResponseT>(player, FindMatchRequestT{.LevelId = "pvp_arena_1", .TeamId = "team_1"});
    player.isLive = true;
    const auto before = letters();
    for (const auto& [match, next, isTold] : {std::tuple("seen", 21, true), std::tuple("missed", 1, false)})
    {
        player.HearOfMatch({MatchNews::Kind::Began, match});
        player.HearOfMatch({MatchNews::Kind::Won, match});
        for (int lost = 0; lost < 2; lost++)
            Ask<GetMatchRewardsResponseT>(player, GetMatchRewardsRequestT{.MatchId = match}, 20);
        Ask<PingResponseT>(player, PingRequestT(), next);
        Ask<LoginResponseT>(player, LoginRequestT(), 1);
        EXPECT_EQ(letters(), before + !isTold) << match;
    }
}

TEST_F(SampleRules, ABattleEndsThoughItsLevelHasGone)
{
    player.battles["battle_1"] = "level_of_yesterday";
    EndBattleRequestT end;
    end.BattleId = "battle_1";
    end.PerformanceInfo = std::make_shared<BattlePerformanceInfoT>();
    EXPECT_EQ(Ask<EndBattleResponseT>(player, end).Result, EndBattleResult::ErrorUnknownBattle);
}

// Its recording won with other rules, before the game was updated.
TEST_F(SampleRules, ALostAutoPlayCostsNothing)
{
    player.runs["level_1_1"] = {.Id = "level_1_1", .Attempts = 3};
    player.autoPlayLogs["level_1_1"].Success = true;
    const auto lose = [this](bool isAuto, bool tookOver, EndBattleReason reason) {
        const int before = player.Balance("energy");
        EndBattleRequestT end;
        end.StartedAsAuto = isAuto;
        end.TookOverControl = tookOver;
        end.EndReason = reason;
        end.BattleId = Ask<StartBattleResponseT>(player, StartBattleRequestT{.LevelId = "level_1_1"}).BattleId;
        end.PerformanceInfo = std::make_shared<BattlePerformanceInfoT>();
        Ask<EndBattleResponseT>(player, end);
        return before - player.Balance("energy");
    };
    EXPECT_EQ(lose(true, false, EndBattleReason::Finished), 0);
    EXPECT_EQ(lose(true, false, EndBattleReason::Quit), 0) << "the player saw it coming";
    const int price = AmountsIn(player.rows.GetItem<SO_LevelData>("level_1_1")->Cost).at("energy");
    EXPECT_EQ(lose(true, true, EndBattleReason::Finished), price - price / 2) << "the player took over";
    EXPECT_EQ(lose(false, false, EndBattleReason::Finished), price - price / 2) << "the player fought";
}

TEST_F(SampleRules, DebugRequestsReportMistakes)
{
    for (const char* reward : {"currency soft_curency 5", "hero hero_nobody", "tome summoning_tom", "soft_currency 5"})
        EXPECT_FALSE(Ask<DebugResponseT>(player, DebugGiveRewardRequestT{.Reward = reward}).Success) << reward;
    const DebugGiveLeaderboardScoreRequestT stars{.LeaderboardId = "leaderboard_tower", .Quantity = 5};
    EXPECT_FALSE(Ask<DebugResponseT>(player, stars).Success);

    for (int i = 0; i < 8; i++) Ask<DebugResponseT>(player, DebugSendRandomMailboxRewardRequestT());
    const auto letters = Ask<GetMailResponseT>(player, GetMailRequestT()).Messages;
    EXPECT_GE(letters.size(), 8u);
    for (const auto& letter : letters) EXPECT_FALSE(letter->Attachments.empty()) << letter->Subject.Str();
}

TEST_F(SampleRules, AllConditionsMustBeMet)
{
    EXPECT_TRUE(player.Meets("min_account_level 1, has_hero hero_tide_guard, is_timespan_active timespan_open"));
    EXPECT_FALSE(player.Meets("has_hero hero_tide_guard|min_account_level 2"));
    EXPECT_FALSE(player.Meets("min_account_level 1, has_purchased offer_starter"));
}

TEST_F(SampleRules, ConditionsThatOnlyTheGameJudgesEmptyNoChestThatWasPaidFor)
{
    EXPECT_TRUE(player.Meets("is_weekday saturday, min_account_level 1", true));
    EXPECT_FALSE(player.Meets("is_weekday saturday, min_account_level 2", true));
    EXPECT_FALSE(player.Meets("is_weekday saturday")) << "an offer that nobody else judges";
}

TEST_F(SampleRules, ARemovedHeroLeavesItsTeams)
{
    auto& [id, team] = *player.teams.begin();
    const gamemsg::TeamT before = team;
    ASSERT_GT(before.HeroUniqueIds.size(), 1u);
    for (const Text& hero : before.HeroUniqueIds) player.RemoveHero(hero);
    EXPECT_EQ(team.HeroUniqueIds, std::vector{before.HeroUniqueIds.back()}); // the client asks for another one
}

TEST_F(SampleRules, NothingWaitsForAClockThatWasSetBack)
{
    const DateTime today = player.present;
    const auto countLetters = [&] { return Ask<GetMailResponseT>(player, GetMailRequestT()).Messages.size(); };
    const auto goTo = [&](DateTime day) {
        player.present = day;
        player.StandingOn("leaderboard_arena").score = 50;
    };
    goTo(today + TimeSpan::FromDays(7));
    Ask<CheckEnergyRegenResponseT>(player, CheckEnergyRegenRequestT());
    player.AddBounty("bounty_cat");
    EXPECT_TRUE(Ask<StartBountyResponseT>(player, StartBountyRequestT{.BountyUniqueId = "bounty_1", .VarnoIds = {"1"}})
                    .Success);
    const std::size_t letters = countLetters();
    EXPECT_GE(letters, 2u); // a week is over, and perhaps the season

    goTo(today);
    EXPECT_EQ(countLetters(), letters);
    const auto account = Ask<AccountInitResponseT>(player, AccountInitRequestT()).AccountDetails;
    EXPECT_LE(ReadFileTime(account->LastEnergyRegenTime), today);
    EXPECT_LE(Ask<GetBountiesResponseT>(player, GetBountiesRequestT()).Bounties.at(0)->StartTime, today.UnixSeconds());
}

TEST_F(SampleRules, OnlyOneOfTwoPlayersComesFirstInAWeek)
{
    constexpr const char* arena = "leaderboard_arena";
    const auto rankNextWeek = [&](SamplePlayer& whose) {
        whose.present += TimeSpan::FromDays(7);
        Ask<GetLeaderboardDataResponseT>(whose, GetLeaderboardDataRequestT{.LeaderboardId = arena});
        return Ask<GetMailResponseT>(whose, GetMailRequestT()).Messages.at(1)->Data->LeaderboardRank; // 0: the welcome
    };
    for (const bool hasServerRestarted : {false, true})
    {
        auto rooms = ChatRooms::Get(); // where players see each other's scores
        SamplePlayer first(data, player.present, 0), second(data, player.present, 1);
        second.RankOpponent(arena, first.account.Id, 100);
        first.SetScore(arena, 900);
        second.SetScore(arena, 800);
        Ask<GetLeaderboardDataResponseT>(second, GetLeaderboardDataRequestT{.LeaderboardId = arena});
        if (hasServerRestarted) rooms.reset();
        EXPECT_EQ(rankNextWeek(first), 1);
        EXPECT_EQ(rankNextWeek(second), 2) << "after a restart: " << hasServerRestarted;
    }
}

TEST_F(SampleRules, GearComesAlsoAfterAHundredThousandPieces)
{
    const auto heroes = player.heroes.size();
    player.lastCollectible = SamplePlayer::mostCollectibles - 2; // the numbers of the next player follow
    Rewards given;
    player.Give(ReadRewards({"equipment gear_vigor 3"}), given);
    EXPECT_EQ(player.gear.size(), 3u);
    EXPECT_EQ(player.heroes.size(), heroes);
    for (const auto& [id, piece] : player.gear) EXPECT_LT(std::stoi(id), SamplePlayer::mostCollectibles);
}
