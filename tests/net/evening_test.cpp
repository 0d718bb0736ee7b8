// A player's evening with the sample's game server.
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "KeltoNetworking/game/account_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/heroes_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "KeltoRules/BattleLog.h"
#include "net/PlayerStateEvents.h"
#include "sample/game_server/SampleGameServer.h"
#include "tests/net/GameServer.h"
#include "tests/support/Amounts.h"
#include "tests/support/SampleGameData.h"
#include <set>

namespace
{
// What a client knows of its player, and what it has requested.
struct Home : Object
{
    std::map<std::string, int> wallet;
    std::shared_ptr<AccountDetailsT> account;
    std::map<std::string, int> campaigns, teams;
    std::multiset<std::string> asked;

    Home()
    {
        NetworkSendRequest::RegisterListener<&Home::OnSend>(this);
        AccountDetailsUpdated::RegisterListener<&Home::OnAccount>(this);
        CurrenciesUpdated::RegisterListener<&Home::OnCurrencies>(this);
        CampaignProgressUpdated::RegisterListener<&Home::OnCampaigns>(this);
        TeamsUpdated::RegisterListener<&Home::OnTeams>(this);
    }

    void OnSend(const RequestT& request) { asked.emplace(Messages().GetMessageName(request.MessageType)); }
    void OnAccount(const std::shared_ptr<AccountDetailsT>& updated) { account = updated; }
    void OnCurrencies(net::Records<CurrencyPairT>& pairs)
    {
        for (const auto& pair : pairs) wallet[pair->Id] = pair->Quantity;
    }
    void OnCampaigns(net::Records<CampaignProgressT>& updated)
    {
        for (const auto& campaign : updated) campaigns[campaign->Id] = campaign->HighestLevelUnlocked;
    }
    void OnTeams(net::Records<TeamT>& updated)
    {
        for (const auto& team : updated) teams[team->Id] = static_cast<int>(team->HeroUniqueIds.size());
    }
};

class Evening : public Communication
{
  protected:
    ManualClock clock{DateTime(2024, 1, 9, 20).Ticks()}; // a Tuesday
    SampleGameServer sample;
    Home home;
    SampleGameData gameData;

    Evening()
    {
        player->url = sample.Url();
        player->platform = {{.succeeded = true, .token = SampleGameServer::playersToken}};
    }

    void StartUp()
    {
        RunFlow(Communicator()->Initialize(true));
        ASSERT_EQ(Communicator()->GetState(), ServerCommunicationState::Initialized);
        const auto* server = Communicator();
        home.account = RunFlow(Communicator()->AccountInit(false, "", 0))->AccountDetails;
        RunFlow(Communicator()->GetCurrencies());
        RunFlow(Communicator()->CheckForPlannedMaintenance());
        RunFlow(Communicator()->TutorialInit());
        RunFlow(Communicator()->QuestsInit());
        RunFlow(Communicator()->GetTeam());
        RunFlow(Communicator()->WorldInit(true));
        RunFlow(Communicator()->StoreInit());
        RunFlow(Communicator()->GetBounties());
        RunFlow(Communicator()->CheckForLevelUnlocks());
        EXPECT_EQ(server, Communicator());
        Communicator()->SetCanRetryNetworkErrors();
    }

    const data::LevelDataT& LevelRow(const std::string& id) { return gameData.GetItem<SO_LevelData>(id)->front(); }
    const data::StoreOfferDataT& OfferRow(const char* id) { return gameData.GetItem<SO_StoreOfferData>(id)->front(); }

    void MakeTrouble(const std::string& kind)
    {
        EXPECT_EQ(RunFlow(WebRequestSender::SendHttpRequest({"GET", sample.Url() + "trouble/" + kind}))->status, 200);
    }

    std::string StartBattle(const std::string& level)
    {
        const auto start = RunFlow(Communicator()->StartBattle(level, false, {HeroUniqueId("7")}));
        EXPECT_EQ(start->Result, StartBattleResult::Started);
        return start->BattleId;
    }

    std::shared_ptr<EndBattleResponseT> Win(const std::string& level, const std::string& battle)
    {
        sim::BattleLog log{.levelId = level, .durationInSecs = 150};
        log.playerLogs = {{.playerId = home.account->Id, .won = true, .starsEarned = 3}};
        return RunFlow(Communicator()->EndBattle(battle, home.account->Id, log));
    }
};
} // namespace

TEST_F(Evening, IsFollowedByAnotherDayOnRequest)
{
    StartUp();
    for (int day = 1; day <= 2; day++)
    {
        EXPECT_EQ(RunFlow(WebRequestSender::SendHttpRequest({"GET", sample.Url() + "tomorrow"}))->status, 200);
        EXPECT_EQ(RunFlow(Communicator()->AccountInit(false, "", 0))->AccountDetails->TimeOffsetDays, day);
    }
}

