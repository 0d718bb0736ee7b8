#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"
#include "engine/world/Camera.h"
#include "net/ServerCommunicator.h"
#include "net/above/ILogin.h"
#include "services/GameService.h"
#include "services/account/AccountService.h"
#include "services/account/MaintenanceModeService.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"
#include "services/wallet/WalletService.h"
#include "shell/overlays/MaintenanceOverlays.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikText.h"
#include "toolkit/ui/lists/ScrollViewContentController.h"
#include "ui/home/HomeButton.h"
#include "ui/home/SettingsScreen.h"
#include "ui/home/spare/MainScreen.h"
#include "widgets/GenericDialog.h"
#include "widgets/NavigationController.h"
#include "widgets/TooltipManager.h"

using namespace engine;

namespace
{
class Home : public SampleScreens
{
  protected:
    // Services are fetched each time: a new name creates them again.
    static net::ServerCommunicator& Server() { return The<net::ServerCommunicator>(); }
    static AccountService& Account() { return The<AccountService>(); }
    static int Gems() { return The<WalletService>().GetCurrency("hard_currency"); }
    const int priceOfName = PriceOf("username_change").at("hard_currency");

    // Wins the chapters that an experienced player has won.
    void HavePlayed()
    {
        Finish(Server().DebugSetCampaignProgress("chapter_1_normal", 4));
        Finish(Server().DebugSetCampaignProgress("chapter_2_normal", 4));
        director->GetCurrentScreen()->ScreenDidHideDialogs(); // refreshes the screen
    }

    std::string Where() const
    {
        const auto* dialog = director->GetCurrentDialog();
        return dialog ? dialog->GetScreenConst() : director->GetCurrentScreen()->GetScreenConst();
    }

    std::string TitleOfDialog() const
    {
        return On(director->GetCurrentDialog(), "Panel/Header/Title")->Get<ZorvikText>()->Text();
    }

    SceneObject* InSettings(const char* path) const { return On(director->GetCurrentScreen(), path); }
    SceneObject* InDialog(const char* path) const { return On(director->GetCurrentDialog(), path); }

    void GoBack()
    {
        if (director->GetCurrentDialog())
            Finish(director->PopAllDialogs(false));
        else if (director->GetCurrentScreenKey() != "home")
            Finish(director->PopScreen());
        Settle("back");
    }

    void OpenName()
    {
        TapOn(On(director->GetCurrentScreen(), "Player"));
        Settle("settings");
        TapOn(InSettings("Pages/Profile"));
        Settle("profile");
        TapOn(InSettings("Panel/Profile/Buttons/Name"));
        Settle("name");
    }
};
} // namespace

TEST_F(Home, EachTouchDoesOrSaysSomething)
{
    for (const bool hasPlayed : {false, true})
    {
        if (hasPlayed) HavePlayed();
        for (const auto* button : director->GetCurrentScreen()->Host()->GetInChildren<home::HomeButton>())
        {
            const std::string name = button->Host()->Name();
            TapOn(button->Host());
            Settle(((hasPlayed ? "open_" : "locked_") + name).c_str());
            EXPECT_TRUE(Where() != "ui-screen-home" || (name == "Quests" && !hasPlayed)) << name;
            if (HasFatalFailure()) return;
            GoBack();
            ASSERT_EQ(Where(), "ui-screen-home") << name;
        }
    }
}

