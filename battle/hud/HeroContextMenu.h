#pragma once
// The buttons around the unit selected on the map: they use a hero's ability, boost or sell the hero, or activate a
// gadget. A button that can't do its work says why.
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
    void OnFrame() override;     // updates the ability's button, and prices
    void OnLateFrame() override; // keeps the menu over the unit

  private:
    enum class AbilityButtonState
    {
        NotReady,
        Ready,
        Cancelable
    };

    HeroGameplayView* Hero() const { return _selectedHero.Get(); }
    GadgetView* Gadget() const { return _selectedGadget.Get(); }

    // --- showing and hiding
    void SetupForHero(HeroGameplayView& hero);
    void SetupForGadget(GadgetView& gadget);
    void Show();
    void SetHiddenState();
    void SetVisibility(bool isVisible);

    // --- the ability
    void UseAbility();
    const char* ReasonAgainstAbility() const; // id of a text that says why not, or null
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

    // --- events
    void OnStateChanged(GameState old, GameState now);
    void OnSelectionChanged(ISelectable* selected);
    void OnStunChanged(UnitGameplayView& unit);
    void OnActionSlotChanged(const frames::ActionSlotChangedBindingEventDataT& data);

    Ref<engine::Image> _abilityIcon;
    Ref<ZorvikUndeadImageButton> _boostButton, _sellButton;
    std::vector<Ref<ZorvikText>> _boostTexts, _sellRefundTexts; // one for each look of the buttons
    Ref<engine::Slider> _abilitySlider;
    Ref<ZorvikText> _manaText;
    Ref<engine::SceneObject> _cpIcon, _manaIcon, _sellRoot, _autoAbilityMarker;
    bool _shouldOffsetHeight = true;
    std::vector<Ref<engine::SceneObject>> _stunnedObjects, _readyObjects, _bufferedObjects, _notReadyObjects;
    Ref<AbilityChargePanelUI> _chargePanel;
    Ref<DistributedStateSwitcher> _gamePausedStateSwitcher; // switches between "Enabled" and "Disabled"
    Color _readyColor, _unreadyColor;

    bool _isShowing = false;
    Ref<HeroGameplayView> _selectedHero; // null if a gadget is selected
    Ref<GadgetView> _selectedGadget;
    Owned<HeroContextAbilityActivator> _abilityActivator = Make<HeroContextAbilityActivator>();
    std::optional<AbilityButtonState> _abilButtonState; // as it was last shown
    sim::Ticker _priceTicker{0.1f};
    Turns _icons;
};
} // namespace battle
