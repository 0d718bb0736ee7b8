// What the layers below show the player.
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoNetworking/game/rewardrecords_generated.h"
#include "services/above/IDialogs.h"
#include "services/above/IShopDialogs.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/StartupManager.h"
#include "widgets/ConfirmationDialog.h"
#include "widgets/MaintenancePlannedDialog.h"
#include "widgets/RewardDialogs.h"

namespace
{
class Dialogs : public Service, public IDialogs
{
  public:
    Dialogs() { ServicesManager::Share<IDialogs>(this); }

    Task<> ShowMessage(std::string title, std::string body) override
    {
        return GenericDialog::Ask({.title = std::move(title),
                                   .body = std::move(body),
                                   .showsCloseButton = true,
                                   .showsConfirmButton = true,
                                   .cancelOnDividerClick = true});
    }

    Task<bool> Ask(std::string title, std::string body) override
    {
        co_return co_await ConfirmationDialog::Ask({.titleText = std::move(title), .bodyText = std::move(body)}) ==
            ConfirmationDialog::RequestState::Confirm;
    }

    Task<> ShowLevelUp(int level) override { return AccountLevelUpDialog::Ask(level); }

    Task<> ShowRewards(net::Records<gamemsg::RewardT> rewards) override
    {
        return RewardsDialog::Ask(LootReward::BuildFromServerRewards(rewards));
    }

    Task<> ShowPlannedMaintenance(DateTime begin, std::optional<DateTime> end) override
    {
        return MaintenancePlannedDialog::Ask(begin, end);
    }

    Task<> ShowNotEnoughCurrency(std::string currencyId) override
    {
        auto* shop = ServicesManager::Get<IShopDialogs>();
        if (shop && co_await shop->ShowInlineShop(currencyId)) co_return;
        const auto* row = Currency::GetData(currencyId);
        const auto& texts = The<LocalizationService>();
        if (!row) co_return;
        GenericDialog::InitData message{
            .showsCloseButton = true, .showsConfirmButton = true, .cancelOnDividerClick = true, .prelocalized = true};
        const std::string name = Currency::GetName(*row, 2);
        texts.GetFormattedString("title_not_enough", message.title, {std::string_view(name)});
        const std::string sprite = row->InlineSprite.Str();
        const std::string owned = Currency::PrettifyQuantity(The<WalletService>().GetCurrency(currencyId), false);
        texts.GetFormattedString("desc_not_enough", message.body,
                                 {std::string_view(sprite), std::string_view(name), std::string_view(owned)});
        co_await GenericDialog::Ask(std::move(message));
    }
};

Task<TaskResult> MakeDialogs()
{
    ServicesManager::Set<Dialogs>(Make<Dialogs>());
    return DoneTask(TaskResult::Success());
}

const StartStep step{"Dialogs", &MakeDialogs, {.after = {"ScreenDirector"}}};
} // namespace
