#pragma once
// What the shop and the summoning show wherever they are needed.
#include "ZorvikCore/Flow.h"
#include <string>

struct HeroPreviewOptions
{
    bool wipe = false;    // a wipe covers the screen before the hero comes
    bool collect = false; // with a button to collect him
    bool isNew = false;
    int exp2Amount = 0;   // of "exp2_currency", which came with the hero
    std::string uniqueId; // the hero whom the player got; without it, any new one is shown
};

struct HeroPreview
{
    Task<> covered; // the screen below can't be seen any more
    Task<> ended;
};

struct OfferDetail
{
    Task<bool> answered; // whether the player buys the offer
    Task<bool> bought;   // when he has seen what was in it; false if nothing was bought
};

class IShopDialogs
{
  public:
    virtual ~IShopDialogs() = default;

    // False if there was nothing to show. A player who lacks the currency goes on as soon as he has what he needs.
    virtual Task<bool> ShowInlineShop(std::string currencyId, int needed = 0) = 0;
    virtual OfferDetail ShowOfferDetail(std::string offerId) = 0;
    virtual HeroPreview ShowHeroPreview(std::string heroId,
                                        HeroPreviewOptions options = {}) = 0; // a row of SO_HeroData
    virtual Task<> PopDialogsUntilVictoryDefeat() = 0;
    virtual void OpenMarketplace(const std::string& offerId) = 0;
};
