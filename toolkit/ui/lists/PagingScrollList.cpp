#include "toolkit/ui/lists/PagingScrollList.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/ui/Controls.h"
#include <algorithm>
#include <cmath>

using namespace engine;

REFLECT(PageMarkersWidget, Component, Field(_marker, "Marker"))
REFLECT(PagingScrollList, LayoutController, Field(_itemsPerPage, "ItemsPerPage"), Field(_spacing, "Spacing"),
        Field(_dragThreshold, "DragThreshold"), Field(_scrollDuration, "ScrollDuration"),
        Field(_easingType, "EasingType"), Field(_scrollEasingCurve, "ScrollEasingCurve"),
        Field(_infiniteLoop, "InfiniteLoop"), Field(_autoscroll, "Autoscroll"),
        Field(_autoscrollDelay, "AutoscrollDelay"), Field(_pageMarkers, "PageMarkers"))

// --- markers

void PageMarkersWidget::SetMarkerCount(int count)
{
    const auto wanted = static_cast<std::size_t>(std::max(0, count));
    while (_marker && _markers.size() < wanted) _markers.emplace_back(Copy(*_marker->Root(), Host()));
    for (std::size_t i = 0; i < _markers.size(); i++)
        if (SceneObject* marker = _markers[i].Get()) marker->SetActive(i < wanted);
}

void PageMarkersWidget::EnablePage(int index)
{
    Turn(_markedPage, false);
    Turn(index, true);
    _markedPage = index;
}

void PageMarkersWidget::Turn(int index, bool on)
{
    if (index < 0 || static_cast<std::size_t>(index) >= _markers.size()) return;
    const SceneObject* marker = _markers[static_cast<std::size_t>(index)].Get();
    if (auto* toggle = marker ? marker->Get<Toggle>() : nullptr) toggle->SetOn(on);
}

// --- layout of pages and items

bool PagingScrollList::IsSideways() const
{
    const auto* scroll = Scroll();
    return !scroll || scroll->ScrollsHorizontally();
}

Vec2 PagingScrollList::PageSize() const
{
    const auto* scroll = Scroll();
    return (scroll ? scroll->Viewport() : Host())->LocalRect().Size();
}

Vec2 PagingScrollList::ContentPlaceOf(int page) const
{
    const int place = _pageCount ? (page - _firstPage + _pageCount) % _pageCount : 0;
    const Vec2 start = PageSize() * static_cast<float>(place);
    return IsSideways() ? Vec2{-start.x, 0} : Vec2{0, start.y};
}

// Arranges both axes at once, when all children have been measured.
void PagingScrollList::Arrange(Axis axis)
{
    if (axis != Axis::Y) return;
    std::vector<SceneObject*> items;
    for (std::size_t i = 0; i < Host()->ChildCount(); i++)
        if (Host()->Child(i)->ActiveSelf()) items.push_back(Host()->Child(i));
    _itemsPerPage = std::max(1, _itemsPerPage);
    const Vec2 page = PageSize();
    ShowPages((static_cast<int>(items.size()) + _itemsPerPage - 1) / _itemsPerPage, page);

    const Vec2 all = page * static_cast<float>(std::max(1, _pageCount));
    Anchoring place = Host()->GetAnchoring();
    place.anchorMin = place.anchorMax = place.pivot = {0, 1};
    place.sizeDelta = IsSideways() ? Vec2{all.x, page.y} : Vec2{page.x, all.y};
    Host()->SetAnchoring(place);
    for (std::size_t i = 0; i < items.size(); i++) ArrangeItem(*items[i], static_cast<int>(i));
}

// Items share the space of their page evenly, except those with a preferred size.
void PagingScrollList::ArrangeItem(SceneObject& item, int index) const
{
    const auto count = static_cast<float>(_itemsPerPage), nth = static_cast<float>(index % _itemsPerPage);
    const Vec2 page = PageSize(), start = ContentPlaceOf(index / _itemsPerPage);
    const auto* element = item.Get<LayoutElement>();
    const Vec2 wish = element ? element->PreferredSize() : Vec2{};
    Vec2 size = page, place{-start.x, -start.y};
    if (IsSideways())
    {
        size.x = wish.x > 0 ? wish.x : (page.x - _spacing * (count - 1)) / count;
        place.x += (size.x + _spacing) * nth;
    }
    else
    {
        size.y = wish.y > 0 ? wish.y : (page.y - _spacing * (count - 1)) / count;
        place.y -= (size.y + _spacing) * nth;
    }
    const Vec2 pivot = item.GetAnchoring().pivot;
    item.SetAnchoring({{0, 1}, {0, 1}, pivot, place + Vec2{size.x * pivot.x, size.y * (pivot.y - 1)}, size});
}

