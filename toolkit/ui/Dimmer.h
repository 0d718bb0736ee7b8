#pragma once
// The dark layer below dialogs, and the circle that turns while something takes its time.
#include "engine/scene/SceneObject.h"

namespace engine
{
class Image;
}

// Fades an image in and out. The alpha that the image has at first is that of full dimming.
class Dimmer : public Object
{
  public:
    explicit Dimmer(engine::Image* image);

    // Takes the place of a running fade. With less than a frame's time the image changes at once.
    void StartTransition(bool toOn, float dimmingSeconds);
    void StopTask() { ++_fadeNumber; } // leaves the alpha as it is

    void SetSortingParameters(float localZ, std::size_t siblingIndex);

  private:
    Task<> Fade(float to, float seconds, int number);

    Ref<engine::Image> _image;
    float _defaultImageAlpha = 1;
    int _fadeNumber = 0;
};

// Shows a spinner when the component has been enabled for a moment: shorter waits show none.
//
//     { "type": "LoadingSpinnerDelay", "SpinnerRoot": "@./Circle" }
class LoadingSpinnerDelay : public engine::Component
{
    REFLECTED(LoadingSpinnerDelay)
  public:
    void SetDelay(float seconds) { _showDelay = seconds; }

    void OnEnabled() override { StartRoutine(ShowLater()).Forget(); }
    void OnDisabled() override { ShowSpinner(false); }

  private:
    Task<> ShowLater();
    void ShowSpinner(bool shown);

    Ref<engine::SceneObject> _spinnerRoot;
    float _showDelay = 1;
};
