#pragma once
// A button on the home screen that leads to a place, with a dot when something is waiting there.
//
//     { "template": "home-shortcut", "name": "Bounties", "components": [
//         { "type": "HomeButton", "goTo": "ui-screen-bounty_board_dialog" } ] }
//
// A template called "home-left-45-diary" appears on the left side of home automatically, between numbers 40 and 50.
//
// Locked places have a padlock, and say why when tapped, unless their Route is silent. Places that aren't built yet say
// so, too. The Route says whether the button is shown, and whether it has a dot. All buttons refresh when home appears,
// and on most events to which HomeScreen::OnBeginScreen listens.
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

// One side of home, with the buttons of all templates that are named after it, in the order of their numbers. Those
// that don't fit into the first column form further ones, nearer to the middle of the screen and centred vertically.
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
