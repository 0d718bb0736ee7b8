#include "engine/ui/RecyclingGrid.h"
#include "engine/ui/Layout.h"
#include <algorithm>
#include <cmath>

namespace engine
{
REFLECT(GridCell, void, Field(object))
REFLECT(RecyclingGrid, Component, Field(_cell), Field(_spacing), Field(_padding), Field(_sticksToEnd),
        Field(_columnWidth), Field(_divider), Field(_cells))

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
    UpdateLayout(); // so that new cells are visible in this frame
}

void RecyclingGrid::OnLateFrame()
{
    if (!_cellsDiffer) return;
    bool isStale = false;
    EachCell([&](const SceneObject& cell, int index) {
        const float size = Turned(cell.LocalRect().Size()).y;
        isStale |= std::abs(size - RowSize(static_cast<std::size_t>(index))) > 0.01f;
    });
    if (isStale) FillCells();
}

void RecyclingGrid::Reload()
{
    UpdateLayout();
    _count = _source ? std::max(0, _source->GetItemCount()) : 0;
    _first = _source ? std::clamp(_source->CountAboveDivider(), 0, _count) : 0;
    for (GridCell& cell : _cells) cell.indexBefore = std::exchange(cell.index, -1);
    Arrange();
    FillCells();
}

void RecyclingGrid::RefreshVisibleCells()
{
    if (_source) EachCell([this](SceneObject& cell, int index) { _source->SetCell(cell, index); });
}

SceneObject* RecyclingGrid::CellOf(int index) const
{
    const auto found = std::find_if(_cells.begin(), _cells.end(), [&](const GridCell& c) { return c.index == index; });
    return index < 0 || found == _cells.end() ? nullptr : found->object.Get();
}

// --- where the rows are

float RecyclingGrid::Scrolled(const ScrollView& scroll) const
{
    const Vec2 position = scroll.Content()->GetAnchoring().anchoredPosition;
    const float end = _sticksToEnd ? Length() - scroll.Viewport()->LocalRect().height : 0;
    return _isSideways ? -position.x : end + position.y;
}

float RecyclingGrid::Length() const
{
    return _starts.back() + (_isSideways ? _padding.right : _padding.bottom) -
           (_starts.size() > 1 ? Turned(_spacing).y : 0);
}

std::size_t RecyclingGrid::RowOf(int index) const
{
    return index < _first ? static_cast<std::size_t>(index / _columns)
                          : FirstRows() + static_cast<std::size_t>((index - _first) / _columns);
}

int RecyclingGrid::StartOf(std::size_t row) const
{
    return row < FirstRows() ? static_cast<int>(row) * _columns
                             : _first + static_cast<int>(row - FirstRows()) * _columns;
}

// Returns the place of an item's upper left corner, from that of the content.
Vec2 RecyclingGrid::PlaceOf(int index) const
{
    const std::size_t row = RowOf(index);
    const float side = _side + static_cast<float>(index - StartOf(row)) * (_cellSize.x + Turned(_spacing).x);
    const Vec2 place = Turned({side, _starts[row]});
    return {place.x, -place.y};
}

Rect RecyclingGrid::RectInView(int index) const
{
    const auto* scroll = Host()->Get<ScrollView>();
    if (!scroll || index < 0 || index >= _count) return {};
    const Vec2 size = Turned({_cellSize.x, RowSize(RowOf(index))});
    const Vec2 place = PlaceOf(index) + Turned({0, Scrolled(*scroll)}) * (_isSideways ? -1.0f : 1.0f);
    return {place.x, scroll->Viewport()->LocalRect().height + place.y - size.y, size.x, size.y};
}

