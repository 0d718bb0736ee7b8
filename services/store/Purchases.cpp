// Purchases, and the offers that pop up by themselves.
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "net/ServerCommunicator.h"
#include "services/GameDefs.h"
#include "services/Mark.h"
#include "services/above/IBattle.h"
#include "services/above/IDialogs.h"
#include "services/above/IShopDialogs.h"
#include "services/rewards/LootReward.h"
#include "services/rewards/Parsing.h"
#include "services/store/StoreService.h"
#include "services/wallet/WalletService.h"
#include "toolkit/screens/ScreenDirector.h"
#include <algorithm>

using data::StoreOfferDataT;
using gamemsg::PurchaseResult;

static const StoreOfferDataT* GetOffer(const std::string& offerId)
{
    return The<AbGameDataService>().GetItem<SO_StoreOfferData>(offerId, false);
}

Task<std::shared_ptr<const gamemsg::TryPurchaseResponseT>> StoreService::TryPurchaseSilently(std::string offerId,
                                                                                             std::string popup)
{
    const LogFields fields{{"offerId", offerId}, {"storePopup", popup}};
    const auto* offer = GetOffer(offerId);
    if (!offer) Logger::Error("Offer data not found", Owner::Default, fields);
    if (!offer) co_return nullptr;
    if (IsNft(*offer))
    {
        if (auto* shop = ServicesManager::Get<IShopDialogs>()) shop->OpenMarketplace(offerId);
        co_return nullptr;
    }
    if (!_pendingOfferIds.insert(offerId).second)
    {
        Logger::Info("Purchase already pending, probably fast tapping", Owner::Default, fields,
                     ReportingMethod::LocalOnly);
        co_return nullptr;
    }

    std::shared_ptr<gamemsg::TryPurchaseResponseT> reply;
    {
        const std::shared_ptr<void> pending(nullptr, [this, offerId](void*) { _pendingOfferIds.erase(offerId); });
        StoreOffersWereUpdated::Fire();
        Logger::Info("Starting a purchase", Owner::Default, fields);
        reply = co_await The<net::ServerCommunicator>().TryPurchase(offerId, popup, false);
        co_await RefreshActiveOfferIds(true);
    }
    RefreshBadgedAislesOffers();
    StoreOffersWereUpdated::Fire();
    co_return reply;
}

static Task<> TellWhyNot(IDialogs& dialogs, PurchaseResult result)
{
    const std::string key = result == PurchaseResult::UnknownOffer         ? "shop_purchase_unknown_offer"
                            : result == PurchaseResult::ServiceUnavailable ? "shop_purchase_store_unavailable"
                            : result == PurchaseResult::ResponseTimeout    ? "shop_purchase_timeout"
                                                                           : "shop_purchase_unknown";
    return dialogs.ShowMessage(key + "_title", key + "_desc");
}

// On a slow line, the answer may come when the player is already in a battle, which no dialog interrupts.
static bool MayShowDialogs()
{
    const auto* battle = ServicesManager::Get<IBattle>();
    return !battle || !battle->IsInteractive();
}

Task<std::optional<PurchaseResult>> StoreService::TryPurchase(std::string offerId, std::string popup)
{
    for (bool isAgain = false;; isAgain = true)
    {
        auto circle = isAgain ? The<ScreenDirector>().ShowLoadingCircle() : nullptr; // the shop may have closed
        const auto reply = co_await TryPurchaseSilently(offerId, popup);
        circle.reset();
        if (!reply) co_return std::nullopt;
        Logger::Info("OnPurchaseAttemptReturn", Owner::Default,
                     {{"result", ToText(reply->Result)},
                      {"wasFirstPurchase", reply->WasFirstPurchase ? "True" : "False"},
                      {"offerId", offerId}});
        if (reply->Result == PurchaseResult::Success)
        {
            co_await ShowRewards(reply->Rewards);
            co_return reply->Result;
        }
        if (!MayShowDialogs()) co_return reply->Result;

        auto* dialogs = ServicesManager::Get<IDialogs>();
        const auto missing =
            The<WalletService>().FindMissing(Parsing::ParseCurrencyRequirements(GetOffer(offerId)->Price.Str()));
        if (reply->Result == PurchaseResult::NotEnoughCurrency && missing && dialogs)
        {
            // The player may buy the missing currency in this dialog.
            co_await dialogs->ShowNotEnoughCurrency(missing->id, missing->quantity);
            if (The<WalletService>().HasCurrency(missing->id, missing->quantity)) continue;
        }
        else if (dialogs)
            co_await TellWhyNot(*dialogs, reply->Result);
        if (auto* shop = ServicesManager::Get<IShopDialogs>()) co_await shop->PopDialogsUntilVictoryDefeat();
        co_return reply->Result;
    }
}

