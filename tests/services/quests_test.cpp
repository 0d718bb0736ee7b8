#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/progressrecords_generated.h"
#include "KeltoRules/BattleLog.h"
#include "ZorvikCore/MainLoop.h"
#include "net/ServerCommunicator.h"
#include "services/quests/QuestService.h"
#include "tests/support/SampleGameTest.h"

using data::LevelCategory;
using data::QuestObjectiveOption;
using Kind = BattleDeed::Kind;

namespace
{
struct Refreshes : Object
{
    int count = 0;
    Refreshes() { QuestsRefreshed::RegisterListener<&Refreshes::OnRefreshed>(this); }
    void OnRefreshed() { count++; }
};

struct Quests : SampleGame
{
    QuestService& quests = The<QuestService>();

    int ProgressOf(const char* quest) const
    {
        const auto instance = quests.GetQuestInstance(quest);
        return instance ? instance->Progress : -1;
    }
};
} // namespace

TEST_F(Quests, CountWhatThePlayersHeroesDoInABattle)
{
    Finish(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_1_normal", 4));
    Finish(quests.RefreshAllQuests()); // trials are available now
    quests.ResetBattleQuestTracking();
    for (int i = 0; i < 3; i++)
        quests.Count({.kind = Kind::EnemyDefeated, .heroId = "hero_tide_guard", .enemyId = "enemy_goblin"});
    quests.Count({.kind = Kind::EnemyDefeated, .heroId = "hero_tide_guard", .enemyId = "enemy_bat"});
    quests.Count({.kind = Kind::DamageDealt, .heroId = "hero_tide_guard", .amount = 250});
    quests.Count({.kind = Kind::DamageDealt, .heroId = "hero_moss_healer", .amount = 20});
    quests.Count({.kind = Kind::HealingDone, .heroId = "hero_moss_healer", .amount = 40});
    quests.Count({.kind = Kind::DamageDealt, .heroId = "nobody", .amount = 1000});
    quests.SendBattleQuestsProgress({.levelId = "level_1_1"});
    Wait(0.3);
    EXPECT_EQ(ProgressOf("quest_daily_enemies"), 4);
    EXPECT_EQ(ProgressOf("quest_goblin_1"), 3);
    EXPECT_EQ(ProgressOf("quest_bat_1"), 1);
    EXPECT_EQ(ProgressOf("quest_role_defenders"), 250);
    EXPECT_EQ(ProgressOf("quest_role_healers"), 40);
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Quests, CountOnlyInTheBattlesThatTheyWant)
{
    const struct
    {
        QuestObjectiveOption option;
        LevelCategory category;
        bool isAuto, counts;
    } cases[] = {{QuestObjectiveOption::None, LevelCategory::Test, false, true},
                 {QuestObjectiveOption::Story, LevelCategory::Story, false, true},
                 {QuestObjectiveOption::Story, LevelCategory::Dungeon, true, false},
                 {QuestObjectiveOption::Autobattle, LevelCategory::Story, false, false},
                 {QuestObjectiveOption::Autobattle, LevelCategory::Special, true, true},
                 {QuestObjectiveOption::Challenge, LevelCategory::Challenge03, false, true},
                 {QuestObjectiveOption::PvE, LevelCategory::Pvp, false, false}};
    for (const auto& c : cases)
        EXPECT_EQ(QuestService::MeetsQuestObjectiveOption(c.option, c.category, c.isAuto), c.counts)
            << static_cast<int>(c.option);
}

TEST_F(Quests, OfANewDayCountNothingOfTheOldOne)
{
    auto& server = The<net::ServerCommunicator>();
    const BattleDeed deed{.kind = Kind::EnemyDefeated, .heroId = "hero_tide_guard", .enemyId = "enemy_goblin"};
    Finish(server.ProgressQuests({"quest_daily_enemies"}, {20}));
    quests.ResetBattleQuestTracking();
    quests.Count(deed);
    Finish(server.DebugSetTimeOffset(1, 0, 0));
    Wait(2);
    quests.Count(deed);
    quests.SendBattleQuestsProgress({.levelId = "level_1_1"});
    Wait(0.3);
    EXPECT_EQ(ProgressOf("quest_daily_enemies"), 1);
}

TEST_F(Quests, AreStillReadyWhenTheSessionWasRenewedOverASlowLine)
{
    auto* server = ServicesManager::Get<net::ServerCommunicator>();
    Finish(server->DebugSetCampaignProgress("chapter_1_normal", 4)); // the progress that trials require
    Finish(quests.RefreshAllQuests());
    Finish(server->DebugCompleteQuests({"quest_goblin_1"}, false));
    Finish(quests.RefreshAllQuests());
    ASSERT_TRUE(quests.IsQuestReadyToCollect("quest_goblin_1"));
    server->SetCanRetryNetworkErrors();
    server->DebugForceExpireSession();
    WaitOnSlowLine(30);
    EXPECT_TRUE(quests.IsQuestReadyToCollect("quest_goblin_1"));
}

TEST_F(Quests, AreRefreshedOnceMoreForAllRequestsMeanwhile)
{
    Wait(0.3);
    Owned<Refreshes> refreshes = Make<Refreshes>();
    const auto first = quests.RefreshAllQuests();
    for (int i = 0; i < 3; i++) quests.RefreshAllQuests().Forget();
    Finish(first);
    EXPECT_EQ(refreshes->count, 2);
}

TEST_F(Quests, AnswerWhatScreensAsk)
{
    EXPECT_TRUE(quests.IsGroupParent("quest_stars_1_3"));
    EXPECT_FALSE(quests.TryFindGroupParent("quest_stars_1_3"));
    EXPECT_EQ(quests.TryFindGroupParent("quest_stars_1_2"), Quest::GetData("quest_stars_1_3"));
    EXPECT_TRUE(quests.HasActiveQuests(data::QuestSuperCategory::Missions));
    EXPECT_TRUE(quests.HasAQuestReadyToCollect(data::QuestSuperCategory::Missions, data::QuestCategory::Daily));
    EXPECT_EQ(quests.GetSortedActiveQuestList()[0]->Id, "quest_daily_login");
    const auto times = quests.GetResetTimes();
    EXPECT_GT(times.daily.Ticks(), 0);
    EXPECT_LE(times.daily.TotalDays(), 1);
    EXPECT_GE(times.monthly, times.daily);
}
