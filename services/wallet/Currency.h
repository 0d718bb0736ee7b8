#pragma once
// Names and pictures of currencies, and texts for amounts and prices.
//
//     Currency::PrettifyQuantity(12'345, true)                                   // "12.34k"
//     Currency::BuildCostString(cost, &Currency::SpritedCurrencyCostBuilder, true, ", ")
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Flow.h"
#include "services/wallet/CurrencyPair.h"
#include <cstdint>
#include <memory>
#include <string_view>

namespace data
{
struct CurrencyDataT;
struct StoreOfferDataT;
} // namespace data

namespace engine
{
class Sprite;
}

struct Currency
{
    static const data::CurrencyDataT* GetData(std::string_view id);
    static bool IsValidCurrency(std::string_view id) { return GetData(id) != nullptr; }

    static std::string GetName(const data::CurrencyDataT& currency, std::int64_t amount = 1);

    // Returns null, and logs an error, if there is no picture. The normal one doesn't replace a missing small one.
    static Task<std::shared_ptr<const engine::Sprite>> LoadCurrencyIcon(const data::CurrencyDataT* currency,
                                                                        bool widgetVersion = false);

    // Parses prices as game data write them: "soft_currency 100, hard_currency 5".
    static CurrencyPairs ParseCurrencyRequirements(std::string_view requirements);
    static void AddTo(CurrencyPairs& total, const CurrencyPairs& more); // merges equal currencies
    static CurrencyPairs GetStoreOfferCurrencyInfo(const data::StoreOfferDataT* offer);

    // Returns those of the offers that are on sale now, sorted by priority.
    static std::vector<const data::StoreOfferDataT*> GetValidPrioritizedStoreData(const std::vector<std::string>& ids);

    // Return "Gold x1.5k", or the amount after the currency's picture.
    static std::string SimpleCurrencyCostBuilder(const data::CurrencyDataT& currency, int amount, bool prettify);
    static std::string SpritedCurrencyCostBuilder(const data::CurrencyDataT& currency, int amount, bool prettify);

    // Joins the parts of a price by the delimiter. For an empty price, returns "free", or the text with the given key.
    using CostBuilder = std::string (*)(const data::CurrencyDataT& currency, int amount, bool prettify);
    static std::string BuildCostString(const CurrencyPairs& cost, CostBuilder customOutput, bool prettify,
                                       std::string_view delimiter, const std::string& altFreeTextId = {});

    static std::string MissingText(const std::string& currencyId, int needed); // "You need 1,500 more Gold. …"

    // Returns "1.5k" if `minimize`, otherwise "1,500".
    static std::string PrettifyQuantity(std::int64_t quantity, bool minimize);
    static std::string PrettifyQuantity(int quantity, bool minimize)
    {
        return PrettifyQuantity(std::int64_t{quantity}, minimize);
    }
    static std::string PrettifyQuantity(float quantity, bool minimize); // for progress: "1500", without a comma
    static std::string PrettifyQuantity(std::string_view currencyId, std::int64_t quantity); // gems are never shortened

    // Costs may name a generic material, of which each element or role has its own kind. These functions convert it.
    static bool IsElementalCurrency(std::string_view currencyId);
    static std::string ConvertElementalCurrency(data::ElementSystemTypes element, std::string_view baseCurrencyId);
    static void ConvertElementalCurrencies(data::ElementSystemTypes element, CurrencyPairs& currencies);
    static bool IsRoleCurrency(std::string_view currencyId);
    static std::string ConvertRoleCurrency(data::Role role, std::string_view baseCurrencyId);
    static void ConvertRoleCurrencies(data::Role role, CurrencyPairs& currencies);
};
