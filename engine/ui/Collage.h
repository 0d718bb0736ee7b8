#pragma once
// Many pictures in one graphic, for landscapes: the first ones lie below.
//
//     { "type": "Collage", "pictures": [ { "sprite": "tree", "place": "240, 100", "size": "180, 180" } ] }
//
// Places are those of their middles, from the lower left of the object. What isn't on the screen isn't drawn.
#include "engine/ui/Image.h"

namespace engine
{
struct CollagePicture
{
    RECORD(CollagePicture)
    Share<Sprite> sprite;
    Vec2 place, size;
    Color color;
};

class Collage : public Graphic
{
    REFLECTED(Collage)
  public:
    void Draw(const DrawContext& context) const override;

  private:
    std::vector<CollagePicture> _pictures;
};
} // namespace engine