void PagingScrollList::ShowPages(int count, Vec2 size)
{
    if (count == _pageCount && size == _shownSize) return;
    _pageCount = count;
    _shownSize = size;
    _firstPage = 0;
    const int page = std::clamp(_currentPage, 0, std::max(0, count - 1));
    if (_pageMarkers) _pageMarkers->SetMarkerCount(count);
    if (_pageMarkers) _pageMarkers->EnablePage(page);
    StopRoutine(_slide);
    if (auto* scroll = Scroll()) scroll->StopMovement(); // the view may have been pulling the old pages back inside
    Host()->SetAnchoredPosition(ContentPlaceOf(page));
    if (std::exchange(_currentPage, page) != page) PageChanged.Fire(page);
}

// With an infinite loop, moves pages from one end to the other, so that the current one is in the middle. The view
// stays the same.
void PagingScrollList::TakeIntoMiddle()
{
    auto* scroll = Scroll();
    if (!_infiniteLoop || _pageCount < 2 || !scroll) return;
    const Vec2 before = ContentPlaceOf(_currentPage);
    _firstPage = (_currentPage - (_pageCount - 1) / 2 + _pageCount) % _pageCount;
    const Vec2 movement = ContentPlaceOf(_currentPage) - before;
    if (movement == Vec2{}) return;
    scroll->Shift(movement);
    RebuildLayout(*Host());
}

// --- turning pages

void PagingScrollList::GoToPage(int page, bool smooth)
{
    TakeIntoMiddle();
    if (_infiniteLoop && _pageCount) page = page < 0 ? _pageCount - 1 : page >= _pageCount ? 0 : page;
    if (page < 0 || page >= _pageCount) return;
    if (auto* scroll = Scroll()) scroll->StopMovement();
    _currentPage = page;
    StopRoutine(_slide);
    if (smooth && _easingType != Easing::Types::None && IsActiveAndEnabled())
        _slide = StartRoutine(Slide());
    else
        Host()->SetAnchoredPosition(ContentPlaceOf(page));
    if (_pageMarkers) _pageMarkers->EnablePage(page);
    PageChanged.Fire(page);
}

Task<> PagingScrollList::Slide()
{
    const Vec2 start = Host()->GetAnchoring().anchoredPosition, target = ContentPlaceOf(_currentPage);
    for (float time = 0; time < _scrollDuration;)
    {
        co_await NextFrame();
        time += static_cast<float>(MainLoop::FrameTime());
        if (auto* scroll = Scroll()) scroll->StopMovement(); // the view would pull back content that is beyond an end
        const float share = std::min(1.0f, time / _scrollDuration);
        Host()->SetAnchoredPosition(_easingType == Easing::Types::Custom
                                        ? start + (target - start) * _scrollEasingCurve.At(share)
                                        : Easing::Ease(_easingType, start, target, share));
    }
    Host()->SetAnchoredPosition(target);
}

Task<> PagingScrollList::TurnPages()
{
    while (true)
    {
        co_await Delay(_autoscrollDelay);
        GoToPage(_currentPage + 1, true);
    }
}

void PagingScrollList::OnCreated()
{
    const auto* scroll = Scroll();
    if (scroll && scroll->ScrollsHorizontally() && scroll->ScrollsVertically())
        Logger::Error("PagingScrollList does not support scrolling in both Horizontal and Vertical directions. Check "
                      "setting on " +
                          scroll->Host()->Name(),
                      Owner::Tag7);
}

void PagingScrollList::OnEnabled()
{
    LayoutController::OnEnabled();
    Host()->SetAnchoredPosition(ContentPlaceOf(_currentPage)); // where a slide would have ended
    if (_autoscroll) _turning = StartRoutine(TurnPages());
}

void PagingScrollList::OnDisabled()
{
    LayoutController::OnDisabled();
    _isDragged = false;
}

void PagingScrollList::OnFrame()
{
    const auto* scroll = Scroll();
    const bool isDragged = scroll && scroll->IsDragging();
    if (std::exchange(_isDragged, isDragged) == isDragged) return;
    if (isDragged)
    {
        StopRoutine(_slide);
        StopRoutine(_turning);
        TakeIntoMiddle();
        return;
    }
    SnapToPage();
    if (_autoscroll) _turning = StartRoutine(TurnPages());
}

void PagingScrollList::SnapToPage()
{
    if (_pageCount == 0) return;
    const Vec2 size = PageSize(), moved = ContentPlaceOf(_currentPage) - Host()->GetAnchoring().anchoredPosition;
    const float pages = IsSideways() ? moved.x / size.x : -moved.y / size.y, whole = std::trunc(pages);
    int page = _currentPage + static_cast<int>(whole);
    if (std::abs(pages - whole) > _dragThreshold) page += pages > 0 ? 1 : -1;
    GoToPage(_infiniteLoop ? (page % _pageCount + _pageCount) % _pageCount : std::clamp(page, 0, _pageCount - 1), true);
}
