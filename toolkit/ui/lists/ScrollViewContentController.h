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
// Call RecreateAllCells whenever the data has changed. The cells in view are filled before it returns, and the list
// keeps its scroll position, unless "StartAtTop" or "SnapToBottom" is set. RecyclingGrid.h says how cells are laid out.
#include "engine/ui/RecyclingGrid.h"
#include "toolkit/ui/ZorvikButton.h"

class ScrollViewContentController;

// Base class of all cells, on the root of their template. A button beside it selects the cell.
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

// Implemented by cells with a countdown or the like: called every frame while they are in view.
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

    // Returns the cell of an item, or null if the item isn't in view.
    ScrollViewContentCell* GetCell(int index) const;

    void ScrollToIndex(int index);
    Task<> SlideToIndex(int index, float seconds); // ends early if the player drags the list
    void SelectCell(int index);                    // as a tap does, after bringing the cell into view

    // While this item's cell isn't wholly in view, a copy of it stays at the edge. An index below 0 removes the copy.
    void SetStickCell(int index);

    // With SnapToBottom, makes the list follow its end again after the player has scrolled away from it.
    void BringToBottom() { _isDraggedFromBottom = false; }

    // Set by the owner while it loads the items: the list then shows its loading display, and can't be scrolled.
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
