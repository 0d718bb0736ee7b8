// The developer's menu, as it is opened and used.
#include "ZorvikCore/DebugCommand.h"
#include "debug/DebugMenu.h"
#include "engine/input/Input.h"
#include "engine/ui/InputField.h"
#include "engine/world/Camera.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/ZorvikText.h"
#include <set>

namespace
{
class Menu : public SampleScreens
{
  protected:
    void Open()
    {
        TapOn(On(director->GetCurrentScreen(), "Version"));
        AwaitDialog("debug_menu");
    }

    void AwaitDialog(const std::string& key)
    {
        Settle(key.c_str());
        RunUntil([&] {
            Frame(0.01);
            return director->GetCurrentDialogKey() == key && !director->IsLoadingScreenOrDialog();
        });
        ASSERT_EQ(director->GetCurrentDialogKey(), key);
    }

    engine::SceneObject* InMenu(const char* path) { return On(director->GetCurrentDialog(), path); }

    void Filter(const char* text)
    {
        InMenu("Panel/Filter")->Get<engine::InputField>()->SetText(text);
        Frames(3);
    }

    engine::SceneObject* Row(int index)
    {
        auto* cell = InMenu("Panel/List")->Get<ScrollViewContentController>()->GetCell(index);
        return cell ? cell->Host() : nullptr;
    }

    std::string Title(int index) { return Row(index)->FindChild("Title")->Get<ZorvikText>()->Text(); }
};
} // namespace

TEST_F(Menu, FindsACommandRunsItAndShowsTheResult)
{
    Open();
    Filter("MMR");
    EXPECT_EQ(Title(0), "Get MMR");
    EXPECT_EQ(Title(1), "Set MMR");
    EXPECT_FALSE(Row(2));
    EXPECT_FALSE(Row(0)->FindChild("Input")->Active());

    Filter("add currency");
    auto* input = Row(0)->FindChild("Input")->Get<engine::InputField>();
    const int before = The<WalletService>().GetCurrency("soft_currency");
    input->SetText("soft_currency 5");
    TapOn(Row(0)->FindChild("Go"));
    AwaitDialog("generic_dialog");
    EXPECT_EQ(On(director->GetCurrentDialog(), "Panel/Header/Title")->Get<ZorvikText>()->Text(), "Success");
    EXPECT_EQ(The<WalletService>().GetCurrency("soft_currency"), before + 5);
    TapOn(On(director->GetCurrentDialog(), "Panel/Buttons/Confirm"));
    AwaitDialog("debug_menu");

    Filter("set mmr"); // the same row, for another command
    EXPECT_EQ(input->Text(), "");
    Filter("add currency");
    EXPECT_EQ(input->Text(), "soft_currency 5");
}

TEST_F(Menu, IsHiddenIfCommandsAreForbidden)
{
    DebugCommand::Allow(false);
    TapOn(On(director->GetCurrentScreen(), "Version"));
    Settle("no-menu");
    EXPECT_EQ(director->GetCurrentDialogKey(), "");
    EXPECT_FALSE(RunFlow(DebugCommand::RunLine("Add Currency: soft_currency 5"))->success);
}

TEST_F(Menu, HasUniqueLabelsWithHelpTexts)
{
    std::set<std::string> labels;
    for (const DebugCommand* command : DebugCommand::All())
    {
        EXPECT_TRUE(labels.insert(command->label).second) << command->label << " is there twice";
        EXPECT_NE(command->help(), "") << command->label;
    }
}

TEST_F(Menu, ATapThatCantReachItsTargetSaysWhy)
{
    auto* blocker = On(director->GetCurrentScreen(), "Blocker");
    blocker->SetActive(true); // while home decides what comes next
    const std::string answer = Finish(DebugCommand::RunLine("Tap: Settings"))->text;
    EXPECT_TRUE(answer.ends_with("/Blocker lies above it")) << answer;
    const auto tap = DebugCommand::RunLine("Tap: Settings");
    Wait(0.5);
    blocker->SetActive(false);
    EXPECT_TRUE(Finish(tap)->success);
    EXPECT_EQ(director->GetCurrentScreenKey(), "settings");

    const std::string missing = Finish(DebugCommand::RunLine("Tap: Bar/Titel"))->text;
    EXPECT_TRUE(missing.starts_with("there is no Titel in Bar (did you mean Title?); there are ")) << missing;
    EXPECT_EQ(Finish(DebugCommand::RunLine("Tapp: Bar"))->text, "No command is called so (did you mean Tap?)");
}

TEST_F(Menu, MistakesAreNamed)
{
    for (const auto& [line, answer] :
         {std::pair("Wait: soon", "'soon' is no number of seconds"),
          {"Play Level: level_1_1 hero_ember_knigt", "You have no hero_ember_knigt (did you mean hero_ember_knight?)"}})
        EXPECT_EQ(Finish(DebugCommand::RunLine(line))->text, answer);
}

TEST_F(Menu, AThrowingCommandFails)
{
    const auto result = Finish(DebugCommand::RunLine("Picture: /nowhere/at/all.png"));
    ASSERT_TRUE(result);
    EXPECT_FALSE(result->success);
    EXPECT_NE(result->text.find("/nowhere"), std::string::npos) << result->text;
}

TEST_F(Menu, BlocksOfTheGridTestKeepACellOfTheirOwn)
{
    RunFlow(DebugCommand::RunLine("Try Navigation Command: ui-screen-combat_test"));
    Settle("combat-test");
    auto* camera = engine::Camera::Main();
    const auto blocks = camera->Host()->Parent()->FindChild("Ground");
    const auto at = [&](float x, float z) {
        const Vec3 pixels = camera->ToScreen({x, 0, z});
        return Vec2{pixels.x, pixels.y};
    };
    const auto drag = [&](Vec2 from, Vec2 to) {
        auto& input = engine->Part<engine::Input>();
        input.Touch(1, engine::TouchPhase::Began, from);
        Frames(1);
        input.Touch(1, engine::TouchPhase::Moved, to);
        Frames(1);
        input.Touch(1, engine::TouchPhase::Ended, to);
        Frames(2);
    };
    engine::SceneObject* red = blocks->Child(0);
    drag(at(0.5f, 0.2f), at(1.5f, 1.5f)); // where the blue one stands
    EXPECT_EQ(red->Position(), (Vec3{0.5f, 0, 0.5f}));
    drag(at(0.5f, 0.2f), at(2.4f, 0.6f));
    EXPECT_EQ(red->Position(), (Vec3{2.5f, 0, 0.5f}));
}
