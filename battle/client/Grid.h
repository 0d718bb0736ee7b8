#pragma once
// Divides a plane into numbered squares of equal size.
//
//     const Grid grid(2, {1, 0});
//     const Int2 cell = grid.GetPositionForPoint(point);
#include "KeltoRules/GridRanges.h"
#include "ZorvikCore/Vectors.h"
#include <algorithm>

namespace battle
{
class Grid
{
  public:
    explicit Grid(float squareSize = 1, Vec2 offset = {}) : _squareSize(squareSize), _offset(offset) {}

    // Returns the column and row of the square at this point. The cast rounds up below 0, so 1 is subtracted there.
    Int2 GetPositionForPoint(Vec2 point) const
    {
        const auto number = [this](float at, float offset) {
            return static_cast<int>((at - offset) / _squareSize) - (at < 0 ? 1 : 0);
        };
        return {number(point.x, _offset.x), number(point.y, _offset.y)};
    }

    Vec2 GetCenterForPosition(Int2 cell) const
    {
        const Vec2 corner{static_cast<float>(cell.x), static_cast<float>(cell.y)};
        return corner * _squareSize + Vec2{_squareSize / 2, _squareSize / 2} - _offset;
    }

  private:
    const float _squareSize;
    const Vec2 _offset;
};

// Returns whether `subset`, moved by `offset`, lies entirely in `range`, when both are turned to `facing`.
inline bool ContainsAsSubset(const sim::GridRange& range, const sim::GridRange& subset, Int2 offset,
                             data::Facing facing)
{
    const auto turned = [facing](Int2 place) { return sim::GridMath::ReorientOffset(place, facing); };
    return std::ranges::all_of(subset.GetCoordinates(), [&](Int2 place) {
        const Int2 at = turned(place), moved{at.x + offset.x, at.y + offset.y};
        return std::ranges::find(range.GetCoordinates(), moved, turned) != range.GetCoordinates().end();
    });
}
} // namespace battle
