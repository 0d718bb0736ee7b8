#pragma once
// Asks whether a hero or a piece of gear may be taken apart, and says what that gives.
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

    HeroRecord _hero; // either a hero or a piece
    EquipmentRecord _piece;
    Ref<HeroThumbnailCell> _heroTile;
    Ref<EquipmentItemViewModel> _pieceTile;
};
} // namespace heroes
