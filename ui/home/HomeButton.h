#pragma once
// A button of the home screen: leads to a place, with a dot when something is waiting there.
//
//     { "template": "home-shortcut", "name": "Bounties", "components": [
//         { "type": "HomeButton", "goTo": "ui-screen-bounty_board_dialog" } ] }
//
// A template called "home-left-45-diary" stands at the left side of home by itself, between 40 and 50.
//
// Locked places have a padlock, and say so when they are tapped, unless their Route is silent; so do those that aren't
// built yet. The Route says whether the button is shown, and has a dot. All buttons ask anew when home comes up, and on
// the events to which HomeScreen::OnBeginScreen listens.
#include "engine/ui/Layout.h"
#include "toolkit/ui/ZorvikButton.h"

namespace home
{
class HomeButton : public engine::Component
{
    REFLECTED(HomeButton)
  public:
    void Refresh();

  private:
    Task<> OnPressed();

    std::string _goTo; // "ui-screen-objectives | trials"
    Ref<engine::SceneObject> _dot, _lock;
};

// The buttons of all templates that are called after this side, in the order of their numbers. As many stand above each
// other as there is room for; further ones have a column of their own, nearer to the middle of the screen and halfway
// up.
class HomeShortcuts : public engine::LayoutGroup
{
    REFLECTED(HomeShortcuts)
  public:
    void OnCreated() override;
    void Arrange(engine::Axis axis) override;

  private:
    std::string _side;
    Vec2 _cellSize{150, 172};
};
} // namespace home
