#pragma once
// One offer in the shop. Lists of offers contain rows of SO_StoreOfferData; the store service knows what the player has
// bought.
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
    virtual void OnOfferChanged() = 0; // the offer has expired, or can be bought again
    virtual bool ShowsLongSubtitles() const { return false; }
    virtual bool HasDot(OfferRow) const { return false; }
};

class ShopOfferCellState : public ViewModel
{
    REFLECTED(ShopOfferCellState)
  public:
    void OnCreated() override;
    void SetModel(const Any& offer) override; // takes an OfferRow

    // Returns the price as it is shown: "(gems) 100". A free offer says so in words.
    static std::string InitPrice(const data::StoreOfferDataT& offer);

    void OnCountdownEnded();

    PROPERTY(std::string, Title)
    PROPERTY(std::string, Subtitle)
    PROPERTY(std::string, Price)
    PROPERTY(std::string, Limit)
    PROPERTY(std::string, Image) // this and the next two are addresses of pictures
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
    PROPERTY(DateTime, Expiration) // when the offer ends or, if it's sold out, when it can be bought again
    PROPERTY(bool, HasRefresh)
    PROPERTY(DateTime, Refresh) // when its purchase limit resets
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
