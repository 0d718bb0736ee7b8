#include "battle/hud/AbilityChargePanelUI.h"
#include "battle/above/Contingencies.h"

namespace battle
{
using TutorialEvents::Contingency::ClientHeroChargeValueChangedEvent;

REFLECT(AbilityChargeUI, engine::Component, Field(_fillObject), Field(_innerGlow))
REFLECT(AbilityChargePanelUI, engine::Component, Field(_charges))

void AbilityChargeUI::Toggle(bool isFilled)
{
    _fillObject->SetActive(isFilled);
    if (_innerGlow) _innerGlow->SetActive(isFilled);
}

void AbilityChargePanelUI::Bind(HeroGameplayView& hero, int chargeSlot)
{
    _heroBinding = &hero;
    _chargeSlot = chargeSlot;
    SetMaxCharges(0);
    OnChargesChanged(hero);
    ClientHeroChargeValueChangedEvent::RegisterListener<&AbilityChargePanelUI::OnChargesChanged>(this);
}

void AbilityChargePanelUI::Deactivate()
{
    ClientHeroChargeValueChangedEvent::UnregisterListener<&AbilityChargePanelUI::OnChargesChanged>(this);
    _heroBinding = nullptr;
    SetMaxCharges(0);
}

void AbilityChargePanelUI::OnChargesChanged(HeroGameplayView& hero)
{
    if (&hero != _heroBinding.Get() || hero.State().ChargeSlot != _chargeSlot) return;
    SetMaxCharges(hero.State().MaxChargeCount);
    ToggleCharges(hero.State().VisibleChargeCount);
}

void AbilityChargePanelUI::SetMaxCharges(int count)
{
    for (std::size_t i = 0; i < _charges.size(); i++)
        if (_charges[i]) _charges[i]->Host()->SetActive(static_cast<int>(i) < count);
}

void AbilityChargePanelUI::ToggleCharges(int count)
{
    for (std::size_t i = 0; i < _charges.size(); i++)
        if (_charges[i]) _charges[i]->Toggle(static_cast<int>(i) < count);
}
} // namespace battle
