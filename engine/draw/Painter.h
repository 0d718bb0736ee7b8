#pragma once
// Paints draw lists into a picture, for when there is no graphics card: in tests, on servers, for `--shot`. Only what has
// changed is painted, and only from the first thing on that moves: what rests below it is kept.
//
//     changes.Look(list, size, background);
//     painter.Paint(list, textures, changes, ToPixel(background));
#include "engine/draw/Changes.h"
#include "engine/draw/Textures.h"

namespace engine
{
class Painter
{
  public:
    void Paint(const DrawList& list, const Textures& textures, const Changes& changes, Pixel background);

    Bitmap& Picture() { return _picture; }

  private:
    // What lies lowest in a tile, as long as it rests.
    struct Ground
    {
        std::size_t count = 0; // of what is drawn
        std::uint64_t sum = 0;
        std::vector<Pixel> pixels;
    };

    Bitmap _picture;
    std::vector<Ground> _grounds;
};
} // namespace engine
