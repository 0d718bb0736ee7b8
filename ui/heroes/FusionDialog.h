#pragma once
// Has the player choose the heroes who are consumed for another one.
//
//     FusionDialog::Show({.heroes = candidates, .count = 2, .onChosen = Chosen::To<&Page::OnChosen>(this)});
#include "toolkit/screens/ScreenController.h"
#include "ui/heroes/HeroCards.h"

class ZorvikText;

namespace heroes
{
class FusionDialog : public ScreenDialogController
{
    REFLECTED(FusionDialog)
  public:
    struct InitData
    {
        HeroRecords heroes;
        int count = 1;
        Delegate<void(const HeroRecords&)> onChosen; // called when it has been confirmed
    };

    static void Show(InitData init);

    Task<> OnBeginScreen(Any userData) override;

  private:
    Task<> OnTapped(const HeroRecord& hero);
    void FillCell(const HeroRecord& hero, HeroThumbnailCell& cell);
    void Refresh();
    Task<> OnConfirm();

    Ref<ZorvikButton> _close, _cancel, _confirm;
    Ref<HeroSelectGrid> _grid;
    Ref<ZorvikText> _count;
    InitData _init;
    HeroRecords _chosen;
};
} // namespace heroes
