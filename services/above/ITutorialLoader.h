#pragma once
// Whoever has tutorials of his own: a screen, or the battle.
#include "services/above/ITutorials.h"

class ITutorialLoader
{
  public:
    virtual ~ITutorialLoader() = default;

    virtual std::string TutorialScreen() const = 0;           // by which the game data name it: "ui-screen-team_select"
    virtual ForceEndTutorialStyles TutorialStyle() const = 0; // whose request ends them
    virtual bool SkipTutorialCheck() const { return false; }  // nobody is taught here now
};
