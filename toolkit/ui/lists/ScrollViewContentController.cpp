#include "toolkit/ui/lists/ScrollViewContentController.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "toolkit/AppLoopEvents.h"
#include <algorithm>

using namespace engine;

REFLECT(ScrollViewContentCell, Component)
REFLECT(ScrollViewContentController, Component, Field(_dataSource, "DataSource"),
        Field(_emptyIndicator, "EmptyIndicator"), Field(_loadingDisplayParent, "LoadingDisplayParent"),
        Field(_explicitlyLoadsDataSource, "ExplicitlyLoadsDataSource"), Field(_snapToBottom, "SnapToBottom"),
        Field(_startAtTop, "StartAtTop"))

void ScrollViewContentCell::OnStarted()
{
    if (auto* button = Host()->Get<ZorvikButton>())
        button->SetAction<&ScrollViewContentCell::OnContentCellSelected>(this);
}

Task<> ScrollViewContentCell::OnContentCellSelected()
{
    OnCellSelected.Fire(this);
    if (_controller) _controller->Selected(*this);
    return DoneTask();
}

RecyclingGrid* ScrollViewContentController::Grid() const
{
    return Host()->GetOrAdd<RecyclingGrid>();
}

// --- the data

int ScrollViewContentController::GetItemCount() const
{
    return _source ? _source->NumberOfCellsInTable() : 0;
}

void ScrollViewContentController::SetCell(SceneObject& object, int index)
{
    auto* cell = object.GetOrAdd<ScrollViewContentCell>();
    cell->_controller = this;
    cell->_index = index;
    if (_source) _source->ConfigureCellForIndex(*cell, index);
}

void ScrollViewContentController::Selected(ScrollViewContentCell& cell)
{
    if (_source) _source->CellSelected(cell, cell.Index());
}

void ScrollViewContentController::OnStarted()
{
    if (_loadingDisplayParent) _loadingDisplayParent->SetActive(_isLoading);
    if (!_isBuilt && !_explicitlyLoadsDataSource) RecreateAllCells();
}

void ScrollViewContentController::RecreateAllCells()
{
    if (!_source && _dataSource) _source = _dataSource->Get<IScrollViewContentControllerDataSource>();
    RecyclingGrid* grid = Grid();
    if (!_source)
    {
        Logger::Info("Failed to recreate cells, data source is null", Owner::Tag10, {{"list", Host()->Name()}});
        return;
    }
    const int before = grid->Count();
    grid->SetDataSource(this);
    grid->Reload();
    _isBuilt = true;
    if (grid->Count() != before)
    {
        BringToBottom();
        if (_startAtTop) grid->ScrollTo(0);
    }
    SetStickCell(_stickyIndex);
}

void ScrollViewContentController::RefreshCell(int index)
{
    if (SceneObject* cell = Grid()->CellOf(index)) SetCell(*cell, index);
}

ScrollViewContentCell* ScrollViewContentController::GetCell(int index) const
{
    const SceneObject* cell = Grid()->CellOf(index);
    return cell ? cell->Get<ScrollViewContentCell>() : nullptr;
}

void ScrollViewContentController::SelectCell(int index)
{
    if (!GetCell(index)) ScrollToIndex(index);
    if (auto* cell = GetCell(index)) cell->OnContentCellSelected().Forget();
}

void ScrollViewContentController::SetIsLoading(bool isLoading)
{
    _isLoading = isLoading;
    if (_loadingDisplayParent) _loadingDisplayParent->SetActive(isLoading);
    if (auto* scroll = Host()->Get<ScrollView>()) scroll->SetEnabled(!isLoading);
}

// --- moving

void ScrollViewContentController::OnEnabled()
{
    HearWhileEnabled<AppLoopEvents::OnApplicationFocusGained, &ScrollViewContentController::EndDrag>();
}

// Called when the game regains the focus: the finger may have been lifted while another program was in front.
void ScrollViewContentController::EndDrag()
{
    if (auto* scroll = Host()->Get<ScrollView>()) scroll->EndDrag();
}

void ScrollViewContentController::ScrollToIndex(int index)
{
    if (Grid()->ContentPlaceFor(index))
        Grid()->ScrollTo(index);
    else
        Logger::Warning("CalcNormalizedPosition called with out of range parameter: " + std::to_string(index),
                        Owner::Tag10, {{"list", Host()->Name()}}, ReportingMethod::LocalOnly);
}

Task<> ScrollViewContentController::SlideToIndex(int index, float seconds)
{
    const auto turn = _slides.Next();
    for (float left = seconds; left > 0;)
    {
        co_await NextFrame();
        auto* scroll = Host()->Get<ScrollView>();
        const auto target = Grid()->ContentPlaceFor(index); // may move when rows on the way turn out to be larger
        if (!target || !turn.IsLatest() || scroll->IsDragging()) co_return;
        const float time = std::min(left, static_cast<float>(MainLoop::FrameTime())), rest = 1 - time / left;
        left -= time;
        scroll->StopMovement();
        const Vec2 position = scroll->Content()->GetAnchoring().anchoredPosition;
        scroll->Content()->SetAnchoredPosition(*target + (position - *target) * (rest * rest));
    }
}

void ScrollViewContentController::OnFrame()
{
    Grid()->EachCell([](const SceneObject& cell, int) {
        if (auto* content = cell.Get<IScrollViewCellTimeSensitiveContent>()) content->UpdateTimeSensitiveContent();
    });
    if (_emptyIndicator) _emptyIndicator->SetActive(_isBuilt && !_isLoading && Grid()->Count() == 0);
}

void ScrollViewContentController::OnLateFrame()
{
    if (_snapToBottom) FollowBottom();
    PlaceStickyCell();
}

void ScrollViewContentController::FollowBottom()
{
    const auto* scroll = Host()->Get<ScrollView>();
    if (!scroll || !scroll->Content()) return;
    if (scroll->IsDragging())
    {
        const float height = scroll->Content()->LocalRect().height;
        _isDraggedFromBottom = height * scroll->NormalizedPosition().y > std::min(30.0f, height / 10);
    }
    else if (!_isDraggedFromBottom && scroll->Velocity() == Vec2{} && scroll->NormalizedPosition().y > 0)
        Grid()->ScrollTo(Grid()->Count() - 1);
}

// --- the sticky cell

void ScrollViewContentController::SetStickCell(int index)
{
    _stickyIndex = index;
    SceneObject* cell = _stickyCell.Get();
    if (!Grid()->ContentPlaceFor(index))
    {
        Destroy(cell);
        _stickyCell = nullptr;
        return;
    }
    if (!cell) _stickyCell = cell = Copy(*Grid()->CellTemplate(), Host()->Need<ScrollView>().Viewport());
    SetCell(*cell, index);
    PlaceStickyCell();
}

void ScrollViewContentController::PlaceStickyCell()
{
    SceneObject* cell = _stickyCell.Get();
    if (!cell) return;
    const Rect item = Grid()->RectInView(_stickyIndex);
    const Vec2 view = Host()->Need<ScrollView>().Viewport()->LocalRect().Size();
    const Vec2 place{std::clamp(item.x, 0.0f, std::max(0.0f, view.x - item.width)),
                     std::clamp(item.y, 0.0f, std::max(0.0f, view.y - item.height))};
    cell->SetActive(place != item.Min());
    cell->SetAnchoring({{0, 0}, {0, 0}, {0, 0}, place, item.Size()});
}
