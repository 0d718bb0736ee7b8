#pragma once
// A picture, a tip and a bar, shown while something loads. Pictures and tips take turns: those that the player hasn't
// seen yet come first; the others come back after a while, as set in game data.
#include "engine/scene/Component.h"
#include "toolkit/ui/Easing.h"
#include <string>
#include <vector>

class ZorvikText;

namespace engine
{
class Image;
class Slider;
} // namespace engine

class LoadingOverlay : public engine::Component
{
    REFLECTED(LoadingOverlay)
  public:
    Task<> Setup(bool showLoadingBar); // ends when the overlay is visible

    // Lets the overlay complete its bar, stay for its minimum time, fade, and destroy itself.
    void RequestHide() { _hideRequested = true; }

    void OnDestroyed() override;

    // What the player has seen, the oldest first. Persists across runs.
    struct Entry
    {
        RECORD(Entry)
        std::string id;
        std::string timestamp; // as file time
    };
    struct LoadingScreenSaveData
    {
        RECORD(LoadingScreenSaveData)
        std::vector<Entry> screenEntries, tipEntries;
    };

  private:
    Task<> ShowPicture(std::string address);
    Task<> DoUpdate(float minDuration);
    void ShowPercent(float percent);
    void OnPercentChanged(float newPercent) { _targetPercent = newPercent; }

    Ref<engine::SceneObject> _blackOverlay;
    Ref<engine::Image> _background;
    Ref<engine::Slider> _loadingSlider;
    Ref<ZorvikText> _tooltipText, _loadPercentText;
    float _fadeTimeInSecs = 1;
    Easing::Types _fadeEasingType = Easing::Types::EaseInCubic;

    float _targetPercent = 0;
    bool _hideRequested = false;
    bool _usingLoadingBar = true;
    Task<> _update = DoneTask();
};
