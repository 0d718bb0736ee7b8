// The battle's screen, played by hand.
#include "ZorvikCore/DebugCommand.h"
#include "battle/hud/RunningBattle.h"
#include "tests/support/SampleGameTest.h"
#include "toolkit/screens/ScreenDirector.h"

using namespace battle;

class BattleScreen : public SampleGame
{
  protected:
    BattleScreen() { DebugCommand::Allow(true); }

    void Play(const std::string& level)
    {
        const auto result = Finish(DebugCommand::RunLine("Play Level: " + level));
        ASSERT_TRUE(result && result->success) << (result ? result->text : "");
        Wait(2);
        Picture("battle");
    }

    void Picture(const char* name)
    {
        if (const char* folder = std::getenv("SHOTS"))
            engine->Part<engine::Screen>().TakePicture().SavePng(std::string(folder) + "/" + name + ".png");
    }
};

TEST_F(BattleScreen, Begins)
{
    Play("level_1_1");
    EXPECT_EQ(ServicesManager::Get<ScreenDirector>()->GetCurrentScreenKey(), "level");
}
