#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/calendars_generated.h"
#include "KeltoNetworking/game/envelopes_generated.h"
#include "KeltoNetworking/game/session_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/TimeService.h"
#include "engine/device/Preferences.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "services/account/AccountEvents.h"
#include "services/account/AccountService.h"
#include "services/account/FeatureUnlocks.h"
#include "services/calendars/CalendarReward.h"
#include "services/quests/QuestService.h"
#include "tests/support/SampleGameTest.h"

namespace
{
struct Heard : Object
{
    int days = 0, names = 0;
    void OnDay() { days++; }
    void OnName(const std::shared_ptr<const gamemsg::AccountDetailsT>& details)
    {
        names++;
        EXPECT_EQ(The<AccountService>().GetAccountName(), details->AccountName.Str());
        EXPECT_EQ(The<AccountService>().GetLevel(), details->Level);
    }
    void OnCalendars(const std::vector<std::string>&) { days++; }
};

struct Accounts : SampleGame
{
    AccountService* account = ServicesManager::Get<AccountService>();

    static bool Holds(const char* condition) { return The<ConditionsChecker>().HasMetAllConditions(condition, false); }

    // Runs a command as the developer types it.
    DebugResult Do(const char* line) { return Finish(DebugCommand::RunLine(line)).value_or(DebugResult()); }
};

struct Pings : Object
{
    int count = 0;
    void OnRequest(const gamemsg::RequestT& request)
    {
        count += request.MessageType == MessageTypeOf<gamemsg::PingRequestT>().id;
    }
};
} // namespace

TEST_F(Accounts, KnowThePlayerAsSoonAsTheGameHasStarted)
{
    EXPECT_TRUE(account->IsInitied());
    EXPECT_EQ(account->GetLevel(), 1);
    EXPECT_NE(account->GetId(), "unknown");
    EXPECT_TRUE(FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Settings));
    EXPECT_EQ(FeatureUnlocks::ToSystemIDString(data::SystemId::OnboardingQuestChain), "onboarding_quest_chain");

    const std::string installId = AccountService::GetInstallId();
    EXPECT_EQ(installId.size(), 32u);
    EXPECT_EQ(AccountService::GetInstallId(), installId);
    AccountService::ResetInstallId();
    EXPECT_NE(AccountService::GetInstallId(), installId);
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Accounts, TellEachNewDayOnce)
{
    Owned<Heard> heard = Make<Heard>();
    DailyReset::RegisterListener<&Heard::OnDay>(heard.get());
    AccountDetailsUpdatedEvent::RegisterListener<&Heard::OnName>(heard.get());
    Wait(1);
    EXPECT_EQ(heard->days, 0);
    const DateTime today = TimeService::UTCNow().Date();
    EXPECT_TRUE(Do("Set Time Offset: 1").success);
    Wait(2);
    EXPECT_EQ(TimeService::UTCNow().Date(), today + TimeSpan::FromDays(1));
    EXPECT_EQ(heard->days, 1);
    EXPECT_EQ(heard->names, 0 + 1); // once with the new session
}

TEST_F(Accounts, AnswerTheConditionsOfGameData)
{
    const std::pair<const char*, bool> cases[] = {
        {"min_account_level 1", true},
        {"min_account_level 2", false},
        {"min_account_age 3600", false},
        {"max_account_age 3600", true},
        {"is_feature_unlocked Settings", true},
        {"is_feature_unlocked Nonsense", false},
        {"quest_not_collected quest_chain_1, quest_not_complete quest_chain_1", true},
        {"is_a_quest_claimable", true}, // the quest for today's login
        {"has_not_purchased offer_starter", true},
        {"is_a_calendar_claimable | has_claimed_calendar_day calendar_week 1", false},
        {"are_calendar_rewards_available calendar_week", true},
        {"is_any_timespan_active timespan_over timespan_open", true},
        {"is_timespan_active dt_newcomer+7+d", true}, // the player's own first week
        {"is_pvp_available", true},
        {"is_bounty_board_available nonsense", false}};
    for (const auto& [condition, holds] : cases) EXPECT_EQ(Holds(condition), holds) << condition;
    EXPECT_EQ(TestLog::Complaints(), "");
    EXPECT_FALSE(Holds("min_account_level 1x"));
    EXPECT_FALSE(The<ConditionsChecker>().IsConditionValid("min_account_level 1x"));
}

