#pragma once
// A grid with any number of items that has cells only for those in view. It stands beside a scroll view and fills its
// content with rows, from the top:
//
//     class HeroList : public Component, public IGridDataSource
//     {
//         void OnCreated() override { _grid.Get()->SetDataSource(this); }
//         int GetItemCount() const override { return static_cast<int>(_heroes.size()); }
//         void SetCell(SceneObject& cell, int index) override { cell.Get<HeroCell>()->Show(_heroes[index]); }
//     };
//
// Reload fills the cells in view before it returns. A cell that leaves the view is filled again for another item.
#include "platform/assets/Template.h"
#include "platform/draw/Edges.h"
#include "platform/ui/ScrollView.h"

namespace engine
{
struct IGridDataSource
{
    virtual ~IGridDataSource() = default;
    virtual int GetItemCount() const = 0;
    virtual void SetCell(SceneObject& cell, int index) = 0;
};

class RecyclingGrid : public Component, public IRectResized
{
    REFLECTED(RecyclingGrid)
  public:
    void SetDataSource(IGridDataSource* source) { _source = source; }
    void SetCellTemplate(Share<Template> cell) { _cell = std::move(cell); } // for cells that are still to be made

    void Reload();
    void RefreshVisibleCells();

    // Nothing if the item is not in view.
    SceneObject* CellOf(int index) const;

    void OnEnabled() override;
    void OnDisabled() override;
    void OnRectResized() override;

  private:
    struct Cell
    {
        Ref<SceneObject> object;
        int index = -1; // of its item; it is hidden without one
    };

    void Arrange();
    void FillCells();
    void OnScrolled(Vec2) { FillCells(); }
    SceneObject* TakeCell(int index);

    Share<Template> _cell;
    Vec2 _spacing;
    Edges _padding;

    Ref<IGridDataSource> _source;
    std::vector<Cell> _cells;
    int _count = 0;
    int _columns = 1;
    Vec2 _cellSize;
    float _left = 0; // where the rows begin, so that they are in the middle
};
} // namespace engine
