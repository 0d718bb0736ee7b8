#include "ui/store/ShopOfferCell.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "ZorvikCore/TimeService.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/quests/QuestService.h"
#include "services/store/StoreService.h"
#include "services/wallet/Currency.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Tagger.h"

using namespace engine;
using data::BannerType;

namespace store
{
REFLECT(ShopOfferCellState, ViewModel, Prop(Title), Prop(Subtitle), Prop(Price), Prop(Limit), Prop(Image),
        Prop(Background), Prop(Banner), Prop(BannerText), Prop(HasBanner), Prop(IsClaimable), Prop(IsSoldOut),
        Prop(IsPending), Prop(IsComingSoon), Prop(IsLocked), Prop(HasDot), Prop(HasExpiration), Prop(Expiration),
        Prop(HasRefresh), Prop(Refresh), Prop(PressCommand), Method(OnCountdownEnded))

static std::string WithLineBreaks(std::string text)
{
    for (std::size_t at; (at = text.find("\\n")) != std::string::npos;) text.replace(at, 2, "\n");
    return text;
}

std::string ShopOfferCellState::InitPrice(const data::StoreOfferDataT& offer)
{
    return Currency::BuildCostString(Currency::ParseCurrencyRequirements(offer.Price),
                                     &Currency::SpritedCurrencyCostBuilder, false, ", ", offer.AltFreeTextId);
}

static std::string LimitText(const data::StoreOfferDataT& offer, const StoreService& store)
{
    if (offer.MaxNumPurchases < 1) return "";
    const auto purchases = store.GetPurchaseInfo(offer.Id);
    const int left = offer.MaxNumPurchases - (purchases ? purchases->TimesPurchased : 0);
    return left > 1 ? Translate("store_offer_limited_remaining", left)
                    : Translate(left == 1 ? "store_offer_limited_remaining_one" : "store_offer_limited_remaining_none");
}

void ShopOfferCellState::OnCreated()
{
    ViewModel::OnCreated();
    SetPressCommand(Command::To<&ShopOfferCellState::OnPressed, &ShopOfferCellState::CanPress>(this));
}

void ShopOfferCellState::SetModel(const Any& offer)
{
    ViewModel::SetModel(offer);
    const auto* row = offer.Get<OfferRow>();
    const auto& store = The<StoreService>();
    if (!row || !*row) return;
    _offer = *row;
    const IOfferHost* owner = Owner();
    const bool isLong = owner && owner->ShowsLongSubtitles() && !_offer->OfferDisplaySubtitleLong.Str().empty();
    SetTitle(Translate("store_offer_detail_meta_string", std::string_view(Translate(_offer->OfferDisplayId)),
                       std::string_view()));
    SetSubtitle(WithLineBreaks(Translate(isLong ? _offer->OfferDisplaySubtitleLong : _offer->OfferDisplaySubtitle)));
    SetPrice(InitPrice(*_offer));
    SetLimit(LimitText(*_offer, store));
    SetImage(_offer->OfferDisplayImage);

    const StoreOfferState state = store.GetOfferState(_offer);
    SetIsSoldOut(state == StoreOfferState::SoldOut || state == StoreOfferState::SoldOutButResettable);
    SetIsClaimable(!IsSoldOut());
    SetIsPending(state == StoreOfferState::PurchasePending);
    SetIsComingSoon(state == StoreOfferState::ComingSoon);
    SetIsLocked(state == StoreOfferState::Locked);
    SetHasDot(owner && owner->HasDot(_offer));
    ShowBanner();
    ShowCountdowns();
    PressCommand()->NotifyCanExecuteChanged();
    const bool isDetail = owner && owner->ShowsLongSubtitles(); // a dialog shows only this offer
    for (auto* tagger : Host()->GetInChildren<Tagger>(Inactive::Include))
        tagger->SetTagInfo(isDetail ? Tag::ShopOfferDetail_Claim : Tag::Shop_Offer, isDetail ? "" : _offer->Id.Str());
}

void ShopOfferCellState::ShowBanner()
{
    const BannerType banner = _offer->BannerType;
    SetHasBanner(banner != BannerType::None);
    SetBannerText(Translate(_offer->BannerTextId));
    SetBanner(banner == BannerType::Free      ? "atlas-dialogs[shop_banner_free]"
              : banner == BannerType::Special ? "atlas-dialogs[shop_banner_special_offer]"
                                              : "atlas-dialogs[shop_banner_offer]");
    SetBackground(banner == BannerType::Special              ? "atlas-shop[background_special]"
                  : banner == BannerType::Free && CanPress() ? "atlas-shop[background_claim]"
                                                             : "atlas-shop[background_offer]");
}

static TimeSpan TimeUntilReset(const data::StoreOfferDataT& offer)
{
    const auto times = The<QuestService>().GetResetTimes();
    const std::string type = offer.RefreshType;
    return type == "daily"     ? times.daily
           : type == "weekly"  ? times.weekly
           : type == "monthly" ? times.monthly
                               : TimeSpan();
}

void ShopOfferCellState::ShowCountdowns()
{
    const DateTime now = TimeService::UTCNow();
    const DateTime reset = now + TimeUntilReset(*_offer);
    bool hasTimespan = false;
    std::shared_ptr<const data::TimespanDataT> timespan;
    DateTime end = now;
    if (The<StoreService>().TryGetTimespanForActiveOffer(_offer->Id, hasTimespan, timespan) && hasTimespan)
        if (const TimeSpan left = TimeSpanHelper::GetRemainingActiveTimeSpan(timespan); TimeSpanHelper::HasEnd(left))
            end = now + left;

    const DateTime expiration = IsSoldOut() ? reset : end;
    SetHasExpiration(expiration > now);
    if (HasExpiration()) SetExpiration(expiration);
    SetHasRefresh(HasBanner() && !HasExpiration() && reset > now);
    if (HasRefresh()) SetRefresh(reset);
}

// --- what is done with an offer

IOfferHost* ShopOfferCellState::Owner() const
{
    return Host()->GetInParents<IOfferHost>();
}

bool ShopOfferCellState::CanPress() const
{
    return _offer && The<StoreService>().GetOfferState(_offer) == StoreOfferState::Purchasable;
}

Task<> ShopOfferCellState::OnPressed()
{
    if (IOfferHost* owner = Owner(); owner && CanPress()) owner->OnOfferPressed(_offer);
    return DoneTask();
}

void ShopOfferCellState::OnCountdownEnded()
{
    if (IOfferHost* owner = Owner()) owner->OnOfferChanged();
}
} // namespace store