TEST_F(Evening, ABattleThatWasLeftInTheMiddleIsLost)
{
    StartUp();
    const int energy = home.wallet["energy"], price = AmountsIn(LevelRow("level_1_1").Cost).at("energy");
    for (const int lost : {0, price - price / 2}) // the first try costs nothing, the next one half
    {
        StartBattle("level_1_1");
        for (int start = 0; start < 2; start++) RunFlow(Communicator()->WorldInit(true));
        EXPECT_EQ(home.wallet["energy"], energy - lost);
    }

    // A ticket is refunded, even for a match against the computer.
    RunFlow(Communicator()->DebugSetCampaignProgress("chapter_2_normal", 1));
    const int tickets = home.wallet["pvp_energy"];
    for (int tries = 0; tries < 2; tries++)
    {
        StartBattle("pvp_arena_1");
        EXPECT_EQ(home.wallet["pvp_energy"], tickets - 1);
        RunFlow(Communicator()->WorldInit(true));
        EXPECT_EQ(home.wallet["pvp_energy"], tickets);
    }
}

TEST_F(Evening, ALostTicketIsNoReward)
{
    StartUp();
    RunFlow(Communicator()->DebugSetCampaignProgress("chapter_2_normal", 1));
    for (int tries = 0; tries < 2; tries++)
    {
        const std::string battle = StartBattle("pvp_arena_1");
        sim::BattleLog log{.levelId = "pvp_arena_1", .durationInSecs = 20};
        log.playerLogs = {{.playerId = home.account->Id}};
        EXPECT_TRUE(RunFlow(Communicator()->EndBattle(battle, home.account->Id, log))->Rewards.empty());
    }
}

TEST_F(Evening, EndsWithTheRightBalances)
{
    StartUp();
    for (const std::string& request : home.asked) EXPECT_EQ(home.asked.count(request), 1u) << request;
    const int fullEnergy = gameData.GetItem<SO_AccountLevelData>("1")->EnergyCap;
    EXPECT_EQ(home.wallet["energy"], fullEnergy);
    EXPECT_EQ(RunFlow(Communicator()->StartBattle("level_1_2", false, {}))->Result,
              StartBattleResult::ErrorLevelLocked);

    for (const int slot : {0, 1}) RunFlow(Communicator()->SetTeam("", "New", slot, {{HeroUniqueId("7")}}));
    RunFlow(Communicator()->SetTeam("team_2", "Mine", 1, {{HeroUniqueId("7"), HeroUniqueId("8")}}));
    EXPECT_EQ(home.teams, (std::map<std::string, int>{{"team_1", 5}, {"team_2", 2}, {"team_3", 1}}));
    EXPECT_EQ(RunFlow(Communicator()->TryPurchase("offer_recruitment_tome", "", false))->Result,
              PurchaseResult::NotEnoughCurrency);
    Amounts balances = home.wallet;
    for (const std::string level : {"level_1_1", "level_1_2", "level_1_3"})
    {
        Add(balances, FirstVictory(LevelRow(level)));
        const std::string battle = StartBattle(level);
        if (level == "level_1_2") MakeTrouble("compressed");
        EXPECT_EQ(Win(level, battle)->Result, EndBattleResult::Success);
        EXPECT_EQ(Win(level, battle)->Result, EndBattleResult::ErrorUnknownBattle) << "rewards come once";
    }
    EXPECT_EQ(home.asked.count("LoginRequest"), 2u);
    EXPECT_EQ(player->story, "");
    EXPECT_EQ(home.campaigns["chapter_1_normal"], 3);
    EXPECT_EQ(home.wallet, balances);

    // There is one gift a day, by the account's clock.
    const auto takeGift = [&] { return RunFlow(Communicator()->TryPurchase("offer_daily_gift", "", false))->Result; };
    EXPECT_EQ(takeGift(), PurchaseResult::Success);
    EXPECT_EQ(takeGift(), PurchaseResult::UnknownOffer);
    RunFlow(Communicator()->DebugGiveCurrency("energy", -home.wallet["energy"]));
    clock.Advance(5 * 3600 * Constants(gameData).GetEnergyRegenTimeInHours() + 1);
    RunFlow(Communicator()->CheckEnergyRegen());
    EXPECT_EQ(home.wallet["energy"], 5);
    RunFlow(Communicator()->DebugSetTimeOffset(1, 0, 0));
    EXPECT_EQ(home.account->TimeOffsetDays, 1);
    RunFlow(Communicator()->CheckEnergyRegen());
    EXPECT_EQ(home.wallet["energy"], fullEnergy);
    EXPECT_EQ(RunFlow(Communicator()->CheckCampaignResets())->Result, CheckCampaignResetsResult::ResetDaily);
    EXPECT_EQ(takeGift(), PurchaseResult::Success);

    const auto& next = *gameData.GetItem<SO_AccountLevelData>("2");
    const int missing = next.AccountXP - home.wallet["account_xp_currency"];
    RunFlow(Communicator()->DebugGiveCurrency("account_xp_currency", missing));
    EXPECT_EQ(RunFlow(Communicator()->LevelUpAccount())->Result, LevelUpAccountResult::Success);
    EXPECT_EQ(RunFlow(Communicator()->LevelUpAccount())->Result, LevelUpAccountResult::ErrorDidNotLevelUp);
    EXPECT_EQ(home.account->Level, 2);
    const Amounts gift = AmountsIn(OfferRow("offer_daily_gift").Items);
    Add(balances, gift, 2);
    balances["account_xp_currency"] = 0;
    balances["energy"] = fullEnergy + gift.at("energy"); // of the second day
    Add(balances, AmountsIn(next.Rewards));
    EXPECT_EQ(home.wallet, balances);
}

