// Tutorials on the sample's screens, with a player who has played none.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/tutorials_generated.h"
#include "KeltoRules/BattleLog.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Json.h"
#include "battle/above/TutorialEvents.h"
#include "battle/client/GameEvents.h"
#include "battle/client/TickManager.h"
#include "battle/game/BattleReturn.h"
#include "battle/game/GameController.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "engine/ui/Rectangles.h"
#include "engine/world/Camera.h"
#include "sample/login/LocalServers.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"
#include "services/quests/QuestService.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/ui/Tagger.h"
#include "tutorial/Place.h"
#include "tutorial/TutorialService.h"
#include "tutorial/parts/Contingencies.h"
#include "tutorial/parts/Presentation.h"
#include "ui/campaigns/TeamSelectScreen.h"
#include "widgets/GenericDialog.h"
#include "widgets/Navigation.h"
#include <filesystem>
#include <fstream>
#include <unistd.h>

using namespace tutorial;

struct NewPlayer
{
    Owned<LastingEvents> events = Make<LastingEvents>(); // kept across restarts

    NewPlayer()
    {
        LocalServers::UsesSamplePlayer = false;
        ServicesManager::Delete<EventManager>();
        ServicesManager::Share<EventManager>(events.get());
    }
    ~NewPlayer() { LocalServers::UsesSamplePlayer = true; }
};

class Tutorials : protected NewPlayer, public SampleScreens
{
  protected:
    TutorialService* service = ServicesManager::Get<TutorialService>();

    ~Tutorials() { std::filesystem::remove_all(OwnFolder()); }

    static std::string OwnFolder()
    {
        const std::string folder = testing::TempDir() + "tutorials-" + std::to_string(getpid());
        std::filesystem::create_directories(folder);
        return folder;
    }

    // Plays a tutorial of these parts, and returns once it has begun.
    TutorialStart Play(const std::string& parts) { return PlaySteps(R"({ "parts": [)" + parts + "] }"); }

    TutorialStart PlaySteps(const std::string& steps, const std::string& further = "")
    {
        const std::string folder = OwnFolder();
        std::ofstream(folder + "/own.tutorial.json") << R"({ "steps": [)" << steps << "]" << further << "}";
        if (!engine->Part<engine::Assets>().Exists("own")) engine->Part<engine::Assets>().AddFolder(folder);
        ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::All); // ends the guide on the home screen
        cache->RemoveGroup("tutorial");                              // the previous tutorial
        cache->UnloadUnused();
        const TutorialStart tutorial = service->Play("own", "");
        Frames(5);
        return tutorial;
    }

    // Writes the hint "now", which comes at once and plays these parts as the tutorial "inner".
    static void WriteHint(const std::string& parts)
    {
        std::ofstream(OwnFolder() + "/inner.tutorial.json") << R"({ "steps": [ { "parts": [)" << parts << "] } ] }";
        std::ofstream(OwnFolder() + "/now.hint.json")
            << R"({ "contingencyType": "TryUnconditionally", "tutorialAddressableId": "inner", "obeysRefractoryPeriod": false })";
    }

    const Tagger* Find(Tag tag, const std::string& key = {}) { return The<TagRegistry>().Find(tag, key); }
    std::vector<DragHandController*> Hands()
    {
        return director->GetCanvas()->Host()->GetInChildren<DragHandController>();
    }
    std::string ToldMistakes()
    {
        std::string problems;
        for (const auto& line : TestLog::Get().lines)
            if (line.Field("address") == "own") problems += line.Field("problem") + "\n";
        return problems;
    }

    // Closes the game, and opens it again.
    void Restart()
    {
        EntryPoint::RestartGame();
        EntryPoint::EndRun(*engine);
        ServicesManager::Share<EventManager>(events.get());
        ServicesManager::Set<Logger>(Make<Logger>())->AddLogger(std::shared_ptr<ILogger>(&TestLog::Get(), [](ILogger*) {
        }));
        WebRequestSender::MakeHttpClient("Test-Client");
        EntryPoint::InstallServices(*engine);
        EXPECT_TRUE(Finish(EntryPoint::RunAllPhases()).success);
        director = ServicesManager::Get<ScreenDirector>();
        service = ServicesManager::Get<TutorialService>();
        GoHome(nullptr, true).Forget();
        Settle("again");
        Wait(1);
    }

    void TapOnTag(Tag tag, const std::string& key = {}) { TapOn(Find(tag, key) ? Find(tag, key)->Host() : nullptr); }
    void TapText()
    {
        Wait(8); // the text is fully written
        Tap({540, 400});
        Wait(0.5);
    }
};

TEST_F(Tutorials, OfTheSampleHaveNoMistakes)
{
    auto& assets = engine->Part<engine::Assets>();
    for (const std::string& address : assets.Addresses<Sequence>())
        EXPECT_TRUE(assets.LoadNow<Sequence>(address)) << address;
    for (const std::string& address : assets.Addresses<SO_Contingency>())
        EXPECT_TRUE(assets.LoadNow<SO_Contingency>(address)) << address;
    EXPECT_EQ(TestLog::Complaints(), "");
    EXPECT_EQ(PartKinds::All().size(), 70u);

    const auto reported = assets.LoadNow<SO_TutorialTelemetryOrder>("tutorial_telemetry_order");
    for (const TutorialTelemetryOrder& row : reported->orders)
    {
        const auto sequence = assets.LoadNow<Sequence>(row.SequenceName);
        ASSERT_TRUE(sequence) << row.InternalId;
        const auto& part = sequence->steps.at(row.StepNumber - 1).parts.at(row.StepPartNumber - 1);
        EXPECT_EQ(part.kind->type, row.StepPartType) << row.InternalId;
        EXPECT_EQ(row.InternalId, Format("{0}.{1}.{2}", row.SequenceName, row.StepNumber, row.StepPartNumber));
    }
}

TEST_F(Tutorials, GuideDoesNotComeBackWhenDeclined)
{
    TapText();
    Settle("guide-question");
    ASSERT_EQ(director->GetCurrentDialogKey(), "confirmation");
    MakeTrouble("expired"); // the new session has the records from before the answer
    TapOnTag(Tag::Confirm_CancelButton);
    Wait(1);
    Settle("guide-declined");
    EXPECT_EQ(Find(Tag::Home_QuestChain)->Host()->Get<engine::GroupFader>()->Opacity(), 1); // hidden while home came in
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
    EXPECT_FALSE(service->IsAnyTutorialRunning());
    EXPECT_EQ(service->GetTutorialRecords("TUTORIAL_welcome"), 1);
    EXPECT_FALSE(service->HasTutorial("", "ui-screen-home"));
    EXPECT_FALSE(service->HasTutorial("level_1_1", "ui-screen-level"));

    DebugCommand::Allow(true);
    EXPECT_TRUE(Finish(DebugCommand::RunLine("Forget Tutorial: tutorial_welcome"))->success);
    EXPECT_EQ(service->GetTutorialRecords("tutorial_welcome"), 0);
    EXPECT_EQ(Finish(DebugCommand::RunLine("Forget Tutorial: tutorial_welcome"))->success, false);
}

