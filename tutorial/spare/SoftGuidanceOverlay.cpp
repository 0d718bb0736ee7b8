#include "engine/ui/Image.h"
#include "toolkit/ui/Shown.h"

namespace tutorial
{
// A marker that is part of a template.
class SoftGuidanceOverlay : public engine::Component
{
    REFLECTED(SoftGuidanceOverlay)
  public:
    void Set(bool enabled);
    void SetAnchors(Vec2 anchorMin, Vec2 anchorMax);

  private:
    Ref<engine::Image> _image;
};

REFLECT(SoftGuidanceOverlay, engine::Component, Field(_image))

void SoftGuidanceOverlay::Set(bool enabled)
{
    SetShown(_image, enabled);
}

void SoftGuidanceOverlay::SetAnchors(Vec2 anchorMin, Vec2 anchorMax)
{
    if (!_image) return;
    engine::Anchoring anchoring = _image->Host()->GetAnchoring();
    anchoring.anchorMin = anchorMin;
    anchoring.anchorMax = anchorMax;
    _image->Host()->SetAnchoring(anchoring);
}
} // namespace tutorial
