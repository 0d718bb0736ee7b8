#pragma once
#include "ZorvikCore/Flow.h"
#include "services/heroes/HeroInstance.h"

// Opens a hero's page from the hero information panel of menus. Without an implementation, the panel's button does
// nothing.
class IHeroScreens
{
  public:
    virtual ~IHeroScreens() = default;
    virtual Task<> ShowLevelUp(HeroRecord hero) = 0;
};