// Shows each hero on its own, then the other rewards together.
Task<> StoreService::ShowRewards(std::vector<std::shared_ptr<gamemsg::RewardT>> rewards)
{
    while (_showingRewardDialog) co_await _rewardsShown.Next();
    const Mark showing(_showingRewardDialog, _rewardsShown);
    net::Records<gamemsg::RewardT> others;
    for (const auto& reward : rewards)
    {
        const auto loot = LootReward::BuildFromServerReward(*reward);
        if (loot.Type != LootReward::LootType::Hero)
            others.push_back(reward);
        else if (auto* shop = ServicesManager::Get<IShopDialogs>(); shop && MayShowDialogs())
            co_await shop->ShowHeroPreview(loot.Id, {.collect = true, .isNew = true, .uniqueId = loot.uniqueId}).ended;
    }
    auto* dialogs = ServicesManager::Get<IDialogs>();
    if (dialogs && !others.empty() && MayShowDialogs()) co_await dialogs->ShowRewards(others);
}

const StoreOfferDataT* StoreService::ChoosePopup(data::StorePopupFlags place) const
{
    const DateTime now = TimeService::UTCNow();
    const StoreOfferDataT* best = nullptr;
    for (const auto& [id, info] : _activeShopOffers)
    {
        const auto* offer = GetOffer(id);
        if (!offer || (offer->PopUpFlags & place) == data::StorePopupFlags::NONE ||
            GetOfferState(offer) != StoreOfferState::Purchasable ||
            (best && offer->PopUpPriority >= best->PopUpPriority))
            continue;
        if (const auto shown = _popUpHistory.find(id); shown != _popUpHistory.end())
        {
            std::int64_t last = 0;
            if (shown->second->PopUpsLeft < 1) continue;
            if (StandardParser::ParseLong(shown->second->LastPopUpTime, last) &&
                (now - DateTime::FromFileTime(last)).TotalSeconds() < offer->PopUpRepeatInterval)
                continue;
        }
        best = offer;
    }
    return best;
}

Task<bool> StoreService::CheckPopups(data::StorePopupFlags place)
{
    const SO_GameDefs& defs = SO_GameDefs::Current();
    const double sinceLast = (DateTime::UtcNow() - _lastPopupTimeShown).TotalSeconds();
    auto* shop = ServicesManager::Get<IShopDialogs>();
    if (!shop || _isOffering || (sinceLast >= 0 && sinceLast < defs.ShopOfferCooldownInSecs) ||
        !The<ConditionsChecker>().HasMetAllConditions(defs.STORE_POPUP_CONDITION, true))
        co_return false;
    const auto* offer = ChoosePopup(place);
    if (!offer) co_return false;

    const Mark offering(_isOffering); // until the offer has closed, also while the player looks at its hero
    _lastPopupTimeShown = DateTime::UtcNow();
    RememberPopup(offer->Id).Forget();
    co_await shop->ShowOfferDetail(offer->Id).answered;
    co_return true;
}

Task<> StoreService::RememberPopup(std::string offerId)
{
    const auto reply = co_await The<net::ServerCommunicator>().UpdatePopUpOffer(offerId);
    if (reply->UpdatedPopUp) _popUpHistory[offerId] = reply->UpdatedPopUp;
}