TEST_F(Home, HasRoomForManyShortcuts)
{
    HavePlayed();
    const SceneObject& home = *director->GetCurrentScreen()->Host();
    const auto shortcut = assets.LoadNow<Template>("home-shortcut");
    for (const char* side : {"Left", "Right"})
        for (SceneObject* column = home.FindChild(side); column->ChildCount() < 8;) Copy(*shortcut->Root(), column);

    for (const Vec2 size : {Vec2{1080, 1920}, Vec2{1080, 2340}, Vec2{1536, 2048}, Vec2{1920, 1080}, Vec2{1440, 1080}})
    {
        engine->Part<Screen>().SetSize(size);
        Settle(size.x > size.y ? "shortcuts-wide" : "shortcuts");
        std::vector<std::pair<std::string, Rect>> places;
        const auto add = [&](const SceneObject& object) {
            const Rect rect = object.LocalRect();
            const Vec2 from = LocalToScreen(object, rect.Min()).value(),
                       to = LocalToScreen(object, rect.Min() + rect.Size()).value();
            if (object.Active()) places.emplace_back(object.Name(), Rect{from.x, from.y, to.x - from.x, to.y - from.y});
        };
        for (const char* name : {"Gold", "Gems", "Energy", "Settings", "Player", "LiveEvents", "QuestChain", "Battle"})
            add(*home.FindChild(name));
        for (const char* side : {"Left", "Right"})
            for (std::size_t i = 0; i < home.FindChild(side)->ChildCount(); i++) add(*home.FindChild(side)->Child(i));
        for (std::size_t i = 0; i < places.size(); i++)
            for (std::size_t j = 0; j < i; j++)
            {
                const auto& [name, a] = places[i];
                const auto& [other, b] = places[j];
                EXPECT_FALSE(a.x + 1 < b.x + b.width && b.x + 1 < a.x + a.width && a.y + 1 < b.y + b.height &&
                             b.y + 1 < a.y + a.height)
                    << name << " covers " << other << " on a screen of " << size.x << " x " << size.y;
            }
    }
}

TEST_F(Home, APlayerTakesAnotherNameForGems)
{
    Finish(Server().DebugGiveCurrency("hard_currency", 2 * priceOfName));
    const int gems = Gems();
    OpenName();
    input.Type("Mo");
    Settle("too_short");
    EXPECT_FALSE(InDialog("Panel/Buttons/Confirm")->Get<ZorvikButton>()->Interactable());
    input.Type("  the Great");
    Settle("good_name");
    TapOn(InDialog("Panel/Buttons/Confirm"));
    Settle("renamed");
    EXPECT_EQ(TitleOfDialog(), "Hear ye!");
    EXPECT_EQ(Account().GetAccountName(), "Mo the Great");
    EXPECT_EQ(Gems(), gems - priceOfName);
    GoBack();
    GoBack();
    EXPECT_EQ(On(director->GetCurrentScreen(), "Player/Name")->Get<ZorvikText>()->Text(), "Mo the Great");
}

TEST_F(Home, ANewLevelIsAnnouncedAndShownAtOnce)
{
    const int needed = Row<SO_AccountLevelData>("2")->AccountXP + Row<SO_AccountLevelData>("3")->AccountXP;
    Finish(Server().DebugGiveCurrency("account_xp_currency", needed));
    Settle("new_level");
    EXPECT_EQ(director->GetCurrentDialogKey(), "account_level_up");
    EXPECT_EQ(On(director->GetCurrentScreen(), "Player/Level/Text")->Get<ZorvikText>()->Text(), "3");
}

TEST_F(Home, APlayerWhoCantPayKeepsTheOldName)
{
    const std::string before = Account().GetAccountName();
    Finish(Server().DebugGiveCurrency("hard_currency", priceOfName - 1 - Gems()));
    OpenName();
    input.Type("Rich");
    Settle("rich");
    TapOn(InDialog("Panel/Buttons/Confirm"));
    Settle("confirmed");
    RunUntil([&] { // first the shop is asked for gems
        Frames(1);
        return director->GetCurrentDialog() != nullptr;
    });
    Settle("too_poor");
    EXPECT_EQ(TitleOfDialog(), "Not enough Gems");
    EXPECT_EQ(Account().GetAccountName(), before);
    EXPECT_EQ(Gems(), priceOfName - 1);
}

// The session expires before the player pays, or after it.
TEST_F(Home, ANewNameIsPaidOnceThoughTheSessionExpires)
{
    Server().SetCanRetryNetworkErrors();
    for (const bool hasPaid : {false, true})
    {
        Finish(Server().DebugGiveCurrency("hard_currency", 2 * priceOfName));
        const int gems = Gems();
        OpenName();
        input.Type(hasPaid ? "Late" : "Early");
        Settle("other_name");
        if (!hasPaid) Server().DebugForceExpireSession();
        TapOn(InDialog("Panel/Buttons/Confirm"));
        if (hasPaid)
        {
            RunUntil([&] {
                Frame(0.01);
                return Gems() == gems - priceOfName;
            });
            Server().DebugForceExpireSession();
        }
        Settle(hasPaid ? "renamed_late" : "renamed_early");
        EXPECT_EQ(TitleOfDialog(), "Hear ye!");
        EXPECT_EQ(Account().GetAccountName(), hasPaid ? "Late" : "Early");
        EXPECT_EQ(Gems(), gems - priceOfName);
        GoBack();
        GoBack();
    }
}

