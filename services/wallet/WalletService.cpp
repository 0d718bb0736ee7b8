#include "services/wallet/WalletService.h"
#include "KeltoNetworking/game/account_generated.h"
#include "KeltoNetworking/game/progressrecords_generated.h"
#include "ZorvikCore/StandardParser.h"
#include "net/ConnectionEvents.h"
#include "net/PlayerStateEvents.h"
#include "net/ServerCommunicator.h"
#include "services/Condition.h"

WalletService::WalletService()
{
    net::CurrenciesUpdated::RegisterListener<&WalletService::OnCurrenciesUpdated>(this);
    net::SessionExpired::RegisterListener<&WalletService::OnSessionExpired>(this);
    SessionRenewed::RegisterListener<&WalletService::OnNewSession>(this);
}

int WalletService::GetCurrency(std::string_view currencyId) const
{
    const auto balance = _currencyCache.find(currencyId);
    return balance == _currencyCache.end() ? 0 : balance->second;
}

std::optional<CurrencyPair> WalletService::FindMissing(const CurrencyPairs& price) const
{
    for (const CurrencyPair& part : price)
        if (!HasCurrency(part.id, part.quantity)) return part;
    return {};
}

// The reply's updates bring the balances.
Task<TaskResult> WalletService::LoadCurrencies(Ref<net::ServerCommunicator> server)
{
    if (auto* open = server.Get()) co_await open->GetCurrencies();
    _initialized = true;
    co_return TaskResult::Success();
}

void WalletService::OnCurrenciesUpdated(std::vector<std::shared_ptr<gamemsg::CurrencyPairT>>& pairs)
{
    for (const auto& pair : pairs)
    {
        _currencyCache[pair->Id] = pair->Quantity;
        CurrencyChanged::Fire(pair->Id, pair->Quantity);
    }
}

void WalletService::OnSessionExpired()
{
    _initialized = false;
    _currencyCache.clear();
}

void WalletService::OnNewSession(net::ServerCommunicator& server)
{
    LoadCurrencies(&server).Forget();
}

static const LoadsAtStart<&WalletService::LoadCurrencies> currencies{"WalletService-currencies"};

// --- Conditions

static const Condition hasCurrency{"has_currency", 2, [](const Condition::Arguments& arguments) -> std::optional<bool> {
                                       const auto& wallet = The<WalletService>();
                                       int amount = 0;
                                       return StandardParser::ParseInt(arguments[1], amount) &&
                                              wallet.HasCurrency(arguments[0], amount);
                                   }};
