#pragma once
#include "ZorvikCore/Delegate.h"
#include "engine/ui/Controls.h"

// An invisible area that tells its owner when it is pressed and released.
class InteractionAreaWidget : public engine::TouchArea, public engine::IPointerDown, public engine::IPointerUp
{
    REFLECTED(InteractionAreaWidget)
  public:
    Delegate<void()> PointerDownAction, PointerUpAction;

    void OnPointerDown(engine::PointerEvent&) override { PointerDownAction(); }
    void OnPointerUp(engine::PointerEvent&) override { PointerUpAction(); }
};
