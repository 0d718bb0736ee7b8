// Whole battles of the sample's player.
#include "ZorvikCore/DebugCommand.h"
#include "battle/client/GameController.h"
#include "battle/client/GameplayLoadingService.h"
#include "battle/client/SimViewService.h"
#include "battle/visuals/EntityViews.h"
#include "services/campaigns/WorldService.h"
#include "tests/support/SampleGameTest.h"
#include "toolkit/screens/ScreenDirector.h"

using namespace battle;

class ClientBattle : public SampleGame
{
  protected:
    ClientBattle()
    {
        DebugCommand::Allow(true);
        AddTemplate("ui-screen-victory", R"({ "name": "Victory", "anchors": "fill", "components": [
            { "type": "VictoryDialog", "ScreenKey": "victory" } ] })");
        AddTemplate("ui-screen-retry", R"({ "name": "Retry", "anchors": "fill", "components": [
            { "type": "DefeatDialog", "ScreenKey": "retry" } ] })");
    }

    SimViewService& View() { return *ServicesManager::Get<SimViewService>(); }
    GameController& Game() { return *ServicesManager::Get<GameController>(); }

    // As the player does it with his finger; what the screen would do then is done here.
    HeroGameplayView* Place(std::size_t index, data::Facing facing)
    {
        HeroGameplayView* hero = View().GetLocalPlayerView()->GetViewList().at(index);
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
        if (!ServicesManager::Get<ScreenDirector>()->GetCurrentScreen()) Finish(Game().OnHeroSummoned(true));
        return hero;
    }

    void Picture(const char* name)
    {
        if (const char* folder = std::getenv("SHOTS"))
            engine->Part<engine::Screen>().TakePicture().SavePng(std::string(folder) + "/" + name + ".png");
    }
};

TEST_F(ClientBattle, AHeroStandsWhereHeWasPlacedAndThePointsFallAtOnce)
{
    const auto result = Finish(DebugCommand::RunLine("Play Level: level_1_1"));
    ASSERT_TRUE(result->success) << result->text;
    EXPECT_EQ(Game().State(), GameState::Normal);
    Wait(1);
    const PlayerView& player = *View().GetLocalPlayerView();
    const int points = player.DeploymentCurrency();
    const HeroGameplayView* hero = Place(0, data::Facing::EAST);
    Wait(0.1);
    EXPECT_EQ(player.DeploymentCurrency(), points - hero->State().Cost);
    Wait(1);
    EXPECT_TRUE(hero->IsInPlay());
    EXPECT_EQ(player.DeployedHeroCount(), 1);
    Picture("battle");
}

TEST_F(ClientBattle, TheServerGetsTheResultAndTheSameLevelBeginsAnew)
{
    Finish(DebugCommand::RunLine("Play Level: level_1_1"));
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
    Picture("defeat");
    EXPECT_EQ(Game().State(), GameState::GameOver);
    std::cerr << TestLog::Complaints();
}
