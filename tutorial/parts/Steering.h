#pragma once
// What a tutorial forbids and allows in a battle. A rule applies until the next of its kind; an empty one allows all.
#include "battle/above/TutorialEvents.h"
#include "tutorial/TutorialRun.h"

namespace tutorial
{
struct RestrictDeployment : StepPart
{
    RECORD(RestrictDeployment)
    std::string heroId; // only this hero and the alternatives may be placed
    std::vector<std::string> alternativeHeroIds;
    bool silent = false; // without the sign that other heroes are locked
};

struct RestrictGameEnd : StepPart
{
    RECORD(RestrictGameEnd)
    bool allowWin = true, allowLoss = true;
};

struct RestrictVictoryButtons : StepPart
{
    RECORD(RestrictVictoryButtons)
    TutorialEvents::VictoryButtons flags{}; // buttons that do nothing
    bool forceRetryIfLoss = false;
};

struct SetScreenDirectorCameraVisibility : StepPart
{
    RECORD(SetScreenDirectorCameraVisibility)
    bool visible = false; // whether the battle's interface is visible
};

struct SimulateNeutralClick : StepPart
{
    RECORD(SimulateNeutralClick)
};

Task<> Play(TutorialRun& run, RestrictGameEnd part);
Task<> Play(TutorialRun& run, RestrictVictoryButtons part);
} // namespace tutorial