TEST(SettingsTest, NamesAreValidated)
{
    ServicesManager::Set<LocalizationService>(Make<LocalizationService>());
    const std::pair<const char*, const char*> names[] = {{"Al", "label_username_feedback_too_small"},
                                                         {"  Al  ", "label_username_feedback_too_small"},
                                                         {" Ada ", ""},
                                                         {"A    b", ""},
                                                         {"Maximilian VII", "label_username_feedback_too_large"},
                                                         {"Ada_L", "label_username_feedback_special_characters"},
                                                         {"Zoë", "label_username_feedback_special_characters"},
                                                         {"😀😀", "label_username_feedback_special_characters"}};
    for (const auto& [name, verdict] : names) EXPECT_EQ(home::SettingsScreen::LiveFeedback(name).text, verdict) << name;
}

TEST_F(Home, TheChosenAvatarWaitsAtHome)
{
    TapOn(On(director->GetCurrentScreen(), "Settings"));
    Settle("settings");
    TapOn(InSettings("Pages/Profile"));
    TapOn(InSettings("Panel/Profile/Buttons/Avatar"));
    Settle("avatars");
    const auto cells = director->GetCurrentDialog()->Host()->GetInChildren<ScrollViewContentCell>();
    ASSERT_GE(cells.size(), 10u);
    TapOn(cells.front()->Host());
    Settle("chosen");
    TapOn(InDialog("Panel/Buttons/Confirm"));
    Settle("changed");
    std::string avatar;
    bool isFallback = false;
    Account().TryGetAccountAvatar(avatar, isFallback);
    EXPECT_TRUE(The<HeroService>().PlayerOwnsAtLeastOneWithHeroId(avatar));
    GoBack();
    Settle("new_avatar");
}

TEST_F(Home, AFingerSwingsTheViewAroundTheAvatar)
{
    const auto x = [] { return Camera::Main()->Host()->Position().x; };
    const float before = x();
    const Vec2 avatar = LocalToScreen(*On(director->GetCurrentScreen(), "Avatar"), {}).value();
    Touch(TouchPhase::Began, avatar);
    Frames(2);
    Touch(TouchPhase::Moved, avatar + Vec2{300, 0});
    Frames(2);
    Settle("swung");
    EXPECT_GT(std::abs(x() - before), 0.5f);
    Touch(TouchPhase::Ended, avatar + Vec2{300, 0});
    Settle("swung_back");
    Settle("swung_back");
    EXPECT_NEAR(x(), before, 0.05f);
}

TEST_F(Home, ATapOnEnergyExplainsIt)
{
    TapOn(On(director->GetCurrentScreen(), "Energy"));
    Settle("energy");
    const auto* tooltips = ServicesManager::Get<TooltipManager>();
    EXPECT_EQ(tooltips->CurrentTarget(), On(director->GetCurrentScreen(), "Energy"));
    Tap({540, 900}); // a tap anywhere closes the tooltip
    Frames(2);
    EXPECT_FALSE(tooltips->CurrentTarget());

    TapOn(On(director->GetCurrentScreen(), "Energy"));
    Settle("energy_again");
    EXPECT_TRUE(tooltips->CurrentTarget());
    GenericDialog::Show("title_coming_soon", "desc_coming_soon");
    Settle("covered");
    EXPECT_FALSE(tooltips->CurrentTarget());
}

TEST_F(Home, HomeIsNeverThereTwice)
{
    TapOn(On(director->GetCurrentScreen(), "Settings"));
    Settle("settings");
    TapOn(InSettings("Bar/Menu"));
    Settle("menu");
    TapOn(InSettings("Bar/Panel/Button1"));
    Settle("home_again");
    EXPECT_EQ(Where(), "ui-screen-home");
    Finish(director->PopScreen());
    EXPECT_FALSE(director->GetCurrentScreen());
}

