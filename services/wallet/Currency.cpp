#include "services/wallet/Currency.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/Words.h"
#include "engine/draw/Sprite.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/rewards/Parsing.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Resources.h"
#include <algorithm>
#include <cmath>

using data::CurrencyDataT;

const CurrencyDataT* Currency::GetData(std::string_view id)
{
    return Row<SO_CurrencyData>(id);
}

std::string Currency::GetName(const CurrencyDataT& currency, std::int64_t amount)
{
    const std::string plural = amount < 2 ? "" : TranslateOr(currency.TitlePluralId, "");
    return plural.empty() ? TranslateOr(currency.TitleId, "") : plural;
}

Task<std::shared_ptr<const engine::Sprite>> Currency::LoadCurrencyIcon(const CurrencyDataT* currency,
                                                                       bool widgetVersion)
{
    const std::string icon = !currency ? "" : widgetVersion ? currency->WidgetIcon.Str() : currency->Icon.Str();
    if (!icon.empty()) return LoadToGroup<engine::Sprite>(icon, "ui_menus");
    if (currency)
        Logger::Error("currency is missing icon", Owner::Tag10, {{"title", currency->TitleId}});
    else
        Logger::Error("CurrencyData is null", Owner::Tag10);
    return DoneTask(std::shared_ptr<const engine::Sprite>());
}

// --- Prices

CurrencyPairs Currency::ParseCurrencyRequirements(std::string_view requirements)
{
    return Parsing::ParseCurrencyRequirements(requirements);
}

void Currency::AddTo(CurrencyPairs& total, const CurrencyPairs& more)
{
    for (const CurrencyPair& pair : more)
        if (const auto known = std::ranges::find(total, pair.id, &CurrencyPair::id); known != total.end())
            known->quantity += pair.quantity;
        else
            total.push_back(pair);
}

CurrencyPairs Currency::GetStoreOfferCurrencyInfo(const data::StoreOfferDataT* offer)
{
    return offer ? ParseCurrencyRequirements(offer->Price.Str()) : CurrencyPairs();
}

std::vector<const data::StoreOfferDataT*> Currency::GetValidPrioritizedStoreData(const std::vector<std::string>& ids)
{
    const auto& gameData = The<AbGameDataService>();
    std::vector<const data::StoreOfferDataT*> offers;
    for (const std::string& id : ids)
    {
        const auto* offer = !id.empty() ? gameData.GetItem<SO_StoreOfferData>(id) : nullptr;
        if (offer && (offer->Timespans.empty() || TimeSpanHelper::GetCurrentActiveTimespan(offer->Timespans)))
            offers.push_back(offer);
    }
    const auto priority = [](const auto* offer) {
        return std::pair(offer->DisplayPriority == 0, offer->DisplayPriority);
    };
    StableSort(offers, [&](const auto* a, const auto* b) { return priority(a) < priority(b); }); // 0 is none: last
    return offers;
}

static std::string AmountText(int amount, bool prettify)
{
    return prettify ? Currency::PrettifyQuantity(amount, true) : std::to_string(amount);
}

std::string Currency::SimpleCurrencyCostBuilder(const CurrencyDataT& currency, int amount, bool prettify)
{
    return Format("{0} x{1}", GetName(currency, amount), AmountText(amount, prettify));
}

std::string Currency::SpritedCurrencyCostBuilder(const CurrencyDataT& currency, int amount, bool prettify)
{
    if (currency.InlineSprite.Str().empty()) return SimpleCurrencyCostBuilder(currency, amount, prettify);
    return Format("<sprite name={0}> {1}", currency.InlineSprite.Str(), AmountText(amount, prettify));
}

std::string Currency::BuildCostString(const CurrencyPairs& cost, CostBuilder customOutput, bool prettify,
                                      std::string_view delimiter, const std::string& altFreeTextId)
{
    std::string text;
    for (const CurrencyPair& pair : cost)
    {
        if (pair.quantity <= 0) continue;
        if (!text.empty()) text += delimiter;
        const auto* currency = GetData(pair.id);
        text += currency ? customOutput(*currency, pair.quantity, prettify)
                         : Format("{0} x{1}", pair.id, AmountText(pair.quantity, prettify));
    }
    if (!text.empty()) return text;
    return TranslateOr(Trim(altFreeTextId).empty() ? "shop_price_cash_free" : altFreeTextId, "");
}

std::string Currency::MissingText(const std::string& currencyId, int needed)
{
    const CurrencyDataT& row = *GetData(currencyId);
    const std::string name = GetName(row, 2), sprite = row.InlineSprite.Str();
    const int owned = The<WalletService>().GetCurrency(currencyId);
    const auto amount = [](int value) { return PrettifyQuantity(value, false); };
    return needed > owned ? Translate("desc_missing", sprite, name, amount(needed - owned), amount(owned))
                          : Translate("desc_not_enough", sprite, name, amount(owned));
}

