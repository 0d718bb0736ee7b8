#pragma once
// Shows messages and questions to the player. Titles and texts are translation keys or plain text.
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

    // All these tasks end when the dialog has closed.
    virtual Task<> ShowMessage(std::string title, std::string body) = 0;
    virtual Task<bool> Ask(std::string title, std::string body) = 0;
    virtual Task<> ShowLevelUp(int level) = 0;
    virtual Task<> ShowRewards(net::Records<gamemsg::RewardT> rewards) = 0;
    virtual Task<> ShowPlannedMaintenance(DateTime begin, std::optional<DateTime> end) = 0;

    // Opens the shop for this currency. If there is none, shows how much of `needed` is missing, and where to get it.
    virtual Task<> ShowNotEnoughCurrency(std::string currencyId, int needed) = 0;
};
