// Developer commands for currencies.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "net/ServerCommunicator.h"
#include "services/wallet/Currency.h"

using namespace gamemsg;

static Task<DebugResult> AddCurrency(std::string currency, int quantity)
{
    if (quantity == 0) co_return DebugResult{false, "Invalid quantity '0', quantities can not be zero"};
    if (!Currency::IsValidCurrency(currency)) co_return DebugResult{false, Format("Invalid currency '{0}'", currency)};
    co_return DebugResult::Of(co_await The<net::ServerCommunicator>().DebugGiveCurrency(currency, quantity));
}

static Reply<DebugResponseT> GiveAllCurrencies()
{
    std::vector<std::shared_ptr<DebugCurrencyRecordT>> records;
    for (const std::string_view id : AllRows<SO_CurrencyData>()->GetKeys())
        if (id.find("tutorial") == id.npos)
            records.push_back(
                std::make_shared<DebugCurrencyRecordT>(DebugCurrencyRecordT{.CurrencyId = id, .Quantity = 999'999}));
    return The<net::ServerCommunicator>().DebugGiveMultipleCurrencies(records);
}

static const DebugCommand addCurrency{"Add Currency", "Adds Currency. Format is 'currency_name quantity'",
                                      &AddCurrency};
static const DebugCommand giveAll{"Give All Currencies", "Adds lots of every currency type", &GiveAllCurrencies};