TEST_F(Evening, GoesOnAfterTrouble)
{
    StartUp();
    const auto askAgain = [&] {
        const auto level = Communicator()->LevelUpAccount();
        EXPECT_TRUE(RunThroughTimeUntil(clock, [&] { return !level.IsRunning(); }));
        return home.asked.count("LevelUpAccountRequest");
    };
    MakeTrouble("500");
    EXPECT_EQ(askAgain(), 2u);
    MakeTrouble("expired");
    EXPECT_EQ(askAgain(), 4u);
    Communicator()->DebugForceExpireSession();
    EXPECT_TRUE(RunUntil([&] { return home.asked.count("LoginRequest") == 3; }));
    EXPECT_EQ(askAgain(), 5u);
    MakeTrouble("maintenance");
    EXPECT_TRUE(RunFlow(Communicator()->CheckForPlannedMaintenance())->PlannedMaintenance);

    // One of the first two requests gets no answer. This test doesn't wait a minute for it.
    MakeTrouble("timeout");
    HttpRequest request{"POST", sample.Url() + "msg"};
    const auto bytes = PackMessage(RequestT{.MessageType = MessageTypeOf<PingRequestT>().id});
    request.body.assign(bytes.begin(), bytes.end());
    const auto first = WebRequestSender::SendHttpRequest(request);
    const auto second = WebRequestSender::SendHttpRequest(request);
    RunFlow(WhenAny(first, second));
    EXPECT_EQ(RunFlow(WebRequestSender::SendHttpRequest(request))->status, 200);
    EXPECT_NE(first.IsRunning(), second.IsRunning());
}

TEST_F(Evening, PaysOnceThoughTheAnswerIsLost)
{
    StartUp();
    RunFlow(Communicator()->DebugGiveCurrency("hard_currency", 500));
    for (const char* currency : {"xp_currency", "soft_currency"})
        RunFlow(Communicator()->DebugGiveCurrency(currency, 10'000));
    Amounts balances = home.wallet;
    const auto askInVain = [&](auto ask) {
        MakeTrouble("lost");
        const auto reply = ask();
        EXPECT_TRUE(RunThroughTimeUntil(clock, [&] { return player->dialog.has_value(); }));
        MakeTrouble("over");
        player->Reconnect();
        EXPECT_TRUE(RunThroughTimeUntil(clock, [&] { return !reply.IsRunning(); }));
        EXPECT_EQ(static_cast<int>(reply.Get()->Result), 0);
    };
    askInVain([&] { return Communicator()->TryPurchase("offer_energy", "", false); });
    Add(balances, AmountsIn(OfferRow("offer_energy").Price), -1);
    askInVain([&] { return Communicator()->LevelUpHero(HeroUniqueId("7"), 2); });
    const auto& levels = *gameData.GetItem<SO_HeroLevelData>("4"); // the hero has four stars
    for (const int gained : {0, 1}) Add(balances, AmountsIn(levels.at(gained).HeroCost), -1);
    const std::string battle = StartBattle("level_1_1");
    askInVain([&] {
        sim::BattleLog log{.levelId = "level_1_1", .durationInSecs = 150};
        log.playerLogs = {{.playerId = home.account->Id, .won = true, .starsEarned = 3}};
        return Communicator()->EndBattle(battle, home.account->Id, log);
    });
    Add(balances, FirstVictory(LevelRow("level_1_1")));
    RunFlow(Communicator()->GetCurrencies());
    for (const char* currency : {"hard_currency", "soft_currency", "xp_currency"})
        EXPECT_EQ(home.wallet[currency], balances[currency]) << currency;
}
