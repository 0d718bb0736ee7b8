#pragma once
// What the player is told or asked, whoever shows it. Titles and texts are keys of translated texts, or plain ones.
//
//     if (auto* dialogs = ServicesManager::Get<IDialogs>()) co_await dialogs->ShowMessage("title", "body");
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Flow.h"
#include "net/Records.h"
#include <optional>
#include <string>

namespace gamemsg
{
struct RewardT;
}

class IDialogs
{
  public:
    virtual ~IDialogs() = default;

    // All these tasks end when the dialog has gone.
    virtual Task<> ShowMessage(std::string title, std::string body) = 0;
    virtual Task<bool> Ask(std::string title, std::string body) = 0;
    virtual Task<> ShowLevelUp(int level) = 0;
    virtual Task<> ShowRewards(net::Records<gamemsg::RewardT> rewards) = 0;
    virtual Task<> ShowPlannedMaintenance(DateTime begin, std::optional<DateTime> end) = 0;

    // The inline shop or, where nobody sells the currency, how much is missing of what was `needed`, and where it comes
    // from.
    virtual Task<> ShowNotEnoughCurrency(std::string currencyId, int needed) = 0;
};
