#include "toolkit/ui/lists/GridBinding.h"
#include "engine/scene/CallIn.h"
#include "toolkit/ui/Resources.h"
#include <utility>

using namespace engine;

REFLECT(GridBinding, Binding)

void GridBinding::OnValueChanged(const Any&, const Any& now)
{
    if (_list) _list->CollectionChanged.Remove<&GridBinding::OnCollectionChanged>(this);
    _list = now.AsA<IObservableList>();
    if (_list) _list->CollectionChanged.Add<&GridBinding::OnCollectionChanged>(this);
    Reload();
}

void GridBinding::OnLateFrame()
{
    if (_isStale) Reload();
    if (!std::exchange(_isTold, true)) ObservableListUpdated::FireFor(*this);
}

void GridBinding::Reload()
{
    _isStale = _isTold = false;
    auto* grid = Host()->Get<RecyclingGrid>();
    if (!grid) return;
    grid->SetDataSource(this);

    // If the player has scrolled up in a list that sticks to its end, the row in the middle stays where it is.
    const int read = grid->IndexToKeep();
    const SceneObject* cell = grid->CellOf(read);
    const auto* model = cell ? cell->Get<ViewModel>() : nullptr;
    const Any item = model ? model->Model() : Any();
    const float place = grid->RectInView(read).y;
    grid->Reload();
    ShowWithPictures(*Host());
    for (std::size_t i = 0; item && _list && i < _list->Count(); i++)
        if (_list->At(i) == item) return grid->ScrollTo(static_cast<int>(i), place);
}

void GridBinding::SetTemplateChooser(ListBinding::TemplateChooser chooser)
{
    _chooser = std::move(chooser);
    _isStale = true;
}

const SceneObject* GridBinding::TemplateOf(int index) const
{
    return _chooser && index < GetItemCount() ? _chooser(_list->At(static_cast<std::size_t>(index))) : nullptr;
}

void GridBinding::SetCell(SceneObject& cell, int index)
{
    if (!_list || index >= GetItemCount()) return; // the list has shrunk, and is refilled before it is drawn
    const Any item = _list->At(static_cast<std::size_t>(index));
    if (auto* model = cell.Get<ViewModel>()) CallIn(*model, [&] { model->SetModel(item); });
    for (ListBinding* within : cell.GetInChildren<ListBinding>())
        within->OnLateFrame(); // a card appears together with its rewards
}
