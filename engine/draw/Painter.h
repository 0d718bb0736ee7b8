#pragma once
// The software renderer: paints draw lists into a picture when there is no graphics card, in tests, on servers and for
// `--shot`. Only changed tiles are painted, from the lowest changed triangle up: the picture below it is kept.
//
//     changes.Look(list, size, background);
//     painter.Paint(list, textures, changes, ToPixel(background));
#include "engine/draw/Bitmap.h"
#include "engine/draw/Changes.h"
#include <chrono>

namespace engine
{
class Textures;

class Painter
{
  public:
    using Moment = std::chrono::steady_clock::time_point;

    // Paints what has changed. False if time runs out first: the next call continues, with the same list.
    bool Paint(const DrawList& list, const Textures& textures, const Changes& changes, Pixel background,
               Moment until = Moment::max());
    void Stop() { _painted = 0; } // the next call starts over

    Bitmap& Picture() { return _picture; }

  private:
    void PaintTile(const DrawList& list, const Textures& textures, const Changes& changes, std::size_t number,
                   Pixel background);

    // The cached picture of a tile's lowest triangles, which is valid as long as they don't change.
    struct Ground
    {
        std::size_t count = 0; // number of triangles
        std::uint64_t sum = 0;
        std::vector<Pixel> pixels;
    };

    Bitmap _picture;
    std::vector<Ground> _grounds;
    std::size_t _painted = 0; // how many of the changed tiles are done
};
} // namespace engine
