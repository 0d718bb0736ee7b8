#pragma once
// A plain menu that leads to battles and heroes, without a castle:
//
//     MainScreen::ShowAndReplace().Forget();
#include "engine/assets/Template.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/heroes/HeroViewer.h"
#include "widgets/Navigation.h"

namespace home
{
class MainScreen : public ScreenController
{
    REFLECTED(MainScreen)
  public:
    static Task<> ShowAndReplace(); // replaces all open screens

    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    void ScreenWillDisappear() override;

  private:
    void ShowWorld(bool isShown);
    Task<> OnBattle() { return ShowRoute("ui-screen-battle_mode"); }
    Task<> OnHeroes() { return ShowRoute("ui-screen-barracks"); }
    Task<> OnHome() { return GoHome(); }
    Task<> OnViewer() { return heroes::HeroViewer::Show(); }
    Task<> OnDebug() { return ShowRoute("ui-screen-debug_menu"); }

    Ref<ZorvikButton> _levelSelectButton, _barracksButton, _debugButton;
    engine::Share<engine::Template> _worldHierarchy; // with its camera
    Ref<engine::SceneObject> _world, _background;    // only one of the two is visible
};

// Unfinished: a screen that raises a hero's rank. "ui-screen-rank_up" is still the dialog in ui/heroes/.
class RankUpScreen : public ScreenController
{
    REFLECTED(RankUpScreen)
    Ref<ZorvikButton> _backButton, _actionButton;
    Ref<engine::SceneObject> _rankUpSections, _materialRequirements;
};
} // namespace home