// Fits columns and content to the current size of the view.
void RecyclingGrid::Arrange()
{
    for (GridCell& cell : _cells)
        if (cell.index >= _count) cell.index = -1; // a copied cell, which this grid hasn't filled yet
    auto* scroll = Host()->Get<ScrollView>();
    if (!scroll || !scroll->Content() || !_cell) return;
    _isSideways = scroll->ScrollsHorizontally() && !scroll->ScrollsVertically();
    const SceneObject& cell = *_cell->Root();
    const auto isFitted = [this](const SceneObject& from) {
        const auto* fitter = from.Get<ContentSizeFitter>();
        return fitter && fitter->Fits(_isSideways ? Axis::X : Axis::Y);
    };
    const Vec2 spacing = Turned(_spacing), before = Turned({_padding.left, _padding.top}),
               behind = Turned({_padding.right, _padding.bottom});
    const float room = Turned(scroll->Viewport()->LocalRect().Size()).x - before.x - behind.x;
    _cellSize = Turned(cell.LocalRect().Size());
    const bool fills = Turned(cell.GetAnchoring().anchorMin).x < Turned(cell.GetAnchoring().anchorMax).x;
    const float least = (fills ? _columnWidth : _cellSize.x) + spacing.x;
    _columns =
        least > 0 && (!fills || _columnWidth > 0) ? std::max(1, static_cast<int>((room + spacing.x) / least)) : 1;
    if (fills) _cellSize.x = (room + spacing.x) / static_cast<float>(_columns) - spacing.x;

    const Vec2 step = _cellSize + spacing;
    _side = before.x + std::max(0.0f, room + spacing.x - step.x * static_cast<float>(_columns)) / 2;
    const bool isCellFitted = fills && isFitted(cell);
    _cellsDiffer = isCellFitted;

    _gap = _divider && _first > 0 && _first < _count ? _divider->LocalRect().height + spacing.y : 0;
    const std::size_t rows = _count > 0 ? RowOf(_count - 1) + 1 : 0;
    std::vector<float> starts{before.y};
    starts.reserve(rows + 1);
    for (std::size_t row = 0; row < rows; row++)
    {
        const SceneObject* own =
            fills && _columns == 1 && _source ? _source->TemplateOf(static_cast<int>(row)) : nullptr;
        _cellsDiffer |= own != nullptr;
        // A row that was in view before is probably still as large as it was then.
        const bool isKnown = row + 1 < _starts.size() && (own ? isFitted(*own) : isCellFitted);
        const float size = isKnown ? RowSize(row) : own ? Turned(own->LocalRect().Size()).y : _cellSize.y;
        starts.push_back(starts.back() + size + spacing.y + (row + 1 == FirstRows() ? _gap : 0));
    }
    _starts = std::move(starts);
    PlaceDivider();
    FitContent(*scroll);
    scroll->MoveInside();
}

void RecyclingGrid::PlaceDivider()
{
    if (!_divider) return;
    _divider->SetActive(_gap > 0);
    if (_gap > 0) _divider->SetAnchoredPosition({0, _gap - _starts[FirstRows()]});
}

void RecyclingGrid::FitContent(const ScrollView& scroll) const
{
    Anchoring place = scroll.Content()->GetAnchoring();
    const float top = _sticksToEnd ? 0 : 1;
    place.anchorMin = {0, _isSideways ? 0 : top};
    place.anchorMax = {_isSideways ? 0.0f : 1.0f, top};
    place.pivot = _isSideways ? Vec2{0, 0.5f} : Vec2{0.5f, top};
    (_isSideways ? place.anchoredPosition.y : place.anchoredPosition.x) = 0;
    place.sizeDelta = Turned({0, Length()});
    scroll.Content()->SetAnchoring(place);
}

// Whether a list that sticks to its end is there, or less than half a unit away.
bool RecyclingGrid::IsAtEnd(const ScrollView& scroll) const
{
    return _sticksToEnd && scroll.Content()->GetAnchoring().anchoredPosition.y > -0.5f;
}

// Resizes a row. Rows that begin in front of the view grow away from it, as do all rows if IsAtEnd.
void RecyclingGrid::ResizeRow(ScrollView& scroll, std::size_t row, float size)
{
    const float growth = size - RowSize(row);
    if (std::abs(growth) < 0.01f) return;
    const bool isInFront = _starts[row] < Scrolled(scroll);
    const bool isAtEnd = IsAtEnd(scroll);
    for (std::size_t i = row + 1; i < _starts.size(); i++) _starts[i] += growth;
    if (_sticksToEnd && !isInFront && !isAtEnd) scroll.Shift({0, -growth});
    if (!_sticksToEnd && isInFront) scroll.Shift(_isSideways ? Vec2{-growth, 0} : Vec2{0, growth});
}

// Returns where the content must be to show an item. Later items appear lower in the view, to show neighbours too.
std::optional<Vec2> RecyclingGrid::ContentPlaceFor(int index) const
{
    const auto* scroll = Host()->Get<ScrollView>();
    if (!scroll || !scroll->Content() || index < 0 || index >= _count || _starts.size() < 2) return std::nullopt;
    const std::size_t row = RowOf(index), last = _starts.size() - 2;
    const float view = Turned(scroll->Viewport()->LocalRect().Size()).y, hidden = std::max(0.0f, Length() - view);
    const float around = Length() - (_starts[last] + RowSize(last)) + _starts[0];
    const float share = _isSideways || last == 0 ? 0 : static_cast<float>(row) / static_cast<float>(last);
    const float start = _starts[row] - _starts[0] - (view - around - RowSize(row)) * share;
    Vec2 place = scroll->Content()->GetAnchoring().anchoredPosition;
    const float scrolled = std::clamp(start, 0.0f, hidden);
    (_isSideways ? place.x : place.y) = _isSideways ? -scrolled : scrolled - (_sticksToEnd ? hidden : 0);
    return place;
}

void RecyclingGrid::ScrollTo(int index)
{
    auto* scroll = Host()->Get<ScrollView>();
    for (int attempt = 0; attempt < 10; attempt++) // repeated, since rows on the way may turn out to be larger
    {
        const auto place = ContentPlaceFor(index);
        if (!place || (attempt > 0 && *place == scroll->Content()->GetAnchoring().anchoredPosition)) return;
        scroll->StopMovement();
        scroll->Content()->SetAnchoredPosition(*place);
        FillCells();
    }
}

