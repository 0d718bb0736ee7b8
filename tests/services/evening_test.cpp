// An evening with the game, and the next day: all services together.
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/calendars_generated.h"
#include "KeltoNetworking/game/profile_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "KeltoRules/BattleLog.h"
#include "ZorvikCore/TimeService.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "services/above/IDialogs.h"
#include "services/account/AccountService.h"
#include "services/account/FeatureUnlocks.h"
#include "services/calendars/CalendarReward.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"
#include "services/quests/QuestService.h"
#include "services/store/StoreService.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleGameTest.h"

namespace
{
struct Evening : SampleGame
{
    net::ServerCommunicator& server() { return The<net::ServerCommunicator>(); }
    AccountService& account = The<AccountService>();
    WorldService& world = The<WorldService>();
    QuestService& quests = The<QuestService>();
    StoreService& store = The<StoreService>();

    struct Counter : Object
    {
        int sessions = 0;
        void OnResumed() { sessions++; }
    };
    Owned<Counter> counter = Make<Counter>();

    Evening()
    {
        ServicesManager::Delete<IDialogs>(); // nobody would close them
        net::SessionResumed::RegisterListener<&Counter::OnResumed>(counter.get());
    }

    int Has(const char* currency) const { return The<WalletService>().GetCurrency(currency); }

    static StoreOfferState StateOf(const char* offer)
    {
        const auto* row = The<AbGameDataService>().GetItem<SO_StoreOfferData>(offer);
        return The<StoreService>().GetOfferState(row);
    }

    void Win(const std::string& level) { Fight(level, 3); }

    void Fight(const std::string& level, int stars)
    {
        const auto heroes = The<HeroService>().GetAllOwnedHeroUniqueIds();
        const auto start = Finish(world.StartBattle(level, false, {heroes[0], heroes[1]}));
        quests.ResetBattleQuestTracking();
        quests.Count({.kind = BattleDeed::Kind::EnemyDefeated, .heroId = "hero_tide_guard", .enemyId = "enemy_goblin"});
        sim::BattleLog log{.levelId = level, .durationInSecs = 90};
        log.playerLogs.push_back({.playerId = account.GetId(), .won = stars > 0, .starsEarned = stars});
        Finish(world.EndBattle(start->BattleId, account.GetId(), log));
        quests.SendBattleQuestsProgress(log);
        Wait(0.5);
    }
};
} // namespace

TEST_F(Evening, ExperienceMayBeEnoughForTwoLevelsAndTheRestIsKept)
{
    const int needed = Row<SO_AccountLevelData>("2")->AccountXP + Row<SO_AccountLevelData>("3")->AccountXP;
    Finish(The<net::ServerCommunicator>().DebugGiveCurrency("account_xp_currency", needed + 5));
    Wait(0.5);
    Finish(account.ShowLevelUp());
    EXPECT_EQ(account.GetLastKnownLevel(), 3);
    EXPECT_EQ(Has("account_xp_currency"), 5);
}

TEST_F(Evening, WinsGrowsBuysAndComesBackTheNextDay)
{
    EXPECT_FALSE(FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Store));
    const auto heroes = The<HeroService>().GetAllOwnedHeroUniqueIds();
    EXPECT_TRUE(Finish(The<HeroService>().SetTeam("", "Evening", 1, {heroes[2], heroes[3]})));

    const auto* second = Row<SO_AccountLevelData>("2");
    Finish(server().DebugGiveCurrency("account_xp_currency", second->AccountXP - 1)); // nearly enough for it
    Amounts balances{{"energy", Has("energy")}};
    for (const char* level : {"level_1_1", "level_1_2", "level_1_3"})
    {
        Win(level);
        Add(balances, FirstVictory(*Level::GetLevelData(level)));
    }
    EXPECT_EQ(account.GetLevel(), 2);
    EXPECT_TRUE(account.HasLeveledUp());
    Add(balances, AmountsIn(second->Rewards));
    for (const char* currency : {"soft_currency", "hard_currency", "energy"})
        EXPECT_EQ(Has(currency), balances.at(currency)) << currency;
    EXPECT_TRUE(FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Store));

    // The quest that the first win has finished, and one that was counted in the battles.
    ASSERT_TRUE(quests.IsQuestReadyToCollect("quest_chain_1"));
    EXPECT_EQ(quests.GetQuestInstance("quest_daily_enemies")->Progress, 3);
    const auto claim = Finish(quests.CompleteQuest("quest_chain_1"));
    ASSERT_EQ(claim->Result, gamemsg::CompleteQuestResult::Success);
    EXPECT_EQ(claim->Rewards[0]->RewardType, gamemsg::RewardType::Tome);
    Wait(0.5);
    EXPECT_TRUE(quests.IsQuestCollected("quest_chain_1"));
    EXPECT_TRUE(quests.GetQuestInstance("quest_chain_2")); // the next one has begun

    EXPECT_EQ(StateOf("offer_daily_gift"), StoreOfferState::Purchasable);
    EXPECT_EQ(Finish(store.TryPurchase("offer_daily_gift", "shop")), gamemsg::PurchaseResult::Success);
    EXPECT_EQ(StateOf("offer_daily_gift"), StoreOfferState::SoldOutButResettable);

    ASSERT_TRUE(CalendarReward::IsCalendarClaimable("calendar_week"));
    EXPECT_EQ(Finish(account.ClaimCalendarRewardItem("calendar_week", 1))->SuccessfulClaims.size(), 1u);
    Wait(0.2);
    EXPECT_FALSE(CalendarReward::IsCalendarClaimable("calendar_week"));
    EXPECT_TRUE(quests.IsQuestReadyToCollect("quest_daily_login"));
    Finish(quests.CompleteQuest("quest_daily_login"));

    // A day later.
    Finish(server().DebugSetTimeOffset(1, 0, 0));
    Wait(2);
    EXPECT_EQ(StateOf("offer_daily_gift"), StoreOfferState::Purchasable);
    EXPECT_TRUE(CalendarReward::IsCalendarClaimable("calendar_week"));
    EXPECT_TRUE(quests.IsQuestReadyToCollect("quest_daily_login"));
    EXPECT_EQ(quests.GetQuestInstance("quest_daily_enemies")->Progress, 0);
    EXPECT_TRUE(quests.IsQuestCollected("quest_chain_1"));
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Evening, EnergyThatComesBackIsNotSpent)
{
    const int energy = Has("energy");
    Fight("level_1_1", 0);
    EXPECT_EQ(Has("energy"), energy);
    EXPECT_EQ(quests.GetQuestInstance("quest_daily_energy")->Progress, 0);
    Win("level_1_1");
    EXPECT_EQ(quests.GetQuestInstance("quest_daily_energy")->Progress, EnergyFor("level_1_1"));
}

