#include "toolkit/ui/ListBinding.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/scene/CallIn.h"
#include "toolkit/ui/Resources.h"

using namespace engine;

REFLECT(ObservableListElementBinding, Component, Read(Index), Read(IsAlternate))
REFLECT(ListBindingRow, void, Field(object))
REFLECT(ListBinding, Binding, Field(_template, "Template"), Field(_itemLimit, "ItemLimit"),
        Field(_instantiateTemplateForNullElements, "InstantiateTemplateForNullElements"), Field(_rows), Field(_unused))

void ObservableListElementBinding::SetIndex(int index)
{
    if (index == _index) return;
    _index = index;
    NotifyPropertyChanged("Index");
    NotifyPropertyChanged("IsAlternate");
}

void ObservableListUpdated::FireFor(const Binding& list)
{
    if (Component* source = list.Source())
        Fire(std::string(source->Reflect().type->name.brief) + "." + list.Property());
}

void ListBinding::OnValueChanged(const Any&, const Any& now)
{
    if (_list) _list->CollectionChanged.Remove<&ListBinding::OnCollectionChanged>(this);
    const bool isSame = _list.Get() == now.AsA<IObservableList>();
    _list = now.AsA<IObservableList>();
    if (_list)
        _list->CollectionChanged.Add<&ListBinding::OnCollectionChanged>(this);
    else if (now && now.Type()->kind != ValueKind::Object)
        Logger::Warning("A list binding shows nothing but observable lists", Owner::Tag7,
                        {{"object", Host()->Name()}, {"property", Property()}}, ReportingMethod::LocalOnly);
    if (!_chooser && !_template)
    {
        if (_rows.empty()) // a copy of a list that code has set up keeps the copied rows
            Logger::Error("A list has no template for its rows", Owner::Tag7,
                          {{"object", Host()->Name()}, {"property", Property()}});
        return;
    }
    if (!_isUpdating)
        UpdateRows();
    else if (!isSame)
        _isStale = true; // setting a row's item has disabled and enabled the list
}

void ListBinding::OnLateFrame()
{
    if (_isStale) UpdateRows();
    if (!std::exchange(_isTold, true)) ObservableListUpdated::FireFor(*this);
}

void ListBinding::OnCollectionChanged(const ListChange&)
{
    _isStale = true;
    if (!IsActiveAndEnabled()) UpdateAsleep().Forget();
}

// Updates a list that is inactive, and so gets no late frames: something may be waiting for its rows.
Task<> ListBinding::UpdateAsleep()
{
    co_await NextFrame();
    OnLateFrame();
}

std::vector<SceneObject*> ListBinding::Rows() const
{
    std::vector<SceneObject*> rows;
    for (const Row& row : _rows) rows.push_back(row.object.Get());
    return rows;
}

const SceneObject* ListBinding::TemplateOf(const Any& item) const
{
    if (_chooser) return _chooser(item);
    return _template && (item || _instantiateTemplateForNullElements) ? _template->Root() : nullptr;
}

std::vector<ListBinding::Row> ListBinding::WantedRows() const
{
    std::vector<Row> wanted;
    const IObservableList* list = _list.Get();
    for (std::size_t i = 0; list && i < list->Count(); i++)
    {
        if (_itemLimit >= 0 && wanted.size() >= static_cast<std::size_t>(_itemLimit)) break;
        Any item = list->At(i);
        if (const SceneObject* from = TemplateOf(item)) wanted.push_back({nullptr, from, std::move(item)});
    }
    return wanted;
}

// Shows a row, unless it has an EnableBinding, which decides whether it is shown.
static void ShowRow(SceneObject& row)
{
    auto* enabling = row.Get<EnableBinding>();
    if (enabling && enabling->Source())
        enabling->ForceSync();
    else
        row.SetActive(true);
}

// Wakes a new row, which sets up its components. Returns false if it can't wake, since the list is inactive.
static bool Wake(SceneObject& row)
{
    if (row.Sleeps() == 0) row.SetActive(true);
    return row.Active() || row.Sleeps() > 0;
}

void ListBinding::UpdateRows()
{
    _isStale = _isTold = false;
    _isUpdating = true;
    const std::shared_ptr<void> updating(nullptr, [this](void*) { _isUpdating = false; });
    std::vector<Row> wanted = WantedRows();

    // Rows keep their items, if these are still wanted.
    std::vector<Row> left;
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
            found->object = row.object;
        else
            left.push_back(std::move(row));
    }

    // Other items get a row that is left over, or a new one.
    _unused.insert(_unused.begin(), left.begin(), left.end());
    _rows.clear();
    for (const Row& row : _unused) // hides spare rows first, so that the old and the new page never overlap
    {
        const auto canUse = [&row](const Row& w) { return !w.object && w.madeFrom == row.madeFrom; };
        if (row.object && std::ranges::none_of(wanted, canUse)) row.object->SetActive(false);
    }
    for (Row& row : wanted)
    {
        if (!row.object) row.object = TakeObject(*row.madeFrom);
        SceneObject* object = row.object.Get();
        const std::size_t index = _rows.size();
        _rows.push_back(std::move(row));
        const Any item = _rows.back().item;
        if (auto* model = object->Get<ViewModel>(); model && !Wake(*object))
            _isStale = true; // the row gets its item when the list wakes
        else if (model)
            CallIn(*model, [&] { model->SetModel(item); });
        for (ListBinding* within : object->GetInChildren<ListBinding>()) // a card appears together with its rewards
            if (within->_isStale) within->UpdateRows();
        if (object->SiblingIndex() != index) object->SetSiblingIndex(index);
        if (auto* element = object->Get<ObservableListElementBinding>()) element->SetIndex(static_cast<int>(index));
        ShowRow(*object);
    }
    for (const Row& row : _unused)
        if (row.object) row.object->SetActive(false);
    ShowWithPictures(*Host());
}

SceneObject* ListBinding::TakeObject(const SceneObject& madeFrom)
{
    const auto left = std::find_if(_unused.begin(), _unused.end(), [&madeFrom](const Row& unused) {
        return unused.madeFrom == &madeFrom && unused.object;
    });
    if (left == _unused.end()) return Copy(madeFrom, Host());
    SceneObject* object = left->object.Get();
    _unused.erase(left);
    return object;
}
