#pragma once
// The buttons around the unit that the player has chosen on the map: a hero uses his ability, is boosted or sold; a
// gadget is set off. A button that can't do its work says why.
#include "KeltoSimulation/time/Ticker.h"
#include "battle/hud/HeroContextAbilityActivator.h"
#include "engine/draw/Color.h"
#include "toolkit/ui/Tagger.h"

class ZorvikText;
class ZorvikUndeadImageButton;

namespace engine
{
class Image;
class Slider;
} // namespace engine

namespace battle
{
class AbilityChargePanelUI;
class DistributedStateSwitcher;
class HeroSidebar;
enum class GameState : std::int32_t;

class HeroContextMenu : public Taggable, public engine::IFrameStep, public engine::ILateFrameStep
{
    REFLECTED(HeroContextMenu)
  public:
    void Init(HeroSidebar& sidebar);
    bool IsShowing() const { return _isShowing; }

    void OnCreated() override;
    void OnDestroyed() override;
    void OnFrame() override;     // the ability's button, and prices
    void OnLateFrame() override; // its place over the unit

  private:
    enum class AbilityButtonState
    {
        NotReady,
        Ready,
        Cancelable
    };

    HeroGameplayView* Hero() const { return _selectedHero.Get(); }
    GadgetView* Gadget() const { return _selectedGadget.Get(); }

    // --- coming and going
    void SetupForHero(HeroGameplayView& hero);
    void SetupForGadget(GadgetView& gadget);
    void Show();
    void SetHiddenState();
    void SetVisibility(bool isVisible);

    // --- the ability
    void UseAbility();
    const char* ReasonAgainstAbility() const; // a text's id, or nothing
    void OnAbilityUsed();
    void OnAbilityComplete();
    void UpdateAbilityData();
    void UpdateAbilityButton();
    void ShowCharge(float share, std::string text, const Color& color);
    Task<> ShowAbilityIcon(std::string address);

    // --- selling and boosting
    void SellHero();
    void UpdateSellValue();
    void OnBoostButton();
    void OnBoostDisabledButton();
    bool IsBoostDisabled() const;
    void UpdateBoostValue();

    // --- what it hears
    void OnStateChanged(GameState old, GameState now);
    void OnSelectionChanged(ISelectable* selected);
    void OnStunChanged(UnitGameplayView& unit);
    void OnActionSlotChanged(const frames::ActionSlotChangedBindingEventDataT& data);

    Ref<engine::Image> _abilityIcon;
    Ref<ZorvikUndeadImageButton> _boostButton, _sellButton;
    std::vector<Ref<ZorvikText>> _boostTexts, _sellRefundTexts; // in both looks of the buttons
    Ref<engine::Slider> _abilitySlider;
    Ref<ZorvikText> _manaText;
    Ref<engine::SceneObject> _cpIcon, _manaIcon, _sellRoot, _autoAbilityMarker;
    bool _shouldOffsetHeight = true;
    std::vector<Ref<engine::SceneObject>> _stunnedObjects, _readyObjects, _bufferedObjects, _notReadyObjects;
    Ref<AbilityChargePanelUI> _chargePanel;
    Ref<DistributedStateSwitcher> _gamePausedStateSwitcher; // "Enabled" and "Disabled"
    Color _readyColor, _unreadyColor;

    bool _isShowing = false;
    Ref<HeroGameplayView> _selectedHero; // or the gadget
    Ref<GadgetView> _selectedGadget;
    Owned<HeroContextAbilityActivator> _abilityActivator = Make<HeroContextAbilityActivator>();
    std::optional<AbilityButtonState> _abilButtonState; // as it was last shown
    sim::Ticker _priceTicker{0.1f};
    Turns _icons;
};
} // namespace battle
