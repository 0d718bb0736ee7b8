#include "battle/hud/RangeGrid.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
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
    if (!marks || !_cellTemplate) return;
    constexpr int middle = Width / 2;
    std::size_t next = 0;
    for (int y = middle; y >= -middle; y--)
        for (int x = -middle; x <= middle; x++)
        {
            if (next == _cells.size())
                _cells.emplace_back(engine::Copy(*_cellTemplate->Root(), Host())->Get<HeroInfoRangeCell>());
            HeroInfoRangeCell* cell = _cells[next++].Get();
            const auto reaches = [tile = Int2{x, y}](const std::vector<Int2>& range) {
                return std::ranges::find(range, tile) != range.end();
            };
            if (cell) cell->Set(reaches(marks->primary), reaches(marks->secondary), x == 0 && y == 0);
        }
}
} // namespace battle
