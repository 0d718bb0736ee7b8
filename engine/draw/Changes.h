#pragma once
// Which parts of the screen look different from the last frame, in tiles: a screen at rest costs no painting.
#include "engine/draw/DrawList.h"

namespace engine
{
class Changes
{
  public:
    // Compares with the list of the last call. `size` in pixels.
    void Look(const DrawList& list, Vec2 size, const Color& background);

    // What was shown is lost: all of it counts as changed.
    void Forget() { _tiles.clear(); }

    // In pixels from the upper left, none above another.
    const std::vector<Rect>& Areas() const { return _areas; }

  private:
    static constexpr int tile = 64;

    void Mark(const DrawList& list, const DrawList::Batch& batch, float height);

    std::vector<std::uint64_t> _tiles, _before; // a sum of what touches each, in the order of drawing
    std::vector<std::uint64_t> _vertices;
    std::vector<Rect> _areas;
    int _columns = 0, _rows = 0;
};
} // namespace engine