TEST_F(Tutorials, GuideHearsSomebodyKnockInTheFirstBook)
{
    auto& server = The<net::ServerCommunicator>();
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::All);
    Finish(server.DebugSetCampaignProgress("chapter_1_normal", 1));
    Finish(server.DebugAwardNftTome("meta_tutorial_1_currency"));
    Wait(1);
    const TutorialStart tutorial = service->Play("tutorial_summon", "");
    Wait(2);
    Settle("summon-guide");
    TapText();
    TapOnTag(Tag::Home_Summon);
    Wait(2);
    Settle("summon-book");
    ASSERT_EQ(director->GetCurrentScreenKey(), "summon");
    TapOnTag(Tag::Summon_Tome, "meta_tutorial_1_currency");
    Wait(1);
    TapOnTag(Tag::Summon_One);
    Wait(3);
    Settle("summon-opens");
    EXPECT_EQ(director->GetCurrentScreenKey(), "summon_results");
    EXPECT_TRUE(tutorial.ended.IsRunning());

    Restart(); // before the hero has appeared
    ASSERT_EQ(director->GetCurrentDialogKey(), "generic_dialog");
    TapOn(On(director->GetCurrentDialog(), "Panel/Buttons/Confirm"));
    Wait(1);
    Settle("summon-again");
    ASSERT_EQ(director->GetCurrentScreenKey(), "barracks");
    TapText();
    TapText();
    TapOnTag(Tag::Barracks_Hero, "hero_moss_healer");
    Wait(2);
    Settle("summon-met");
    EXPECT_EQ(director->GetCurrentScreenKey(), "hero");
}

TEST_F(Tutorials, TheTeamOfALessonBecomesThePlayersTeam)
{
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::All);
    service->EndTutorialRecord("tutorial_first_way");
    Finish(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_1_normal", 2));
    Wait(0.5);
    const auto& heroes = The<HeroService>();
    Finish(campaigns::TeamSelectScreen::Show("level_1_3"));
    Settle("lesson-team");
    TapText();
    TapOnTag(Tag::TeamSelect_QuickSelect);
    Settle("lesson-heroes");
    ASSERT_EQ(director->GetCurrentScreenKey(), "hero_select_multiple");
    TapOnTag(Tag::HeroSelect_Hero, "hero_tide_guard");
    TapOnTag(Tag::HeroSelect_Done);
    Settle("lesson-chosen");
    ASSERT_EQ(director->GetCurrentScreenKey(), "team_select");
    TapOnTag(Tag::TeamSelect_StartButton);
    Settle("lesson-battle");
    Wait(3);
    EXPECT_EQ(director->GetCurrentScreenKey(), "level");
    const auto idOf = [&heroes](const char* hero) { return heroes.GetHeroWithHighestScore(hero)->HeroUniqueId; };
    EXPECT_EQ(heroes.GetDefaultTeam()->HeroUniqueIds,
              (HeroUniqueIds{idOf("hero_thorn_archer"), idOf("hero_tide_guard")}));
}

TEST_F(Tutorials, GuideThatWasSentAwayIsNotInTheArenaEither)
{
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::All);
    Finish(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_2_normal", 1));
    Wait(0.5);
    Finish(ShowRoute("ui-screen-pvp_home"));
    Wait(2);
    Settle("arena-alone");
    EXPECT_EQ(director->GetCurrentDialogKey(), "pvp_introduction");
    EXPECT_FALSE(service->IsAnyTutorialRunning());
}

TEST_F(Tutorials, TheArenaIsIntroducedByAMatchWithLentHeroes)
{
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::All);
    service->EndTutorialRecord("tutorial_accepted");
    Finish(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_2_normal", 1));
    Wait(0.5);
    Finish(ShowRoute("ui-screen-pvp_home"));
    Wait(2);
    Settle("arena-guide");
    TapText();
    Wait(2);
    Settle("arena-introduction");
    ASSERT_EQ(director->GetCurrentDialogKey(), "pvp_introduction");
    TapOnTag(Tag::PvpHome_IntroductionBattle);
    Wait(5);
    Settle("arena-practice");
    EXPECT_EQ(director->GetCurrentScreenKey(), "level");
}

// The first battle as the player sees it, by touch alone.
class FirstBattle : public Tutorials
{
  protected:
    // Lets the guide go on where the player left off.
    void Resume()
    {
        Settle("restored");
        ASSERT_EQ(director->GetCurrentDialogKey(), "generic_dialog");
        TapOn(On(director->GetCurrentDialog(), "Panel/Buttons/Confirm"));
        Settle("resumed");
        Wait(1);
        ASSERT_EQ(director->GetCurrentScreenKey(), "level_select");
    }

    void Drag(Vec2 from, Vec2 to)
    {
        constexpr int steps = 12;
        Touch(engine::TouchPhase::Began, from);
        for (int i = 1; i <= steps; i++)
            Touch(engine::TouchPhase::Moved, from + (to - from) * (static_cast<float>(i) / steps));
        Touch(engine::TouchPhase::Ended, to);
        Wait(0.3);
    }

    Vec2 ButtonOf(const char* hero)
    {
        const auto* button = Find(Tag::Level_HeroBuildButton, hero)->Host();
        return engine::LocalToScreen(*button, button->LocalRect().Center()).value();
    }

    // Brings a hero onto a tile, where it waits for a direction.
    Vec2 Bring(const char* hero, Int2 tile)
    {
        const auto* place = The<battle::SimViewService>().GetMapView()->GetTile(tile);
        const auto* camera = The<battle::GameplayCameraService>().GetCamera();
        const Vec3 to = camera->ToScreen(place->GetWorldPosition());
        Drag(ButtonOf(hero), {to.x, to.y});
        return {to.x, to.y};
    }

    void Place(const char* hero, Int2 tile, Vec2 direction)
    {
        const Vec2 to = Bring(hero, tile);
        Drag(to, to + direction * 200);
        Wait(1);
    }

    int Placed() { return The<battle::SimViewService>().GetLocalPlayerView()->DeployedHeroCount(); }

    void AcceptGuide()
    {
        TapText();
        TapOnTag(Tag::Confirm_ConfirmButton);
        Settle("way-map");
        Wait(1); // the panel slides in after the last answer
        ASSERT_EQ(director->GetCurrentScreenKey(), "level_select");
    }

    void ChooseLevel()
    {
        TapOnTag(Tag::LevelSelect_BattleButton, "highest");
        Settle("way-team");
        ASSERT_EQ(director->GetCurrentScreenKey(), "team_select");
    }

    void BeginBattle()
    {
        TapText();
        TapOnTag(Tag::TeamSelect_StartButton);
        Wait(3);
        Settle("battle");
        ASSERT_EQ(director->GetCurrentScreenKey(), "level");
    }

    void CollectGift(const char* quest)
    {
        ASSERT_TRUE(service->IsAnyTutorialRunning()) << quest;
        TapText();
        TapOnTag(Tag::Quest_CellButton, quest);
        Wait(4);
        EXPECT_TRUE(The<QuestService>().IsQuestCollected(quest));
    }

