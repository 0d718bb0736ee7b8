#pragma once
// Shown while a battle plays itself: whether it still follows the recording, and a button to take over.
#include "battle/client/ClientSimEvents.h"
#include "engine/scene/SceneObject.h"

namespace battle
{
class AutoPlayUI : public engine::Component, public engine::IFrameStep
{
    REFLECTED(AutoPlayUI)
  public:
    void OnCreated() override;
    void OnFrame() override;

    void TakeCommand();

  private:
    void SetDivergenceState(bool hasDiverged);
    void OnLevelRestarted(const frames::LevelRestartEventDataT&);
    void Play(const char* state) const; // `state`: "footer_in" or "footer_out"

    Ref<engine::SceneObject> _runningNormalObject, _divergenceWarningObject;
    bool _hasDiverged = false;
};
} // namespace battle
