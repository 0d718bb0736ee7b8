#pragma once
#include "ZorvikCore/Flow.h"
#include "services/heroes/HeroInstance.h"

// The way from a battle to a hero's page. Without it the button is hidden.
class IHeroScreens
{
  public:
    virtual ~IHeroScreens() = default;
    virtual Task<> ShowLevelUp(HeroRecord hero) = 0;
};
