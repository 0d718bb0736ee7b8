// The battle's screen, played by hand.
#include "battle/client/GameplayLoadingService.h"
#include "battle/hud/RunningBattle.h"
#include "services/heroes/HeroService.h"
#include "tests/support/SampleScreensTest.h"

using namespace battle;

class BattleScreen : public SampleScreens
{
  protected:
    void Play(const char* level)
    {
        auto* heroes = ServicesManager::Get<HeroService>();
        Finish(GameplayLoadingService::LoadAndPlayLevel(
            LevelLoadData::LocalLoad(level, heroes->GetAllOwnedHeroUniqueIds(), "test")));
        Settle("battle");
    }
};

TEST_F(BattleScreen, Begins)
{
    Play("level_1_2");
    EXPECT_EQ(director->GetCurrentScreenKey(), "level");
}
