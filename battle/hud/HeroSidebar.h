#pragma once
// The row of heroes waiting below the map. The selected hero has the focus, whether it is on the map or in the row.
// Dragging a hero out of the row places it.
#include "battle/above/TutorialEvents.h"
#include "battle/hud/HeroBuildButton.h"
#include "battle/hud/LevelScreen.h"

namespace engine
{
class Template;
} // namespace engine

namespace battle
{
class HeroContextMenu;
enum class GameState : std::int32_t;

class HeroSidebar : public engine::Component, public engine::ILateFrameStep
{
    REFLECTED(HeroSidebar)
  public:
    HeroGameplayView* GetFocusedHero() const { return _focusedHero.Get(); }
    bool HeroHasFocus() const { return static_cast<bool>(_focusedHero); }
    LevelScreen::HeroCounts CountDeployableHeroes() const;
    void OnHeroButtonContainerFocusCancel() { ChangeFocus(nullptr); }

    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override; // fits the row into the available room

  private:
    void InitWithHeroes(std::vector<HeroGameplayView*> heroes);
    HeroBuildButton* FindButton(const HeroGameplayView* hero) const;
    void SortByCost();
    void ChangeFocus(HeroGameplayView* hero);

    void OnButtonDraggedOff(HeroGameplayView& hero, int touchId);
    void OnBuildButtonTapped(HeroGameplayView* hero);

    void OnPlayerViewInitialized(PlayerView& player);
    void OnHeroDeployStateChanged(HeroGameplayView& hero);
    void OnHeroCostChanged(HeroGameplayView& hero);
    void OnLevelRestarted(const frames::LevelRestartEventDataT&);
    void OnStateChanged(GameState old, GameState now);
    void OnSelectionChanged(ISelectable* selected);
    void OnTick(float seconds);
    void OnModifyHeroSidebar(const std::vector<std::string>& showOnly, bool somebodyMustAppear);
    void OnQueryHeroSelected(const Delegate<void(HeroGameplayView*)>& answer) { answer(_focusedHero.Get()); }

    engine::Share<engine::Template> _buildButton, _spacer;
    Ref<engine::SceneObject> _buildLayout;
    Ref<HeroContextMenu> _heroContextMenu;

    std::vector<Ref<HeroBuildButton>> _buttons;
    Vec2 _room; // the room into which the row was last fitted
    Ref<HeroGameplayView> _focusedHero;
    std::vector<std::string> _hiddenButtonHeroIds; // heroes whose buttons a tutorial hides
};
} // namespace battle
