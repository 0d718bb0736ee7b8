// The way to a match and back, as a player takes it.
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoNetworking/game/account_generated.h"
#include "KeltoNetworking/game/progressrecords_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "battle/client/GameEvents.h"
#include "battle/game/BattleReturn.h"
#include "battle/game/GameController.h"
#include "battle/visuals/SimViewService.h"
#include "engine/ui/InputField.h"
#include "net/ConnectionEvents.h"
#include "net/PlayerStateEvents.h"
#include "sample/match_server/MatchServer.h"
#include "services/above/IRunningMatch.h"
#include "services/account/AccountService.h"
#include "services/campaigns/WorldService.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/heroes/HeroService.h"
#include "services/mail/MailService.h"
#include "services/quests/QuestService.h"
#include "shell/OverlayManager.h"
#include "shell/Settings.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/AppLoopEvents.h"
#include "ui/heroes/HeroCards.h"
#include "ui/matchmaking/MatchTypeChoice.h"
#include "ui/matchmaking/PvpEvent.h"
#include "ui/matchmaking/PvpHomeScreen.h"
#include "ui/matchmaking/PvpQueueScreen.h"
#include "ui/matchmaking/PvpTeamSelectScreen.h"
#include "widgets/NavigationController.h"
#include "widgets/Tabs.h"
#include <thread>

using namespace matchmaking;
using namespace std::chrono_literals;

namespace
{
class Matches : public SampleScreens
{
  protected:
    // The match server's thread needs real time to follow the clock.
    void Step(float seconds, std::chrono::microseconds real = 2ms)
    {
        RunUntil(&WebRequestSender::IsIdle);
        Frame(seconds);
        std::this_thread::sleep_for(real);
    }

    void Wait(double seconds, float step = 0.05f)
    {
        for (double time = 0; time < seconds; time += step) Step(step);
    }

    // Waits until the condition holds. On a busy machine, the server may take longer: then the clock advances slowly.
    template <class F>
    bool Until(F holds, double seconds = 30, float step = 0.05f)
    {
        for (double time = 0; time < seconds && !holds(); time += step) Step(step);
        return holds() || RunUntil([&] {
                   Step(0.005f);
                   return holds();
               });
    }

    // Plays in large steps, and in small ones while the match server lags behind: otherwise it would seem to be gone.
    bool IsPlayedToItsEnd()
    {
        std::uint32_t latest = 0;
        for (int i = 0; i < 20000 && !IsShown("pvp_gameover"); i++)
        {
            const auto* view = ServicesManager::Get<battle::SimViewService>();
            const std::uint32_t received = view ? view->GetLastFrameReceived() : 0;
            if (received == latest)
                Step(0.01f);
            else
                Step(0.1f, 500us);
            latest = received;
        }
        return IsShown("pvp_gameover");
    }

    void Shoot(const char* name)
    {
        if (const char* folder = std::getenv("SHOTS"))
            engine->Part<engine::Screen>().TakePicture().SavePng(std::string(folder) + "/" + name + ".png");
    }

    bool IsShown(const std::string& key) const
    {
        const auto* dialog = director->GetCurrentDialog();
        return director->GetCurrentScreenKey() == key || (dialog && dialog->ScreenKey() == key);
    }
};
} // namespace

// The four slowest tests are together, so that each runs in another process.

