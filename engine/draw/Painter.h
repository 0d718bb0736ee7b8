#pragma once
// Paints draw lists into a picture, for when there is no graphics card: in tests, on servers, for `--shot`. Only what
// has changed is painted, and only from the lowest triangle on that has changed: the picture below it is kept.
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

    // False if the time is up before all is painted: the next call goes on, with the same list.
    bool Paint(const DrawList& list, const Textures& textures, const Changes& changes, Pixel background,
               Moment until = Moment::max());
    void Stop() { _painted = 0; } // the next call begins anew

    Bitmap& Picture() { return _picture; }

  private:
    void PaintTile(const DrawList& list, const Textures& textures, const Changes& changes, std::size_t number,
                   Pixel background);

    // The picture of a tile's lowest triangles, as long as they don't change.
    struct Ground
    {
        std::size_t count = 0; // of triangles
        std::uint64_t sum = 0;
        std::vector<Pixel> pixels;
    };

    Bitmap _picture;
    std::vector<Ground> _grounds;
    std::size_t _painted = 0; // how many of the changed tiles are done
};
} // namespace engine
