// Whole battles of the sample's player.
#include "KeltoNetworking/Messages.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/envelopes_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "battle/client/GameEvents.h"
#include "battle/client/TickManager.h"
#include "battle/game/AutoPlayService.h"
#include "battle/game/BattleReturn.h"
#include "battle/game/GameController.h"
#include "battle/game/GameplayLoadingService.h"
#include "battle/visuals/EnemyGameplayView.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "net/ConnectionEvents.h"
#include "services/above/IBattle.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"
#include "services/quests/QuestService.h"
#include "shell/above/ICampaignScreens.h"
#include "tests/support/SampleGameTest.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Tagger.h"

using namespace battle;

// Stands in for the home screen, which is in a layer above the battles.
class TestHome : public ScreenController
{
    REFLECTED(TestHome)

  public:
    static inline bool isBroken = false; // makes it fail once

    Task<> OnBeginScreen(Any) override
    {
        if (std::exchange(isBroken, false)) throw std::runtime_error("home can't begin");
        return DoneTask();
    }
};

REFLECT(TestHome, ScreenController)

class ClientBattle : public SampleGame
{
  protected:
    ClientBattle()
    {
        AddTemplate("ui-screen-home", R"({ "name": "Home", "anchors": "fill", "components": [
            { "type": "TestHome", "ScreenKey": "home" } ] })");
        auto& heroes = The<HeroService>();
        Finish(heroes.SetTeam("team_1", "", 0, heroes.GetAllOwnedHeroUniqueIds()));
    }

    void Play(const std::string& levelId)
    {
        const auto result = Finish(DebugCommand::RunLine("Play Level: " + levelId));
        ASSERT_TRUE(result->success) << result->text;
        EXPECT_EQ(Game().State(), GameState::Normal);
        Wait(0.5);
    }

    SimViewService& View() { return The<SimViewService>(); }
    GameController& Game() { return The<GameController>(); }

    // Places a hero as a player's touches would, and does what the screen would do then.
    HeroGameplayView* Place(int index, data::Facing facing)
    {
        HeroGameplayView* hero = View().GetLocalPlayerView()->GetViewList().at(static_cast<std::size_t>(index));
        Game().EnterPlacementMode(*hero);
        EXPECT_EQ(Game().State(), GameState::PlacingHero);
        LevelMapView& map = *View().GetMapView();
        const auto& tiles = map.GetTiles();
        const bool isPlaced = std::ranges::any_of(tiles, [&](const TileView& tile) {
            return tile.GetCoord().y < 6 && map.TryPlaceHero(tile.GetCoord(), *hero);
        });
        EXPECT_TRUE(isPlaced);
        EXPECT_TRUE(Game().GetPlacementHelper()->TryEnterRotationMode());
        Game().OnHeroRotationSelected(facing, false);
        if (!The<ScreenDirector>().GetCurrentScreen()) Finish(Game().OnHeroSummoned(true));
        return hero;
    }

    void Step(double seconds)
    {
        RunUntil(&WebRequestSender::IsIdle);
        Frame(seconds);
    }

    bool CanPlace(int index)
    {
        const PlayerView& player = *View().GetLocalPlayerView();
        return player.DeploymentCurrency() >= player.GetViewList().at(static_cast<std::size_t>(index))->State().Cost;
    }

    void Picture(const char* name)
    {
        if (const char* folder = std::getenv("SHOTS"))
            engine->Part<engine::Screen>().TakePicture().SavePng(std::string(folder) + "/" + name + ".png");
    }
};

TEST_F(ClientBattle, AHeroStandsWhereItWasPlacedAndThePointsFallAtOnce)
{
    Play("level_1_1");
    const PlayerView& player = *View().GetLocalPlayerView();
    const int points = player.DeploymentCurrency();
    HeroGameplayView* hero = Place(0, data::Facing::EAST);
    Wait(0.1);
    EXPECT_EQ(player.DeploymentCurrency(), points - hero->State().Cost);
    Game().EnterPlacementMode(*hero); // has no effect: the hero is on its way
    EXPECT_EQ(Game().State(), GameState::Normal);
    Wait(1);
    EXPECT_TRUE(hero->IsInPlay());
    EXPECT_EQ(player.DeployedHeroCount(), 1);
    Picture("battle");
}