    // Follows the guide to the book. The next quest leads to the same place.
    void OpenBook()
    {
        ASSERT_TRUE(service->IsTutorialRunning("tutorial_summon"));
        TapText();
        TapOnTag(Tag::Home_Summon);
        Settle("way-summon");
        Wait(1);
        TapOnTag(Tag::Summon_Tome, "meta_tutorial_1_currency");
        Wait(1);
        TapOnTag(Tag::Summon_One);
        Wait(3);
        Settle("way-book");
        TapOn(On(director->GetCurrentScreen(), "Tome"));
        Wait(5);
        TapOn(On(director->GetCurrentScreen(), "Hero/Collect"));
        Settle("way-hero");
        ASSERT_EQ(director->GetCurrentScreenKey(), "summon");
        EXPECT_FALSE(service->IsAnyTutorialRunning());
        Finish(director->PopScreen());
        Settle("way-back");
        Wait(1);
    }

    void GoToHeroes()
    {
        ASSERT_TRUE(service->IsTutorialRunning("tutorial_first_level_up"));
        TapText();
        TapOnTag(Tag::Home_HeroesButton);
        Settle("level-barracks");
        EXPECT_EQ(director->GetCurrentScreenKey(), "barracks");
    }

    void Fight()
    {
        const auto* game = ServicesManager::Get<battle::GameController>();
        for (int step = 0; step < 4000 && !game->InGameEndedState(); step++)
        {
            RunUntil(&WebRequestSender::IsIdle);
            Frame(0.05);
        }
    }

    // Fights with both heroes, without a guide.
    void FightWithBoth()
    {
        Place("hero_tide_guard", {8, 4}, {0, 1});
        Place("hero_thorn_archer", {7, 6}, {0, -1});
        EXPECT_EQ(Placed(), 2);
        Fight();
    }

    void PlaceBoth()
    {
        Place("hero_tide_guard", {8, 4}, {0, 1});
        EXPECT_EQ(Placed(), 1);
        TapText();
        Place("hero_thorn_archer", {7, 6}, {0, -1});
        EXPECT_EQ(Placed(), 2);
        TapText();
        EXPECT_FALSE(service->PausesBattle());
    }

    void SeeVictory()
    {
        TapText();
        TapText();
        Wait(5); // for the stars
        Settle("battle-won");
        ASSERT_EQ(director->GetCurrentDialogKey(), "victory");
    }

    void Win()
    {
        PlaceBoth();
        Fight();
        SeeVictory();
    }
};

TEST_F(FirstBattle, GoesOnWhereThePlayerLeftOff)
{
    Restart();
    AcceptGuide();
    Restart();
    Resume();
    ChooseLevel();
    Restart();
    Resume();
    ChooseLevel();
    BeginBattle();
    TapText();
    TapText();
    Place("hero_tide_guard", {8, 4}, {0, 1});
    Restart();
    Resume();
    ChooseLevel();
    BeginBattle();
    TapText();
    TapText();
    Win();
    Restart();
    CollectGift("quest_chain_1");
    Restart();
    OpenBook();
    Restart();
    CollectGift("quest_chain_2");
    Restart();
    GoToHeroes();
    Restart();
    GoToHeroes();
}

TEST_F(FirstBattle, IsWonByFollowingTheGuide)
{
    AcceptGuide();
    ChooseLevel();
    BeginBattle();
    EXPECT_TRUE(service->IsTutorialRunning("tutorial_first_battle"));
    EXPECT_TRUE(service->PausesBattle());
    TapText();
    TapText();

    Place("hero_thorn_archer", {7, 6}, {0, -1}); // it isn't the archer's turn
    Place("hero_tide_guard", {3, 6}, {0, 1});    // nor the guard's place
    EXPECT_EQ(Placed(), 0);
    if (service->IsAnyHintPlaying()) TapText();
    Win();
    EXPECT_TRUE(The<WorldService>().IsLevelCompleted("level_1_1"));
    TapOnTag(Tag::Victory_Home);
    Wait(3);
    Settle("battle-home");
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
    EXPECT_FALSE(service->IsTutorialNotComplete("tutorial_first_battle"));

    CollectGift("quest_chain_1");
    OpenBook();
    CollectGift("quest_chain_2");
    GoToHeroes();
    TapOnTag(Tag::Barracks_Hero, "hero_tide_guard");
    Settle("level-hero");
    TapOnTag(Tag::HeroTabs_LevelUp);
    Settle("level-tab");
    TapOnTag(Tag::Hero_LevelUpButton);
    Settle("level-up");
    TapText();
    EXPECT_FALSE(service->IsAnyTutorialRunning());
}

TEST_F(FirstBattle, IsTaughtAgainAfterItWasLeft)
{
    AcceptGuide();
    ChooseLevel();
    BeginBattle();
    battle::GameEvents::CombatQuitRequested::Fire("test");
    Wait(3);
    Settle("battle-left");
    ASSERT_EQ(director->GetCurrentDialogKey(), "retry");
    TapOn(On(director->GetCurrentDialog(), "Panel/Summon")); // a tap anywhere makes the buttons usable
    Wait(1);
    TapOnTag(Tag::Defeat_Retry);
    Wait(3);
    EXPECT_TRUE(service->IsTutorialRunning("tutorial_first_battle"));
    TapText();
    TapText();
    Win();
}

TEST_F(FirstBattle, IsFoughtFreelyWithoutTheHeroThatItIsAbout)
{
    AcceptGuide();
    auto& heroes = The<HeroService>();
    const TeamRecord team = heroes.GetDefaultTeam();
    HeroUniqueIds others = team->HeroUniqueIds;
    std::erase(others, heroes.GetHeroWithHighestScore("hero_tide_guard")->HeroUniqueId);
    ASSERT_TRUE(Finish(heroes.SetTeam(team->Id, team->Name, team->TeamSlot, others)));
    ChooseLevel();
    BeginBattle();
    EXPECT_FALSE(service->IsTutorialRunning("tutorial_first_battle"));
    Place("hero_thorn_archer", {7, 6}, {0, -1});
    EXPECT_EQ(Placed(), 1);
}

TEST_F(Tutorials, PointedButtonIsTheOnlyOneThatWorksAndActsWhenTheDarkHasGone)
{
    const TutorialStart tutorial =
        Play(R"({ "MacroAwaitTaggedButton": { "tag": "Home_BattleButton", "image": {}, "tagFocus": {} } })");
    Wait(0.5);
    TapOnTag(Tag::Home_Quests);
    Wait(1);
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
    EXPECT_TRUE(tutorial.ended.IsRunning());
    InputEvents::KeyDownEscape::Fire(); // a phone's back button
    Wait(1);
    EXPECT_EQ(director->GetCurrentDialogKey(), "");
    TapOnTag(Tag::Home_BattleButton);
    Settle("pointed");
    EXPECT_EQ(director->GetCurrentDialogKey(), "battle_mode");
    EXPECT_FALSE(tutorial.ended.IsRunning());
    TapOnTag(Tag::BattleMode_Campaign);
    Settle("free");
    EXPECT_EQ(director->GetCurrentScreenKey(), "chapter_select");
}