void RecyclingGrid::ScrollTo(int index, float bottom)
{
    auto* scroll = Host()->Get<ScrollView>();
    for (int attempt = 0; attempt < 10 && scroll && index >= 0 && index < _count; attempt++)
    {
        const float way = bottom - RectInView(index).y;
        if (std::abs(way) < 0.01f) break;
        scroll->Shift({0, way});
        FillCells();
    }
    if (scroll && scroll->Content()) scroll->MoveInside();
}

int RecyclingGrid::IndexToKeep() const
{
    const auto* scroll = Host()->Get<ScrollView>();
    if (!_sticksToEnd || !scroll || !scroll->Content() || IsAtEnd(*scroll)) return -1;
    const float middle = scroll->Viewport()->LocalRect().height / 2;
    int kept = -1;
    EachCell([&](const SceneObject&, int index) {
        const auto distance = [&](int of) { return std::abs(RectInView(of).Center().y - middle); };
        if (kept < 0 || distance(index) < distance(kept)) kept = index;
    });
    return kept;
}

// --- the cells

bool RecyclingGrid::IsSeen(const ScrollView& scroll, std::size_t row) const
{
    const float start = Scrolled(scroll), view = Turned(scroll.Viewport()->LocalRect().Size()).y;
    return _starts[row + 1] > start && _starts[row] < start + view;
}

std::size_t RecyclingGrid::FirstSeenRow(const ScrollView& scroll) const
{
    const auto next = std::upper_bound(_starts.begin(), _starts.end(), Scrolled(scroll));
    return static_cast<std::size_t>(std::max<std::ptrdiff_t>(0, next - _starts.begin() - 1));
}

void RecyclingGrid::ReleaseUnseen(const ScrollView& scroll)
{
    for (GridCell& cell : _cells)
        if (!cell.object || (cell.index >= 0 && !IsSeen(scroll, RowOf(cell.index)))) cell.index = -1;
}

void RecyclingGrid::FillCells()
{
    auto* scroll = Host()->Get<ScrollView>();
    if (!scroll || !scroll->Content() || !_cell || !_source || _starts.empty()) return;
    ReleaseUnseen(*scroll);
    if (!FillRows(*scroll)) return;
    if (_cellsDiffer)
    {
        ReleaseUnseen(*scroll);
        FitContent(*scroll);
    }
    for (std::size_t i = 0; i < _cells.size(); i++) // a cell that goes to sleep may refill the list
        if (_cells[i].index < 0 && _cells[i].object) _cells[i].object->SetActive(false);
}

// Fills the cells in view. False if one of them has refilled or closed the list meanwhile.
bool RecyclingGrid::FillRows(ScrollView& scroll)
{
    std::size_t first = FirstSeenRow(scroll);
    for (std::size_t row = first; row + 1 < _starts.size() && IsSeen(scroll, row); row++)
    {
        const int end = std::min(StartOf(row + 1), _count);
        for (int index = StartOf(row); index < end; index++)
        {
            SceneObject* object = CellOf(index);
            const bool isNew = !object;
            if (isNew) object = TakeCell(index);
            Vec2 size = _cellSize;
            if (_cellsDiffer) size.y = isNew ? RowSize(row) : Turned(object->LocalRect().Size()).y;
            object->SetAnchoring({{0, 1}, {0, 1}, {0, 1}, PlaceOf(index), Turned(size)});
            object->SetActive(true);
            if (isNew) _source->SetCell(*object, index);
            if (CellOf(index) != object) return false;
            if (!_cellsDiffer) continue;
            if (isNew) RebuildLayout(*object);
            ResizeRow(scroll, row, Turned(object->LocalRect().Size()).y);
        }
        if (!_sticksToEnd || FirstSeenRow(scroll) >= first) continue;
        first = FirstSeenRow(scroll); // if rows are smaller than expected, further ones come into view above
        row = first - 1;
    }
    return true;
}

// Returns a cell for an item. When the list is refilled, items keep their cells, since a finger may be on one.
SceneObject* RecyclingGrid::TakeCell(int index)
{
    const SceneObject* own = _source->TemplateOf(index);
    const auto isFree = [own](const GridCell& cell) { return cell.index < 0 && cell.madeFrom == own; };
    auto free =
        std::ranges::find_if(_cells, [&](const auto& cell) { return isFree(cell) && cell.indexBefore == index; });
    if (free == _cells.end()) free = std::ranges::find_if(_cells, isFree);
    const auto place = static_cast<std::size_t>(free - _cells.begin());
    if (free == _cells.end()) _cells.emplace_back();
    if (!_cells[place].object)
    {
        SceneObject* made = Copy(own ? *own : *_cell->Root(), Host()->Need<ScrollView>().Content());
        _cells[place].object = made;
        _cells[place].madeFrom = own;
    }
    _cells[place].index = index;
    return _cells[place].object.Get();
}
} // namespace engine
