#pragma once
// A grid with any number of items, but cells only for those in view. It is on the same object as a scroll view and
// fills its content with rows from the top, or with columns from the left if the view scrolls only horizontally:
//
//     class HeroList : public Component, public IGridDataSource
//     {
//         void OnCreated() override { _grid->SetDataSource(this); }
//         int GetItemCount() const override { return static_cast<int>(_heroes.size()); }
//         void SetCell(SceneObject& cell, int index) override { cell.Get<HeroCell>()->Show(_heroes[index]); }
//     };
//
// Reload fills the cells in view before it returns, and keeps the scroll position. A cell that leaves the view is
// reused for another item. A template that fills the width ("anchors": "fill-top") makes a list; its cells may differ
// in height if it has a ContentSizeFitter, or if the source has its own templates for some items.
// With a `columnWidth`, such a list gets as many columns as fit, each at least that wide.
//
// With a `divider`, an object in the content of a view that scrolls vertically, the source can set its first items
// apart, in rows of their own.
//
// A list that `sticksToEnd`, like a chat, begins at its end and stays there when items arrive. It scrolls vertically.
#include "engine/assets/Template.h"
#include "engine/draw/Edges.h"
#include "engine/ui/ScrollView.h"

namespace engine
{
struct IGridDataSource
{
    virtual ~IGridDataSource() = default;
    virtual int GetItemCount() const = 0;
    virtual void SetCell(SceneObject& cell, int index) = 0;
    virtual int CountAboveDivider() const { return 0; }
    virtual const SceneObject* TemplateOf(int /*index*/) const { return nullptr; } // null: the grid's own template
};

struct GridCell
{
    RECORD(GridCell)
    Ref<SceneObject> object;
    int index = -1;                        // of its item; -1: none, and the cell is hidden
    int indexBefore = -1;                  // its item before the last reload
    const SceneObject* madeFrom = nullptr; // the source's template; null: the grid's own
};

class RecyclingGrid : public Component, public ILateFrameStep, public IRectResized
{
    REFLECTED(RecyclingGrid)
  public:
    void SetDataSource(IGridDataSource* source) { _source = source; }
    const SceneObject* CellTemplate() const { return _cell ? _cell->Root() : nullptr; }
    void SetCellTemplate(Share<Template> cell) { _cell = std::move(cell); } // for cells that are made from now on

    void Reload();
    void RefreshVisibleCells();

    int Count() const { return _count; }                  // as of the last reload
    void ScrollTo(int index);                             // jumps to the item
    void ScrollTo(int index, float bottom);               // so that RectInView has this bottom, if possible
    std::optional<Vec2> ContentPlaceFor(int index) const; // that brings the item into view
    Rect RectInView(int index) const; // from the lower left of the viewport, also for items out of view

    // Returns the item to keep in view, the middle one. -1 if the list doesn't stick to its end, or is at its end.
    int IndexToKeep() const;

    // Returns the cell of an item, or null if the item isn't in view.
    SceneObject* CellOf(int index) const;

    // Calls `visit` with each cell in view and the index of its item.
    template <class F>
    void EachCell(F&& visit) const
    {
        for (std::size_t i = 0; i < _cells.size(); i++)
            if (_cells[i].index >= 0 && _cells[i].object) visit(*_cells[i].object.Get(), _cells[i].index);
    }

    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateFrame() override;
    void OnRectResized() override;

  private:
    void Arrange();
    void PlaceDivider();
    void FitContent(const ScrollView& scroll) const;
    void FillCells();
    bool FillRows(ScrollView& scroll);
    bool IsSeen(const ScrollView& scroll, std::size_t row) const;
    std::size_t FirstSeenRow(const ScrollView& scroll) const;
    void ReleaseUnseen(const ScrollView& scroll);
    void OnScrolled(Vec2) { FillCells(); }
    SceneObject* TakeCell(int index);
    Vec2 PlaceOf(int index) const; // in the content
    bool IsAtEnd(const ScrollView& scroll) const;
    void ResizeRow(ScrollView& scroll, std::size_t row, float size);

    // Swaps width and height if the view scrolls sideways: sizes are kept as (across, along) the scroll direction.
    Vec2 Turned(Vec2 size) const { return _isSideways ? Vec2{size.y, size.x} : size; }
    float Scrolled(const ScrollView& scroll) const;
    float RowSize(std::size_t row) const
    {
        return _starts[row + 1] - _starts[row] - Turned(_spacing).y - (row + 1 == FirstRows() ? _gap : 0);
    }
    std::size_t FirstRows() const { return static_cast<std::size_t>((_first + _columns - 1) / _columns); }
    std::size_t RowOf(int index) const;
    int StartOf(std::size_t row) const; // the row's first item
    float Length() const;

    Share<Template> _cell;
    Vec2 _spacing;
    Edges _padding;
    bool _sticksToEnd = false;
    float _columnWidth = 0;
    Ref<SceneObject> _divider;

    Ref<IGridDataSource> _source;
    std::vector<GridCell> _cells; // copies of the grid reuse the cells that are copied with it
    int _count = 0;
    int _first = 0; // number of items above the divider
    float _gap = 0; // room for the divider
    bool _isSideways = false;
    int _columns = 1;
    Vec2 _cellSize;
    bool _cellsDiffer = false;  // in their size along the list
    float _side = 0;            // where the rows begin, so that they are centred
    std::vector<float> _starts; // where each row starts, and where the next one after the last would
};
} // namespace engine
