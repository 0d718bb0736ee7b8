#pragma once
// Whatever has tutorials of its own: a screen, or the battle.
#include "services/above/ITutorials.h"

class ITutorialLoader
{
  public:
    virtual ~ITutorialLoader() = default;

    virtual std::string TutorialScreen() const = 0;           // by which the game data name it: "ui-screen-team_select"
    virtual ForceEndTutorialStyles TutorialStyle() const = 0; // the kind of request that ends its tutorials
    virtual bool SkipTutorialCheck() const { return false; }  // nobody is taught here now
};
