#pragma once
// Draws another object of the interface a second time, at the Spotlight's own place among its siblings: above a dimmed
// screen, the object is both visible and touchable. The object itself stays where it is.
//
//     layer->AddChild(Make<SceneObject>("Spotlight"))->Add<Spotlight>()->SetTarget(button->Host());
#include "engine/ui/Graphic.h"

namespace engine
{
class Spotlight : public Component, public ICanvasDrawn
{
    REFLECTED(Spotlight)
  public:
    SceneObject* Target() const { return _target.Get(); }
    void SetTarget(SceneObject* target) { _target = target; }
    void Draw(const DrawContext& context) const override;

  private:
    Ref<SceneObject> _target;
};
} // namespace engine
