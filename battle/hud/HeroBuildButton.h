#pragma once
// The button of a hero waiting below the map: its cost, its cooldown, and whether it can be placed now. Dragging the
// button places the hero, or says why it can't be placed; tapping the button shows the hero's info.
#include "battle/above/TutorialEvents.h"
#include "battle/visuals/HeroGameplayView.h"
#include "engine/ui/Pointers.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ViewModel.h"

namespace engine
{
class Animator;
}

namespace battle
{
class DistributedStateSwitcher;
class PlayerView;

class HeroBuildButton : public ViewModel,
                        public engine::IPointerDown,
                        public engine::IPointerExit,
                        public engine::ILateFrameStep
{
    REFLECTED(HeroBuildButton)
  public:
    using DraggedOff = Delegate<void(HeroGameplayView&, int /*touch*/)>;
    using RequestFocus = Delegate<void(HeroGameplayView*)>;

    void InitializeButton(HeroGameplayView& hero, DraggedOff draggedOff, RequestFocus requestFocus);
    HeroGameplayView* GetBoundPlayerHero() const { return _hero.Get(); }
    bool IsInteractable() const { return _isInteractable; } // the hero can be placed now

    void SetCpCostText(int cost);
    void UpdateButton();
    void SetVisibility(bool isVisible);
    void SetSelect(bool isSelected);

    void OnPointerDown(engine::PointerEvent& event) override { _pressPosition = event.pressPosition; }
    void OnPointerExit(engine::PointerEvent& event) override;
    void OnLateFrame() override;

    PROPERTY(std::string, Portrait)
    PROPERTY(std::string, RoleIcon)
    PROPERTY(std::string, ElementIcon)
    PROPERTY(std::string, PlacementIcon)
    PROPERTY(std::string, CostText)
    PROPERTY(bool, IsLocked) // whether a tutorial forbids placing the hero
    PROPERTY(bool, IsCoolingDown)
    PROPERTY(float, CooldownShare) // the part that is left, from 1 to 0
    PROPERTY(std::string, CooldownText)

  private:
    void OnClick();
    void ExplainRefusal(const HeroGameplayView& hero, const PlayerView& player) const;
    bool IsAllowed() const;

    void OnLevelRestarted(const frames::LevelRestartEventDataT&) { _isStale = true; }
    void OnCooldownChanged(HeroGameplayView& hero);
    void OnDeployStateChanged(HeroGameplayView& hero);
    void OnDeployPointsChanged(PlayerView& player);
    void OnRestrictDeployment(const std::vector<std::string>& heroIds, bool silent);
    void OnSelectionChanged(ISelectable* selected);

    Ref<engine::Animator> _animator; // plays "selectIn" and "selectOut"
    Ref<Tagger> _deploymentCostTagger;
    Ref<DistributedStateSwitcher> _looks; // switches between "Enabled" and "Disabled"

    Ref<HeroGameplayView> _hero;
    DraggedOff _draggedOff;
    RequestFocus _requestFocus;
    Vec2 _pressPosition;                         // where the button was last pressed
    std::vector<std::string> _restrictedHeroIds; // only these can be placed; empty: all
    bool _isInteractable = false;
    bool _isSelected = false;
    bool _isStale = true;            // the button will be refreshed at the end of the frame
    bool _blockedByHeroInfo = false; // its hero is on the map, and the player has selected another one
};
} // namespace battle