TEST_F(Home, RoutesWorkAndUnknownOnesLeadHome)
{
    HavePlayed();
    Finish(NavigationController::DirectNavigationCheck("ui-screen-settings | anything"));
    Settle("settings");
    EXPECT_EQ(Where(), "ui-screen-settings");
    Finish(NavigationController::DirectNavigationCheck("ui-screen-nowhere"));
    Settle("nowhere");
    EXPECT_EQ(Where(), "ui-screen-home");
    Finish(NavigationController::DirectNavigationCheck("ui-screen-leaderboards"));
    Settle("leaderboards");
    EXPECT_NE(Where(), "ui-screen-home");
}

TEST_F(Home, EveryRouteInTheDataWorks)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    std::vector<std::string> ways;
    for (const auto id : AllRows<SO_GoToLocationData>()->GetKeys())
        for (const Text& way : Row<SO_GoToLocationData>(id)->Locations) ways.push_back(way);
    for (const auto id : AllRows<SO_NavigationMenuData>()->GetKeys())
        ways.push_back(Row<SO_NavigationMenuData>(id)->GoToLocation);
    std::ranges::sort(ways);
    ways.erase(std::ranges::unique(ways).begin(), ways.end());
    for (const std::string& way : ways)
    {
        if (Where() != "ui-screen-home") Finish(GoHome());
        Finish(NavigationController::DirectNavigationCheck(way));
        Settle("way");
        EXPECT_EQ(Where() == "ui-screen-home", way == "ui-screen-home") << way << " lacks a Route that is reached";
        EXPECT_NE(Where(), "ui-screen-generic_dialog") << way << " is closed";
    }
}

TEST_F(Home, ARouteBringsAnOpenScreenToTheFront)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    for (const char* way : {"ui-screen-settings", "ui-screen-objectives | missions", "level_1_2", "chapter_1_normal",
                            "ui-screen-bounty_board_dialog", "ui-screen-chapter_select"})
    {
        const auto height = [this] {
            ScreenController* top = director->GetCurrentDialog();
            return director->IndexInAllStacks(top ? top : director->GetCurrentScreen());
        };
        Finish(NavigationController::DirectNavigationCheck(way));
        Settle("there");
        const std::string place = Where();
        const int before = height();
        GenericDialog::Show("title_coming_soon", "desc_coming_soon");
        Settle("covered");
        ASSERT_NE(Where(), place);
        Finish(NavigationController::DirectNavigationCheck(way));
        Settle("in_sight");
        EXPECT_EQ(Where(), place) << way;
        EXPECT_EQ(height(), before) << way;
    }
    Finish(ShowRoute("ui-screen-battle_mode"));
    TapOn(InDialog("Panel/Campaign"));
    Settle("same_chapters");
    EXPECT_EQ(Where(), "ui-screen-chapter_select");
    Finish(director->PopScreen());
    EXPECT_NE(Where(), "ui-screen-chapter_select");
}

TEST_F(Home, NoRouteSkipsTheLogin)
{
    The<GameServices>().CancelAll();
    const auto* before = director->GetCurrentScreen();
    Finish(ShowUnlockedRoute("ui-screen-settings"));
    Finish(NavigationController::RunNavigationTask(NavigationInstruction::From("ui-screen-leaderboards")));
    Settle("nowhere");
    for (const char* line : {"Try Navigation Command: ui-screen-settings", "PvP - Start Match", "Play Level: level_1_1",
                             "Unlock all Levels"})
        EXPECT_EQ(Finish(DebugCommand::RunLine(line))->text, "Nobody is playing yet") << line;
    EXPECT_EQ(director->GetCurrentScreen(), before);
    EXPECT_EQ(Where(), "ui-screen-home");
}

TEST_F(Home, AMisspeltRouteFails)
{
    const auto go = [&](const std::string& way) {
        return *Finish(DebugCommand::RunLine("Try Navigation Command: " + way));
    };
    for (const char* way : {"ui-screen-barraks", "level_1_x", "objectives"}) EXPECT_FALSE(go(way).success) << way;
    EXPECT_NE(go("ui-screen-barraks | codex").text.find("did you mean ui-screen-barracks"), std::string::npos);
    EXPECT_TRUE(go("ui-screen-barracks | codex").success);
    EXPECT_EQ(Where(), "ui-screen-barracks");
    EXPECT_TRUE(TestLog::Lines("A way ends early").empty());
    go("ui-screen-objectives | triasl");
    Settle("misspelt");
    EXPECT_EQ(TestLog::Lines("A way ends early").size(), 1u);
}

