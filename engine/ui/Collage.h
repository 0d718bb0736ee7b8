#pragma once
// Many pictures in one graphic, for landscapes: later ones are drawn on top.
//
//     { "type": "Collage", "pictures": [ { "sprite": "tree", "size": "180, 180", "places": ["240, 100", "410, 90"] } ] }
//
// Places are the centres of the pictures, from the lower left of the object. Only pictures on the screen are drawn.
#include "engine/ui/Image.h"

namespace engine
{
struct CollagePicture
{
    RECORD(CollagePicture)
    Share<Sprite> sprite;
    Vec2 size;
    Color color;
    std::vector<Vec2> places;
};

class Collage : public Graphic
{
    REFLECTED(Collage)
  public:
    void Draw(const DrawContext& context) const override;

  private:
    void Draw(const DrawContext& context, const CollagePicture& picture) const;

    std::vector<CollagePicture> _pictures;
};
} // namespace engine
