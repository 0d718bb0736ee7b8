#include "ui/heroes/FusionDialog.h"
#include "ZorvikCore/Format.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/ShowDialog.h"
#include <algorithm>

namespace heroes
{
REFLECT(FusionDialog, ScreenDialogController, Field(_close), Field(_cancel), Field(_confirm), Field(_grid),
        Field(_count))

void FusionDialog::Show(InitData init)
{
    ShowDialog("ui-screen-fusion", std::move(init));
}

Task<> FusionDialog::OnBeginScreen(Any userData)
{
    if (const auto* init = userData.Get<InitData>()) _init = *init;
    _close.Get()->SetAction<&FusionDialog::DialogDidCancel>(this);
    _cancel.Get()->SetAction<&FusionDialog::DialogDidCancel>(this);
    _confirm.Get()->SetAction<&FusionDialog::OnConfirm>(this);
    _grid.Get()->InitWithHeroData(_init.heroes, HeroCallback::To<&FusionDialog::OnTapped>(this), {},
                                  HeroSelectGrid::CellRule::To<&FusionDialog::FillCell>(this));
    Refresh();
    return DoneTask();
}

void FusionDialog::FillCell(const HeroRecord& hero, HeroThumbnailCell& cell)
{
    cell.SetSelected(std::ranges::find(_chosen, hero) != _chosen.end());
}

// When all places are taken, the first one chosen leaves his.
Task<> FusionDialog::OnTapped(const HeroRecord& hero)
{
    if (const auto chosen = std::ranges::find(_chosen, hero); chosen != _chosen.end())
        _chosen.erase(chosen);
    else
    {
        if (std::ssize(_chosen) == _init.count) _chosen.erase(_chosen.begin());
        _chosen.push_back(hero);
    }
    Refresh();
    return DoneTask();
}

void FusionDialog::Refresh()
{
    _grid.Get()->RefreshVisibleCells();
    _count.Get()->SetText(Format(LocalizationService::Translate("hero_fusion_count_label"),
                                 static_cast<int>(_chosen.size()), _init.count));
    _confirm.Get()->SetInteractable(std::ssize(_chosen) == _init.count);
}

Task<> FusionDialog::OnConfirm()
{
    const auto onChosen = _init.onChosen;
    const HeroRecords chosen = _chosen;
    co_await GoOnAfter{PopDialog(true)};
    onChosen(chosen);
}
} // namespace heroes
