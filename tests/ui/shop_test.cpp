#include "net/ServerCommunicator.h"
#include "services/above/IShopDialogs.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/Tagger.h"
#include "ui/heroes/HeroPreviewController.h"
#include "ui/store/ShopOfferCell.h"
#include "ui/store/ShopScreen.h"

using namespace engine;

namespace
{
class Shop : public SampleScreens
{
  protected:
    net::ServerCommunicator& server = The<net::ServerCommunicator>();
    IShopDialogs& dialogs = The<IShopDialogs>();

    static int Has(const char* currency) { return The<WalletService>().GetCurrency(currency); }

    void OpenStore()
    {
        Finish(server.DebugSetCampaignProgress("chapter_1_normal", 4));
        Settle("unlocked");
    }

    void OpenShop(const char* aisle)
    {
        OpenStore();
        Finish(ShowRoute("ui-screen-shop", NavigationInstruction::From(aisle)));
        Settle(aisle);
    }

    static const SceneObject* Offer(const char* id)
    {
        const Tagger* tagger = The<TagRegistry>().Find(Tag::Shop_Offer, id);
        return tagger ? tagger->Host() : nullptr;
    }

    // Gives the player the gems for buying an offer twice, and returns its price.
    int GiveGemsForTwo(const char* offer)
    {
        const int price = PriceOf(offer).at("hard_currency");
        Finish(server.DebugGiveCurrency("hard_currency", 2 * price));
        return price;
    }

    // Returns the first offer in the open aisle.
    const store::ShopOfferCellState& FirstCell() const
    {
        return *On(director->GetCurrentScreen(), "Offers/Content")->GetInChildren<store::ShopOfferCellState>().front();
    }

    void CloseDialog(const char* button)
    {
        TapOn(On(director->GetCurrentDialog(), button));
        Settle("closed");
    }

    // Taps an offer that costs gems, and returns the button that confirms the purchase.
    const SceneObject* BuyButtonOf(const char* offer)
    {
        TapOn(Offer(offer));
        Settle("asked");
        return On(director->GetCurrentDialog(), "Panel/Content/Offer/Buy");
    }
};
} // namespace

TEST_F(Shop, ThereIsAGiftEveryDay)
{
    OpenShop("featured");
    const int gold = Has("soft_currency");
    TapOn(Offer("offer_daily_gift"));
    TapOn(Offer("offer_daily_gift")); // a fast second tap
    Settle("gift");
    EXPECT_EQ(director->GetCurrentDialogKey(), "rewards");
    EXPECT_EQ(Has("soft_currency"), gold + ItemsOf("offer_daily_gift").at("soft_currency"));
    Finish(director->PopAllDialogs(false));
    EXPECT_TRUE(FirstCell().IsSoldOut());

    // The player stays past midnight.
    for (int hour = 0; hour < 24; hour++)
    {
        Frame(3600);
        Wait(0.1);
    }
    Settle("next_day");
    EXPECT_TRUE(FirstCell().IsClaimable());
}

TEST_F(Shop, ADotIsThereForTheFirstLookOfTheDay)
{
    OpenShop("featured");
    EXPECT_TRUE(FirstCell().HasDot());
    TapOn(The<TagRegistry>().Find(Tag::Shop_Tab, "tomes")->Host());
    Settle("elsewhere");
    TapOn(The<TagRegistry>().Find(Tag::Shop_Tab, "featured")->Host());
    Settle("seen");
    EXPECT_FALSE(FirstCell().HasDot());
}

TEST_F(Shop, EnergyCanBeBoughtInPlace)
{
    EXPECT_FALSE(Finish(dialogs.ShowInlineShop("energy"))); // the shop isn't open yet
    TapOn(On(director->GetCurrentScreen(), "Energy/Add"));
    Settle("no_shop");
    EXPECT_EQ(director->GetCurrentDialogKey(), "generic_dialog") << "the plus says so";
    Finish(director->PopAllDialogs(false));
    OpenStore();
    EXPECT_FALSE(Finish(dialogs.ShowInlineShop("hard_currency"))); // nobody sells gems
    const int price = GiveGemsForTwo("offer_energy");
    const int energy = Has("energy"), gems = Has("hard_currency");
    const auto shop = dialogs.ShowInlineShop("energy");
    Settle("inline");
    TapOn(BuyButtonOf("offer_energy"));
    Settle("bought");
    EXPECT_EQ(Has("energy"), energy + ItemsOf("offer_energy").at("energy"));
    EXPECT_EQ(Has("hard_currency"), gems - price);
    Finish(director->PopDialog("ui-screen-rewards"));
    ASSERT_EQ(director->GetCurrentDialogKey(), "shop_inline");
    EXPECT_TRUE(shop.IsRunning()); // the player may want more
    CloseDialog("Panel/Header/Close");
    EXPECT_TRUE(Finish(shop));
    EXPECT_FALSE(director->GetCurrentDialog());
}

