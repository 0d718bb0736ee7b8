#include "KeltoGameDataTypes/schema/store_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "sample/game_server/SamplePlayer.h"

using namespace gamemsg;

namespace
{
struct StoreRecords
{
    ById<StoreOfferPurchaseInfoT> purchases;
    std::set<std::string> everPurchased;
    ById<StorePopUpInfoT> popUps;
};

struct Store
{
    SamplePlayer& player;
    StoreRecords& records = player.Of<StoreRecords>();

    // Returns the offer's row if it is on sale; otherwise null.
    const data::StoreOfferDataT* Offer(std::string_view id) const
    {
        const auto* offer = player.rows.GetItem<SO_StoreOfferData>(id);
        const bool isOnSale = offer && player.IsOpen(offer->Timespans) &&
                              player.IsShown({offer->ConditionsShow}, {offer->ConditionsHide});
        return isOnSale ? offer : nullptr;
    }

    Text TimespanOf(const data::StoreOfferDataT& offer) const
    {
        const auto open = std::ranges::find_if(offer.Timespans, [&](const Text& id) { return player.IsOpen({id}); });
        return open == offer.Timespans.end() ? "" : *open;
    }

    // The player's purchases in the offer's current period.
    StoreOfferPurchaseInfoT& PurchasesOf(const std::string& id) const
    {
        auto& purchases = records.purchases[id];
        purchases.Id = id;
        const auto* offer = player.rows.GetItem<SO_StoreOfferData>(id);
        const DateTime last = ReadFileTime(purchases.LastPurchaseTime), now = player.Now();
        const std::string period = offer ? offer->RefreshType.Str() : "";
        if ((period == "daily" && last.Date() != now.Date()) || (period == "weekly" && WeekOf(last) != WeekOf(now)) ||
            (period == "monthly" && (last.Month() != now.Month() || last.Year() != now.Year())))
            purchases.TimesPurchased = 0;
        return purchases;
    }

    template <class T>
    T Offers() const
    {
        T reply;
        for (const std::string_view id : player.gameData.GetResource<SO_StoreOfferData>()->GetKeys())
        {
            const auto* offer = Offer(id);
            if (!offer) continue;
            Tell(reply.Offers, PurchasesOf(std::string(id)));
            reply.TimespanIds.push_back(TimespanOf(*offer));
        }
        reply.LifetimePurchasedOfferIds.assign(records.everPurchased.begin(), records.everPurchased.end());
        return reply;
    }

    StoreInitResponseT Answer(const StoreInitRequestT&)
    {
        auto reply = Offers<StoreInitResponseT>();
        TellAll(reply.Popups, records.popUps);
        return reply;
    }

    GetActiveShopOffersResponseT Answer(const GetActiveShopOffersRequestT&)
    {
        return Offers<GetActiveShopOffersResponseT>();
    }

    UpdateTimespannedStoreOffersResponseT Answer(const UpdateTimespannedStoreOffersRequestT& request)
    {
        UpdateTimespannedStoreOffersResponseT reply;
        for (const Text& id : request.OfferIds)
        {
            const auto* offer = Offer(id);
            reply.OfferIds.push_back(id);
            reply.IsActive.push_back(offer != nullptr);
            reply.PurchaseInfos.push_back(
                std::make_shared<StoreOfferPurchaseInfoT>(offer ? PurchasesOf(id) : StoreOfferPurchaseInfoT{.Id = id}));
            reply.TimespanIds.push_back(offer ? TimespanOf(*offer) : "");
        }
        return reply;
    }

    UpdateNotifiedStoreOffersResponseT Answer(const UpdateNotifiedStoreOffersRequestT& request)
    {
        const int minutes = std::clamp(request.IntervalMinutes, 1, 60 * 24 * 365);
        const Text next = FileTimeText(player.Now() + TimeSpan::FromMinutes(minutes));
        for (const Text& id : request.OfferIds)
            if (Offer(id)) PurchasesOf(id).NextNotifyTime = next;
        return {.OfferIds = request.OfferIds, .NextNotifyTime = next};
    }

    CheckPopUpOffersResponseT Answer(const CheckPopUpOffersRequestT&)
    {
        CheckPopUpOffersResponseT reply;
        TellAll(reply.Popups, records.popUps);
        return reply;
    }

    UpdatePopUpOfferResponseT Answer(const UpdatePopUpOfferRequestT& request)
    {
        UpdatePopUpOfferResponseT reply;
        const auto* offer = player.rows.GetItem<SO_StoreOfferData>(request.Id);
        if (!offer) return reply;
        const auto [place, isFirst] = records.popUps.try_emplace(request.Id);
        StorePopUpInfoT& popUp = place->second;
        popUp = {.Id = request.Id,
                 .PopUpsLeft = isFirst ? offer->PopUpMaxRepeats : std::max(popUp.PopUpsLeft - 1, 0),
                 .LastPopUpTime = FileTimeText(player.Now())};
        reply.UpdatedPopUp = std::make_shared<StorePopUpInfoT>(popUp);
        return reply;
    }

    TryPurchaseResponseT Answer(const TryPurchaseRequestT& request)
    {
        TryPurchaseResponseT reply;
        reply.Result = PurchaseResult::UnknownOffer;
        const auto* offer = Offer(request.OfferId);
        if (!offer) return reply;
        StoreOfferPurchaseInfoT& purchases = PurchasesOf(request.OfferId);
        if (offer->MaxNumPurchases > 0 && purchases.TimesPurchased >= offer->MaxNumPurchases) return reply;
        reply.Result = PurchaseResult::Success;
        if (!player.Pay(ReadAmounts(offer->Price))) reply.Result = PurchaseResult::NotEnoughCurrency;
        if (reply.Result != PurchaseResult::Success) return reply;
        player.Give(ReadRewards(offer->Items), reply.Rewards);
        purchases.TimesPurchased++;
        purchases.LastPurchaseTime = FileTimeText(player.Now());
        reply.WasFirstPurchase = records.everPurchased.empty();
        records.everPurchased.insert(request.OfferId);
        player.Count(data::QuestObjective::StorePurchase, request.OfferId);
        return reply;
    }

    void Reset(const SamplePlayer::Due& due)
    {
        std::erase_if(records.purchases, [&](const auto& purchase) {
            const auto* offer = player.rows.GetItem<SO_StoreOfferData>(purchase.first);
            const std::string period = offer ? offer->RefreshType.Str() : "";
            return (period == "daily" && due.day) || (period == "weekly" && due.week) ||
                   (period == "monthly" && due.month);
        });
    }
};
} // namespace

bool SamplePlayer::HasPurchased(const std::string& offer)
{
    return Of<StoreRecords>().everPurchased.contains(offer);
}

static void LearnStore(SamplePlayer& player)
{
    player.resets.push_back([&player](const SamplePlayer::Due& due) { Store{player}.Reset(due); });
    player.Learn<TryPurchaseRequestT>(Store{player});
    player.LearnQuestions<StoreInitRequestT, GetActiveShopOffersRequestT, UpdateTimespannedStoreOffersRequestT,
                          UpdateNotifiedStoreOffersRequestT, CheckPopUpOffersRequestT, UpdatePopUpOfferRequestT>(
        Store{player});
}

static const SampleFeature store(&LearnStore);
