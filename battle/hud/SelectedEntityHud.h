#pragma once
// The hero information panel of menus: GameEvents::HeroSelectScreenSetVisibilitiy shows it for a hero, or hides it. The
// template binds the HeroInfoViewModel beside it.
#include "battle/hud/HeroInfoViewModel.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ZorvikButton.h"

namespace battle
{
class SelectedEntityHud : public Taggable
{
    REFLECTED(SelectedEntityHud)
  public:
    bool IsShowing() const { return static_cast<bool>(_hero); }

    void OnCreated() override;

  private:
    void HandleHeroInfoShown(bool isVisible, const HeroRecord& hero);
    void OnHeroChanged(HeroGameplayView&) { Refresh(); }
    void OnHeroesRefreshed() { Refresh(); }
    void Refresh();
    Task<> OnLevelUpButton();

    Ref<HeroInfoViewModel> _info;
    Ref<ZorvikButton> _levelUpButton; // only for heroes that the player owns
    HeroRecord _hero;
};

// Moves its widget aside while the selected unit's panel is above the row of heroes.
class SelectedEntityHudReactiveUI : public engine::Component
{
    REFLECTED(SelectedEntityHudReactiveUI)
  public:
    void OnCreated() override;

  private:
    void OnHudShowing(bool isAboveRow, bool isShown);

    Vec2 _hudShowingReactionOffset{0, -100};
    Vec2 _startPos;
};

// Shows that a tutorial locks some heroes.
class HeroesLocked : public Tagger
{
    REFLECTED(HeroesLocked)
  public:
    void OnCreated() override;

  protected:
    bool ShouldBeVisible() const override { return Tagger::ShouldBeVisible() && _restrictionShouldShow; }

  private:
    void OnRestrictDeployment(const std::vector<std::string>& heroIds, bool isSilent);

    bool _restrictionShouldShow = false;
};
} // namespace battle
