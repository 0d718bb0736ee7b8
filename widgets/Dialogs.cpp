// Implements IDialogs, with which the layers below show dialogs to the player.
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoNetworking/game/rewardrecords_generated.h"
#include "services/above/IDialogs.h"
#include "services/above/IShopDialogs.h"
#include "services/wallet/Currency.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/StartupManager.h"
#include "widgets/ConfirmationDialog.h"
#include "widgets/InformationDialogs.h"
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

    Task<> ShowNotEnoughCurrency(std::string currencyId, int needed) override
    {
        const auto* row = Currency::GetData(currencyId);
        if (!row) co_return;
        auto* shop = ServicesManager::Get<IShopDialogs>();
        if (shop && co_await shop->ShowInlineShop(currencyId, needed)) co_return;
        ConfirmationDialog::InitData message{.titleText = Translate("title_not_enough", Currency::GetName(*row, 2)),
                                             .bodyText = Currency::MissingText(currencyId, needed),
                                             .confirmButtonText = Translate("btn_where_from"),
                                             .showCancelButton = false,
                                             .showConfirmButton = !ParseMatObtainInfoSting(currencyId).empty(),
                                             .localize = false,
                                             .showCloseButton = true};
        if (co_await ConfirmationDialog::Ask(std::move(message)) == ConfirmationDialog::RequestState::Confirm)
            co_await MaterialInfoDialog::Show(currencyId);
    }
};

Task<TaskResult> MakeDialogs()
{
    ServicesManager::Set<Dialogs>(Make<Dialogs>());
    return DoneTask(TaskResult::Success());
}

const StartStep step{"Dialogs", &MakeDialogs, {.after = {"ScreenDirector"}}};
} // namespace