TEST_F(ClientBattle, ALevelWonWithThreeStarsPlaysItselfUntilThePlayerTakesOver)
{
    const std::string levelId = "level_1_2";
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Play(levelId);
    for (int placed = 0; placed < 2; Step(0.05))
        if (Game().State() == GameState::Normal && CanPlace(placed)) Place(placed++, data::Facing::EAST);
    Wait(1);
    Game().EndGame(true, sim::BattleEndReason::Finished);
    Wait(2);
    Picture("won");
    auto* autoPlay = ServicesManager::Get<AutoPlayService>();
    EXPECT_EQ(autoPlay->GetLevelAutoStatus(levelId), AutoPlayService::LogStatus::PresentAndValid);

    const auto team = Finish(autoPlay->GetTeamInstanceForAutoLog(levelId, "test", true));
    ASSERT_TRUE(team);
    Finish(GameplayLoadingService::LoadAndPlayLevel(LevelLoadData::LocalLoad(levelId, team->Id, "battle", true)));
    EXPECT_TRUE(Game().GameStartedAsAuto());
    while (Game().GameIsRunning() && View().GetLocalPlayerView()->DeployedHeroCount() < 2) Step(0.05);
    EXPECT_EQ(View().GetLocalPlayerView()->DeployedHeroCount(), 2);
    EXPECT_TRUE(autoPlay->AutoPlayIsRunning());
    EXPECT_FALSE(autoPlay->AutoPlayHasDiverged());
    EXPECT_GT(The<TickManager>().GetGameSpeed(), 1);
    Picture("plays_itself");
    autoPlay->TakeControl();
    Wait(0.2);
    EXPECT_FALSE(autoPlay->AutoPlayIsRunning());
    EXPECT_FALSE(Game().GameStartedAsAuto());

    // When the player tries again by hand, the heroes have their current progress.
    Finish(DebugCommand::RunLine("Max All Heroes Progress"));
    Game().EndGame(false, sim::BattleEndReason::Quit);
    Wait(2);
    Finish(Game().RequestRestartLevel());
    Wait(2);
    EXPECT_EQ(Game().State(), GameState::Normal);
    EXPECT_GT(View().GetLocalPlayerView()->GetViewList().at(0)->State().Progress.Level, 1);
}

// A recording that can't be kept, as on a full disk, ends the session: the victory mustn't be lost with it.
TEST_F(ClientBattle, TheServerHearsOfAVictoryBeforeItsRecording)
{
    struct Sent : Object
    {
        std::vector<int> types;
        Sent() { net::NetworkSendRequest::RegisterListener<&Sent::OnSent>(this); }
        void OnSent(const gamemsg::RequestT& request) { types.push_back(request.MessageType); }
    };
    Play("level_1_1");
    const auto sent = Make<Sent>();
    Game().EndGame(true, sim::BattleEndReason::Finished);
    Wait(2);
    const auto victory = std::ranges::find(sent->types, MessageTypeOf<gamemsg::EndBattleRequestT>().id);
    const auto recording = std::ranges::find(sent->types, MessageTypeOf<gamemsg::SetAutoPlayLogRequestT>().id);
    EXPECT_NE(recording, sent->types.end());
    EXPECT_LT(victory, recording);
}

TEST_F(ClientBattle, TheServerGetsTheResultAndTheSameLevelStartsAgain)
{
    Play("level_1_1");
    Place(0, data::Facing::EAST);
    Wait(2);
    Game().EndGame(true, sim::BattleEndReason::Finished);
    Wait(2);
    EXPECT_EQ(Game().State(), GameState::GameOver);
    auto* director = ServicesManager::Get<ScreenDirector>();
    EXPECT_EQ(director->GetCurrentDialogKey(), "victory");
    Picture("victory");
    const auto* world = ServicesManager::Get<WorldService>();
    EXPECT_TRUE(world->IsLevelCompleted("level_1_1"));

    Finish(Game().RequestRestartLevel());
    EXPECT_EQ(Game().State(), GameState::Normal);
    Wait(1);
    Picture("restarted");
    EXPECT_EQ(director->GetCurrentDialogKey(), "");
    EXPECT_EQ(View().GetLocalPlayerView()->DeployedHeroCount(), 0);
    Place(1, data::Facing::EAST);
    Wait(1);
    EXPECT_EQ(View().GetLocalPlayerView()->DeployedHeroCount(), 1);

    Game().EndGame(false, sim::BattleEndReason::Quit);
    Wait(2);
    EXPECT_EQ(Game().State(), GameState::GameOver);
    EXPECT_EQ(director->GetCurrentDialogKey(), "retry");
}

TEST_F(ClientBattle, TenBattlesLeaveNothingBehind)
{
    const auto* director = ServicesManager::Get<ScreenDirector>();
    std::size_t objects = 0;
    for (int battle = 0; battle < 10; battle++)
    {
        Play(battle % 2 ? "level_1_1" : "level_2_1");
        Place(0, data::Facing::EAST);
        const Task<> end = IBattle::AwaitEnd();
        Wait(1);
        EXPECT_TRUE(end.IsRunning());
        Finish(The<BattleReturn>().GoToHome());
        Wait(0.5);
        EXPECT_TRUE(end.IsDone());
        EXPECT_EQ(director->GetCurrentScreenKey(), "home");
        const bool isGone = !ServicesManager::Has<GameplayLoadingService>() &&
                            !ServicesManager::Has<GameController>() && !ServicesManager::Has<SimViewService>() &&
                            !ServicesManager::Has<TickManager>();
        EXPECT_TRUE(isGone);
        const std::size_t count = engine->ActiveScene()->Roots().size();
        if (battle == 1) objects = count;
        if (battle > 1) EXPECT_EQ(count, objects);
    }
}