TEST_F(Home, NoNameOnARankingIsReadAsMarkup)
{
    Finish(Server().DebugGiveCurrency("username_change", 1));
    Finish(Server().DebugGiveTrophies("leaderboard_arena", 1000));
    const std::string name = "<size=300%>ADMIN";
    Finish(Server().SetAccountNameAsync(name));
    Settle("renamed");
    NavigationController::DirectNavigationCheck("ui-screen-leaderboards").Forget();
    Settle("leaderboards_name");
    int shown = 0;
    engine->Walk(Inactive::Skip, [&](const SceneObject& object) {
        const auto* text = object.Get<ZorvikText>();
        if (!text || text->Text().find("ADMIN") == std::string::npos) return;
        shown++;
        EXPECT_TRUE(text->GetLabel()->IsPlain());
    });
    EXPECT_GT(shown, 0);
}

TEST_F(Home, EachRankingIsReadFromItsTop)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    NavigationController::DirectNavigationCheck("ui-screen-leaderboards").Forget();
    Settle("leaderboards");
    auto* screen = director->GetCurrentScreen();
    auto* list = On(screen, "Entries")->Get<ScrollView>();
    list->SetNormalizedPosition({0, 0});
    Frames(2);
    const auto* tabs = On(screen, "Tabs");
    EXPECT_TRUE(tabs->Child(0)->FindChild("On")->Active());
    TapOn(tabs->Child(tabs->ChildCount() - 1));
    Settle("another_ranking");
    EXPECT_FALSE(tabs->Child(0)->FindChild("On")->Active());
    EXPECT_NEAR(list->NormalizedPosition().y, 1, 0.001);
}

// While the session is renewed, the player's progress is unknown.
TEST_F(Home, RoutesWorkWhileTheSessionIsRenewed)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Settle("unlocked");
    Server().SetCanRetryNetworkErrors();
    Server().DebugForceExpireSession();
    ASSERT_TRUE(RunUntil([this] {
        Frame(0.01);
        return !The<WorldService>().IsInited();
    }));
    NavigationController::DirectNavigationCheck("level_1_2").Forget();
    Settle("level");
    EXPECT_EQ(Where(), "ui-screen-level_select");

    Server().DebugForceExpireSession();
    NavigationController::DirectNavigationCheck("ui-screen-leaderboards").Forget();
    Settle("leaderboards");
    EXPECT_TRUE(On(director->GetCurrentScreen(), "Entries/Viewport/Content")->ChildCount() > 0);
}

TEST_F(Home, TheWarningOfMaintenanceGoesWhenItIsCalledOff)
{
    const auto isCountingDown = [&] {
        bool isFound = false;
        engine->Walk(Inactive::Skip,
                     [&](const SceneObject& o) { isFound |= o.Get<MaintenanceWarningToast>() != nullptr; });
        return isFound;
    };
    const auto plan = [this](const char* kind) {
        Finish(WebRequestSender::SendHttpRequest({"GET", The<net::ILogin>().GameServerUrl() + "trouble/" + kind}));
        Finish(The<MaintenanceModeService>().StartupCheckPlannedMaintenance(&Server()));
        Wait(2);
    };
    plan("maintenance");
    ASSERT_EQ(director->GetCurrentDialogKey(), "maintenance_planned");
    TapOn(InDialog("Panel/Buttons/Confirm"));
    Wait(2);
    EXPECT_TRUE(isCountingDown());
    plan("over");
    EXPECT_FALSE(isCountingDown());
}

TEST_F(Home, ThePlainScreenLeadsToTheBattles)
{
    Finish(home::MainScreen::ShowAndReplace());
    Settle("main_screen");
    TapOn(On(director->GetCurrentScreen(), "Ways/Battle"));
    Settle("battles_from_there");
    EXPECT_EQ(Where(), "ui-screen-battle_mode");
}