TEST_F(Matches, TheIntroductionLendsHeroesForAMatchAgainstTheComputer)
{
    Finish(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_2_normal", 1)); // opens the arena
    ShowRoute("ui-screen-pvp_introduction", NavigationInstruction::From("pvp_practice")).Forget();
    Settle("introduction");
    Wait(1);
    ASSERT_TRUE(IsShown("pvp_introduction"));
    TapOn(On(director->GetCurrentDialog(), "Panel/Buttons/Battle"));
    ASSERT_TRUE(Until([&] { return IsShown("level"); })) << TestLog::Complaints();
    Wait(5);
    Shoot("introduction-battle");
    const auto* view = ServicesManager::Get<battle::SimViewService>();
    EXPECT_EQ(view->GetLocalPlayerView()->GetViewList().size(), 4u);
    ASSERT_TRUE(IsPlayedToItsEnd()) << TestLog::Complaints();
    Wait(1);
    Shoot("introduction-result");
    TapOn(On(director->GetCurrentDialog(), "Retry")); // the rewards are still to be won
    ASSERT_TRUE(Until([&] { return director->GetCurrentScreenKey() == "level_select"; })) << TestLog::Complaints();
    Wait(2);
    Shoot("introduction-again");
}

TEST_F(Matches, ASearchFindsAnOpponentAndShowsTheResult)
{
    DebugCommand::RunLine("PvP - Start Match").Forget();
    Wait(2);
    Shoot("queue");
    ASSERT_TRUE(Until([&] { return IsShown("level"); }, 40)) << TestLog::Complaints();
    Shoot("queue-found");
    Wait(1.2);
    Shoot("versus-0");
    Wait(1.2);
    Shoot("versus");
    const auto* game = ServicesManager::Get<battle::GameController>();
    ASSERT_TRUE(Until([&] { return game->GameIsRunning(); }, 10));
    Wait(10);
    Shoot("match");
    TapOn(On(director->GetCurrentScreen(), "Buttons/Quit")); // the player hesitates until the match is decided
    Wait(1);
    ASSERT_TRUE(IsShown("quit_game"));
    ASSERT_TRUE(IsPlayedToItsEnd()) << TestLog::Complaints();
    Wait(1);
    Shoot("result");
    TapOn(On(director->GetCurrentDialog(), "Arena"));
    ASSERT_TRUE(Until([&] { return director->GetCurrentScreenKey() == "pvp_home"; }));
    EXPECT_FALSE(director->IsScreenOrDialogInStack("ui-screen-quit_game"));
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Matches, AMatchGoesOnAfterABadLineAndAfterARestart)
{
    DebugCommand::RunLine("PvP - Start Match").Forget();
    const auto* view = ServicesManager::Get<battle::SimViewService>();
    const auto hasFrames = [&](std::uint32_t frames) {
        view = ServicesManager::Get<battle::SimViewService>();
        return view && view->GetLastFrameReceived() > frames;
    };
    ASSERT_TRUE(Until([&] { return hasFrames(20); }, 60)) << TestLog::Complaints();

    const auto server = MatchServer::Get();
    const std::string me = The<AccountService>().GetId();
    for (const char* trouble : {"stall", "cut"})
    {
        const auto before = view->GetLastFrameReceived();
        server->MakeTrouble(me, trouble);
        Wait(2, 0.02f);
        EXPECT_FALSE(hasFrames(before + 10)) << trouble;
        EXPECT_TRUE(Until([&] { return hasFrames(before + 40); }, 5, 0.002f)) << trouble << TestLog::Complaints();
    }

    // The player has closed the program, and opens it again.
    auto& running = The<IRunningMatch>();
    The<battle::BattleReturn>().GoToHome().Forget();
    ASSERT_TRUE(Until([&] { return director->GetCurrentScreenKey() == "home"; })) << TestLog::Complaints();
    running.Resume().Forget();
    ASSERT_TRUE(Until([&] { return hasFrames(100); }, 20)) << TestLog::Complaints();
    EXPECT_TRUE(The<battle::GameController>().GameIsRunning());

    // The same again; but the player hesitates for far too long.
    The<battle::BattleReturn>().GoToHome().Forget();
    ASSERT_TRUE(Until([&] { return director->GetCurrentScreenKey() == "home"; })) << TestLog::Complaints();
    Wait(47, 0.2f);
    Finish(running.Resume());
    Settle("match-over");
    EXPECT_TRUE(director->GetCurrentDialog()) << "the player reads that it is over";
    EXPECT_FALSE(The<battle::MatchmakingLobbyService>().InLobby());
    Finish(director->PopAllDialogs(false));
    Finish(The<MailService>().UpdateLatestMessages());
    const auto& letters = The<MailService>().GetMessages();
    const auto letter = std::ranges::find(letters, "mail_match_lost", [](const auto& one) { return one->subject; });
    ASSERT_NE(letter, letters.end());
    Finish(director->PushDialogWithAddress("ui-screen-mailbox_message", false, (*letter)->messageId));
    Settle("match-letter");
    TapOn(On(director->GetCurrentDialog(), "Panel/Buttons/Claim"));
    Settle("match-letter-read");
    EXPECT_FALSE(director->GetCurrentDialog()) << "nothing more is to be done with it";
}

TEST_F(Matches, LeavingLeadsHomeAndLosesTheMatch)
{
    const auto& event = *PvpUiUtility::TryGetActivePvpEvent();
    Finish(The<net::ServerCommunicator>().DebugGiveTrophies(event.LeaderboardId, 20));
    DebugCommand::RunLine("PvP - Start Match").Forget();
    const auto hasBegun = [] {
        const auto* view = ServicesManager::Get<battle::SimViewService>();
        return view && view->GetLastFrameReceived() > 20;
    };
    ASSERT_TRUE(Until(hasBegun, 60)) << TestLog::Complaints();
    battle::GameEvents::CombatQuitRequested::Fire("test");
    ASSERT_TRUE(Until([&] { return IsShown("home"); })) << director->GetCurrentScreenKey() << TestLog::Complaints();
    Finish(ShowRoute("ui-screen-pvp_home"));
    Settle("match-left");
    ASSERT_EQ(director->GetCurrentScreenKey(), "pvp_home");
    EXPECT_EQ(director->GetCurrentScreen()->Host()->GetInChildren<PvPHomeViewModel>().front()->CurrentScoreText(),
              "14");
    EXPECT_FALSE(director->IsScreenOrDialogInStack("ui-screen-pvp_gameover"));
}

TEST_F(Matches, TheQueueGoesWithABattleThatIsLeftWhileTheOtherStillLoads)
{
    DebugCommand::RunLine("PvP - Start Match").Forget();
    engine::SceneObject* queue = nullptr;
    const auto waitsForOther = [&] {
        const auto overlay = The<OverlayManager>().CacheOverlay("ui-screen-pvp_queue");
        queue = overlay.IsDone() ? overlay.Get().Get() : nullptr;
        const auto* model = queue ? queue->Get<PvPQueueViewModel>() : nullptr;
        return model && model->State() == QueueState::OpponentLoading;
    };
    Wait(13); // before the computer comes
    ASSERT_TRUE(Until(waitsForOther, 20, 0.01f)) << TestLog::Complaints();
    const Ref<engine::SceneObject> picture = queue;
    The<battle::BattleReturn>().GoToHome().Forget();
    Wait(5);
    Shoot("queue-left");
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
    EXPECT_FALSE(picture && picture->Active());
}

TEST_F(Matches, TheArenaLeadsToTheTeamsAndTheQueue)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Finish(ShowRoute("ui-screen-pvp_home", NavigationInstruction::From("ui-screen-pvp_team_select")));
    Settle("arena-by_the_menu"); // which leads to the arena again
    Finish(ShowRoute("ui-screen-pvp_home"));
    Settle("arena");
    ASSERT_EQ(director->GetCurrentScreenKey(), "pvp_home");
    TapOn(On(director->GetCurrentScreen(), "Level/Battle"));
    Settle("arena-team");
    ASSERT_EQ(director->GetCurrentScreenKey(), "pvp_team_select");

    // Changes to a team are saved.
    auto& editor = *director->GetCurrentScreen()->Host()->Get<PVPTeamSelectViewModel>();
    ASSERT_EQ(editor.Teams()->Count(), 3u);
    ASSERT_EQ(editor.CurrentTeamHeroes()->Count(), 5u);
    TapOn(On(director->GetCurrentScreen(), "Tabs/Content")->Child(1));
    Settle("arena-second_team");
    EXPECT_EQ(editor.CurrentTab(), 1);
    const std::string team = (*editor.Teams())[1]->Id;

    Finish(editor.QuickSelectCommand()->ExecuteAsync());
    Settle("arena-picker");
    ASSERT_EQ(director->GetCurrentScreenKey(), "hero_select_multiple");
    const engine::SceneObject& picker = *director->GetCurrentScreen()->Host();
    auto* grid = picker.GetInChildren<engine::RecyclingGrid>().at(0);
    EXPECT_EQ(grid->RectInView(5).x, grid->RectInView(0).x) << "the others begin below the team";
    grid->ScrollTo(grid->Count() - 1);
    EXPECT_TRUE(grid->CellOf(grid->Count() - 1));
    EXPECT_GE(grid->RectInView(grid->Count() - 1).y, 0);

    // Dismantling a hero while the picker is open removes it from the team.
    Finish(ServicesManager::Get<HeroService>()->BurnVarno((*editor.CurrentTeamHeroes())[0]->UniqueId));
    Finish(director->PopScreen());
    Settle("arena-without_him");
    EXPECT_EQ(editor.CurrentTab(), 1);
    EXPECT_EQ((*editor.Teams())[1]->HeroCount, 4);
    EXPECT_FALSE((*editor.CurrentTeamHeroes())[4]);

    // A hero can also be replaced by a tap on its avatar.
    const HeroRecord first = The<HeroService>().GetHero((*editor.CurrentTeamHeroes())[0]->UniqueId);
    TeamSelectHeroSelected::Fire(heroes::MakeHeroModel(first));
    Settle("arena-replace");
    ASSERT_EQ(director->GetCurrentScreenKey(), "hero_select_multiple");
    const auto tiles = director->GetCurrentScreen()->Host()->GetInChildren<heroes::HeroThumbnailCell>();
    EXPECT_EQ(tiles.at(0)->GetUniqueId(), first->HeroUniqueId);
    Finish(director->PopScreen());
    Settle("arena-not_replaced");

    // The team is renamed while the session is renewed, on a slow line.
    TapOn(On(director->GetCurrentScreen(), "Tabs/Content")->Child(1));
    Settle("arena-name");
    TapOn(On(director->GetCurrentDialog(), "Panel/Content/Input"));
    input.Type(" A");
    Frames(2);
    TapOn(On(director->GetCurrentDialog(), "Panel/Buttons/Confirm"));
    net::SessionExpired::Fire();
    Settle("arena-expired");
    auto& server = The<net::ServerCommunicator>();
    server.SetCanRetryNetworkErrors();
    server.DebugForceExpireSession();
    Settle("arena-named");
    EXPECT_TRUE((*editor.Teams())[1]->Name.ends_with(" A"));

    TapOn(On(director->GetCurrentScreen(), "Battle"));
    Wait(3);
    const auto* world = ServicesManager::Get<WorldService>();
    EXPECT_EQ(world->GetMultiplayerInfo().teamId, team);
    const auto& lobby = The<battle::MatchmakingLobbyService>();
    ASSERT_TRUE(lobby.InLobby()) << TestLog::Complaints();
    InputEvents::KeyDownEscape::Fire();
    Wait(1);
    EXPECT_FALSE(director->GetCurrentDialog()) << "it would open unseen";
    const auto overlay = Finish(The<OverlayManager>().ShowAsOverlay("ui-screen-pvp_queue"));
    TapOn(overlay->FindChild("Leave/Button"));
    Wait(1);
    EXPECT_FALSE(lobby.InLobby());
    EXPECT_FALSE(overlay);
}

