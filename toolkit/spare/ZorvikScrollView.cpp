#include "toolkit/spare/ZorvikScrollView.h"
#include "engine/ui/Layout.h"

using namespace engine;

REFLECT(ZorvikScrollViewItem, Component)
REFLECT(ZorvikScrollView, ScrollView, Field(_itemTemplate, "ItemTemplate"))

void ZorvikScrollView::Initialize(const IScrollViewDataSource* dataSource)
{
    if (!Content()) return;
    _count = 0;
    for (int i = 0; dataSource && _itemTemplate && i < dataSource->ItemCount(); i++)
    {
        SceneObject* object = ItemAt(_count);
        auto* item = object->Get<ZorvikScrollViewItem>();
        if (item) item->Row = static_cast<int>(_count);
        if (!SetupChildItem(item, dataSource->GetItem(i))) continue; // the next item reuses the object
        object->SetActive(true);
        _count++;
    }
    for (std::size_t i = _count; i < _items.size(); i++)
        if (_items[i]) _items[i]->SetActive(false);
    SetLayoutEnabled(true);
    RebuildLayout(*Content());
    _isAtRest = true;
    _restingPlace = Content()->GetAnchoring().anchoredPosition;
}

void ZorvikScrollView::SetLayoutEnabled(bool enabled)
{
    for (const auto& component : Content()->Components())
        if (auto* controller = dynamic_cast<LayoutController*>(component.get())) controller->SetEnabled(enabled);
}

void ZorvikScrollView::HideFarItems(Vec2)
{
    if (!ScrollsVertically() || !Content()) return;
    // This is also called when a size has changed, which isn't scrolling.
    if (_isAtRest && _restingPlace == Content()->GetAnchoring().anchoredPosition) return;
    if (std::exchange(_isAtRest, false)) SetLayoutEnabled(false);
    const Matrix toView = Host()->WorldMatrix().Inverse();
    const Rect view = Host()->LocalRect();
    constexpr float margin = 50;
    for (std::size_t i = 0; i < _count; i++)
    {
        SceneObject* item = _items[i].Get();
        if (!item) continue;
        const Rect rect = item->LocalRect();
        const Matrix place = toView * item->WorldMatrix();
        item->SetActive(place.Point({0, rect.y, 0}).y <= view.Top() + margin &&
                        place.Point({0, rect.Top(), 0}).y >= view.y - margin);
    }
}

SceneObject* ZorvikScrollView::ItemAt(std::size_t place)
{
    if (place == _items.size()) _items.emplace_back();
    if (SceneObject* item = _items[place].Get()) return item;
    SceneObject* item = Copy(*_itemTemplate.Get(), Content());
    item->SetName(_itemTemplate->Name() + " " + std::to_string(place));
    _items[place] = item;
    return item;
}