TEST_F(Shop, APlayerWithTooLittleGoldGoesOnOnceEnoughIsBought)
{
    OpenStore();
    GiveGemsForTwo("offer_gold");
    const int gold = ItemsOf("offer_gold").at("soft_currency");
    const auto shop = dialogs.ShowInlineShop("soft_currency", Has("soft_currency") + gold);
    Settle("lacking");
    TapOn(BuyButtonOf("offer_gold"));
    Settle("bought_gold");
    Finish(director->PopDialog("ui-screen-rewards"));
    EXPECT_TRUE(Finish(shop));
}

TEST_F(Shop, APurchaseIsPaidOnceThoughTheSessionEnds)
{
    OpenShop("supplies");
    const int price = GiveGemsForTwo("offer_energy");
    const int energy = Has("energy");
    const auto* buy = BuyButtonOf("offer_energy");
    server.SetCanRetryNetworkErrors();
    MakeTrouble("expired");
    TapOn(buy);
    TapOn(buy);
    RunUntil([&] { return Frame(0.01), director->GetCurrentDialogKey() == "rewards"; });
    Settle("bought_after_all");
    EXPECT_EQ(Has("energy"), energy + ItemsOf("offer_energy").at("energy"));
    EXPECT_EQ(Has("hard_currency"), price);
    Finish(director->PopAllDialogs(false));
    Settle("shop_goes_on");
    EXPECT_TRUE(FirstCell().IsClaimable());
}

TEST_F(Shop, APurchaseIsPaidOnceThoughItsAnswerIsLost)
{
    OpenShop("supplies");
    const int price = GiveGemsForTwo("offer_energy");
    const int energy = Has("energy");
    const auto* buy = BuyButtonOf("offer_energy");
    MakeTrouble("lost");
    TapOn(buy);
    Wait(1);
    MakeTrouble("over");
    RunUntil([&] { return Frame(0.01), director->GetCurrentDialogKey() == "rewards"; });
    EXPECT_EQ(Has("energy"), energy + ItemsOf("offer_energy").at("energy"));
    EXPECT_EQ(Has("hard_currency"), price);
}

TEST_F(Shop, TheCallerOfAnOfferHearsWhenItWasSeen)
{
    OpenStore();
    const OfferDetail offer = dialogs.ShowOfferDetail("offer_daily_gift");
    Settle("offered");
    CloseDialog("Panel/Content/Offer/Buy");
    EXPECT_TRUE(Finish(offer.answered));
    ASSERT_EQ(director->GetCurrentDialogKey(), "rewards");
    EXPECT_TRUE(offer.bought.IsRunning());
    Finish(director->PopDialog("ui-screen-rewards"));
    EXPECT_TRUE(Finish(offer.bought));
}

TEST_F(Shop, AnOfferComesBackAfterALookAtItsHeroes)
{
    OpenShop("featured");
    const int price = GiveGemsForTwo("offer_starter");
    const auto* card = Offer("offer_starter")->GetInParents<store::ShopOfferCellState>();
    TapOn(card->Host()->FindChild("Icon")); // the whole card is a button
    Settle("offer");
    CloseDialog("Panel/Buttons/Heroes");
    EXPECT_EQ(director->GetCurrentScreenKey(), "hero_preview");
    Finish(director->PopScreen());
    Settle("offer_again");
    ASSERT_EQ(director->GetCurrentDialogKey(), "shop_offer_detail");
    EXPECT_EQ(Has("hard_currency"), 2 * price);

    CloseDialog("Panel/Content/Offer/Buy");
    RunUntil([&] { return Frame(0.01), director->GetCurrentScreenKey() == "hero_preview"; }); // a new hero is presented
    EXPECT_EQ(Has("hard_currency"), price);
    Settle("his_moment");
    const auto* shown = director->GetCurrentScreen()->Host()->GetInChildren<heroes::BarrackHeroInfo>().front();
    const HeroRecord his = The<HeroService>().GetHeroes("hero_dawn_cleric").back();
    EXPECT_NE(shown->Score().find(std::to_string(his->HeroScore)), std::string::npos)
        << shown->Score() << " instead of " << his->HeroScore;
    Finish(director->PopScreen());
    Settle("the_rest");
    EXPECT_EQ(director->GetCurrentDialogKey(), "rewards");
}
