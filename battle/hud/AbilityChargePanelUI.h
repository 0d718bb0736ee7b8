#pragma once
// Shows a hero's charges as a row of pips, of which one is filled for each charge.
//
//     _chargePanel->Bind(hero, 2);          // shows nothing if the charges belong to another slot
#include "battle/visuals/HeroGameplayView.h"

namespace battle
{
class AbilityChargeUI : public engine::Component
{
    REFLECTED(AbilityChargeUI)
  public:
    void Toggle(bool isFilled);

  private:
    Ref<engine::SceneObject> _fillObject, _innerGlow;
};

class AbilityChargePanelUI : public engine::Component
{
    REFLECTED(AbilityChargePanelUI)
  public:
    void Bind(HeroGameplayView& hero, int chargeSlot);
    void Deactivate();

    void SetMaxCharges(int count);
    void ToggleCharges(int count);

  private:
    void OnChargesChanged(HeroGameplayView& hero);

    std::vector<Ref<AbilityChargeUI>> _charges;
    Ref<HeroGameplayView> _heroBinding;
    int _chargeSlot = -1;
};
} // namespace battle
