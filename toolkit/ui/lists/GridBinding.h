#pragma once
// Shows a list property of any length in the recycling grid beside it: only the items in view have cells. The first
// view model of a cell gets the item as its Model, as in the rows of a ListBinding.
//
//     { "name": "Letters", "components": [
//         { "type": "ScrollView", … },
//         { "type": "RecyclingGrid", "cell": "cell-mail", "spacing": "0, 12", "padding": "12" },
//         { "type": "GridBinding", "Property": "Messages" } ] }
#include "engine/ui/RecyclingGrid.h"
#include "toolkit/ui/ListBinding.h"
#include "toolkit/ui/ObservableList.h"

class GridBinding : public Binding, public engine::ILateFrameStep, public engine::IGridDataSource
{
    REFLECTED(GridBinding)
  public:
    // Sets a function that returns an item's own template, or null if the item uses the grid's.
    void SetTemplateChooser(ListBinding::TemplateChooser chooser);

    int GetItemCount() const override { return _list ? static_cast<int>(_list->Count()) : 0; }
    void SetCell(engine::SceneObject& cell, int index) override;
    const engine::SceneObject* TemplateOf(int index) const override;

    void OnLateFrame() override;

  protected:
    void OnValueChanged(const Any& previous, const Any& now) override;

  private:
    void OnCollectionChanged(const ListChange&) { _isStale = true; }
    void Reload();

    ListBinding::TemplateChooser _chooser;
    Ref<IObservableList> _list;
    bool _isStale = false, _isTold = true;
};
