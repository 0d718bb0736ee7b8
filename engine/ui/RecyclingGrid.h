#pragma once
// A grid with any number of items that has cells only for those in view. It stands beside a scroll view and fills its
// content with rows from the top, or with columns from the left if the view scrolls only horizontally:
//
//     class HeroList : public Component, public IGridDataSource
//     {
//         void OnCreated() override { _grid->SetDataSource(this); }
//         int GetItemCount() const override { return static_cast<int>(_heroes.size()); }
//         void SetCell(SceneObject& cell, int index) override { cell.Get<HeroCell>()->Show(_heroes[index]); }
//     };
//
// Reload fills the cells in view before it returns, and what is seen stays where it is. A cell that leaves the view is
// filled again for another item. A template that fills the width ("anchors": "fill-top") makes a list; its cells may
// differ in height if it has a ContentSizeFitter, or if the source has templates of its own for some items.
// With a `columnWidth`, such a list has a second column where each is at least as wide as that.
//
// One that `sticksToEnd`, as a chat does, begins there and stays there when items come. It scrolls vertically.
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
    virtual const SceneObject* TemplateOf(int /*index*/) const { return nullptr; } // for the grid's own
};

struct GridCell
{
    RECORD(GridCell)
    Ref<SceneObject> object;
    int index = -1;                        // of its item; it is hidden without one
    const SceneObject* madeFrom = nullptr; // as the source tells
};

class RecyclingGrid : public Component, public ILateFrameStep, public IRectResized
{
    REFLECTED(RecyclingGrid)
  public:
    void SetDataSource(IGridDataSource* source) { _source = source; }
    const SceneObject* CellTemplate() const { return _cell ? _cell->Root() : nullptr; }
    void SetCellTemplate(Share<Template> cell) { _cell = std::move(cell); } // for cells that are still to be made

    void Reload();
    void RefreshVisibleCells();

    int Count() const { return _count; }                  // as of the last reload
    void ScrollTo(int index);                             // at once
    void ScrollTo(int index, float bottom);               // of its RectInView, as far as the list goes
    std::optional<Vec2> ContentPlaceFor(int index) const; // in which the item is in view
    Rect RectInView(int index) const; // from the lower left of the viewport, also when it is beyond it

    // In the middle of the view. -1 in a list that is at the end to which it sticks, or sticks to none.
    int IndexToKeep() const;

    // Nothing if the item is not in view.
    SceneObject* CellOf(int index) const;

    // Calls it with each item in view and its cell.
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
    void FitContent(const ScrollView& scroll) const;
    void FillCells();
    bool FillRows(ScrollView& scroll);
    bool IsSeen(const ScrollView& scroll, std::size_t row) const;
    std::size_t FirstSeenRow(const ScrollView& scroll) const;
    void ReleaseUnseen(const ScrollView& scroll);
    void OnScrolled(Vec2) { FillCells(); }
    SceneObject* TakeCell(int index);
    Vec2 PlaceOf(int index) const; // in the content
    void ResizeRow(ScrollView& scroll, std::size_t row, float size);

    // Sizes are kept as (across, along) the direction in which it scrolls.
    Vec2 Turned(Vec2 size) const { return _isSideways ? Vec2{size.y, size.x} : size; }
    float Scrolled(const ScrollView& scroll) const;
    float RowSize(std::size_t row) const { return _starts[row + 1] - _starts[row] - Turned(_spacing).y; }
    float Length() const;

    Share<Template> _cell;
    Vec2 _spacing;
    Edges _padding;
    bool _sticksToEnd = false;
    float _columnWidth = 0;

    Ref<IGridDataSource> _source;
    std::vector<GridCell> _cells; // a copy of the grid goes on with those that are copied with it
    int _count = 0;
    bool _isSideways = false;
    int _columns = 1;
    Vec2 _cellSize;
    bool _cellsDiffer = false;  // in their size along
    float _side = 0;            // where the rows begin, so that they are in the middle
    std::vector<float> _starts; // of the rows, and where a further one would start
};
} // namespace engine