// --- Amounts

static constexpr const char* suffixes[] = {"", "k", "m", "b"};
static constexpr std::int64_t billion = 1'000'000'000;

// Rounds down, in single precision: 999,999,999 becomes "1000m", and 2,100 "2.09k".
static std::string Shorten(float quantity, float divisor, const char* suffix)
{
    return Format("{0:0.##}{1}", std::floor(quantity / divisor * 100) / 100, suffix);
}

std::string Currency::PrettifyQuantity(std::int64_t quantity, bool minimize)
{
    if (quantity < 1000 || !minimize) return Format("{0:N0}", quantity);
    if (quantity >= billion) return Format("{0}b", quantity / billion);
    const bool isMillion = quantity >= 1'000'000;
    return Shorten(static_cast<float>(quantity), isMillion ? 1'000'000.f : 1000.f, suffixes[isMillion ? 2 : 1]);
}

std::string Currency::PrettifyQuantity(float quantity, bool minimize)
{
    if (!(quantity > 1000) || !minimize) return Format("{0:0.######}", quantity);
    int unit = 1;
    float divisor = 1000;
    for (; unit < 3 && divisor * 1000 < quantity; unit++) divisor *= 1000;
    return unit == 3 ? Format("{0:0.######}b", quantity / divisor) : Shorten(quantity, divisor, suffixes[unit]);
}

std::string Currency::PrettifyQuantity(std::string_view currencyId, std::int64_t quantity)
{
    return PrettifyQuantity(quantity, currencyId != "hard_currency");
}

// --- Materials of elements and roles

bool Currency::IsElementalCurrency(std::string_view currencyId)
{
    const auto tiers = Constants().ElementalMaterialTiers();
    return std::ranges::any_of(tiers, [&](const auto& tier) { return ToLower(tier) == ToLower(currencyId); });
}

std::string Currency::ConvertElementalCurrency(data::ElementSystemTypes element, std::string_view baseCurrencyId)
{
    const auto* row = Row<SO_ElementsData>(ToLower(data::EnumNameElementSystemTypes(element)));
    const auto tiers = Constants().ElementalMaterialTiers();
    const auto place = static_cast<std::size_t>(std::ranges::find(tiers, baseCurrencyId) - tiers.begin());
    return row && place < std::min(tiers.size(), row->ElementMats.size()) ? row->ElementMats[place].Str() : "";
}

template <class Convert>
static void ConvertEach(CurrencyPairs& currencies, Convert convert)
{
    for (CurrencyPair& pair : currencies)
        if (std::string own = convert(pair.id); !own.empty()) pair.id = std::move(own);
}

void Currency::ConvertElementalCurrencies(data::ElementSystemTypes element, CurrencyPairs& currencies)
{
    ConvertEach(currencies, [&](const std::string& id) { return ConvertElementalCurrency(element, id); });
}

using RoleMaterials = data::HeroRoleSkillMaterialsDataT;
static constexpr std::pair<std::string_view, Text RoleMaterials::*> roleMaterials[] = {
    {"skill_potion_role_token_t1", &RoleMaterials::SkillPotionRoleTokenT1},
    {"skill_potion_role_token_t2", &RoleMaterials::SkillPotionRoleTokenT2},
    {"skill_potion_role_token_t3", &RoleMaterials::SkillPotionRoleTokenT3},
    {"skill_potion_role_token_t4", &RoleMaterials::SkillPotionRoleTokenT4},
    {"skill_potion_role_token_t5", &RoleMaterials::SkillPotionRoleTokenT5},
    {"skill_potion_role_token_t6", &RoleMaterials::SkillPotionRoleTokenT6},
    {"skill_potion_role_resource_1", &RoleMaterials::SkillPotionRoleResource1},
    {"skill_potion_role_resource_2", &RoleMaterials::SkillPotionRoleResource2}};

static Text RoleMaterials::* MaterialOf(std::string_view currencyId)
{
    const auto material = std::ranges::find(roleMaterials, currencyId, [](const auto& each) { return each.first; });
    return material == std::end(roleMaterials) ? nullptr : material->second;
}

bool Currency::IsRoleCurrency(std::string_view currencyId)
{
    return MaterialOf(currencyId) != nullptr;
}

std::string Currency::ConvertRoleCurrency(data::Role role, std::string_view baseCurrencyId)
{
    const auto material = MaterialOf(baseCurrencyId);
    const auto* row = material ? Row<SO_HeroRoleSkillMaterialsData>(data::EnumNameRole(role)) : nullptr;
    return row ? (row->*material).Str() : "";
}

void Currency::ConvertRoleCurrencies(data::Role role, CurrencyPairs& currencies)
{
    ConvertEach(currencies, [&](const std::string& id) { return ConvertRoleCurrency(role, id); });
}
