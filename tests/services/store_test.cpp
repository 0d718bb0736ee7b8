#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/rewardrecords_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "ZorvikCore/TimeService.h"
#include "engine/device/Preferences.h"
#include "net/ServerCommunicator.h"
#include "services/above/IDialogs.h"
#include "services/above/IShopDialogs.h"
#include "services/store/StoreService.h"
#include "services/wallet/WalletService.h"
#include "tests/support/FakeBattle.h"
#include "tests/support/SampleGameTest.h"

using gamemsg::PurchaseResult;

namespace
{
// Records what the player would see, and buys gems when asked to.
struct Dialogs : Service, IDialogs, IShopDialogs
{
    std::string story;
    int gemsBought = 0;

    Dialogs()
    {
        ServicesManager::Delete<IDialogs>(); // the real ones
        ServicesManager::Share<IDialogs>(this);
        ServicesManager::Share<IShopDialogs>(this);
    }

    Task<> Say(std::string text)
    {
        story += text + ", ";
        return DoneTask();
    }

    Task<> ShowMessage(std::string title, std::string) override { return Say(title); }
    Task<bool> Ask(std::string, std::string) override { return DoneTask(true); }
    Task<> ShowLevelUp(int) override { return DoneTask(); }
    Task<> ShowRewards(net::Records<gamemsg::RewardT> rewards) override
    {
        return Say(std::to_string(rewards.size()) + " rewards");
    }
    Task<> ShowPlannedMaintenance(DateTime, std::optional<DateTime>) override { return DoneTask(); }
    Task<> ShowNotEnoughCurrency(std::string currencyId, int) override
    {
        story += "needs " + currencyId + ", ";
        if (gemsBought) co_await The<net::ServerCommunicator>().DebugGiveCurrency(currencyId, gemsBought);
    }

    Task<bool> ShowInlineShop(std::string, int) override { return DoneTask(true); }
    OfferDetail ShowOfferDetail(std::string offerId) override
    {
        Say(offerId).Forget();
        return {DoneTask(false), DoneTask(false)};
    }
    HeroPreview ShowHeroPreview(std::string heroId, HeroPreviewOptions) override { return {DoneTask(), Say(heroId)}; }
    Task<> PopDialogsUntilVictoryDefeat() override { return DoneTask(); }
    void OpenMarketplace(const std::string& offerId) override { Say("marketplace " + offerId).Forget(); }
};

struct Store : SampleGame
{
    StoreService& store = The<StoreService>();
    Dialogs& dialogs = *ServicesManager::Set<Dialogs>(Make<Dialogs>());

    StoreOfferState StateOf(const char* offer) const
    {
        return store.GetOfferState(The<AbGameDataService>().GetItem<SO_StoreOfferData>(offer));
    }
};
} // namespace

TEST_F(Store, SellsWhatThePlayerCanPayAndHelpsWithTheRest)
{
    EXPECT_EQ(Finish(store.TryPurchase("offer_starter", "shop")), PurchaseResult::NotEnoughCurrency);
    EXPECT_EQ(std::exchange(dialogs.story, ""), "needs hard_currency, ");

    const int price = PriceOf("offer_starter").at("hard_currency");
    dialogs.gemsBought = 2 * price;
    const auto purchase = store.TryPurchase("offer_starter", "shop");
    EXPECT_EQ(StateOf("offer_starter"), StoreOfferState::PurchasePending);
    EXPECT_EQ(Finish(store.TryPurchase("offer_starter", "shop")), std::nullopt); // a fast second tap
    EXPECT_EQ(Finish(purchase), PurchaseResult::Success);
    EXPECT_EQ(dialogs.story, "needs hard_currency, hero_dawn_cleric, 2 rewards, ");
    EXPECT_EQ(The<WalletService>().GetCurrency("hard_currency"), price);
    EXPECT_EQ(StateOf("offer_starter"), StoreOfferState::SoldOut);
    EXPECT_TRUE(store.HasPurchasedStoreOfferId("offer_starter"));

    dialogs.story.clear();
    EXPECT_EQ(Finish(store.TryPurchase("offer_starter", "shop")), PurchaseResult::UnknownOffer);
    EXPECT_EQ(dialogs.story, "shop_purchase_unknown_offer_title, ");
    EXPECT_EQ(Finish(store.TryPurchase("nonsense", "shop")), std::nullopt);
}

TEST_F(Store, SellsForGemsThatAreStillOnTheirWay)
{
    const int price = PriceOf("offer_starter").at("hard_currency");
    const auto gift = The<net::ServerCommunicator>().DebugGiveCurrency("hard_currency", price);
    EXPECT_EQ(Finish(store.TryPurchase("offer_starter", "shop")), PurchaseResult::Success);
    EXPECT_EQ(dialogs.story, "hero_dawn_cleric, 2 rewards, ");
}

TEST_F(Store, SaysNothingToAPlayerWhoIsInABattleByNow)
{
    FakeBattle battle;
    ServicesManager::Share<IBattle>(&battle);
    battle.isRunning = true;
    EXPECT_EQ(Finish(store.TryPurchase("offer_starter", "shop")), PurchaseResult::NotEnoughCurrency);
    EXPECT_EQ(Finish(store.TryPurchase("offer_daily_gift", "shop")), PurchaseResult::Success);
    EXPECT_EQ(dialogs.story, "");
}

TEST_F(Store, DotsLeadToNewOffersOnceADay)
{
    EXPECT_EQ(store.GetBadgedOffers(), std::set<std::string>{"offer_daily_gift"});
    EXPECT_TRUE(store.HaveAnyBadgedAislesNotBeenSeenToday());
    store.SetAisleAsSeenToday("featured");
    EXPECT_FALSE(store.HaveAnyBadgedAislesNotBeenSeenToday());

    The<net::ServerCommunicator>().UpdateNotifiedStoreOffers({"offer_daily_gift"}, 60);
    Wait(0.1);
    EXPECT_TRUE(store.GetBadgedAisles().empty());

    engine->Part<engine::Preferences>().Set("shop_aisle_red_dots", "nonsense");
    EXPECT_TRUE(store.GetSeenShopAisles().empty());
    EXPECT_EQ(TestLog::Lines("Was not able to retrieve shop aisles that were seen today. Resetting them.").size(), 1u);
}

TEST_F(Store, OffersSomethingByItselfNowAndThen)
{
    auto& server = The<net::ServerCommunicator>();
    EXPECT_FALSE(Finish(store.CheckPopups(data::StorePopupFlags::HOME))); // the player has only just begun
    Finish(server.DebugSetCampaignProgress("chapter_1_normal", 4));
    EXPECT_FALSE(Finish(store.CheckPopups(data::StorePopupFlags::NONE)));
    EXPECT_TRUE(Finish(store.CheckPopups(data::StorePopupFlags::HOME)));
    EXPECT_EQ(dialogs.story, "offer_starter, ");
    EXPECT_FALSE(Finish(store.CheckPopups(data::StorePopupFlags::LEVELSELECT))); // not again so soon
}