TEST_F(Evening, LosesNothingWhenTheSessionExpiresMeanwhile)
{
    for (const char* level : {"level_1_1", "level_1_2"}) Win(level);
    const int gold = Has("soft_currency");

    server().SetCanRetryNetworkErrors();
    server().DebugForceExpireSession();
    const auto purchase = store.TryPurchase("offer_daily_gift", "shop");
    quests.FakeCompleteQuest("quest_chain_1");
    const auto claim = quests.CompleteQuest("quest_chain_1");
    EXPECT_EQ(Finish(purchase), gamemsg::PurchaseResult::Success);
    EXPECT_EQ(Finish(claim)->Result, gamemsg::CompleteQuestResult::Success);
    Wait(1);
    EXPECT_EQ(counter->sessions, 1);
    const auto reward = AmountsIn(Quest::GetData("quest_chain_1")->Reward);
    EXPECT_EQ(Has("soft_currency"),
              gold + ItemsOf("offer_daily_gift").at("soft_currency") + reward.at("soft_currency"));
    EXPECT_TRUE(quests.IsInitialized());
    EXPECT_TRUE(quests.IsQuestCollected("quest_chain_1"));
    EXPECT_EQ(StateOf("offer_daily_gift"), StoreOfferState::SoldOutButResettable);
    EXPECT_EQ(account.GetLevel(), 1);
    EXPECT_FALSE(The<HeroService>().GetAllOwnedHeroUniqueIds().empty());

    // A claim that the server refuses gives the quest back.
    quests.FakeCompleteQuest("quest_chain_2");
    EXPECT_TRUE(quests.IsQuestCollected("quest_chain_2"));
    EXPECT_NE(Finish(quests.CompleteQuest("quest_chain_2"))->Result, gamemsg::CompleteQuestResult::Success);
    EXPECT_FALSE(quests.IsQuestCollected("quest_chain_2"));
    EXPECT_TRUE(quests.GetQuestInstance("quest_chain_2"));
}

// To the server, a renamed player is a new one, so all services start over. Each new name costs a tag.
TEST_F(Evening, GoesOnUnderAnotherName)
{
    Win("level_1_1");
    for (const char* name : {"Ann", "Ben", "Cid"})
    {
        Finish(server().DebugGiveCurrency("username_change", 1));
        EXPECT_TRUE(Finish(server().SetAccountNameAsync(name))->Success);
        EXPECT_FALSE(Finish(server().SetAccountNameAsync("Dan"))->Success);
        Wait(0.3);
        EXPECT_EQ(The<AccountService>().GetAccountName(), name);
        EXPECT_TRUE(The<QuestService>().IsQuestReadyToCollect("quest_chain_1"));
        EXPECT_TRUE(The<WorldService>().IsLevelCompleted("level_1_1"));
        EXPECT_EQ(StateOf("offer_daily_gift"), StoreOfferState::Purchasable);
        EXPECT_EQ(Has("soft_currency"), FirstVictory(*Level::GetLevelData("level_1_1")).at("soft_currency"));
    }
}

TEST_F(Evening, OfTheFestivalCountsItsFirstVictoryToo)
{
    Finish(server().DebugSetTimeOffset((6 - TimeService::UTCNow().DayOfWeek() + 7) % 7, 0, 0)); // Saturday
    Wait(1);
    EXPECT_FALSE(quests.HasActiveQuests(data::QuestSuperCategory::Limited));
    Win("level_1_1");
    EXPECT_TRUE(quests.HasActiveQuests(data::QuestSuperCategory::Limited));
    for (const char* quest : {"quest_festival_battles", "quest_festival_goblins"})
        EXPECT_EQ(quests.GetQuestInstance(quest)->Progress, 1) << quest;
}
