#pragma once
// The interface of everything that has its own tutorials: a screen, or the battle.
#include "services/above/ITutorials.h"

class ITutorialLoader
{
  public:
    virtual ~ITutorialLoader() = default;

    virtual std::string TutorialScreen() const = 0;           // its name in game data: "ui-screen-team_select"
    virtual ForceEndTutorialStyles TutorialStyle() const = 0; // the kind of request that ends its tutorials
    virtual bool SkipTutorialCheck() const { return false; }  // if true, no tutorial may start here now
};
