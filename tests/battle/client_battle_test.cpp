// Whole battles of the sample's player.
#include "ZorvikCore/DebugCommand.h"
#include "battle/client/GameController.h"
#include "battle/client/GameplayLoadingService.h"
#include "battle/client/SimViewService.h"
#include "tests/support/SampleGameTest.h"

using namespace battle;

class ClientBattle : public SampleGame
{
  protected:
    ClientBattle() { DebugCommand::Allow(true); }

    SimViewService& View() { return *ServicesManager::Get<SimViewService>(); }
    GameController& Game() { return *ServicesManager::Get<GameController>(); }

    void Picture(const char* name)
    {
        if (const char* folder = std::getenv("SHOTS"))
            engine->Part<engine::Screen>().TakePicture().SavePng(std::string(folder) + "/" + name + ".png");
    }
};

TEST_F(ClientBattle, ALevelIsPlayed)
{
    const auto result = Finish(DebugCommand::RunLine("Play Level: level_1_1"));
    ASSERT_TRUE(result->success) << result->text;
    EXPECT_EQ(Game().State(), GameState::Normal);
    Wait(5);
    Picture("battle");
    EXPECT_GT(View().GetMainSimElapsedTime(), 4);
    std::cerr << TestLog::Complaints();
}