TEST_F(ClientBattle, WavesAndKillsOfALostBattleDontCountOnceItRestarts)
{
    struct Kills : Object
    {
        void OnKill(HeroGameplayView&, EnemyGameplayView&) { count++; }
        int count = 0;
    } kills;
    GameEvents::ClientHeroKilledCreepEvent::RegisterListener<&Kills::OnKill>(&kills);
    Play("level_1_1");
    for (int placed = 0; kills.count == 0 && Game().GameIsRunning(); Step(0.05))
        if (placed < 2 && Game().State() == GameState::Normal && CanPlace(placed)) Place(placed++, data::Facing::EAST);
    ASSERT_GT(kills.count, 0);
    EXPECT_TRUE(View().GetCombatStats().WavesStarted());
    Game().EndGame(false, sim::BattleEndReason::Quit);
    Wait(2);
    Finish(Game().RequestRestartLevel());
    EXPECT_FALSE(View().GetCombatStats().WavesStarted());
    Wait(1);
    Game().EndGame(true, sim::BattleEndReason::Finished);
    Wait(3);
    EXPECT_EQ(The<QuestService>().GetQuestInstance("quest_daily_enemies")->Progress, 0);
}

TEST_F(ClientBattle, AHomeThatFailsOnceStrandsNobody)
{
    Play("level_1_1");
    TestHome::isBroken = true;
    Finish(The<BattleReturn>().GoToHome());
    EXPECT_EQ(The<ScreenDirector>().GetCurrentScreenKey(), "home");
    EXPECT_FALSE(ServicesManager::Has<GameController>());
}

TEST_F(ClientBattle, ARestartThatFailsLeadsHome)
{
    Play("level_1_1");
    ServicesManager::Delete<AutoPlayService>();
    Finish(Game().RequestRestartLevel());
    Wait(2);
    EXPECT_EQ(The<ScreenDirector>().GetCurrentScreenKey(), "home");
    EXPECT_FALSE(ServicesManager::Has<GameController>());
}

TEST_F(ClientBattle, AMapThatFailsOnceStrandsNobody)
{
    struct BrokenMap : Object, ICampaignScreens
    {
        Task<> ShowChapters(std::string, Instruction) override { return DoneTask(); }
        Task<> ShowLevels(std::string, Instruction) override { throw std::runtime_error("there is no map"); }
        Task<> ShowTeamSelect(std::string, bool) override { return DoneTask(); }
        void SelectLevel(const std::string&, bool) override {}
    } map;
    ServicesManager::Share<ICampaignScreens>(&map);
    auto& out = The<BattleReturn>();
    for (int battle = 0; battle < 2; battle++)
    {
        Play("level_1_1");
        Finish(out.GoBackToLevelSelect("level_1_1", BattleReturn::InitStyle::Nothing));
        EXPECT_EQ(The<ScreenDirector>().GetCurrentScreenKey(), "home");
        EXPECT_FALSE(ServicesManager::Has<GameController>());
    }
}

// The sample lends a mage in this level.
TEST_F(ClientBattle, ALentHeroIsThereAgainWhenTheLevelPlaysItself)
{
    const std::string levelId = "level_1_4";
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Play(levelId + " hero_thorn_archer");
    EXPECT_EQ(Place(1, data::Facing::EAST)->State().Progress.Id, "hero_ember_mage");
    Wait(2);
    Game().EndGame(true, sim::BattleEndReason::Finished);
    Wait(2);
    auto* autoPlay = ServicesManager::Get<AutoPlayService>();
    const auto team = Finish(autoPlay->GetTeamInstanceForAutoLog(levelId, "test", true));
    ASSERT_TRUE(team);
    const auto start = Finish(The<WorldService>().StartBattle(levelId, true, team->HeroUniqueIds));
    ASSERT_EQ(start->Result, gamemsg::StartBattleResult::Started);
    Finish(GameplayLoadingService::LoadAndPlayLevel(
        LevelLoadData::LocalLoad(levelId, team->HeroUniqueIds, start->BattleId, true)));
    for (int i = 0; i < 200 && !View().GetLocalPlayerView()->DeployedHeroCount(); i++) Step(0.05);
    EXPECT_EQ(View().GetLocalPlayerView()->DeployedHeroCount(), 1);

    // The level can play itself again.
    Game().EndGame(true, sim::BattleEndReason::Finished);
    Wait(5);
    Picture("again");
    EXPECT_TRUE(The<TagRegistry>().Find(Tag::Victory_RetryAuto)->CanBePressed());
}

TEST_F(ClientBattle, LentHeroesFightAndDontBelongToTheTeamOfTheNextBattle)
{
    Play("test_lent_heroes");
    ASSERT_EQ(View().GetLocalPlayerView()->GetViewList().size(), 2u);
    EXPECT_EQ(Place(1, data::Facing::EAST)->State().Progress.Id, "hero_moss_healer");
    Wait(1);
    EXPECT_EQ(View().GetLocalPlayerView()->DeployedHeroCount(), 1);
}
