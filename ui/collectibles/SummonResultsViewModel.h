#pragma once
// What the reveal of a hero tells: whether the hero is there yet, and who he is.
#include "toolkit/ui/ViewModel.h"

namespace collectibles
{
struct Summonable;

class SummonResultsViewModel : public ViewModel
{
    REFLECTED(SummonResultsViewModel)
  public:
    void FetchData(const Summonable& summonable);
    std::string TooltipTitle() const; // of a hero; empty for an enemy

    PROPERTY(bool, TomeWasTapped)
    PROPERTY(bool, SkipFeatureUnlocked)
    PROPERTY(bool, CanSkip)
    PROPERTY(bool, HeroWasShown)
    PROPERTY(bool, HeroIsNew)
    PROPERTY(bool, HeroIsDuplicate) // the player had one of this kind already
    PROPERTY(std::string, HeroIconAddress)
    PROPERTY(std::string, HeroTitle)
    PROPERTY(std::string, Stars)

  private:
    std::string _heroId;
};

// "(fire)  Ember Mage  ****", for tooltips.
std::string DescribeHero(const std::string& heroId);
} // namespace collectibles
