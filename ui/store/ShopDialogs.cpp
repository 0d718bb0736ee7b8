#include "ui/store/ShopDialogs.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "battle/game/BattleReturn.h"
#include "services/GameService.h"
#include "services/account/FeatureUnlocks.h"
#include "services/rewards/LootReward.h"
#include "services/rewards/Parsing.h"
#include "services/store/StoreService.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/collectibles/HeroPreviewScreen.h"
#include "widgets/ShowDialog.h"
#include "widgets/URLHelper.h"
#include <algorithm>
#include <cmath>

using collectibles::HeroPreviewScreen;

namespace store
{
REFLECT(ShopOfferDetailDialog, ScreenDialogController, Field(_detailButton), Field(_offerState),
        Field(_responseTimeoutLabel), Method(OnOfferDetailButton))
REFLECT(ShopInlineDialog, ScreenDialogController, Field(_shopController), Field(_missing))

// --- one offer

static std::vector<std::string> HeroesIn(const data::StoreOfferDataT& offer)
{
    std::vector<std::string> heroes;
    for (const LootReward& reward : Parsing::ParseLootRewardsList(offer.Items))
        if (reward.Type == LootReward::LootType::Hero) heroes.push_back(reward.Id);
    return heroes;
}

// The heroes in an offer have screens of their own, which close the dialog: it reopens after the last hero.
static Task<bool> ShowUntilAnswered(OfferRow offer, std::shared_ptr<Completion<bool>> answered)
{
    using Answer = ShopOfferDetailDialog::Answer;
    const std::string screen = The<ScreenDirector>().GetCurrentScreenKey();
    for (;;)
    {
        const auto answer = std::make_shared<Answer>(Answer::Cancel);
        co_await ShowDialogUntilGone("ui-screen-shop_offer_detail", ShopOfferDetailDialog::InitData{offer, answer});
        if (*answer != Answer::ShowHeroes) answered->Set(*answer == Answer::Buy);
        if (*answer == Answer::Cancel) co_return false;
        if (*answer == Answer::Buy)
            co_return co_await The<StoreService>().TryPurchase(offer->Id, screen) == gamemsg::PurchaseResult::Success;
        for (const std::string& hero : HeroesIn(*offer)) co_await HeroPreviewScreen::Show(hero, {}).ended;
    }
}

OfferDetail ShopOfferDetailDialog::Show(OfferRow offer)
{
    const auto answered = std::make_shared<Completion<bool>>();
    return {answered->Get(), ShowUntilAnswered(offer, answered)};
}

Task<> ShopOfferDetailDialog::OnBeginScreen(Any userData)
{
    if (const auto* init = userData.Get<InitData>()) _initData = *init;
    _offerState->SetModel(_initData.storeOfferData);
    _detailButton->Host()->SetActive(_initData.storeOfferData && !HeroesIn(*_initData.storeOfferData).empty());
    return DoneTask();
}

void ShopOfferDetailDialog::OnFrame()
{
    const double left = (_initData.timeoutAt - DateTime::UtcNow()).TotalSeconds();
    const int seconds = left < 1 ? 0 : static_cast<int>(std::ceil(left));
    if (std::exchange(_timeoutSeconds, seconds) == seconds) return;
    _responseTimeoutLabel->SetText(seconds ? Translate("store_offer_timeout_label", seconds) : "");
}

void ShopOfferDetailDialog::Close(Answer answer)
{
    *_initData.answer = answer;
    PopDialog(true).Forget();
}

// --- one currency

// Closes all dialogs, or only those above the result of a battle.
static Task<> PopDialogsUntilResult()
{
    auto& director = The<ScreenDirector>();
    while (const Ref<ScreenDialogController> dialog = director.GetCurrentDialog())
    {
        if (std::ranges::count(battle::BattleReturn::results, dialog->GetScreenConst())) co_return;
        co_await director.PopDialog(dialog);
    }
}

Task<bool> ShopInlineDialog::Show(InitData init)
{
    if (!FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Store) ||
        !The<StoreService>().ContextualAisleExistsForCurrency(init.currencyId))
        co_return false;
    co_await ShowDialogUntilGone("ui-screen-shop_inline", std::move(init));
    co_await PopDialogsUntilResult();
    co_return true;
}

Task<> ShopInlineDialog::OnBeginScreen(Any userData)
{
    _initData = userData.GetOr(InitData());
    ShowMissing();
    _shopController->purchaseEnded.Add<&ShopInlineDialog::OnPurchaseEnded>(this);
    _shopController->OnBeginScreen(_initData.currencyId);
    return DoneTask();
}

void ShopInlineDialog::ShowMissing()
{
    const auto& [currencyId, needed] = _initData;
    _missing->Host()->SetActive(needed > 0);
    if (needed > 0) _missing->SetText(Currency::MissingText(currencyId, needed));
}

void ShopInlineDialog::OnPurchaseEnded()
{
    if (_initData.needed > 0 && The<WalletService>().HasCurrency(_initData.currencyId, _initData.needed))
        PopDialog(true).Forget();
    else
        ShowMissing();
}

// --- for layers below

class ShopDialogs : public GameService, public IShopDialogs
{
  public:
    ShopDialogs() { ServicesManager::Share<IShopDialogs>(this); }

    Task<bool> ShowInlineShop(std::string currencyId, int needed) override
    {
        return ShopInlineDialog::Show({std::move(currencyId), needed});
    }

    OfferDetail ShowOfferDetail(std::string offerId) override
    {
        const OfferRow offer = GetOffer(offerId);
        return offer ? ShopOfferDetailDialog::Show(offer) : OfferDetail{DoneTask(false), DoneTask(false)};
    }

    HeroPreview ShowHeroPreview(std::string heroId, HeroPreviewOptions options) override
    {
        return HeroPreviewScreen::Show(std::move(heroId), options);
    }

    Task<> PopDialogsUntilVictoryDefeat() override { return PopDialogsUntilResult(); }

    void OpenMarketplace(const std::string& offerId) override
    {
        const OfferRow offer = GetOffer(offerId);
        if (!offer) return;
        const std::string& own = offer->NftTomeOfferId.Str();
        URLHelper::OpenWithOTP(URLType::NftMarketplaceBestSellers, "/offers",
                               "/offers/" + (own.empty() ? offer->NftGlobalTomeOfferId.Str() : own));
    }

  private:
    static OfferRow GetOffer(const std::string& offerId)
    {
        return The<AbGameDataService>().GetItem<SO_StoreOfferData>(offerId, false);
    }
};

static const MadeForPlayer<ShopDialogs> dialogs;
} // namespace store
