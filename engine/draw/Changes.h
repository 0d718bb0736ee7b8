#pragma once
// Finds the tiles of the screen that differ from the last frame, so that a screen at rest costs no painting.
#include "engine/draw/DrawList.h"

namespace engine
{
class Changes
{
  public:
    // A triangle that reaches into a tile, as an entry in the tile's list.
    struct Drawn
    {
        std::uint64_t sum; // hash of the tile's content, up to this triangle
        std::uint32_t batch, firstIndex;
    };

    struct Tile
    {
        Rect area;                // in pixels from the upper left
        std::vector<Drawn> drawn; // in drawing order
        std::size_t resting = 0;  // how many triangles, from the first on, are the same as in the last frame
    };

    // Compares a list with that of the last call, and finds the changed tiles. `size` is in pixels.
    void Look(const DrawList& list, Vec2 size, const Color& background);

    // Makes all tiles count as changed, because the shown picture is lost.
    void Forget() { _tiles.clear(); }

    Vec2 Size() const { return _size; }

    // The changed areas, in pixels from the upper left; none overlaps another.
    const std::vector<Rect>& Areas() const { return _areas; }

    // The changed tiles, by index. Together they cover the areas.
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
    std::uint64_t _ground = 0, _groundBefore = 0; // hashes of size and background, with which all tiles begin
    std::uint64_t _sum = 0;                       // hash of the whole list
    Vec2 _size;
    int _columns = 0, _rows = 0;
};
} // namespace engine
