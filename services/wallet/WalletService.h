#pragma once
// How much the player has of each currency, as the game server last said.
//
//     auto& wallet = The<WalletService>();
//     if (!wallet.HasCurrencies(cost)) ...
//
// While a session is renewed, all balances are 0.
#include "services/GameService.h"
#include "services/wallet/CurrencyPair.h"
#include <map>
#include <optional>

namespace gamemsg
{
struct CurrencyPairT;
}

// The server has told a balance, changed or not.
struct CurrencyChanged : Event<CurrencyChanged, const std::string& /*currency*/, int /*balance*/>
{
};

class WalletService : public GameService
{
  public:
    WalletService();

    bool IsInitialized() const { return _initialized; }
    int GetCurrency(std::string_view currencyId) const; // 0 for a currency that the player never had
    bool HasCurrency(std::string_view currencyId, int amount) const { return GetCurrency(currencyId) >= amount; }
    bool HasCurrencies(const CurrencyPairs& pairs) const { return !FindMissing(pairs); } // each of them by itself
    std::optional<CurrencyPair> FindMissing(const CurrencyPairs& price) const;           // the first that isn't there

    Task<TaskResult> LoadCurrencies(Ref<net::ServerCommunicator> server);

  private:
    void OnCurrenciesUpdated(std::vector<std::shared_ptr<gamemsg::CurrencyPairT>>& pairs);
    void OnSessionExpired();
    void OnNewSession(net::ServerCommunicator& server);

    std::map<std::string, int, std::less<>> _currencyCache;
    bool _initialized = false;
};
