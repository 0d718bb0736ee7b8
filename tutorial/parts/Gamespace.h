#pragma once
// Texts and pictures at a place on the battlefield, or in the interface.
#include "tutorial/Place.h"
#include "tutorial/TutorialRun.h"

namespace tutorial
{
struct SetGamespace : DisposableStepPart
{
    RECORD(SetGamespace)
    HasPositionProxy hasPositionProxy;
    float lifetime = 0; // of a text, in seconds
};

// Shows any template, by default a tapping hand.
struct SetImageCustom : SetGamespace
{
    RECORD(SetImageCustom)
    std::string addressable = "tutorial_hand_tap";
    Vec3 scale{1.2f, 1.2f, 1.2f};
    float rotation = 0; // degrees
};

Task<Effect> ShowImage(TutorialRun& run, SetImageCustom part);
} // namespace tutorial
