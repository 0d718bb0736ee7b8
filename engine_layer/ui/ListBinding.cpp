#include "engine_layer/ui/ListBinding.h"
#include "ZorvikCore/Logger.h"

using namespace engine;

REFLECT(ObservableListElementBinding, Component, Read(Index), Read(IsAlternate))
REFLECT(ListBinding, Binding, Field(_template, "Template"), Field(_itemLimit, "ItemLimit"),
        Field(_instantiateTemplateForNullElements, "InstantiateTemplateForNullElements"))

void ObservableListElementBinding::SetIndex(int index)
{
    if (index == _index) return;
    _index = index;
    NotifyPropertyChanged("Index");
    NotifyPropertyChanged("IsAlternate");
}

void ListBinding::OnValueChanged(const Any&, const Any& now)
{
    if (_list) _list.Get()->CollectionChanged.Remove<&ListBinding::OnCollectionChanged>(this);
    _list = now.AsA<IObservableList>();
    if (_list) _list.Get()->CollectionChanged.Add<&ListBinding::OnCollectionChanged>(this);
    UpdateRows();
    _isStale = true; // who waits for the rows is told by the end of the frame
}

void ListBinding::OnLateFrame()
{
    if (!std::exchange(_isStale, false)) return;
    UpdateRows();
    if (Component* source = Source())
        ObservableListUpdated::Fire(std::string(source->Reflect().type->name.brief) + "." + Property());
}

std::vector<SceneObject*> ListBinding::Rows() const
{
    std::vector<SceneObject*> rows;
    for (const Row& row : _rows) rows.push_back(row.object.Get());
    return rows;
}

std::vector<ListBinding::Row> ListBinding::WantedRows() const
{
    std::vector<Row> wanted;
    const IObservableList* list = _list.Get();
    for (std::size_t i = 0; list && i < list->Count(); i++)
    {
        if (_itemLimit >= 0 && wanted.size() >= static_cast<std::size_t>(_itemLimit)) break;
        Any item = list->At(i);
        if (!item && !_instantiateTemplateForNullElements) continue;
        const SceneObject* from = _chooser ? _chooser(item) : _template ? _template->Root() : nullptr;
        if (from)
            wanted.push_back({nullptr, from, std::move(item)});
        else
            Logger::Error("A list has no template for its rows", Owner::Tag7,
                          {{"object", Host()->Name()}, {"property", Property()}});
    }
    return wanted;
}

void ListBinding::UpdateRows()
{
    std::vector<Row> wanted = WantedRows();

    // Rows whose items are still wanted stay with them.
    for (std::size_t i = 0; i < _rows.size(); i++)
    {
        Row& row = _rows[i];
        if (!row.object) continue;
        const auto fits = [&row](const Row& w) {
            return !w.object && w.madeFrom == row.madeFrom && w.item == row.item;
        };
        auto found = i < wanted.size() && fits(wanted[i]) ? wanted.begin() + static_cast<std::ptrdiff_t>(i)
                                                          : std::find_if(wanted.begin(), wanted.end(), fits);
        if (found != wanted.end())
        {
            found->object = row.object;
            continue;
        }
        row.object.Get()->SetActive(false);
        _unused.push_back(std::move(row));
    }

    // The others get one that is left, or a new one.
    _rows.clear();
    for (const Row& row : wanted)
    {
        _rows.push_back(row.object ? row : TakeRow(row));
        SceneObject* object = _rows.back().object.Get();
        if (object->SiblingIndex() != _rows.size() - 1) object->SetSiblingIndex(_rows.size() - 1);
        if (auto* element = object->Get<ObservableListElementBinding>())
            element->SetIndex(static_cast<int>(_rows.size()) - 1);
        object->SetActive(true);
    }
}

ListBinding::Row ListBinding::TakeRow(const Row& wanted)
{
    const auto left = std::find_if(_unused.begin(), _unused.end(), [&wanted](const Row& unused) {
        return unused.madeFrom == wanted.madeFrom && unused.object;
    });
    Row row = wanted;
    if (left != _unused.end())
    {
        row.object = left->object;
        _unused.erase(left);
    }
    else
        row.object = Copy(*wanted.madeFrom, Host());
    if (auto* model = row.object.Get()->Get<ViewModel>()) model->SetModel(row.item);
    return row;
}
