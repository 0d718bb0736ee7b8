#include "engine/draw/Changes.h"
#include <algorithm>
#include <cmath>
#include <utility>

namespace engine
{
namespace
{
std::uint64_t Join(std::uint64_t sum, std::uint64_t value)
{
    const auto product = static_cast<unsigned __int128>(sum ^ 0x9e3779b97f4a7c15u) * (value ^ 0xd1b54a32d192ed03u);
    return static_cast<std::uint64_t>(product) ^ static_cast<std::uint64_t>(product >> 64) ^ (value << 1);
}

std::uint64_t Pair(float a, float b)
{
    return std::uint64_t{__builtin_bit_cast(std::uint32_t, a)} << 32 | __builtin_bit_cast(std::uint32_t, b);
}

std::uint64_t Sum(const Rect& rect)
{
    return Join(Pair(rect.x, rect.y), Pair(rect.width, rect.height));
}

std::uint64_t Sum(const Color& color)
{
    return Join(Pair(color.r, color.g), Pair(color.b, color.a));
}

// The sides of a triangle, for an exact test: the box around it often reaches much further than the triangle.
class Sides
{
  public:
    Sides(Vec2 a, Vec2 b, Vec2 c)
    {
        const float turn = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x) < 0 ? -1.0f : 1.0f;
        const Vec2 corners[] = {a, b, c, a};
        for (std::size_t i = 0; i < 3; i++)
        {
            const Vec2 along = (corners[i + 1] - corners[i]) * turn;
            _inwards[i] = {-along.y, along.x};
            _starts[i] = corners[i];
        }
    }

    // Whether the triangle may reach into a square. It can't if the whole square lies beyond one of its sides.
    bool Reach(Vec2 middle, float half) const
    {
        for (std::size_t i = 0; i < 3; i++)
        {
            const Vec2 to = middle - _starts[i], in = _inwards[i];
            if (in.x * to.x + in.y * to.y + (std::abs(in.x) + std::abs(in.y)) * half < 0) return false;
        }
        return true;
    }

  private:
    Vec2 _inwards[3], _starts[3];
};
} // namespace

std::uint64_t Changes::SumOf(const DrawList& list)
{
    std::uint64_t sum = Join(_ground, list.CoarseBatches());
    _vertices.clear();
    for (const Vertex& vertex : list.Vertices())
    {
        _vertices.push_back(
            Join(Join(Pair(vertex.position.x, vertex.position.y), Sum(vertex.color)), Pair(vertex.uv.x, vertex.uv.y)));
        sum = Join(sum, _vertices.back());
    }
    for (const std::uint32_t index : list.Indices()) sum = Join(sum, index);
    for (const auto& [texture, blend, clip, firstIndex, indexCount] : list.Batches())
        sum = Join(Join(sum, texture * 8u + static_cast<unsigned>(blend)),
                   Join(clip ? Sum(*clip) : 0, std::uint64_t{firstIndex} << 32 | indexCount));
    return sum;
}

void Changes::Look(const DrawList& list, Vec2 size, const Color& background)
{
    _areas.clear();
    _changed.clear();
    _groundBefore = std::exchange(_ground, Join(Pair(size.x, size.y), Sum(background)));
    _size = size;
    const std::uint64_t before = std::exchange(_sum, SumOf(list));
    if (_sum == before && !_tiles.empty()) return; // as in most frames
    std::swap(_tiles, _before);
    MakeTiles();
    for (std::uint32_t batch = 0; batch < list.Batches().size(); batch++) Mark(list, batch);

    const bool isNew = _before.size() != _tiles.size() || _ground != _groundBefore;
    for (std::size_t i = 0; i < _tiles.size(); i++)
    {
        Tile& now = _tiles[i];
        if (!isNew)
        {
            const auto& before = _before[i].drawn;
            const std::size_t count = std::min(before.size(), now.drawn.size());
            // Each sum includes the triangles before it, so the first difference ends the unchanged part.
            while (now.resting < count && now.drawn[now.resting].sum == before[now.resting].sum) now.resting++;
            if (now.resting == before.size() && now.resting == now.drawn.size()) continue;
        }
        const bool isBeside = !_changed.empty() && _changed.back() + 1 == i && now.area.x > 0;
        if (isBeside)
            _areas.back().width += now.area.width;
        else
            _areas.push_back(now.area);
        _changed.push_back(i);
    }
}

void Changes::MakeTiles()
{
    _columns = (static_cast<int>(_size.x) + tile - 1) / tile;
    _rows = (static_cast<int>(_size.y) + tile - 1) / tile;
    _tiles.resize(static_cast<std::size_t>(_columns * _rows));
    for (std::size_t i = 0; i < _tiles.size(); i++)
    {
        const int column = static_cast<int>(i) % _columns, row = static_cast<int>(i) / _columns;
        const auto x = static_cast<float>(column * tile), y = static_cast<float>(row * tile);
        _tiles[i].area = {x, y, std::min<float>(tile, _size.x - x), std::min<float>(tile, _size.y - y)};
        _tiles[i].drawn.clear();
        _tiles[i].resting = 0;
    }
}

void Changes::Mark(const DrawList& list, std::uint32_t number)
{
    const DrawList::Batch& batch = list.Batches()[number];
    const Rect clip = batch.clip.value_or(Rect{});
    const unsigned coarse = number < list.CoarseBatches() ? 4 : 0;
    const std::uint64_t look = Join(batch.texture * 8u + coarse + static_cast<unsigned>(batch.blend), Sum(clip));
    // Returns the column or row of tiles at a pixel, at most one beyond the screen.
    const auto tileAt = [](float pixel, int count) {
        return static_cast<int>(std::clamp(std::floor(pixel / tile), -1.0f, static_cast<float>(count)));
    };
    for (std::uint32_t i = batch.firstIndex; i < batch.firstIndex + batch.indexCount; i += 3)
    {
        const std::uint32_t* corners = &list.Indices()[i];
        const Vec2 a = list.Vertices()[corners[0]].position, b = list.Vertices()[corners[1]].position,
                   c = list.Vertices()[corners[2]].position;
        auto [left, right] = std::minmax({a.x, b.x, c.x});
        auto [bottom, top] = std::minmax({a.y, b.y, c.y});
        if (batch.clip)
        {
            left = std::max(left, clip.x - 1);
            right = std::min(right, clip.Right() + 1);
            bottom = std::max(bottom, clip.y - 1);
            top = std::min(top, clip.Top() + 1);
        }
        if (!(left <= right && bottom <= top)) continue;
        const std::uint64_t sum =
            Join(Join(look, _vertices[corners[0]]), Join(_vertices[corners[1]], _vertices[corners[2]]));
        const int lastColumn = std::min(tileAt(right, _columns), _columns - 1);
        const int lastRow = std::min(tileAt(_size.y - bottom, _rows), _rows - 1);
        const Sides sides(a, b, c);
        for (int row = std::max(tileAt(_size.y - top, _rows), 0); row <= lastRow; row++)
            for (int column = std::max(tileAt(left, _columns), 0); column <= lastColumn; column++)
            {
                const Vec2 middle{(static_cast<float>(column) + 0.5f) * tile,
                                  _size.y - (static_cast<float>(row) + 0.5f) * tile};
                if (!sides.Reach(middle, tile / 2 + 1)) continue;
                auto& drawn = _tiles[static_cast<std::size_t>(row * _columns + column)].drawn;
                drawn.push_back({Join(drawn.empty() ? _ground : drawn.back().sum, sum), number, i});
            }
    }
}
} // namespace engine