TEST_F(Matches, TheWordSharedWithAFriendStaysOnItsPage)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Finish(ShowRoute("ui-screen-pvp_home"));
    Settle("friend-arena");
    const auto* type = On(director->GetCurrentScreen(), "Level/Ways/Mode");
    type->Get<engine::DropDown>()->SetValue(static_cast<int>(PvPMatchType::PrivateMatch));
    TapOn(On(director->GetCurrentScreen(), "Level/Battle"));
    Settle("friend-team");
    TapOn(On(director->GetCurrentScreen(), "Battle"));
    Settle("friend-word");
    input.Type("\n"); // there is no word yet
    Frames(2);
    ASSERT_TRUE(IsShown("pvp_match_code"));
    TapOn(On(director->GetCurrentDialog(), "Panel/Content/Input"));
    input.Type("pear\n");
    Wait(3);
    EXPECT_TRUE(The<battle::MatchmakingLobbyService>().InLobby()) << TestLog::Complaints();
    TapOn(Finish(The<OverlayManager>().ShowAsOverlay("ui-screen-pvp_queue"))->FindChild("Leave/Button"));
    Wait(1);
    TapOn(On(director->GetCurrentScreen(), "Battle"));
    Settle("friend-word_again");
    ASSERT_TRUE(IsShown("pvp_match_code"));
    const auto* word = On(director->GetCurrentDialog(), "Panel/Content/Input")->Get<engine::InputField>();
    EXPECT_EQ(word->Text(), "pear");
    input.Type("plum"); // replaces the old word
    Frames(2);
    EXPECT_EQ(word->Text(), "plum");
}