TEST_F(Accounts, CompareTheClocksWhenTheServerSaysNotYet)
{
    Owned<Pings> pings = Make<Pings>();
    net::NetworkSendRequest::RegisterListener<&Pings::OnRequest>(pings.get());
    Wait(1);
    EXPECT_EQ(pings->count, 0);
    The<TimeService>().GetTimeOffset = {account, [] { return TimeOffset{.days = 1}; }};
    Wait(1);
    EXPECT_GT(pings->count, 0);

    // A moment after midnight no energy is due, but a new day is.
    The<TimeService>().GetTimeOffset = {};
    const DateTime now = TimeService::UTCNow();
    Frame((now.Date() + TimeSpan::FromDays(1) - now).TotalSeconds() - 30);
    Wait(2);
    Owned<Heard> heard = Make<Heard>();
    DailyReset::RegisterListener<&Heard::OnDay>(heard.get());
    pings->count = 0;
    The<TimeService>().GetTimeOffset = {account, [] { return TimeOffset{.minutes = 1}; }};
    Wait(1);
    EXPECT_GT(pings->count, 0);
    EXPECT_EQ(heard->days, 0);

    // The day's gifts come once the day has begun on the server, too.
    CalendarRecordsUpdated::RegisterListener<&Heard::OnCalendars>(heard.get());
    The<TimeService>().GetTimeOffset = {};
    Frame(30);
    Wait(1);
    EXPECT_EQ(heard->days, 2);
}

TEST_F(Accounts, ClaimCalendarDaysOneRequestAtATime)
{
    const auto first = account->ClaimCalendarRewardItem("calendar_week", 1);
    const auto hasty = account->ClaimCalendarRewardItem("calendar_week", 1);
    EXPECT_EQ(Finish(hasty)->FailedClaims.size(), 1u);
    EXPECT_EQ(Finish(first)->SuccessfulClaims.size(), 1u);
    Wait(0.2);
    EXPECT_TRUE(CalendarReward::HasClaimedCalendarDay("calendar_week", 1));
    EXPECT_FALSE(CalendarReward::IsCalendarCompleted("calendar_week"));
}

TEST_F(Accounts, TakeOverAnOldStreakOnce)
{
    const DateTime first = TimeService::UTCNow() - TimeSpan::FromDays(1);
    engine->Part<engine::Preferences>().Set("three_day_calendar_data_key",
                                            R"({"DaysInStreak": 2, "FirstDayInStreakTimestamp": )" +
                                                std::to_string(first.Binary()) + "}");
    int progress = 0;
    std::string start;
    for (int i = 0; i < 2; i++) EXPECT_TRUE(AccountService::ShouldMigrate3Day(progress, start)); // not taken over yet
    EXPECT_EQ(progress, 2);
    EXPECT_EQ(start, std::to_string(first.Date().FileTime()));
    Finish(account->StartupTaskInitAccount(ServicesManager::Get<net::ServerCommunicator>()));
    EXPECT_EQ(account->GetCalendarRewardData("calendar_3_day")->progressCount, 2);
    EXPECT_FALSE(AccountService::ShouldMigrate3Day(progress, start));
}

TEST_F(Accounts, OfDevelopersOpenAQuestWithAllThatItWaitsFor)
{
    auto* quests = ServicesManager::Get<QuestService>();
    EXPECT_FALSE(quests->GetQuestInstance("quest_chain_4"));
    EXPECT_TRUE(Do("Complete Quest Dependencies: quest_chain_4").success);
    EXPECT_TRUE(quests->GetQuestInstance("quest_chain_4"));
    EXPECT_TRUE(quests->IsQuestCollected("quest_chain_3"));
    EXPECT_EQ(Do("Complete Quests: nonsense").text, "Invalid quest ID 'nonsense'");
}

TEST_F(Accounts, OfDevelopersOpenAGroupsPrizeWithItsGroupAlone)
{
    auto* quests = ServicesManager::Get<QuestService>();
    const_cast<data::QuestDataT*>(Quest::GetData("quest_festival"))->GroupId = {};
    EXPECT_TRUE(Do("Complete Quest Dependencies: quest_festival quest_newcomer_final").success);
    EXPECT_TRUE(quests->IsQuestCollected("quest_newcomer_3_3"));
    EXPECT_TRUE(quests->IsQuestReadyToCollect("quest_newcomer_final"));
    EXPECT_FALSE(quests->IsQuestCollected("quest_chain_1"));
}
