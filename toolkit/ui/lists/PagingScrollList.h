#pragma once
// A list that scrolls page by page: by a drag, by code, or by itself after a while. It is on the content of a scroll
// view, beside the binding that fills it:
//
//     { "name": "Content", "components": [
//         { "type": "ListBinding", "Property": "Offers", "Template": "cell-offer" },
//         { "type": "PagingScrollList", "ItemsPerPage": 3, "InfiniteLoop": true, "Autoscroll": true,
//           "PageMarkers": "@Markers" } ] }
//
// Pages are as large as the viewport, and lie side by side, or one below the other if the view scrolls only vertically.
#include "engine/assets/Template.h"
#include "engine/motion/Curve.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "toolkit/ui/Easing.h"

// One toggle for each page, made from the marker's template. That of the shown page is on.
class PageMarkersWidget : public engine::Component
{
    REFLECTED(PageMarkersWidget)
  public:
    void SetMarkerCount(int count);
    void EnablePage(int index);

  private:
    void Turn(int index, bool on);

    engine::Share<engine::Template> _marker;
    std::vector<Ref<engine::SceneObject>> _markers; // spare ones are hidden
    int _markedPage = -1;
};

class PagingScrollList : public engine::LayoutController, public engine::IFrameStep
{
    REFLECTED(PagingScrollList)
  public:
    engine::Signal<int> PageChanged; // also after a GoToPage to the current page

    int PageCount() const { return _pageCount; }
    int CurrentPage() const { return _currentPage; }

    // Pages before the first or after the last are ignored; with an infinite loop, the list continues at the other end.
    void GoToPage(int page, bool smooth);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    void Arrange(engine::Axis axis) override;

  protected:
    Vec2 GivenSizes() const override { return PageSize(); }

  private:
    engine::ScrollView* Scroll() const { return Host()->GetInParents<engine::ScrollView>(); }
    bool IsSideways() const;
    Vec2 PageSize() const;
    Vec2 ContentPlaceOf(int page) const;
    void ArrangeItem(engine::SceneObject& item, int index) const;
    void ShowPages(int count, Vec2 size);
    void TakeIntoMiddle();
    void SnapToPage();
    Task<> Slide();
    Task<> TurnPages();

    int _itemsPerPage = 1;
    float _spacing = 0;          // between the items of a page
    float _dragThreshold = 0.2f; // of a page; a shorter drag snaps back
    float _scrollDuration = 1;   // seconds, for any distance
    Easing::Types _easingType = Easing::Types::Linear;
    engine::Curve _scrollEasingCurve; // for the type Custom, from 0 to 1
    bool _infiniteLoop = false;
    bool _autoscroll = false;
    float _autoscrollDelay = 2; // seconds
    Ref<PageMarkersWidget> _pageMarkers;

    int _pageCount = 0, _currentPage = 0;
    Vec2 _shownSize;    // of a page
    int _firstPage = 0; // the page that comes first: an infinite loop moves pages from one end to the other
    bool _isDragged = false;
    Task<> _slide = DoneTask(), _turning = DoneTask();
};
