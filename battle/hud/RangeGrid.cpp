#include "battle/hud/RangeGrid.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "toolkit/ui/Shown.h"
#include <algorithm>

namespace battle
{
REFLECT(HeroInfoRangeCell, engine::Component, Field(_primary), Field(_secondary), Field(_center))
REFLECT(RangeGrid, Binding, Field(_cellTemplate))

void HeroInfoRangeCell::Set(bool primary, bool secondary, bool center)
{
    const auto show = [](const Ref<engine::Image>& image, bool isShown) {
        if (image) image->SetEnabled(isShown);
    };
    show(_primary, primary);
    show(_secondary, secondary);
    show(_center, center);
}

void RangeGrid::OnValueChanged(const Any&, const Any& now)
{
    const auto* marks = now.Get<RangeMarks>();
    auto* grid = Host()->Get<engine::GridLayoutGroup>();
    if (!marks || !_cellTemplate || !grid) return;
    int reach = 3; // tiles on each side of the hero, at least
    if (_side == 0) _side = grid->CellSize().x * static_cast<float>(2 * reach + 1);
    for (const auto* range : {&marks->primary, &marks->secondary, &marks->compared})
        for (const Int2 tile : *range) reach = std::max({reach, std::abs(tile.x), std::abs(tile.y)});
    grid->SetCellSize(Vec2{1, 1} * (_side / static_cast<float>(2 * reach + 1)));
    std::size_t next = 0;
    for (int y = reach; y >= -reach; y--)
        for (int x = -reach; x <= reach; x++)
        {
            if (next == _cells.size())
                _cells.emplace_back(engine::Copy(*_cellTemplate->Root(), Host())->Get<HeroInfoRangeCell>());
            HeroInfoRangeCell* cell = _cells[next++].Get();
            const auto reaches = [tile = Int2{x, y}](const std::vector<Int2>& range) {
                return std::ranges::find(range, tile) != range.end();
            };
            if (cell) cell->Set(reaches(marks->primary), reaches(marks->secondary), x == 0 && y == 0);
        }
    for (std::size_t i = 0; i < _cells.size(); i++) SetShown(_cells[i], i < next);
}
} // namespace battle
