// A player who plays for hours, without closing the game.
#include "tests/support/SampleScreensTest.h"

class LongPlay : public SampleScreens
{
  protected:
    void Do(const std::string& line)
    {
        const auto result = Finish(DebugCommand::RunLine(line));
        EXPECT_TRUE(result && result->success) << line;
    }

    std::string ObjectsThere() const
    {
        std::string names;
        engine->Walk(engine::Inactive::Include,
                     [&](const engine::SceneObject& object) { names += object.Name() + "\n"; });
        return names;
    }
};

TEST_F(LongPlay, ARestartLeavesNothingOfTheGameBefore)
{
    Do("Play Level: level_1_1");
    Wait(1);
    EntryPoint::EndRun(*engine);
    engine->Frame();
    EXPECT_EQ(ObjectsThere(), "");
}
