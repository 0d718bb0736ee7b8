#include "platform/ui/RecyclingGrid.h"
#include "platform/ui/Layout.h"
#include <algorithm>
#include <cmath>

namespace engine
{
REFLECT(RecyclingGrid, Component, Field(_cell), Field(_spacing), Field(_padding))

void RecyclingGrid::OnEnabled()
{
    if (auto* scroll = Host()->Get<ScrollView>()) scroll->changed.Add<&RecyclingGrid::OnScrolled>(this);
    Arrange();
    FillCells();
}

void RecyclingGrid::OnDisabled()
{
    if (auto* scroll = Host()->Get<ScrollView>()) scroll->changed.Remove<&RecyclingGrid::OnScrolled>(this);
}

void RecyclingGrid::OnRectResized()
{
    Arrange();
    FillCells();
    UpdateLayout(); // of cells that are seen in this frame
}

void RecyclingGrid::Reload()
{
    UpdateLayout();
    _count = _source ? std::max(0, _source.Get()->GetItemCount()) : 0;
    for (Cell& cell : _cells) cell.index = -1;
    Arrange();
    FillCells();
}

void RecyclingGrid::RefreshVisibleCells()
{
    for (std::size_t i = 0; i < _cells.size(); i++)
        if (_source && _cells[i].object && _cells[i].index >= 0)
            _source.Get()->SetCell(*_cells[i].object.Get(), _cells[i].index);
}

SceneObject* RecyclingGrid::CellOf(int index) const
{
    const auto found = std::find_if(_cells.begin(), _cells.end(), [&](const Cell& c) { return c.index == index; });
    return index < 0 || found == _cells.end() ? nullptr : found->object.Get();
}

// Fits columns and content to the present width.
void RecyclingGrid::Arrange()
{
    auto* scroll = Host()->Get<ScrollView>();
    if (!scroll || !scroll->Content() || !_cell) return;
    _cellSize = _cell->Root()->LocalRect().Size();
    const Vec2 step = _cellSize + _spacing;
    const float room = scroll->Viewport()->LocalRect().width - _padding.left - _padding.right;
    _columns = step.x > 0 ? std::max(1, static_cast<int>((room + _spacing.x) / step.x)) : 1;
    _left = _padding.left + std::max(0.0f, room + _spacing.x - step.x * static_cast<float>(_columns)) / 2;

    const int rows = (_count + _columns - 1) / _columns;
    const float height = _padding.top + _padding.bottom + static_cast<float>(rows) * step.y - (rows ? _spacing.y : 0);
    Anchoring place = scroll->Content()->GetAnchoring();
    place.anchorMin = {0, 1};
    place.anchorMax = {1, 1};
    place.pivot = {0.5f, 1};
    place.anchoredPosition.x = 0;
    place.sizeDelta = {0, height};
    scroll->Content()->SetAnchoring(place);
    scroll->MoveInside();
}

void RecyclingGrid::FillCells()
{
    const auto* scroll = Host()->Get<ScrollView>();
    if (!scroll || !scroll->Content() || !_cell || !_source) return;
    const float scrolled = scroll->Content()->GetAnchoring().anchoredPosition.y;
    const float step = std::max(1.0f, _cellSize.y + _spacing.y);
    const float top = (scrolled - _padding.top) / step;
    const float bottom = top + scroll->Viewport()->LocalRect().height / step;
    const int first = std::clamp(static_cast<int>(std::floor(top)) * _columns, 0, _count);
    const int end = std::clamp(static_cast<int>(std::ceil(bottom)) * _columns, first, _count);

    for (Cell& cell : _cells)
        if (!cell.object || cell.index < first || cell.index >= end) cell.index = -1;
    for (int index = first; index < end; index++)
    {
        SceneObject* object = CellOf(index);
        const bool isNew = !object;
        if (isNew) object = TakeCell(index);
        const Vec2 place{_left + static_cast<float>(index % _columns) * (_cellSize.x + _spacing.x),
                         -_padding.top - static_cast<float>(index / _columns) * step};
        object->SetAnchoring({{0, 1}, {0, 1}, {0, 1}, place, _cellSize});
        object->SetActive(true);
        if (isNew) _source.Get()->SetCell(*object, index);
    }
    for (const Cell& cell : _cells)
        if (cell.index < 0 && cell.object) cell.object.Get()->SetActive(false);
}

SceneObject* RecyclingGrid::TakeCell(int index)
{
    const auto isFree = [](const Cell& cell) { return cell.index < 0; };
    const auto free = std::find_if(_cells.begin(), _cells.end(), isFree);
    const auto place = static_cast<std::size_t>(free - _cells.begin());
    if (free == _cells.end()) _cells.emplace_back();
    if (!_cells[place].object)
    {
        SceneObject* made = Copy(*_cell->Root(), Host()->Get<ScrollView>()->Content());
        _cells[place].object = made;
    }
    _cells[place].index = index;
    return _cells[place].object.Get();
}
} // namespace engine
