#pragma once
// The bar over a unit. It shows the unit's health, the part that the last hits took off, and its element; for heroes,
// also mana, charges and boosts. UnitHUDService hands it out and forwards events to it.
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/HitVfxDispatcher.h"
#include "engine/draw/Sprite.h"

class ZorvikText;

namespace engine
{
class Image;
class Slider;
} // namespace engine

namespace battle
{
class AbilityChargePanelUI;

class UnitOverheadUI : public engine::Component, public engine::ILateFrameStep
{
    REFLECTED(UnitOverheadUI)
  public:
    bool TryBind(sim::EntityHandle handle); // false if there is no such unit
    void Reset();

    void MarkHealthDirty() { _healthDirty = true; }
    void MarkManaDirty() { _manaDirty = true; }
    void OnHit(const HitVfxColorProfile& profile);
    void OnActionBuffered() { ShowAbilityReady(false); }
    void OnActionInterrupted();

    void UpdateVisibility(); // called each frame, unless the battle is paused
    void OnLateFrame() override;

  private:
    const UnitGameplayView* View() const; // null once the view serves another unit
    Task<> LoadElement(data::ElementSystemTypes element);
    void UpdateHealth(const UnitGameplayView& view);
    void UpdateHero(const HeroGameplayView& hero);
    void UpdateMana(const HeroGameplayView& hero);
    void ShowAbilityReady(bool isReady);

    float _burndownDuration = 0.2f; // seconds
    engine::Share<engine::Sprite> _manaFillImage, _abilityReadyImage, _statusEffectTimerImage;
    Ref<engine::Image> _element, _armored, _elite;
    Ref<engine::Image> _rim; // flashes when the unit is hit
    Ref<engine::Image> _burndownBackground, _manaFillTarget;
    Ref<engine::Slider> _healthBurndown, _healthFill, _manaFill;
    std::vector<Ref<engine::SceneObject>> _abilityReadyVfx;
    std::vector<Ref<engine::SceneObject>> _abilityReadyVfxHollow; // shown while some charges are spent
    std::vector<Ref<engine::SceneObject>> _disableForAutoCast;
    Ref<AbilityChargePanelUI> _chargePanel;
    Ref<ZorvikText> _boostLabel;

    std::optional<Vec2> _size; // the template's size
    sim::EntityHandle _hostHandle;
    Ref<UnitGameplayView> _view;
    bool _healthDirty = true, _manaDirty = true;
    bool _isReady = false; // whether the ability can be used
    float _sinceLastDamage = 0, _burndownDelay = 0;
    float _burndownStart = 1; // the health before the latest hits, from 0 to 1
    int _shownBoost = 0;
    Turns _elements;
};
} // namespace battle
