// Presses every button of a screen, as a player might. With EVERYTHING=1 in the environment it presses those of all
// menus, goes on from where they lead, for some minutes, and lists those that changed nothing. Over a bad line, too, if
// the settings name one: build/play/kelto-servers --lose 10 "$(mktemp -d)"
#include "engine/ui/Image.h"
#include "engine/ui/Pointers.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/Navigation.h"
#include "widgets/NavigationController.h"
#include <iostream>

using namespace engine;

namespace
{
class Buttons : public SampleScreens
{
  protected:
    struct Button
    {
        std::string path;
        Vec2 place;
    };

    struct Place
    {
        std::string way;
        std::vector<std::string> presses; // pressed from there, in this order
    };

    // Waits until no button is at work and nothing loads. Returns false if that takes 40 seconds.
    bool ComesToRest()
    {
        double seconds = 0;
        for (int calm = 0; calm < 40 && seconds < 40; seconds += 1.0 / 60)
        {
            RunUntil(&WebRequestSender::IsIdle);
            Frames(1);
            const bool isBusy = ZorvikButton::IsPerformingAction() || director->IsLoadingScreenOrDialog();
            calm = isBusy ? 0 : calm + 1;
        }
        return seconds < 40;
    }

    const ScreenController& Top() const
    {
        const ScreenController* dialog = director->GetCurrentDialog();
        return dialog ? *dialog : *director->GetCurrentScreen();
    }

    std::string Where() const { return director->GetCurrentScreenKey() + " " + director->GetCurrentDialogKey(); }

    // Returns the buttons that a finger can reach; of similar rows, only those of the first.
    std::vector<Button> Reachable() const
    {
        std::vector<Button> buttons;
        std::set<std::string> known;
        const SceneObject& root = *Top().Host();
        engine->Walk(Inactive::Skip, [&](const SceneObject& object) {
            const Control* button = object.Get<ZorvikButton>();
            if (!button) button = object.Get<Toggle>(); // such as a tab
            const auto place = LocalToScreen(object, object.LocalRect().Center());
            if (!button || !button->Interactable() || !object.IsBelow(root) || !place) return;
            std::vector<SceneObject*> hits;
            Pointers::HitTest(*place, hits);
            if (hits.empty() || !hits[0]->IsBelow(object)) return;
            std::string path;
            for (const SceneObject* at = &object; at != &root; at = at->Parent()) path = "/" + at->Name() + path;
            if (known.insert(path).second) buttons.push_back({path, *place});
        });
        return buttons;
    }

    // Returns what is visible, except for numbers: clocks run.
    std::string Look() const
    {
        std::string look = Where();
        engine->Walk(Inactive::Skip, [&](const SceneObject& object) {
            look += object.Name();
            if (const auto* text = object.Get<ZorvikText>())
                std::ranges::copy_if(text->Text(), std::back_inserter(look), [](char c) { return c < '0' || c > '9'; });
            if (const auto* image = object.Get<Image>())
                look += std::to_string(reinterpret_cast<std::uintptr_t>(image->ShownSprite()));
        });
        return look;
    }

    bool Press(const std::string& path)
    {
        const auto buttons = Reachable();
        const auto found = std::ranges::find(buttons, path, &Button::path);
        if (found == buttons.end()) return false;
        Tap(found->place);
        EXPECT_TRUE(ComesToRest()) << path << " in " << Where();
        return true;
    }

    bool Reach(const Place& place)
    {
        Finish(director->PopAllDialogs(false));
        if (director->GetCurrentScreenKey() != "home") Finish(GoHome());
        Finish(NavigationController::DirectNavigationCheck(place.way));
        return ComesToRest() && std::ranges::all_of(place.presses, [&](const auto& path) { return Press(path); });
    }

    void PressAll(std::vector<Place> places, std::size_t furthest)
    {
        std::set<std::string> pressed;
        const auto isNew = [&](const Button& button) { return !pressed.contains(Top().ScreenKey() + button.path); };
        for (std::size_t i = 0; i < places.size(); i++)
        {
            const Place place = places[i];
            if (!Reach(place)) continue;
            for (const Button& button : Reachable())
            {
                const bool leavesTheGame = button.path.ends_with("Confirm") && Top().ScreenKey() == "confirmation";
                if (leavesTheGame || !pressed.insert(Top().ScreenKey() + button.path).second) continue;
                const std::string before = Look(), from = Where();
                if (!Press(button.path)) continue;
                ASSERT_TRUE(director->GetCurrentScreen()) << button.path << " in " << from;
                const bool hasChanged = Look() != before;
                if (!hasChanged && furthest > 0) std::cout << from << button.path << " has changed nothing\n";
                if (hasChanged && place.presses.size() < furthest && std::ranges::any_of(Reachable(), isNew))
                {
                    places.push_back(place);
                    places.back().presses.push_back(button.path);
                }
                if (hasChanged && !Reach(place)) break;
            }
        }
        EXPECT_GT(pressed.size(), 10u);
    }
};
} // namespace

TEST_F(Buttons, NoneLeavesTheGameWaiting)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    if (!std::getenv("EVERYTHING"))
        return PressAll({{"ui-screen-pvp_home", {}}, {"ui-screen-leaderboards", {}}, {"ui-screen-settings", {}}}, 0);
    PressAll({{"ui-screen-home", {}},
              {"ui-screen-settings", {}},
              {"ui-screen-leaderboards", {}},
              {"ui-screen-pvp_home", {}},
              {"ui-screen-bounty_board_dialog", {}},
              {"ui-screen-chapter_select", {}}},
             3);
}