TEST_F(Tutorials, EscapeLeavesAQuestionOpen)
{
    const TutorialStart asking = Play(R"({ "BranchingShowMe": { "title": "welcome_title" } })");
    Settle("escape-question");
    ASSERT_EQ(director->GetCurrentDialogKey(), "confirmation");
    InputEvents::KeyDownEscape::Fire();
    Settle("escape-still_there");
    EXPECT_EQ(director->GetCurrentDialogKey(), "confirmation");
}

TEST_F(Tutorials, PointedButtonActsOnceHoweverOftenItIsTapped)
{
    Finish(campaigns::TeamSelectScreen::Show("level_1_1"));
    Settle("impatient-team");
    const TutorialStart tutorial =
        Play(R"({ "MacroAwaitTaggedButton": { "tag": "TeamSelect_StartButton", "image": {}, "tagFocus": {} } })");
    Wait(0.5);
    const int energy = The<WalletService>().GetCurrency("energy");
    for (int i = 0; i < 20 && Find(Tag::TeamSelect_StartButton); i++) TapOnTag(Tag::TeamSelect_StartButton);
    Settle("impatient-battle");
    EXPECT_EQ(director->GetCurrentScreenKey(), "level");
    EXPECT_EQ(The<WalletService>().GetCurrency("energy"), energy - EnergyFor("level_1_1"));
}

TEST_F(Tutorials, MistakeIsReportedWithItsPlaceAndTheRestIsPlayed)
{
    const TutorialStart tutorial = Play(R"(
        { "RestrictPlacement": { "tiles": ["7; 6"] } },
        { "StoryDialoge": {} },
        { "RestrictDeployment": { "heroId": "hero_thorn_acher", "silant": true } },
        { "WaitForEventOnScreenOrDialog": { "style": "DialogDidAppear" } },
        { "DialogBubble": { "text": "Hello", "uncloseable": true } },
        { "WaitForTime": { "delay": 0.5 } })");
    const std::string problems = ToldMistakes();
    EXPECT_EQ(problems, "step 1, part 1, RestrictPlacement.tiles[0]: no Int2\n"
                        "step 1, part 2, StoryDialoge: there is no such part (did you mean StoryDialogue?)\n"
                        "step 1, part 3, RestrictDeployment.silant: unknown (did you mean silent?)\n"
                        "step 1, part 3, RestrictDeployment.heroId: no such hero, hero_thorn_acher\n"
                        "step 1, part 4, WaitForEventOnScreenOrDialog.screenOrDialogAddress: missing\n"
                        "step 1, part 5, DialogBubble.uncloseable: nothing would ever close it\n");
    EXPECT_TRUE(tutorial.ended.IsRunning());
    Wait(0.6);
    EXPECT_FALSE(tutorial.ended.IsRunning());

    DebugCommand::Allow(true);
    const auto told = Finish(DebugCommand::RunLine("Play Tutorial: own"));
    ASSERT_TRUE(told);
    EXPECT_EQ(told->text + "\n", "It plays without\n" + problems);

    TestLog::Get().lines.clear();
    PlaySteps(R"({ "id": "one", "part": [] })", R"(, "forceEndStyle": "Fight", "forceEndStile": "All")");
    EXPECT_EQ(ToldMistakes(), "forceEndStile: unknown (did you mean forceEndStyle?)\n"
                              "forceEndStyle: no ForceEndTutorialStyles\n"
                              "step 1, part: unknown (did you mean parts?)\n");
}

TEST_F(Tutorials, SixStepsHideAndLeadToATabAndFarDownAList)
{
    Finish(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_1_normal", 3)); // opens the shop
    Wait(0.5);
    const TutorialStart tutorial = PlaySteps(R"(
        { "parts": [ { "TagVisibility": { "pairs": [ { "tag": "Home_Summon" } ] } } ] },
        { "parts": [ { "MacroAwaitTaggedButton": { "tag": "Home_Shop", "image": {}, "tagFocus": {} } } ] },
        { "parts": [ { "MacroAwaitTaggedButton": { "tag": "Shop_Tab", "tagAdditional": "supplies", "image": {},
            "tagFocus": {}, "waiterIn": { "screenOrDialogAddress": "ui-screen-shop" } } } ] },
        { "parts": [ { "MacroAwaitTaggedButton": { "tag": "Shop_Offer", "tagAdditional": "username_change", "image": {},
            "tagFocus": {} } } ] },
        { "parts": [ { "WaitForTime": { "delay": 1 } } ] },
        { "parts": [ { "StoryDialogue": { "lines": ["Now you know the shop."] } } ] })");
    const auto opacity = [&] { return Find(Tag::Home_Summon)->Host()->Get<engine::GroupFader>()->Opacity(); };
    EXPECT_EQ(opacity(), 0);
    Wait(0.5);
    TapOnTag(Tag::Home_Shop);
    Settle("six-shop");
    TapOnTag(Tag::Shop_Tab, "supplies");
    Wait(1);
    Settle("six-far");
    TapOnTag(Tag::Shop_Offer, "username_change");
    Settle("six-offer");
    EXPECT_EQ(director->GetCurrentDialogKey(), "shop_offer_detail");
    Wait(1);
    TapText();
    EXPECT_FALSE(tutorial.ended.IsRunning());
    TapOn(On(director->GetCurrentDialog(), "Panel/Header/Close"));
    Settle("six-closed");
    Finish(director->PopScreen());
    Settle("six-home");
    EXPECT_EQ(opacity(), 1);
}

TEST_F(Tutorials, AHeroOutOfViewIsFoundFurtherDownTheList)
{
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::All);
    Finish(ShowRoute("ui-screen-barracks"));
    TapOn(On(director->GetCurrentScreen(), "Codex/Off"));
    On(director->GetCurrentScreen(), "Heroes")->SetSize({1040, 330}); // one row
    Settle("codex");
    ASSERT_FALSE(Find(Tag::Codex_Hero, "hero_night_blade"));
    const TutorialStart tutorial = Play(
        R"({ "MacroAwaitTaggedButton": { "tag": "Codex_Hero", "tagAdditional": "hero_night_blade", "tagFocus": {} } })");
    Wait(0.5);
    Settle("codex-found");
    TapOnTag(Tag::Codex_Hero, "hero_night_blade");
    Settle("codex-hero");
    EXPECT_FALSE(tutorial.ended.IsRunning());
}

TEST_F(Tutorials, WhatABattleHidesItselfStaysHiddenAfterATutorial)
{
    Finish(DebugCommand::RunLine("Play Level: level_1_1"));
    Wait(3);
    const auto opacity = [&](Tag tag) { return Find(tag)->Host()->Get<engine::GroupFader>()->Opacity(); };
    Play(R"({ "TagVisibility": { "pairs": [ { "tag": "Level_AbilityMenu" }, { "tag": "Level_Sidebar" } ] } },
            { "WaitForTime": { "delay": 0.5, "realtime": true } },
            { "TagVisibility": { "pairs": [ { "tag": "Level_AbilityMenu", "tagEnabled": true } ] } },
            { "WaitForTime": { "delay": 0.5, "realtime": true } })");
    EXPECT_EQ(opacity(Tag::Level_Sidebar), 0);
    Wait(2);
    EXPECT_EQ(opacity(Tag::Level_Sidebar), 1);
    EXPECT_EQ(opacity(Tag::Level_AbilityMenu), 0);
}

