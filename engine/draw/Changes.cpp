#include "engine/draw/Changes.h"
#include <algorithm>
#include <cmath>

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
} // namespace

void Changes::Look(const DrawList& list, Vec2 size, const Color& background)
{
    std::swap(_tiles, _before);
    _columns = (static_cast<int>(size.x) + tile - 1) / tile;
    _rows = (static_cast<int>(size.y) + tile - 1) / tile;
    _tiles.assign(static_cast<std::size_t>(_columns * _rows), Join(Pair(size.x, size.y), Sum(background)));

    _vertices.clear();
    for (const Vertex& vertex : list.Vertices())
        _vertices.push_back(
            Join(Join(Pair(vertex.position.x, vertex.position.y), Sum(vertex.color)), Pair(vertex.uv.x, vertex.uv.y)));
    for (const DrawList::Batch& batch : list.Batches()) Mark(list, batch, size.y);

    _areas.clear();
    const bool isNew = _before.size() != _tiles.size();
    const auto hasChanged = [&](int column, int row) {
        const auto i = static_cast<std::size_t>(row * _columns + column);
        return isNew || _before[i] != _tiles[i];
    };
    for (int row = 0; row < _rows; row++)
        for (int left = 0, right; left < _columns; left = right + 1)
        {
            for (right = left; right < _columns && hasChanged(right, row);) right++;
            if (right == left) continue;
            const auto x = static_cast<float>(left * tile), y = static_cast<float>(row * tile);
            _areas.push_back({x, y, std::min(static_cast<float>(right * tile), size.x) - x,
                              std::min(static_cast<float>((row + 1) * tile), size.y) - y});
        }
}

void Changes::Mark(const DrawList& list, const DrawList::Batch& batch, float height)
{
    const Rect clip = batch.clip.value_or(Rect{});
    const std::uint64_t look = Join(batch.texture * 4u + static_cast<unsigned>(batch.blend), Sum(clip));
    // The first tile that begins before the edge, and the last; no further than the screen.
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
        const int lastRow = std::min(tileAt(height - bottom, _rows), _rows - 1);
        for (int row = std::max(tileAt(height - top, _rows), 0); row <= lastRow; row++)
            for (int column = std::max(tileAt(left, _columns), 0); column <= lastColumn; column++)
            {
                auto& total = _tiles[static_cast<std::size_t>(row * _columns + column)];
                total = Join(total, sum);
            }
    }
}
} // namespace engine