TEST_F(Matches, ATeamWhoseHeroesHaveAllGoneIsEmpty)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Finish(ShowRoute("ui-screen-pvp_home"));
    Settle("arena");
    TapOn(On(director->GetCurrentScreen(), "Level/Battle"));
    Settle("arena-before");
    const auto& editor = *director->GetCurrentScreen()->Host()->Get<PVPTeamSelectViewModel>();
    const std::vector<heroes::HeroCardRecord> team = editor.CurrentTeamHeroes()->Items();
    ASSERT_TRUE(team.at(0));
    for (const auto& hero : team) // as if it was sold
        if (hero) HeroesRemoved::Fire({hero->UniqueId});
    Settle("arena-nobody");
    EXPECT_EQ(editor.CurrentTab(), 0);
    EXPECT_EQ((*editor.Teams())[0]->HeroCount, 0);
    EXPECT_FALSE((*editor.CurrentTeamHeroes())[0]);
}

TEST_F(Matches, ABadLineOnlyDelaysTheChoiceOfTheNearestServers)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    auto details = Finish(The<net::ServerCommunicator>().AccountInit(false, "", 0))->AccountDetails;
    details->PreferredPvpRegion = 0;
    details->PvpRegionPrefInited = false; // as if none had answered at the start
    net::AccountDetailsUpdated::Fire(details);
    const Settings near = Settings::Current();
    Settings far = near;
    far.RegionHost = "localhost:1";
    Settings::Use(far);

    Finish(ShowRoute("ui-screen-pvp_home"));
    Settle("arena-bad_line");
    const auto ping = [&] { return director->GetCurrentScreen()->Host()->Get<PvPHomeViewModel>()->PingText(); };
    EXPECT_EQ(ping(), "");
    EXPECT_FALSE(The<AccountService>().PvpRegionInited());

    Settings::Use(near);
    Finish(director->PopScreen());
    Finish(ShowRoute("ui-screen-pvp_home"));
    EXPECT_TRUE(Until([&] { return ping().starts_with("Ping: "); }, 8));
    EXPECT_TRUE(The<AccountService>().PvpRegionInited());
}

