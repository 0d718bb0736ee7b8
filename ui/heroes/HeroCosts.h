#pragma once
// Prices as chips: the player's balance and the price, red if the balance is too low.
//
//     LIST_PROPERTY(CostRecord, Cost)           // and the template binds it with "cell-hero_cost"
//
// A tapped chip opens a dialog about its currency, or within dialogs a tooltip. A tap on a place for a hero fires
// CostItemTapped, which the page handles.
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"
#include "ui/heroes/HeroRecords.h"

namespace heroes
{
struct CostItemTapped : Event<CostItemTapped, const CostRecord&>
{
};

class CostViewModel : public ViewModel
{
    REFLECTED(CostViewModel)
  public:
    void OnCreated() override;
    void SetModel(const Any& cost) override; // takes a CostRecord

    PROPERTY(std::string, Icon)
    PROPERTY(std::string, Amount)
    PROPERTY(bool, IsFreePlace) // a place for a hero that the player still has to choose

  private:
    void OnTapped();
    void ShowTooltip();

    CostRecord _cost;
};
} // namespace heroes
