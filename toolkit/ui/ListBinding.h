#pragma once
// Shows a list property as children of its object: one for each item, made from a template, whose first view model
// has the item as its Model.
//
//     { "name": "Rewards", "components": [ { "type": "HorizontalLayoutGroup", "spacing": 14 },
//                                          { "type": "ListBinding", "Property": "Rewards", "Template": "cell-reward" }
//                                          ] }
//
// The property is an ObservableList. A row stays with its item when others come, go or move. Rows of removed items are
// hidden and used again. A new list is shown at once, a change within a list before the frame is drawn;
// ObservableListUpdated comes when all rows are in place. Every change sets the Model of all rows anew. To show a
// change within an item, put it back: `list->Replace(index, item)`. For thousands of rows there is the recycling table.
#include "ZorvikCore/Event.h"
#include "engine/assets/Template.h"
#include "toolkit/ui/Bindings.h"
#include "toolkit/ui/ObservableList.h"

// The rows of a list are in place, or the list is empty. Names the list: "SummonViewModel.Heroes".
struct ObservableListUpdated : Event<ObservableListUpdated, const std::string&>
{
    static void FireFor(const Binding& list);
};

// Stands on the template of a row, and tells the row's place: { "type": "TextBinding", "Property": "Index" }.
// No template has it so far.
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
    // Chooses a template for each item, also for empty ones; without a template the item has no row. Templates live at
    // least as long as the binding.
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
    int _itemLimit = -1; // below 0: none
    bool _instantiateTemplateForNullElements = false;
    TemplateChooser _chooser;

    Ref<IObservableList> _list;
    std::vector<Row> _rows, _unused; // a copy of the list uses the rows that are copied with it
    bool _isStale = false, _isTold = true, _isUpdating = false;
};
