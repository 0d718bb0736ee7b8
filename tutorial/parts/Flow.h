#pragma once
// Parts that lead the player on: after a while, to another screen, or into another tutorial.
#include "tutorial/TutorialRun.h"

namespace tutorial
{
struct Flag : StepPart // a named point, for checkpoints and reports
{
    RECORD(Flag)
};

struct WaitForTime : StepPart
{
    RECORD(WaitForTime)
    float delay = 0;       // seconds
    bool realtime = false; // otherwise in battle time, unless a tutorial pauses the battle
};

struct PlayExternalTutorial : StepPart
{
    RECORD(PlayExternalTutorial)
    std::string externalTutorialAddressable;
};
} // namespace tutorial
