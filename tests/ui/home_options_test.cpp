#include "ZorvikCore/DebugCommand.h"
#include "battle/game/GameController.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/LevelMapView.h"
#include "battle/visuals/SimViewService.h"
#include "engine/ui/Controls.h"
#include "engine/ui/DropDown.h"
#include "services/mail/MailService.h"
#include "shell/AudioManager.h"
#include "shell/QualitySettingsService.h"
#include "shell/above/ICampaignScreens.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/collectibles/HeroPreviewScreen.h"
#include "ui/home/OptionsDialogs.h"
#include "widgets/Navigation.h"
#include "widgets/NavigationController.h"
#include "widgets/TooltipManager.h"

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
    Wait(0.5);
    PressEscape();
    EXPECT_FALSE(director->GetCurrentDialog());
    const auto circle = director->ShowLoadingCircle();
    PressEscape();
    EXPECT_FALSE(director->GetCurrentDialog());
}

TEST_F(HomeOptions, EscapeFirstClosesAListAMenuOrATooltip)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    ShowRoute("ui-screen-barracks").Forget();
    Settle("heroes");
    ASSERT_EQ(director->GetCurrentScreenKey(), "barracks");
    const SceneObject* canvas = director->GetCanvas()->Host();
    TapOn(director->GetCurrentScreen()->Host()->GetInChildren<DropDown>().front()->Host());
    EXPECT_FALSE(canvas->GetInChildren<DropDownItem>().empty());
    PressEscape();
    EXPECT_TRUE(canvas->GetInChildren<DropDownItem>().empty());
    EXPECT_FALSE(director->GetCurrentDialog());

    ShowRoute("ui-screen-summon").Forget();
    Settle("books");
    TapOn(On(director->GetCurrentScreen(), "Bar/Menu"));
    Settle("menu");
    EXPECT_FALSE(canvas->GetInChildren<NavigationButton>().empty());
    PressEscape();
    EXPECT_TRUE(canvas->GetInChildren<NavigationButton>().empty());
    EXPECT_EQ(director->GetCurrentScreenKey(), "summon");
    EXPECT_FALSE(director->GetCurrentDialog());

    auto& tooltips = The<TooltipManager>();
    tooltips.ShowGenericTooltip(On(director->GetCurrentScreen(), "Bar/Menu"), "Menu", "");
    PressEscape();
    EXPECT_FALSE(tooltips.CurrentTarget());
    EXPECT_EQ(director->GetCurrentScreenKey(), "summon");
}

TEST_F(HomeOptions, EscapeRightAfterADialogHasGoneWasMeantForIt)
{
    home::GraphicsDialogController::Show();
    Settle("dialog");
    Finish(director->PopAllDialogs(true));
    PressEscape();
    EXPECT_FALSE(director->GetCurrentDialog());
}

TEST_F(HomeOptions, EscapeInABattleClosesAPanelAndTakesAHeroBack)
{
    using battle::GameState;
    Finish(DebugCommand::RunLine("Play Level: level_1_1"));
    Wait(3); // until the loading screen has gone
    auto& game = The<battle::GameController>();
    battle::LevelMapView& map = *game.GetLevelMapView();
    battle::HeroGameplayView& hero = *The<battle::SimViewService>().GetLocalPlayerView()->GetViewList().front();
    const std::pair<GameState, std::function<void()>> states[] = {
        {GameState::ExaminingEntity, [&] { The<battle::EntityPickingService>().TrySelect(&hero); }},
        {GameState::PlacingHero, [&] { game.EnterPlacementMode(hero, 1); }},
        {GameState::HeroRotationSelection, [&] {
             game.EnterPlacementMode(hero, 1);
             for (const battle::TileView& tile : map.GetTiles())
                 if (map.TryPlaceHero(tile.GetCoord(), hero)) break;
             game.GetPlacementHelper()->TryEnterRotationMode();
         }}};
    for (const auto& [state, begin] : states)
    {
        begin();
        Wait(0.5);
        ASSERT_EQ(game.State(), state);
        PressEscape();
        EXPECT_EQ(game.State(), GameState::Normal) << ToText(state);
        EXPECT_FALSE(director->GetCurrentDialog()) << ToText(state);
    }
    PressEscape();
    EXPECT_EQ(director->GetCurrentDialogKey(), "desktop_options");
    Choose("Panel/Content/Quit"); // asks first
    EXPECT_EQ(director->GetCurrentDialogKey(), "quit_game");
    Wait(0.5);
    PressEscape();
    Wait(0.5);
    EXPECT_EQ(game.State(), GameState::Normal);
}

