#pragma once
// One offer as it stands in the shop. Lists of offers have the rows of SO_StoreOfferData; the store service knows what
// the player has bought.
//
//     { "type": "ShopOfferCellState" }, … { "type": "TextBinding", "Property": "Price" }
#include "ZorvikCore/DateTime.h"
#include "engine/ui/Command.h"
#include "toolkit/ui/ViewModel.h"

namespace data
{
struct StoreOfferDataT;
}

namespace store
{
using OfferRow = const data::StoreOfferDataT*;

// A screen or dialog that shows offers.
class IOfferHost
{
  public:
    virtual ~IOfferHost() = default;

    virtual void OnOfferPressed(OfferRow offer) = 0;
    virtual void OnOfferChanged() = 0; // the offer has run out, or can be bought again
    virtual bool ShowsLongSubtitles() const { return false; }
    virtual bool HasDot(OfferRow) const { return false; }
};

class ShopOfferCellState : public ViewModel
{
    REFLECTED(ShopOfferCellState)
  public:
    void OnCreated() override;
    void SetModel(const Any& offer) override; // an OfferRow

    // "(gems) 100". A free offer says so in words.
    static std::string InitPrice(const data::StoreOfferDataT& offer);

    void OnCountdownEnded();

    PROPERTY(std::string, Title)
    PROPERTY(std::string, Subtitle)
    PROPERTY(std::string, Price)
    PROPERTY(std::string, Limit)
    PROPERTY(std::string, Image) // this and the next two are addresses
    PROPERTY(std::string, Background)
    PROPERTY(std::string, Banner)
    PROPERTY(std::string, BannerText)
    PROPERTY(bool, HasBanner)
    PROPERTY(bool, IsClaimable) // not sold out
    PROPERTY(bool, IsSoldOut)
    PROPERTY(bool, IsPending)
    PROPERTY(bool, IsComingSoon)
    PROPERTY(bool, IsLocked)
    PROPERTY(bool, HasDot)
    PROPERTY(bool, HasExpiration)
    PROPERTY(DateTime, Expiration) // of the offer, or of its being sold out
    PROPERTY(bool, HasRefresh)
    PROPERTY(DateTime, Refresh) // when the offer can be bought so often again
    PROPERTY(std::shared_ptr<engine::Command>, PressCommand)

  private:
    Task<> OnPressed();
    bool CanPress() const;
    void ShowBanner();
    void ShowCountdowns();
    IOfferHost* Owner() const;

    OfferRow _offer = nullptr;
};
} // namespace store
