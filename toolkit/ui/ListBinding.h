#pragma once
// Shows a list property as children of its object: one per item, made from a template, whose first view model gets the
// item as its Model.
//
//     { "name": "Rewards", "components": [ { "type": "HorizontalLayoutGroup", "spacing": 14 },
//                                          { "type": "ListBinding", "Property": "Rewards", "Template": "cell-reward" }
//                                          ] }
//
// The property is an ObservableList. A row keeps its item when others are added, removed or moved. Rows of removed
// items are hidden and reused. A new list is shown at once, a change within a list before the frame is drawn;
// ObservableListUpdated is fired when all rows are in place. Every change sets the Model of all rows again. To show a
// change within an item, put it back: `list->Replace(index, item)`. For thousands of rows, use a GridBinding.
#include "ZorvikCore/Event.h"
#include "engine/assets/Template.h"
#include "toolkit/ui/Bindings.h"
#include "toolkit/ui/ObservableList.h"

// Fired when all rows of a list are in place, or it is empty. Passes the name of the list: "SummonViewModel.Heroes".
struct ObservableListUpdated : Event<ObservableListUpdated, const std::string&>
{
    static void FireFor(const Binding& list);
};

// On the template of a row, provides the row's index: { "type": "TextBinding", "Property": "Index" }. No template uses
// it so far.
class ObservableListElementBinding : public engine::Component, public INotifyPropertyChanged
{
    REFLECTED(ObservableListElementBinding)
  public:
    int Index() const { return _index; }
    void SetIndex(int index);
    bool IsAlternate() const { return _index % 2 == 1; }

  private:
    int _index = 0;
};

struct ListBindingRow
{
    RECORD(ListBindingRow)
    Ref<engine::SceneObject> object;
    const engine::SceneObject* madeFrom = nullptr;
    Any item;
};

class ListBinding : public Binding, public engine::ILateFrameStep
{
    REFLECTED(ListBinding)
  public:
    // Returns the template for an item, even for an empty item, or null if the item needs no row. Templates must
    // outlive the binding.
    using TemplateChooser = Delegate<const engine::SceneObject*(const Any& item)>;
    void SetTemplateChooser(TemplateChooser chooser) { _chooser = std::move(chooser); }

    std::vector<engine::SceneObject*> Rows() const;

    void OnLateFrame() override;

  protected:
    void OnValueChanged(const Any& previous, const Any& now) override;

  private:
    using Row = ListBindingRow;

    void OnCollectionChanged(const ListChange&);
    Task<> UpdateAsleep();
    void UpdateRows();
    const engine::SceneObject* TemplateOf(const Any& item) const;
    std::vector<Row> WantedRows() const;
    engine::SceneObject* TakeObject(const engine::SceneObject& madeFrom);

    engine::Share<engine::Template> _template;
    int _itemLimit = -1; // below 0: no limit
    bool _instantiateTemplateForNullElements = false;
    TemplateChooser _chooser;

    Ref<IObservableList> _list;
    std::vector<Row> _rows, _unused; // a copy of the list reuses the rows copied with it
    bool _isStale = false, _isTold = true, _isUpdating = false;
};