TEST_F(HomeOptions, EscapeLeavesEachPageThatHasAWayBack)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    const auto navigate = [&](const char* way) { Finish(NavigationController::DirectNavigationCheck(way)); };
    const auto choose = [&](Tag tag) { TapOn(The<TagRegistry>().FindAll({tag, ""}).front()->Host()); };
    const std::pair<const char*, std::function<void()>> pages[] = {
        {"leaderboards", [&] { navigate("ui-screen-leaderboards"); }},
        {"settings", [&] { navigate("ui-screen-settings"); }},
        {"pvp_home", [&] { navigate("ui-screen-pvp_home"); }},
        {"barracks", [&] { navigate("ui-screen-barracks"); }},
        {"hero", [&] { choose(Tag::Barracks_Hero); }},
        {"summon", [&] { navigate("ui-screen-summon"); }},
        {"hero_preview", [&] { collectibles::HeroPreviewScreen::Show("hero_thorn_archer", {}); }},
        {"shop", [&] { navigate("ui-screen-shop"); }},
        {"objectives", [&] { navigate("ui-screen-objectives"); }},
        {"level_select", [&] { navigate("level_1_2"); }},
        {"team_select", [&] { choose(Tag::LevelSelect_BattleButton); }},
        {"hero_select_multiple", [&] { choose(Tag::TeamSelect_QuickSelect); }}};
    std::vector<std::string> below;
    for (const auto& [page, open] : pages)
    {
        below.push_back(director->GetCurrentScreenKey());
        open();
        Settle(page);
        ASSERT_EQ(director->GetCurrentScreenKey(), page);
        ASSERT_FALSE(director->GetCurrentDialog()) << page;
    }
    for (; !below.empty(); below.pop_back())
    {
        InputEvents::KeyDownEscape::Fire();
        Frames(20);
        InputEvents::KeyDownEscape::Fire(); // a double press leaves one page only
        Settle("back");
        EXPECT_EQ(director->GetCurrentScreenKey(), below.back());
        EXPECT_FALSE(director->GetCurrentDialog());
    }
    PressEscape();
    EXPECT_EQ(director->GetCurrentDialogKey(), "desktop_options");
}

TEST_F(HomeOptions, EscapeClosesOneThingAtATime)
{
    const auto pressTwice = [this] {
        InputEvents::KeyDownEscape::Fire();
        Wait(0.6);
        InputEvents::KeyDownEscape::Fire();
        Settle("twice");
    };
    Finish(ShowRoute("ui-screen-mailbox"));
    const std::string letter = The<MailService>().GetMessages().front()->messageId;
    Finish(director->PushDialogWithAddress("ui-screen-mailbox_message", false, letter));
    Settle("letter");
    pressTwice();
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");

    Finish(ServicesManager::Get<ICampaignScreens>()->ShowLevels("chapter_1_normal",
                                                                NavigationInstruction::From("level_1_1")));
    Settle("level");
    TapOn(On(director->GetCurrentScreen(), "Info/Buttons/Auto"));
    Settle("why_not_auto");
    EXPECT_TRUE(The<TooltipManager>().CurrentTarget());
    InputEvents::KeyDownEscape::Fire();
    Wait(0.2);
    EXPECT_FALSE(The<TooltipManager>().CurrentTarget());
    EXPECT_EQ(director->GetCurrentScreenKey(), "level_select");
    pressTwice();
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
}

TEST_F(HomeOptions, EscapeReachesNoFurtherThanAFinger)
{
    Finish(ShowRoute("ui-screen-settings"));
    Settle("settings");
    const TagInfo back{Tag::Navigation_BackButton};
    TagDisableRequest::Fire(back, director, TagRequest::NewHideRequest);
    PressEscape();
    EXPECT_EQ(director->GetCurrentScreenKey(), "settings");
    EXPECT_FALSE(director->GetCurrentDialog());
    TagDisableRequest::Fire(back, director, TagRequest::CancelRequest);
    PressEscape();
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
}

TEST_F(HomeOptions, OneSwitchSilencesEverything)
{
    auto* audio = ServicesManager::Get<AudioManager>();
    PressEscape();
    Choose("Panel/Content/Audio");
    audio->ChangeMusicVolume(0.8f);
    Choose("Panel/Buttons/All");
    EXPECT_EQ(audio->GetMusicVolume(), 0);
    EXPECT_EQ(audio->GetSFXVolume(), 0);
    EXPECT_FALSE(InDialog("Panel/Buttons/All")->Get<ZorvikButton>()->Interactable());
    Choose("Panel/Content/Music/Switch"); // not as loud as before, but heard
    EXPECT_EQ(audio->GetMusicVolume(), 0.5f);
    PressEscape();
    PressEscape();
    Finish(ShowRoute("ui-screen-settings"));
    EXPECT_EQ(On(director->GetCurrentScreen(), "Panel/Options/Music/Slider")->Get<Slider>()->Value(), 0.5f);
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(HomeOptions, QualityCountsWhenItIsAppliedAndNobodyAsks)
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

TEST_F(HomeOptions, AWindowThatNobodyConfirmsIsAsBefore)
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
