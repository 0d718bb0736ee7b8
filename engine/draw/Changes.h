#pragma once
// Which parts of the screen look different from the last frame, in tiles: a screen at rest costs no painting.
#include "engine/draw/DrawList.h"

namespace engine
{
class Changes
{
  public:
    // A triangle that reaches into a tile.
    struct Drawn
    {
        std::uint64_t sum; // of the tile's look, up to this triangle
        std::uint32_t batch, firstIndex;
    };

    struct Tile
    {
        Rect area;                // in pixels from the upper left
        std::vector<Drawn> drawn; // in this order
        std::size_t resting = 0;  // how many triangles, from the first on, are the same as in the last frame
    };

    // Compares with the list of the last call. `size` in pixels.
    void Look(const DrawList& list, Vec2 size, const Color& background);

    // The shown picture is lost: all tiles count as changed.
    void Forget() { _tiles.clear(); }

    Vec2 Size() const { return _size; }

    // The changed areas, in pixels from the upper left; none overlaps another.
    const std::vector<Rect>& Areas() const { return _areas; }

    // Numbers of tiles; together they are the areas.
    const std::vector<std::size_t>& ChangedTiles() const { return _changed; }
    const std::vector<Tile>& Tiles() const { return _tiles; }

  private:
    static constexpr int tile = 64;

    std::uint64_t SumOf(const DrawList& list); // also fills _vertices
    void MakeTiles();
    void Mark(const DrawList& list, std::uint32_t batch);

    std::vector<Tile> _tiles, _before;
    std::vector<std::size_t> _changed;
    std::vector<std::uint64_t> _vertices;
    std::vector<Rect> _areas;
    std::uint64_t _ground = 0, _groundBefore = 0; // sums of what all tiles begin with
    std::uint64_t _sum = 0;                       // of the whole list
    Vec2 _size;
    int _columns = 0, _rows = 0;
};
} // namespace engine