TEST_F(Tutorials, HeroesCanBeHiddenAgainAfterARestart)
{
    Finish(DebugCommand::RunLine("Play Level: level_1_1"));
    Wait(3);
    for (const char* battle : {"first", "second"})
    {
        SCOPED_TRACE(battle);
        EXPECT_TRUE(Find(Tag::Level_HeroBuildButton, "hero_thorn_archer"));
        Play(R"({ "ModifyHeroSidebar": { "showOnly": ["hero_tide_guard"] } }, { "WaitForTime": { "delay": 9 } })");
        Wait(0.1);
        EXPECT_FALSE(Find(Tag::Level_HeroBuildButton, "hero_thorn_archer"));
        EXPECT_TRUE(Find(Tag::Level_HeroBuildButton, "hero_tide_guard"));
        Finish(The<battle::GameController>().RequestRestartLevel());
        Wait(4);
    }
}

TEST_F(Tutorials, AButtonThatNeverComesIsGivenUp)
{
    const TutorialStart tutorial = Play(R"({ "MacroAwaitTaggedButton": { "tag": "Victory_Home" } })");
    Wait(2);
    TapOnTag(Tag::Home_BattleButton);
    Wait(0.5);
    EXPECT_EQ(director->GetCurrentDialogKey(), "");
    Wait(1);
    EXPECT_FALSE(tutorial.ended.IsRunning());
    ASSERT_EQ(TestLog::Lines("A tutorial waits for what isn't there").size(), 1u);
    EXPECT_EQ(TestLog::Lines("A tutorial waits for what isn't there")[0].Field("element"), "Victory_Home");
    TapOnTag(Tag::Home_BattleButton);
    Settle("free");
    EXPECT_EQ(director->GetCurrentDialogKey(), "battle_mode");
}

TEST_F(Tutorials, AMissingButtonIsGivenUpEvenIfTheScreenIsBlocked)
{
    WriteHint(R"({ "AwaitTaggedButtonPress": { "tag": "Victory_Home" } })");
    for (const char* blocks : {"HardBlocker", "SetScreenDirectorCameraVisibility"})
        for (const char* begins : {R"("PlayExternalTutorial": { "externalTutorialAddressable": "inner" })",
                                   R"("SetContingency": { "pairs": [ { "contingencyAddressable": "now" } ] })"})
        {
            const TutorialStart tutorial =
                Play(std::string(R"({ ")") + blocks + R"(": {} }, { )" + begins +
                     R"( }, { "WaitForTime": { "delay": 0.5, "realtime": true } }, { "Flag": {} })");
            Wait(2);
            EXPECT_TRUE(tutorial.ended.IsRunning()) << blocks << begins;
            Wait(3);
            EXPECT_FALSE(tutorial.ended.IsRunning()) << blocks << begins;
        }
}

TEST_F(Tutorials, WhatATutorialSaysAndAsksCanBeAnsweredWhateverItHasBlocked)
{
    const TutorialStart tutorial = Play(R"(
        { "SetClickEventEnable": {} }, { "HardBlocker": {} }, { "TagFocus": { "tag": "Home_BattleButton" } },
        { "StoryDialogue": { "lines": ["One"] } },
        { "Dialogue": { "lines": ["Two"], "fadeIn": false } },
        { "DialogBubble": { "text": "Three" } },
        { "BranchingShowMe": { "title": "Four", "button1Text": "btn_no_thanks", "button2Text": "btn_show_me" } })");
    TapText();
    Settle("blocked-text");
    TapText();
    Wait(1);
    Settle("blocked-bubble");
    ASSERT_EQ(director->GetCurrentDialogKey(), "tutorial_image_dialog");
    TapOn(On(director->GetCurrentDialog(), "Panel/Header/Close"));
    Wait(1);
    Settle("blocked-question");
    ASSERT_EQ(director->GetCurrentDialogKey(), "confirmation");
    TapOnTag(Tag::Confirm_CancelButton);
    Wait(1);
    EXPECT_FALSE(tutorial.ended.IsRunning());
}

TEST_F(Tutorials, DialogCanBeClosedWhateverAnotherTutorialHasBlocked)
{
    std::ofstream(OwnFolder() + "/inner.tutorial.json")
        << R"({ "steps": [ { "parts": [ { "DialogBubble": { "text": "Hello" } } ] } ] })";
    const TutorialStart tutorial =
        Play(R"({ "HardBlocker": {} }, { "PlayExternalTutorial": { "externalTutorialAddressable": "inner" } })");
    Wait(1);
    TapOn(On(director->GetCurrentDialog(), "Panel/Header/Close"));
    Wait(1);
    EXPECT_FALSE(tutorial.ended.IsRunning());
}

TEST_F(Tutorials, TheGameMayEndWhileADialogOfATutorialIsOpen)
{
    Play(R"({ "DialogBubble": { "text": "Hello" } })");
    Wait(1);
    EXPECT_EQ(director->GetCurrentDialogKey(), "tutorial_image_dialog");
}

TEST_F(FirstBattle, ThatIsRestartedOrLeftForbidsNothingAnyMore)
{
    AcceptGuide();
    ChooseLevel();
    BeginBattle();
    for (const Vec2 place : {Vec2{90, 1800}, Vec2{270, 1790}, Vec2{980, 300}, Vec2{540, 960}, Vec2{400, 120}}) // wildly
    {
        Tap(place);
        Wait(0.2);
    }
    Finish(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_1_normal", 1)); // or it is taught again
    Finish(The<battle::GameController>().RequestRestartLevel());
    Wait(4);
    Settle("battle-again");
    EXPECT_FALSE(service->IsAnyTutorialRunning());
    Place("hero_thorn_archer", {7, 6}, {0, -1});
    EXPECT_EQ(Placed(), 1);
    The<battle::BattleReturn>().GoToHome().Forget();
    Wait(4);
    Settle("battle-left");
    ASSERT_EQ(director->GetCurrentScreenKey(), "home");
    TapOnTag(Tag::Home_BattleButton);
    Settle("free");
    EXPECT_EQ(director->GetCurrentDialogKey(), "battle_mode");
}

TEST_F(FirstBattle, ALessonAboutASelectedHeroGoesOnAndFillsItsMana)
{
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::All);
    Finish(DebugCommand::RunLine("Play Level: level_1_1"));
    Wait(3);
    Place("hero_thorn_archer", {7, 6}, {0, -1});
    auto* hero = FindHeroOfPlayer("hero_thorn_archer");
    ASSERT_TRUE(hero && hero->IsInPlay());
    ASSERT_TRUE(The<battle::EntityPickingService>().TrySelect(hero));
    const TutorialStart tutorial = Play(R"(
        { "WaitForTime": { "delay": 0.3, "realtime": true, "pausesGame": true } },
        { "SetMana": { "heroId": "hero_thorn_archer", "pausesGame": true } },
        { "WaitForEventOnUnitSelected": { "heroId": "hero_thorn_archer", "pausesGame": true } },
        { "WaitForTime": { "delay": 3, "realtime": true, "pausesGame": true } })");
    Wait(2);
    EXPECT_TRUE(tutorial.ended.IsRunning());
    EXPECT_TRUE(service->PausesBattle());
    EXPECT_EQ(hero->State().AbilState, sim::HeroAbilState::Activateable);
    Wait(3);
    EXPECT_FALSE(tutorial.ended.IsRunning());
}

TEST_F(FirstBattle, AwaitingAHeroHoldsNeitherTheBattleNorItsEnd)
{
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::All);
    Finish(DebugCommand::RunLine("Play Level: level_1_1"));
    Wait(3);
    WriteHint(R"({ "PlayExternalTutorial": { "externalTutorialAddressable": "command" } })");
    std::ofstream(OwnFolder() + "/command.tutorial.json")
        << R"({ "steps": [ { "parts": [ { "SetHeroStatusEffect": { "heroId": "hero_night_blade" } } ] } ] })";
    const TutorialStart blocked =
        Play(R"({ "HardBlocker": {} }, { "SetHeroStatusEffect": { "heroId": "hero_night_blade" } })");
    Wait(11);
    EXPECT_FALSE(blocked.ended.IsRunning());

    const TutorialStart tutorial = Play(R"(
        { "SetContingency": { "pairs": [ { "contingencyAddressable": "now" } ] } },
        { "RestrictGameEnd": { "allowWin": false } }, { "WaitForEventOnGameOver": {} }, { "RestrictGameEnd": {} })");
    Wait(1);
    EXPECT_TRUE(service->IsAnyHintPlaying());
    FightWithBoth();
    Wait(7);
    Settle("hint-victory");
    EXPECT_EQ(director->GetCurrentDialogKey(), "victory"); // though that hero never came
    EXPECT_FALSE(tutorial.ended.IsRunning());
}

