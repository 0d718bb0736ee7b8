#pragma once
// A scroll view that makes its own items, for short lists whose items differ. A callback decides how each is set up,
// and whether it is shown at all. Items are reused when the view is filled again.
//
//     _view->SetupChildItem = ZorvikScrollView::SetupChildItemDelegate::To<&QuestList::SetUp>(this);
//     _view->Initialize(&_quests);
//
// Items that are far out of view are hidden, so once the view has been scrolled, the layout is frozen until it is
// filled again. For long lists, use ScrollViewContentController.
#include "engine/ui/ScrollView.h"

struct IScrollViewDataSource
{
    virtual ~IScrollViewDataSource() = default;
    virtual int ItemCount() const = 0;
    virtual Any GetItem(int index) const = 0;
};

class ZorvikScrollViewItem : public engine::Component
{
    REFLECTED(ZorvikScrollViewItem)
  public:
    int Row = 0;
    virtual void Initialize(const Any& /*model*/) {}
};

class ZorvikScrollView : public engine::ScrollView
{
    REFLECTED(ZorvikScrollView)
  public:
    using SetupChildItemDelegate = Delegate<bool(ZorvikScrollViewItem* item, const Any& model)>;
    SetupChildItemDelegate SetupChildItem;

    engine::SceneObject* ItemTemplate() const { return _itemTemplate.Get(); }
    void SetItemTemplate(engine::SceneObject* itemTemplate) { _itemTemplate = itemTemplate; }

    void Initialize(const IScrollViewDataSource* dataSource);

    void OnEnabled() override { changed.Add<&ZorvikScrollView::HideFarItems>(this); }

  private:
    engine::SceneObject* ItemAt(std::size_t place);
    void SetLayoutEnabled(bool enabled);
    void HideFarItems(Vec2);

    Ref<engine::SceneObject> _itemTemplate;
    std::vector<Ref<engine::SceneObject>> _items; // used ones first
    std::size_t _count = 0;                       // number of used items
    bool _isAtRest = true;                        // whether it hasn't been scrolled since it was filled
    Vec2 _restingPlace;                           // the content's position before it is scrolled
};
