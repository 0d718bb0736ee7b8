#pragma once
// Prices as chips: the player's balance and the price, red where he has too little.
//
//     LIST_PROPERTY(CostRecord, Cost)           // and the template binds it with "cell-hero_cost"
//
// A tapped chip tells about its currency, in dialogs more briefly. A tap on a place for a hero is for the page, which
// hears CostItemTapped.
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
    void SetModel(const Any& cost) override; // a CostRecord

    PROPERTY(std::string, Icon)
    PROPERTY(std::string, Amount)
    PROPERTY(bool, IsFreePlace) // for a hero whom the player still has to choose

  private:
    void OnTapped();
    void ShowTooltip();

    CostRecord _cost;
};
} // namespace heroes
