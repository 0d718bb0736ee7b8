#pragma once
// Lists and grids of any length: only the items in view have cells.
//
//     { "name": "List", "components": [
//         { "type": "ScrollView", "viewport": "@./Viewport", "content": "@./Viewport/Content", … },
//         { "type": "RecyclingGrid", "cell": "cell-hero", "spacing": "0, 14", "padding": "24" },
//         { "type": "ScrollViewContentController", "DataSource": "@" } ], … }
//
//     class HeroList : public engine::Component, public IScrollViewContentControllerDataSource
//     {
//         int NumberOfCellsInTable() const override { return static_cast<int>(_heroes.size()); }
//         void ConfigureCellForIndex(ScrollViewContentCell& cell, int index) override
//         {
//             static_cast<HeroCell&>(cell).Show(_heroes[index]);
//         }
//         void CellSelected(ScrollViewContentCell&, int index) override { Open(_heroes[index]); }
//     };
//
// Call RecreateAllCells when the data has changed, whatever was added or removed. The cells in view are filled inside
// the call, and the list stays where it was scrolled to. RecyclingGrid.h says how cells are laid out.
#include "engine/ui/RecyclingGrid.h"
#include "toolkit/ui/ZorvikButton.h"

class ScrollViewContentController;

// The base of all cells, on the root of their template. A button beside it selects the cell.
class ScrollViewContentCell : public engine::Component
{
    REFLECTED(ScrollViewContentCell)
  public:
    engine::Signal<ScrollViewContentCell*> OnCellSelected;

    int Index() const { return _index; } // of the item that the cell shows
    virtual Task<> OnContentCellSelected();

    void OnStarted() override;

  private:
    friend class ScrollViewContentController;
    Ref<ScrollViewContentController> _controller;
    int _index = -1;
};

// Cells with a countdown and the like: called in each frame while they are in view.
struct IScrollViewCellTimeSensitiveContent
{
    virtual ~IScrollViewCellTimeSensitiveContent() = default;
    virtual void UpdateTimeSensitiveContent() = 0;
};

struct IScrollViewContentControllerDataSource
{
    virtual ~IScrollViewContentControllerDataSource() = default;
    virtual int NumberOfCellsInTable() const = 0;
    virtual void ConfigureCellForIndex(ScrollViewContentCell& cell, int index) = 0;
    virtual void CellSelected(ScrollViewContentCell& /*cell*/, int /*index*/) {}
};

class ScrollViewContentController : public engine::Component,
                                    public engine::IFrameStep,
                                    public engine::ILateFrameStep,
                                    public engine::IGridDataSource
{
    REFLECTED(ScrollViewContentController)
  public:
    void SetDataSource(IScrollViewContentControllerDataSource* source) { _source = source; }

    void RecreateAllCells();
    void RefreshCell(int index);

    // The cell of an item, or nothing if the item isn't in view.
    ScrollViewContentCell* GetCell(int index) const;

    void ScrollToIndex(int index);
    Task<> SlideToIndex(int index, float seconds); // ends early if the player drags the list
    void SelectCell(int index);                    // as a tap does, after bringing the cell into view

    // A copy of the cell stays at the edge of the view while the cell is beyond it. An index below 0 removes it.
    void SetStickCell(int index);

    // With SnapToBottom: follow the end of the list again, although the player has scrolled away from it.
    void BringToBottom() { _isDraggedFromBottom = false; }

    // While its owner still loads the items, the loading display is shown, and nothing scrolls.
    bool IsLoading() const { return _isLoading; }
    void SetIsLoading(bool isLoading);

    void OnStarted() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnLateFrame() override;

    int GetItemCount() const override;
    void SetCell(engine::SceneObject& cell, int index) override;

  private:
    friend class ScrollViewContentCell;
    engine::RecyclingGrid* Grid() const;
    void Selected(ScrollViewContentCell& cell);
    void EndDrag();
    void FollowBottom();
    void PlaceStickyCell();

    Ref<engine::SceneObject> _dataSource; // an object whose component is the data source
    Ref<engine::SceneObject> _emptyIndicator, _loadingDisplayParent;
    bool _explicitlyLoadsDataSource = false; // its owner calls RecreateAllCells when it is ready
    bool _snapToBottom = false;              // follows the end, as in a chat
    bool _startAtTop = false;                // goes to the top when the number of items has changed

    Ref<IScrollViewContentControllerDataSource> _source;
    bool _isBuilt = false, _isLoading = false, _isDraggedFromBottom = false;
    Turns _slides;
    int _stickyIndex = -1;
    Ref<engine::SceneObject> _stickyCell;
};
