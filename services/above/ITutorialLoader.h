#pragma once
// Whoever has tutorials of his own: a screen, or the battle.
#include "services/above/ITutorials.h"

class ITutorialLoader
{
  public:
    virtual ~ITutorialLoader() = default;

    virtual std::string TutorialScreen() const = 0; // by which data and levels name it: "TeamSelect"
    virtual ForceEndTutorialStyles TutorialStyle() const = 0;
};
