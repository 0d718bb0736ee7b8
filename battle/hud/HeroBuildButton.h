#pragma once
// The button of a hero who waits below the map: what he costs, when he can come again, and whether he can come now.
// Dragging it places the hero, a tap tells about him. If he can't come, the drag says why.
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
    bool IsInteractable() const { return _isInteractable; } // the hero can come now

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
    PROPERTY(bool, IsLocked) // by a tutorial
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

    Ref<engine::Animator> _animator; // "selectIn" and "selectOut"
    Ref<Tagger> _deploymentCostTagger;
    Ref<DistributedStateSwitcher> _looks; // "Enabled" and "Disabled"

    Ref<HeroGameplayView> _hero;
    DraggedOff _draggedOff;
    RequestFocus _requestFocus;
    Vec2 _pressPosition;                         // where a finger was last put down on it
    std::vector<std::string> _restrictedHeroIds; // only these may come; empty: all
    bool _isInteractable = false;
    bool _isSelected = false;
    bool _isStale = true;            // it is refreshed at the end of the frame
    bool _blockedByHeroInfo = false; // its hero stands on the map, and the player looks at another one
};
} // namespace battle
