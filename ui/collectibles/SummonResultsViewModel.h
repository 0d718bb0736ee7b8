#pragma once
// What the reveal of a hero shows: how far it has come, and the hero's name, icon and stars.
#include "toolkit/ui/ViewModel.h"

namespace collectibles
{
struct Summonable;

class SummonResultsViewModel : public ViewModel
{
    REFLECTED(SummonResultsViewModel)
  public:
    void FetchData(const Summonable& summonable);
    std::string TooltipTitle() const; // describes a hero; empty for an enemy

    PROPERTY(bool, TomeWasTapped)
    PROPERTY(bool, SkipFeatureUnlocked)
    PROPERTY(bool, CanSkip)
    PROPERTY(bool, HeroWasShown)
    PROPERTY(bool, HeroIsNew)
    PROPERTY(bool, HeroIsDuplicate) // the player already had one of this kind
    PROPERTY(std::string, HeroIconAddress)
    PROPERTY(std::string, HeroTitle)
    PROPERTY(std::string, Stars)

  private:
    std::string _heroId;
};

// Describes a hero in a line for tooltips: "(fire)  Ember Mage  ****".
std::string DescribeHero(const std::string& heroId);
} // namespace collectibles