TEST_F(Matches, AClosedArenaHidesItsParts)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Finish(DebugCommand::RunLine("Give Leaderboard Trophies: leaderboard_arena 300"));
    Finish(ShowRoute("ui-screen-pvp_home"));
    Settle("arena-ranked");
    const ScreenController* arena = director->GetCurrentScreen();
    const auto isShown = [&](const char* part) { return arena->Host()->FindChild(part)->Active(); };
    const auto* battle = arena->Host()->FindChild("Level/Battle")->Get<ZorvikButton>();
    EXPECT_TRUE(battle->Interactable() && isShown("Ranking") && isShown("Rewards") && isShown("League/Ribbon"));
    auto& event = const_cast<data::PvpEventDataT&>(*PvpUiUtility::TryGetActivePvpEvent());
    event.Timespans = {"timespan_that_is_over"};
    DailyRolloverEvent::Fire();
    Settle("arena-closed");
    EXPECT_FALSE(battle->Interactable() || isShown("Ranking") || isShown("Rewards") || isShown("League/Ribbon"));
    event.Timespans.clear();
}

TEST_F(Matches, MatchesAgainstFriendsAppearWhileTheArenaIsOpen)
{
    Finish(ShowRoute("ui-screen-pvp_home"));
    Settle("arena-without_friends");
    const engine::SceneObject* choice = On(director->GetCurrentScreen(), "Level/Ways/Mode");
    EXPECT_FALSE(choice->Active());
    Finish(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_2_normal", 1));
    Settle("arena-with_friends");
    EXPECT_TRUE(choice->Active());
}

TEST_F(Matches, TheNextWeekBeginsWhileTheArenaOrItsRankingIsOpen)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    const std::pair<std::string, const char*> screens[] = {{"pvp_home", "Level/Left"},
                                                           {"leaderboards", "Header/Left/Text"}};
    for (const auto& [screen, timeLeft] : screens)
    {
        Finish(ShowRoute("ui-screen-" + screen));
        Settle((screen + "-week").c_str());
        const DateTime end = The<QuestService>().GetNextReset(data::QuestResetType::Weekly).value();
        clock.Advance((end - TimeService::UTCNow()).TotalSeconds() - 1);
        Wait(5);
        Settle((screen + "-next_week").c_str());
        EXPECT_EQ(director->GetCurrentScreenKey(), screen);
        const engine::SceneObject* left = On(director->GetCurrentScreen(), timeLeft);
        EXPECT_TRUE(left->Active());
        EXPECT_NE(left->Get<ZorvikText>()->Text().find("6d 23h"), std::string::npos) << screen;
    }
}