TEST_F(FirstBattle, VictoryLeadsOnlyWhereATutorialWants)
{
    DebugCommand::Allow(true);
    Finish(DebugCommand::RunLine("Play Level: level_1_1"));
    Wait(3);
    const TutorialStart tutorial = Play(R"({ "WaitForEventOnGameOver": {} },
        { "MacroEndOfGameVictory": { "map": true, "forceAction": true,
        "firstClearMacro": { "tag": "Victory_HeroPreview_Collect" } } })"); // no hero is won
    FightWithBoth();
    Wait(7);
    Settle("victory-forced");
    ASSERT_EQ(director->GetCurrentDialogKey(), "victory");
    TapOnTag(Tag::Victory_Home);
    Wait(2);
    EXPECT_EQ(director->GetCurrentDialogKey(), "victory");
    TapOnTag(Tag::Victory_Map);
    Wait(4);
    Settle("victory-map");
    EXPECT_EQ(director->GetCurrentScreenKey(), "level_select");
    EXPECT_FALSE(tutorial.ended.IsRunning());
}

TEST_F(FirstBattle, BringsAHeroThatTheGuidePresents)
{
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::All);
    Finish(The<net::ServerCommunicator>().DebugSetCampaignProgress("campaign_tests", 5));
    campaigns::TeamSelectScreen::Show("level_test_hero").Forget();
    Settle("hero-team");
    TapOnTag(Tag::TeamSelect_StartButton);
    Wait(3);
    Settle("hero-battle");
    const TutorialStart tutorial = Play(R"({ "MacroEndOfGameVictory": { "map": true, "forceSuggestion": true,
        "firstClearSummonStoryDialogue": { "lines": ["team_hello"] },
        "firstClearMacro": { "tag": "Victory_HeroPreview_Collect", "image": {}, "tagFocus": {} } } })");
    FightWithBoth();
    Wait(6); // for the stars
    Settle("hero-shown");
    ASSERT_EQ(director->GetCurrentScreenKey(), "hero_preview");
    TapText();
    Settle("hero-collect");
    TapOnTag(Tag::Victory_HeroPreview_Back);
    Wait(1);
    EXPECT_EQ(director->GetCurrentScreenKey(), "hero_preview");
    TapOnTag(Tag::Victory_HeroPreview_Collect);
    Wait(4);
    Settle("hero-map");
    EXPECT_EQ(director->GetCurrentScreenKey(), "level_select");
    EXPECT_FALSE(tutorial.ended.IsRunning());
}

TEST_F(FirstBattle, IsWonEvenOverABadLine)
{
    MakeTrouble("expired");
    AcceptGuide();
    MakeTrouble("down");
    TapOnTag(Tag::LevelSelect_BattleButton, "highest");
    Wait(7); // the request is sent four times
    Reconnect();
    Settle("way-team");
    ASSERT_EQ(director->GetCurrentScreenKey(), "team_select");
    MakeTrouble("500");
    BeginBattle();
    EXPECT_TRUE(service->IsTutorialRunning("tutorial_first_battle"));
    TapText();
    TapText();
    PlaceBoth();
    MakeTrouble("down");
    Fight();
    Wait(7);
    Reconnect();
    SeeVictory();
    EXPECT_EQ(service->GetTutorialRecords("tutorial_first_way"), 1);
    EXPECT_TRUE(The<WorldService>().IsLevelCompleted("level_1_1"));
}

struct Restrictions : Object
{
    std::vector<std::string> heroes;
    Restrictions() { TutorialEvents::RestrictDeploymentRequest::RegisterListener<&Restrictions::OnDeployment>(this); }
    void OnDeployment(const std::vector<std::string>& only, bool) { heroes = only; }
};

TEST_F(Tutorials, EndUndoesWhatWasSwitchedAndForceAlsoWhatWasForbidden)
{
    const auto restrictions = Make<Restrictions>();
    const char* parts = R"(
        { "RestrictDeployment": { "heroId": "hero_tide_guard" } },
        { "TagVisibility": { "pairs": [ { "tag": "Home_BattleButton" } ] } },
        { "HardBlocker": {} }, { "WaitForTime": { "delay": 1, "realtime": true } })";
    for (const bool isForced : {false, true})
    {
        const TutorialStart tutorial = Play(parts);
        const auto* button = Find(Tag::Home_BattleButton)->Host();
        EXPECT_EQ(button->Get<engine::GroupFader>()->Opacity(), 0);
        if (isForced)
            ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::Combat);
        else
            Wait(1.2);
        EXPECT_FALSE(tutorial.ended.IsRunning());
        EXPECT_EQ(button->Get<engine::GroupFader>()->Opacity(), 1);
        EXPECT_EQ(restrictions->heroes.size(), isForced ? 0u : 1u);
        ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::Combat); // as when a battle restarts
        EXPECT_TRUE(restrictions->heroes.empty());
        EXPECT_EQ(service->GetTutorialRecords("own"), 1);
    }
    Wait(0.1);
    TapOnTag(Tag::Home_BattleButton);
    Settle("free");
    EXPECT_EQ(director->GetCurrentDialogKey(), "battle_mode");
}

