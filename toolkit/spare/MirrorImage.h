#pragma once
// A mirrored image: { "type": "MirrorImage", "sprite": "wing", "MirrorOnAxis": "Horizontal" }. Tiled and filled images
// stay as they are.
#include "engine/ui/Image.h"

enum class ImageMirrorAxis
{
    None,
    Horizontal,
    Vertical,
    Both
};

class MirrorImage : public engine::Image
{
    REFLECTED(MirrorImage)
  public:
    ImageMirrorAxis MirrorOnAxis() const { return _mirrorOnAxis; }
    void SetMirrorOnAxis(ImageMirrorAxis axis) { _mirrorOnAxis = axis; }

  protected:
    void FillMesh(engine::Mesh& mesh) const override;

  private:
    ImageMirrorAxis _mirrorOnAxis = ImageMirrorAxis::None;
};