TEST_F(Matches, ALevelOfAMapIsPlayedAgainstTheComputerForWhatItCosts)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Finish(DebugCommand::RunLine("Add Currency: pvp_energy -99"));
    Finish(NavigationController::DirectNavigationCheck("pvp_practice")); // costs nothing
    Settle("practice-map");
    Wait(1);
    EXPECT_FALSE(On(director->GetCurrentScreen(), "Energy")->Active()) << "it is free";
    TapOn(On(director->GetCurrentScreen(), "Info/Buttons/Battle"));
    Settle("practice-team");
    ASSERT_EQ(director->GetCurrentScreenKey(), "pvp_team_select");
    auto& heroes = The<HeroService>();
    auto& editor = *director->GetCurrentScreen()->Host()->Get<PVPTeamSelectViewModel>();
    const TeamRecord team = heroes.GetTeam((*editor.Teams())[0]->Id);
    const HeroUniqueIds everybody = team->HeroUniqueIds;
    for (const HeroUniqueIds& ids : {HeroUniqueIds(), everybody})
    {
        Finish(heroes.SetTeam(team->Id, team->Name, team->TeamSlot, ids));
        editor.FetchData();
        editor.GoToTab(0);
        Settle("practice-team");
        TapOn(On(director->GetCurrentScreen(), "Battle"));
        if (!ids.empty()) break;
        Settle("practice-nobody");
        ASSERT_TRUE(director->GetCurrentDialog()) << "nobody can't fight";
        Finish(director->PopAllDialogs(false));
    }
    ASSERT_TRUE(Until([&] { return IsShown("level"); })) << TestLog::Complaints();
}

TEST_F(Matches, ATeamFightsOnceItIsSaved)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Finish(PvpTeamSelect::Show("pvp_practice", false, true));
    Settle("saving-team");
    const engine::SceneObject& screen = *director->GetCurrentScreen()->Host();
    auto& editor = *screen.Get<PVPTeamSelectViewModel>();
    Finish(editor.QuickSelectCommand()->ExecuteAsync());
    Settle("saving-picker");
    TapOn(director->GetCurrentScreen()->Host()->GetInChildren<heroes::HeroThumbnailCell>().at(0)->Host());
    MakeTrouble("down");
    TapOn(On(director->GetCurrentScreen(), "Done"));
    Wait(0.8);
    ASSERT_EQ(director->GetCurrentScreenKey(), "pvp_team_select");
    TapOn(On(director->GetCurrentScreen(), "Battle"));
    Wait(0.5);
    EXPECT_FALSE(The<battle::MatchmakingLobbyService>().InLobby()) << "the team isn't saved yet";
    MakeTrouble("over");
    ASSERT_TRUE(Until([&] { return (*editor.Teams())[0]->HeroCount == 4; }));
    Wait(0.5);
    TapOn(On(director->GetCurrentScreen(), "Battle"));
    ASSERT_TRUE(Until([&] { return IsShown("level"); })) << TestLog::Complaints();
    EXPECT_EQ(The<WorldService>().GetMultiplayerInfo().heroUniqueIds.size(), 4u);
}

TEST_F(Matches, APlayerWhoSpentTheTicketsOnAnotherDeviceIsOfferedMore)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Finish(DebugCommand::RunLine("Add Currency: pvp_energy -99"));
    Finish(PvpTeamSelect::Show("pvp_arena_1", true, false));
    Settle("tickets-team");
    const auto tickets = std::make_shared<gamemsg::CurrencyPairT>();
    tickets->Id = "pvp_energy";
    tickets->Quantity = 3; // the number that this device still has
    std::vector before{tickets};
    net::CurrenciesUpdated::Fire(before);
    TapOn(On(director->GetCurrentScreen(), "Battle"));
    Settle("tickets-refused");
    EXPECT_EQ(director->GetCurrentDialogKey(), "shop_inline");
}

TEST_F(Matches, APlayerWhoCantPayReadsWhyAndTheQueueCloses)
{
    Finish(DebugCommand::RunLine("Add Currency: pvp_energy -99"));
    DebugCommand::RunLine("PvP - Start Match").Forget();
    Wait(2);
    Shoot("queue-error");
    auto* overlays = ServicesManager::Get<OverlayManager>();
    const auto queue = Finish(overlays->CacheOverlay("ui-screen-pvp_queue"));
    const auto error = Finish(overlays->CacheOverlay("network_overlay"));
    ASSERT_TRUE(error && error->Active());
    TapOn(error->FindChild("Panel/Buttons/Reset"));
    Wait(1);
    EXPECT_FALSE(queue);
    EXPECT_FALSE(error && error->Active());
}
