#pragma once
// The area where a hero is dropped to cancel its placement. It is active only while a hero is dragged.
#include "engine/scene/SceneObject.h"

namespace battle
{
class CancelDeployUI : public engine::Component
{
    REFLECTED(CancelDeployUI)
  public:
    static void SetBlockingEnabled(bool isEnabled);
    static bool IsUnder(Vec2 screenPoint);

    void OnStarted() override;

  private:
    Ref<engine::SceneObject> _blockingArea;
};
} // namespace battle
