#pragma once
// Asks whether to dismantle a hero or a piece of gear, and shows what that gives.
//
//     NftDismantleItemDialog::Show(hero);       // or a piece
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"
#include "ui/heroes/HeroRecords.h"

namespace heroes
{
class EquipmentItemViewModel;
class HeroThumbnailCell;

class NftDismantleItemConfirmationViewModel : public ViewModel
{
    REFLECTED(NftDismantleItemConfirmationViewModel)
  public:
    PROPERTY(std::string, TitleText)
    PROPERTY(std::string, DescriptionText)
    PROPERTY(bool, IsHero)
    PROPERTY(std::string, PieceName)
    LIST_PROPERTY(CostRecord, CurrencyList) // what the player gets
};

class NftDismantleItemDialog : public ScreenDialogController
{
    REFLECTED(NftDismantleItemDialog)
  public:
    static void Show(const HeroRecord& hero);
    static void Show(const EquipmentRecord& piece);

    Task<> OnBeginScreen(Any userData) override;

  private:
    Task<> OnBurn();

    HeroRecord _hero; // either this or `_piece` is set
    EquipmentRecord _piece;
    Ref<HeroThumbnailCell> _heroTile;
    Ref<EquipmentItemViewModel> _pieceTile;
};
} // namespace heroes
