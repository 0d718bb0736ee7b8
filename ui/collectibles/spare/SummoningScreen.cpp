#include "ui/collectibles/spare/SummoningScreen.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "engine/ui/Image.h"
#include "services/GameDefs.h"
#include "services/rewards/LootTable.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include "shell/OverlayManager.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/CurrencyWidget.h"
#include "widgets/InformationDialogs.h"
#include <algorithm>

using namespace engine;

namespace collectibles
{
REFLECT(SummoningScreen, ScreenController, Field(_bannerMultiSummonButton), Method(OnRatesButton),
        Field(_navController), Field(_bannerCurrencyWidget), Field(_bannerCurrencyImage),
        Field(_bannerCurrencyInlineSprite))

static constexpr const char* standardCoreType = "summoning_scroll";

// --- the screen

Task<> SummoningScreen::Show(Instruction navigationInstruction)
{
    const auto& wallet = The<WalletService>();
    const auto& overrides = SO_GameDefs::Current().OVERRIDING_SUMMON_CURRENCIES;
    const auto found =
        std::ranges::find_if(overrides, [&](const std::string& id) { return wallet.HasCurrency(id, 1); });
    const std::string currency = found == overrides.end() ? "" : *found;
    if (!currency.empty())
        Logger::Info("Detected FAKE OVERRIDE currency in wallet! <b>" + currency + "</b>: using it as an override!",
                     Owner::Default, {}, ReportingMethod::LocalOnly);
    return The<ScreenDirector>().PushScreenWithAddress(
        "ui-screen-summoning", InitData{currency, currency, currency.empty(), std::move(navigationInstruction)});
}

Instruction SummoningScreen::ExtractNavigationInstruction(const Any& userData) const
{
    const auto* init = userData.Get<InitData>();
    return init ? init->NavigationInstruction : nullptr;
}

Task<> SummoningScreen::OnBeginScreen(Any userData)
{
    const auto* init = userData.Get<InitData>();
    _bannerMultiSummonButton->Host()->SetActive(!init || init->ShowTenSummon);
    SetBannerCurrency(init && !init->CurrencyOverride.empty() ? init->CurrencyOverride : standardCoreType);
    _navController->SetBackButtonOverrideAction(ButtonAction::To<&SummoningScreen::OnBackButton>(this));
    The<OverlayManager>().RequestHideLoadingOverlay();
    FollowInstruction(this, std::move(userData)).Forget();
    return DoneTask();
}

Task<> SummoningScreen::OnBackButton()
{
    return The<ScreenDirector>().PopScreen();
}

Task<> SummoningScreen::OnRatesButton()
{
    return SummonRatesDialog::Show("recruitment_tome");
}

// --- the banner's currency

void SummoningScreen::SetBannerCurrency(const std::string& currencyId)
{
    static const std::set<std::string> scrolls{
        "summoning_scroll",          "recruitment_scroll", "legendary_scroll",         "mythic_scroll",
        "shard_limited_time_scroll", "shard_l_d_scroll",   "meta_tutorial_1_currency", "meta_tutorial_2_currency"};
    _bannerCurrency = currencyId;
    const auto* currency = currencyId.empty() ? nullptr : Currency::GetData(currencyId);
    _bannerCurrencyWidget->Host()->SetActive(currency != nullptr);
    if (!currency) return;
    _bannerCurrencyWidget->ResetTargetCurrency(currencyId);
    const bool isScroll = scrolls.contains(currencyId);
    _bannerCurrencyInlineSprite->Host()->SetActive(isScroll);
    _bannerCurrencyImage->Host()->SetActive(false);
    if (isScroll)
        _bannerCurrencyInlineSprite->SetText(Format("<sprite name={0}>", currency->InlineSprite.Str()));
    else
        ShowBannerIcon(currencyId).Forget();
}

Task<> SummoningScreen::ShowBannerIcon(std::string currencyId)
{
    const auto icon = co_await Currency::LoadCurrencyIcon(Currency::GetData(currencyId));
    if (!icon || currencyId != _bannerCurrency) co_return;
    _bannerCurrencyImage->SetSprite(icon);
    _bannerCurrencyImage->Host()->SetActive(true);
}

// --- currency that comes with heroes

int SummoningScreen::GetHeroPullCurrencyAmount(const std::string& heroId, const std::string& currencyId)
{
    return AddHeroPullCurrency(standardCoreType, heroId, currencyId);
}

int SummoningScreen::AddHeroPullCurrency(const std::string& lootTableId, const std::string& heroId,
                                         const std::string& currencyId)
{
    int amount = 0;
    const LootTable::Rows* rows = LootTable::GetRows(lootTableId);
    for (const data::LootTableDataT& row : rows ? *rows : LootTable::Rows())
    {
        if (row.HeroKey.Str().find(heroId) != std::string::npos)
            for (const CurrencyPair& pair : Currency::ParseCurrencyRequirements(row.CurrencyKey))
                if (pair.id == currencyId) amount += pair.quantity;
        if (!row.LootTableKey.Str().empty()) amount += AddHeroPullCurrency(row.LootTableKey, heroId, currencyId);
    }
    return amount;
}

// --- prices

static CurrencyPairs PriceOf(const data::StoreOfferDataT* offer, int count)
{
    CurrencyPairs price = Currency::GetStoreOfferCurrencyInfo(offer);
    for (CurrencyPair& pair : price) pair.quantity *= count;
    return price;
}

static std::string ChooseCost(const std::vector<std::string>& offerIds, int count, const char* noOptions)
{
    const auto offers = Currency::GetValidPrioritizedStoreData(offerIds);
    CurrencyPairs otherwise = offers.empty() ? CurrencyPairs() : PriceOf(offers.back(), count);
    if (otherwise.empty())
    {
        Logger::Error(offerIds.empty() ? noOptions : "Invalid default Summon Currency Option", Owner::Default);
        return {};
    }
    const auto& wallet = The<WalletService>();
    const auto toText = [](const CurrencyPairs& price) {
        return Currency::BuildCostString(price, &Currency::SpritedCurrencyCostBuilder, false, " ");
    };
    for (const auto* offer : offers)
    {
        const CurrencyPairs price = PriceOf(offer, count);
        if (price.empty())
        {
            Logger::Warning("invalid Summon Currency Option", Owner::Default, {{"storeId", offer->Id}});
            continue;
        }
        if (price[0].id == otherwise[0].id) otherwise[0].quantity = std::min(otherwise[0].quantity, price[0].quantity);
        if (wallet.HasCurrencies(price)) return toText(price);
    }
    return toText(otherwise);
}

std::string SummoningScreen::ListedSpritedCurrencyCostBuilder(const data::CurrencyDataT& currency, int amount,
                                                              bool prettify)
{
    const std::string cost = Currency::SpritedCurrencyCostBuilder(currency, amount, prettify);
    return TranslateOr("summon_results_popup_item", cost, cost);
}

std::string SummoningScreen::GetBaseSummonCost(const std::vector<std::string>& currencies)
{
    std::string banner;
    for (const auto* offer : Currency::GetValidPrioritizedStoreData(currencies))
        if (const auto price = PriceOf(offer, 1); banner.empty() && !price.empty() && price[0].id != "hard_currency")
            banner = price[0].id;
    SetBannerCurrency(banner);
    return ChooseCost(currencies, 1, "Invalid Summon currency options");
}

std::string SummoningScreen::GetMultiSummonCost(const std::vector<std::string>& currencies, int multiCount,
                                                bool multiOverride)
{
    return ChooseCost(currencies, multiOverride ? 1 : multiCount, "invalid Summon currency options");
}
} // namespace collectibles
