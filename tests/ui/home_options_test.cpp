#include "ZorvikCore/DebugCommand.h"
#include "battle/game/GameController.h"
#include "engine/ui/Controls.h"
#include "shell/AudioManager.h"
#include "shell/QualitySettingsService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/Navigation.h"

using namespace engine;

namespace
{
class HomeOptions : public SampleScreens
{
  protected:
    Screen& screen = engine->Part<Screen>();

    void PressEscape()
    {
        engine->Part<Input>().SetKey(Key::Back, true);
        Frames(2);
        engine->Part<Input>().SetKey(Key::Back, false);
        Settle("escape");
    }

    SceneObject* InDialog(const char* path) const { return On(director->GetCurrentDialog(), path); }

    void Choose(const char* path)
    {
        TapOn(InDialog(path));
        Settle("chosen");
    }

    void OpenGraphics()
    {
        PressEscape();
        Choose("Panel/Content/Graphics");
        ASSERT_EQ(director->GetCurrentDialogKey(), "graphics");
    }
};
} // namespace

TEST_F(HomeOptions, EscapeOpensAMenuAndLeavesEachDialog)
{
    PressEscape();
    EXPECT_EQ(director->GetCurrentDialogKey(), "desktop_options");
    Choose("Panel/Content/Audio");
    PressEscape();
    EXPECT_EQ(director->GetCurrentDialogKey(), "desktop_options");
    {
        const auto circle = director->ShowLoadingCircle(); // the circle keeps touches away, too
        PressEscape();
        EXPECT_EQ(director->GetCurrentDialogKey(), "desktop_options");
    }
    Choose("Panel/Content/Exit");
    EXPECT_EQ(director->GetCurrentDialogKey(), "confirmation");
    PressEscape(); // means no
    EXPECT_EQ(director->GetCurrentDialogKey(), "desktop_options");
    PressEscape();
    EXPECT_FALSE(director->GetCurrentDialog());
    const auto circle = director->ShowLoadingCircle();
    PressEscape();
    EXPECT_FALSE(director->GetCurrentDialog());
}

TEST_F(HomeOptions, NobodyLeavesABattleByOneTap)
{
    Finish(DebugCommand::RunLine("Play Level: level_1_1"));
    Wait(3); // until the loading screen has gone
    const auto& game = The<battle::GameController>();
    PressEscape();
    EXPECT_EQ(game.State(), battle::GameState::Paused);
    Choose("Panel/Content/Quit");
    EXPECT_EQ(director->GetCurrentDialogKey(), "quit_game");
    Choose("Panel/Buttons/Cancel");
    EXPECT_EQ(game.State(), battle::GameState::Normal);
}

TEST_F(HomeOptions, OneSwitchSilencesEverything)
{
    auto* audio = ServicesManager::Get<AudioManager>();
    Finish(ShowRoute("ui-screen-settings"));
    PressEscape();
    Choose("Panel/Content/Audio");
    audio->ChangeMusicVolume(0.8f);
    Choose("Panel/Buttons/All");
    EXPECT_EQ(audio->GetMusicVolume(), 0);
    EXPECT_EQ(audio->GetSFXVolume(), 0);
    EXPECT_FALSE(InDialog("Panel/Buttons/All")->Get<ZorvikButton>()->Interactable());
    Choose("Panel/Content/Music/Switch"); // audible again, though not as loud as before
    EXPECT_EQ(audio->GetMusicVolume(), 0.5f);
    PressEscape();
    PressEscape();
    EXPECT_EQ(On(director->GetCurrentScreen(), "Panel/Options/Music/Slider")->Get<Slider>()->Value(), 0.5f);
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(HomeOptions, QualityIsAppliedWithoutConfirmation)
{
    auto* quality = ServicesManager::Get<QualitySettingsService>();
    quality->SetGameplayQualityLevelPreference(QualityLevel::Low);
    OpenGraphics();
    Choose("Panel/Content/Quality/Choice/Left");
    EXPECT_EQ(quality->GetGameplayQualityLevelPreference(), QualityLevel::Low);
    Choose("Panel/Buttons/Apply");
    EXPECT_EQ(quality->GetGameplayQualityLevelPreference(), QualityLevel::High);
    EXPECT_EQ(director->GetCurrentDialogKey(), "graphics");
}

TEST_F(HomeOptions, UnconfirmedWindowSettingsAreReverted)
{
    OpenGraphics();
    Choose("Panel/Content/Window/Choice/Right");
    Choose("Panel/Buttons/Apply");
    EXPECT_EQ(director->GetCurrentDialogKey(), "options_confirmation_timeout");
    EXPECT_TRUE(screen.IsFullScreen());
    Wait(15);
    Settle("late");
    EXPECT_EQ(director->GetCurrentDialogKey(), "graphics");
    EXPECT_FALSE(screen.IsFullScreen());

    Choose("Panel/Content/Window/Choice/Right");
    Choose("Panel/Buttons/Apply");
    Choose("Panel/Buttons/Ok");
    Wait(15);
    EXPECT_TRUE(screen.IsFullScreen());
}