TEST_F(Tutorials, CheckpointSkipsWhatWasBeforeAndAMissingOnePlaysNothing)
{
    Play(R"({ "WaitForTime": { "id": "first", "delay": 100, "realtime": true } }, { "Flag": { "id": "Second" } })");
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::All);
    const int played = service->GetTutorialRecords("own");
    const TutorialStart from = service->Play("own", "second"), missing = service->Play("own", "third");
    Wait(0.2);
    EXPECT_FALSE(from.ended.IsRunning());
    EXPECT_TRUE(from.started.Get());
    EXPECT_FALSE(missing.started.Get());
    EXPECT_EQ(service->GetTutorialRecords("own"), played); // it isn't recorded again
}

TEST_F(Tutorials, HintComesWhenSomethingWentWrongTooOften)
{
    using namespace TutorialEvents::Contingency;
    const TutorialStart tutorial =
        Play(R"({ "SetContingency": { "pairs": [ { "contingencyAddressable": "hint_points" } ] } })");
    Wait(0.2);
    EXPECT_FALSE(tutorial.ended.IsRunning());
    for (int i = 0; i < 2; i++) HeroDragWithoutDeploymentPoints::Fire(1);
    Wait(0.2);
    EXPECT_FALSE(service->IsAnyHintPlaying());
    HeroDragWithoutDeploymentPoints::Fire(1.5f); // the count has dropped a little meanwhile
    Wait(0.2);
    EXPECT_TRUE(service->IsAnyHintPlaying());
    EXPECT_TRUE(service->PausesBattle());
    EXPECT_TRUE(service->IsAnyContingencyRunning());
    TapText();
    EXPECT_FALSE(service->IsAnyTutorialRunning());
    EXPECT_EQ(service->GetTutorialRecords("hint_points"), 1);
    EXPECT_FALSE(HeroDragWithoutDeploymentPoints::HasListeners()); // the hint comes once for each battle
}

TEST_F(Tutorials, BadPlaceCountsOnceForHeroesOnTheListOrElseForAll)
{
    using TutorialEvents::Contingency::SuboptimalPlacement;
    const auto listen = [this](const char* whitelist) {
        std::ofstream(OwnFolder() + "/places.hint.json")
            << R"({ "contingencyType": "SuboptimalPlacement", "trigger": 2, "tutorialAddressableId": "tutorial_hint_drop",
                "tileRestrictionsList": { "whitelistHeroes": [)"
            << whitelist << "] } }";
        Play(R"({ "SetContingency": { "pairs": [ { "contingencyAddressable": "places" } ] } })");
        Wait(0.2);
    };
    const auto place = [this](const char* hero, bool isPlaced) {
        SuboptimalPlacement::Fire(hero, {1, 1}, isPlaced);
        Frames(3);
        return service->IsAnyHintPlaying();
    };
    listen(R"("hero_tide_guard")");
    EXPECT_FALSE(place("hero_tide_guard", true));
    EXPECT_FALSE(place("hero_tide_guard", true));
    EXPECT_FALSE(place("hero_thorn_archer", true));

    listen("");
    EXPECT_FALSE(place("hero_tide_guard", true));
    EXPECT_FALSE(place("hero_tide_guard", false));
    EXPECT_FALSE(place("hero_thorn_archer", true));
    EXPECT_TRUE(place("hero_tide_guard", true));
}

TEST_F(Tutorials, HintFromBeforeABattleDoesNotHoldIt)
{
    Play(R"({ "SetContingency": { "pairs": [ { "contingencyAddressable": "hint_points" } ] } })");
    Wait(0.2);
    TutorialEvents::Contingency::HeroDragWithoutDeploymentPoints::Fire(3);
    Wait(0.2);
    EXPECT_TRUE(service->PausesBattle());
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::NonCombat); // the team has been chosen
    EXPECT_FALSE(service->PausesBattle());
}

TEST_F(Tutorials, BattleWaitsWhileATutorialShowsAnotherPlace)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Finish(DebugCommand::RunLine("Play Level: level_1_1"));
    Wait(6);
    const auto passes = [this] {
        const float before = The<battle::TickManager>().TimeSinceStartup();
        Wait(1);
        return The<battle::TickManager>().TimeSinceStartup() > before;
    };
    Play(R"({ "RunNavigation": { "navigationCommand": ["ui-screen-barracks"] } })");
    Settle("heroes-in-battle");
    ASSERT_EQ(director->GetCurrentScreenKey(), "barracks");
    EXPECT_FALSE(passes());
    Finish(director->PopScreen());
    EXPECT_TRUE(passes());
    EXPECT_EQ(Find(Tag::Level_WaveStartsIn)->Host()->Get<engine::GroupFader>()->Opacity(), 0); // the enemies are there
    Settle("battle-again");

    Play(R"({ "RunNavigation": { "navigationCommand": ["ui-screen-home"] } })"); // no way leads back from there
    Settle("home-after-battle");
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
    EXPECT_FALSE(ServicesManager::Has<battle::GameController>());
}

TEST_F(Tutorials, NoHintComesOverADefeat)
{
    using namespace TutorialEvents::Contingency;
    Play(R"({ "SetContingency": { "pairs": [ { "contingencyAddressable": "hint_points" } ] } })");
    Wait(0.2);
    HeroDragWithoutDeploymentPoints::Fire(3);
    battle::GameEvents::ClientLevelWillRestart::Fire(); // in the same frame
    Wait(0.2);
    EXPECT_FALSE(service->IsAnyHintPlaying());
    EXPECT_FALSE(HeroDragWithoutDeploymentPoints::HasListeners());
}

TEST_F(Tutorials, ButtonThatComesNextHasAFrameWhileNoTutorialPlays)
{
    const auto isMarked = [this] { return Find(Tag::Home_BattleButton)->Host()->FindChild("Frame(Clone)") != nullptr; };
    Wait(3);
    EXPECT_FALSE(isMarked());
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::All);
    Wait(3);
    EXPECT_TRUE(isMarked());
    Finish(The<net::ServerCommunicator>().SetAccountNameAsync("Ada")); // a new name restarts everything
    Frames(1);
    EXPECT_FALSE(isMarked());
}

TEST_F(Tutorials, ButtonsOfOneGuidanceHaveTheirFramesTogether)
{
    const auto& rows = *Row<SO_SoftGuidanceData>("ui-screen-home");
    auto& second = const_cast<data::SoftGuidanceDataT&>(rows.at(1));
    const data::SoftGuidanceDataT before = second;
    second.Id = rows.at(2).Id;
    second.Priority = 0;
    second.ConditionsEnable.clear();
    second.Tags = {"Home_HeroesButton"};
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::All);
    ScreenDirectorEvents::ScreenDidAppear::Fire("ui-screen-home", false);
    Wait(3);
    for (const Tag tag : {Tag::Home_BattleButton, Tag::Home_HeroesButton})
        EXPECT_TRUE(Find(tag)->Host()->FindChild("Frame(Clone)"));
    second = before;
}

