#pragma once
// The classic summoning screen: a banner with its prices. "ui-screen-summoning"
//
//     co_await SummoningScreen::Show();
#include "toolkit/screens/ScreenController.h"
#include "widgets/NavigationController.h"

class CurrencyWidget;
class ZorvikText;

namespace data
{
struct CurrencyDataT;
}

namespace collectibles
{
class SummoningScreen : public ScreenController, public INavigatable, public IHasNavigationController
{
    REFLECTED(SummoningScreen)
  public:
    struct InitData
    {
        std::string CoreTypeOverride, CurrencyOverride;
        bool ShowTenSummon = true;
        Instruction NavigationInstruction;
    };

    static Task<> Show(Instruction navigationInstruction = nullptr);

    // Returns how much of a currency comes with a hero from a scroll.
    static int GetHeroPullCurrencyAmount(const std::string& heroId, const std::string& currencyId);
    static int AddHeroPullCurrency(const std::string& lootTableId, const std::string& heroId,
                                   const std::string& currencyId);

    // Return prices as text. GetBaseSummonCost and GetMultiSummonCost take the first offer that the player can afford,
    // or else the last; they return an empty text if there is no offer.
    static std::string ListedSpritedCurrencyCostBuilder(const data::CurrencyDataT& currency, int amount, bool prettify);
    std::string GetBaseSummonCost(const std::vector<std::string>& currencies); // the banner shows the price's currency
    static std::string GetMultiSummonCost(const std::vector<std::string>& currencies, int multiCount,
                                          bool multiOverride); // the prices are for all summons together
    void SetBannerCurrency(const std::string& currencyId);     // an empty id hides it

    Tag GetBackButtonTag() const override { return Tag::Summon_BackButton; }
    Instruction ExtractNavigationInstruction(const Any& userData) const override;
    Task<bool> TryNavigate(std::string, Instruction) override { return DoneTask(false); }

    Task<> OnBeginScreen(Any userData) override;

  private:
    Task<> OnBackButton();
    Task<> OnRatesButton();
    Task<> ShowBannerIcon(std::string currencyId);

    Ref<ZorvikButton> _bannerMultiSummonButton;
    Ref<NavigationController> _navController;
    Ref<CurrencyWidget> _bannerCurrencyWidget;
    Ref<engine::Image> _bannerCurrencyImage;
    Ref<ZorvikText> _bannerCurrencyInlineSprite;
    std::string _bannerCurrency;
};
} // namespace collectibles
