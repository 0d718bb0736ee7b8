#pragma once
// How much the player has of each currency, as last reported by the game server.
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

// Fired when the server has reported a balance, even if it hasn't changed.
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
    bool HasCurrencies(const CurrencyPairs& pairs) const { return !FindMissing(pairs); } // each checked on its own
    std::optional<CurrencyPair> FindMissing(const CurrencyPairs& price) const;           // first one that can't be paid

    Task<TaskResult> LoadCurrencies(Ref<net::ServerCommunicator> server);

  private:
    void OnCurrenciesUpdated(std::vector<std::shared_ptr<gamemsg::CurrencyPairT>>& pairs);
    void OnSessionExpired();
    void OnNewSession(net::ServerCommunicator& server);

    std::map<std::string, int, std::less<>> _currencyCache;
    bool _initialized = false;
};
