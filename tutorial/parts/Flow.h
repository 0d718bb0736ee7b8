#pragma once
// Parts that lead the tutorial on, elsewhere, or into another one.
#include "tutorial/TutorialRun.h"

namespace tutorial
{
struct Flag : StepPart // a point with a name, for checkpoints and reports
{
    RECORD(Flag)
};

struct WaitForTime : StepPart
{
    RECORD(WaitForTime)
    float delay = 0;       // seconds
    bool realtime = false; // otherwise the battle's, unless a tutorial holds that itself
};

struct PlayExternalTutorial : StepPart
{
    RECORD(PlayExternalTutorial)
    std::string externalTutorialAddressable;
};
} // namespace tutorial