TEST_F(Tutorials, LostBattleEndsItsTutorialAndTheCoachGoesWithIt)
{
    const TutorialStart coach =
        Play(R"({ "SoftGuide": { "dataPlace": {}, "dataFace": {}, "dataAbility": {}, "dataBoost": {} } })");
    Wait(0.5);
    EXPECT_FALSE(coach.ended.IsRunning());
    EXPECT_TRUE(battle::GameEvents::ClientHeroBoostChanged::HasListeners());

    const auto isOverWithTheBattle = [this](const char* parts) {
        const TutorialStart lesson = Play(parts);
        EXPECT_TRUE(lesson.ended.IsRunning());
        battle::GameEvents::OnBattleEnd::Fire(nullptr, sim::BattleLog());
        Wait(0.1);
        return !lesson.ended.IsRunning();
    };
    EXPECT_TRUE(isOverWithTheBattle(
        R"({ "MacroEndOfGameVictory": { "allowLoss": false } }, { "WaitForTime": { "delay": 9 } })"));
    EXPECT_FALSE(battle::GameEvents::ClientHeroBoostChanged::HasListeners());
    EXPECT_TRUE(isOverWithTheBattle(R"({ "StoryDialogue": { "lines": ["Drag him onto the path."] } })"));
    EXPECT_FALSE(
        isOverWithTheBattle(R"({ "WaitForEventOnGameOver": {} }, { "StoryDialogue": { "lines": ["Never mind."] } })"));
}

TEST_F(Tutorials, AGiftIsClaimedBeforeTheQuestion)
{
    const char* const question =
        R"({ "BranchingShowMe": { "shopOfferId": "offer_daily_gift", "title": "welcome_title", "button1Text": "btn_no_thanks", "button2Text": "btn_show_me" } })";
    const TutorialStart tutorial = Play(question);
    Settle("gift");
    TapOnTag(Tag::ShopOfferDetail_Claim);
    Wait(2);
    Settle("gift-claimed");
    EXPECT_EQ(The<WalletService>().GetCurrency("soft_currency"), ItemsOf("offer_daily_gift").at("soft_currency"));
    for (int taps = 0; taps < 5 && director->GetCurrentDialogKey() != "confirmation"; taps++) TapText();
    Settle("gift-question");
    TapOnTag(Tag::Confirm_CancelButton);
    Wait(1);
    EXPECT_FALSE(tutorial.ended.IsRunning());
    EXPECT_EQ(director->GetCurrentDialogKey(), "");
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");

    Play(question);
    Settle("gift-was-claimed-before");
    EXPECT_EQ(director->GetCurrentDialogKey(), "confirmation");
}

TEST_F(Tutorials, CoachShowsWhereAHeroMayStand)
{
    DebugCommand::Allow(true);
    Finish(DebugCommand::RunLine("Play Level: level_1_1"));
    Wait(3);
    Play(R"({ "SoftGuide": { "dataPlace": { "target": "8, 4", "delay": 0.3, "heroDeployDelay": 0.3 } } })");
    const auto isShown = [this] { return !Hands().empty(); };
    EXPECT_FALSE(isShown());
    Wait(1);
    ASSERT_TRUE(isShown());
    const Ref<DragHandController> hand = Hands().front();
    const float start = hand->Host()->GetAnchoring().anchorMin.y;
    Wait(0.5);
    Settle("coach");
    ASSERT_TRUE(hand);
    EXPECT_GT(hand->Host()->GetAnchoring().anchorMin.y, start); // on its way to the tile
    The<battle::GameController>().TryPause(false);
    Wait(1);
    EXPECT_FALSE(isShown());
}

TEST_F(Tutorials, HandDoesNotPointAtADialogAboveTheBattle)
{
    DebugCommand::Allow(true);
    Finish(DebugCommand::RunLine("Play Level: level_1_1"));
    Wait(3);
    const TutorialStart tutorial = Play(
        R"({ "DragHand": { "positionProxyA": { "tag": "Level_HeroBuildButton", "tagAdditional": "hero_tide_guard" },
                                "positionProxyB": { "tile": "8, 4" }, "disposeAfterNStepParts": 2 } },
                { "WaitForTime": { "delay": 60 } })");
    const auto isSeen = [this] {
        Wait(1);
        const auto hands = Hands();
        const auto place = hands.empty() ? std::nullopt : LocalToScreen(*hands[0]->Host(), {});
        return place && place->x > 0;
    };
    EXPECT_TRUE(isSeen());
    GenericDialog::Show("label_menu", "label_menu");
    EXPECT_FALSE(isSeen());
    Finish(director->PopAllDialogs(false));
    EXPECT_TRUE(isSeen());
}

TEST_F(Tutorials, PointAtTaggedThingsOfTheWorldToo)
{
    engine::SceneObject* thing = engine->ActiveScene()->AddRoot(Make<engine::SceneObject>("Thing"));
    thing->SetLocalPosition({1, 2, 3});
    thing->Add<Tagger>()->SetTagInfo(Tag::Level_RuneInfo);
    HasPositionProxy place;
    place.tag = Tag::Level_RuneInfo;
    EXPECT_EQ(place.GetPosition(), Vec3(1, 2, 3));
}

TEST_F(Tutorials, ABookOnItsWayIsAwaitedBeforeACircleThatGoesWithTheTutorial)
{
    const char* part =
        R"({ "CheckNftTransaction": { "nftTomeId": "meta_tutorial_2_currency", "displayString": "Soon" } })";
    for (const bool isForced : {true, false})
    {
        const TutorialStart tutorial = Play(part);
        Settle("book-awaited");
        EXPECT_EQ(director->GetCurrentDialogKey(), "tutorial_image_dialog");
        if (isForced)
            ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::All);
        else
            Finish(The<net::ServerCommunicator>().DebugAwardNftTome("meta_tutorial_2_currency"));
        Wait(isForced ? 1 : 12); // the tutorial looks for the book every ten seconds
        Settle("book-there");
        EXPECT_EQ(director->GetCurrentDialogKey(), "");
        EXPECT_FALSE(tutorial.ended.IsRunning());
    }
}

TEST_F(Tutorials, AnEnemyComesOutOfABookAndIsExplained)
{
    Finish(DebugCommand::RunLine("Play Level: level_1_1"));
    Wait(3);
    Play(R"({ "SummonSequence": { "enemyId": "enemy_goblin", "tomeId": "summoning_tome" } })");
    Wait(6);
    Settle("enemy");
    ASSERT_EQ(director->GetCurrentScreenKey(), "unit_summon_results");
    TapOn(On(director->GetCurrentScreen(), "Tome"));
    Wait(8);
    Settle("enemy-there");
    EXPECT_TRUE(On(director->GetCurrentScreen(), "Unit/Info")->Active());
    TapOnTag(Tag::SummonResult_Collect);
    Wait(3);
    Settle("enemy-gone");
    EXPECT_EQ(director->GetCurrentScreenKey(), "level");
}
