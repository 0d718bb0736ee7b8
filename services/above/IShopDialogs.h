#pragma once
// Dialogs of the shop and of summoning that other screens need too.
#include "ZorvikCore/Flow.h"
#include <string>

struct HeroPreviewOptions
{
    bool wipe = false;    // a wipe covers the screen before the hero appears
    bool collect = false; // with a button to collect the hero
    bool isNew = false;
    int exp2Amount = 0;   // the "exp2_currency" that came with the hero
    std::string uniqueId; // id of the hero that the player got; if empty, any new one is shown
};

struct HeroPreview
{
    Task<> covered; // ends when the screen below is completely covered
    Task<> ended;
};

struct OfferDetail
{
    Task<bool> answered; // whether the player buys the offer
    Task<bool> bought;   // ends when they have seen the contents; false if they bought nothing
};

class IShopDialogs
{
  public:
    virtual ~IShopDialogs() = default;

    // Returns false if there was nothing to show. With `needed`, the shop closes as soon as the player has that amount.
    virtual Task<bool> ShowInlineShop(std::string currencyId, int needed = 0) = 0;
    virtual OfferDetail ShowOfferDetail(std::string offerId) = 0;
    // `heroId` is the id of a row in SO_HeroData.
    virtual HeroPreview ShowHeroPreview(std::string heroId, HeroPreviewOptions options = {}) = 0;
    virtual Task<> PopDialogsUntilVictoryDefeat() = 0;
    virtual void OpenMarketplace(const std::string& offerId) = 0;
};
