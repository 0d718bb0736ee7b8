// Plays the first minutes of the game, by touch alone.
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/LevelMapView.h"
#include "battle/visuals/SimViewService.h"
#include "engine/world/Camera.h"
#include "services/campaigns/WorldService.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/Tagger.h"

class Road : public SampleScreens
{
  protected:
    // Runs a developer command that acts like a player.
    void Do(const std::string& line)
    {
        const auto result = Finish(DebugCommand::RunLine(line));
        EXPECT_TRUE(!result || result->success) << line << ": " << result->text;
    }

    // Drags a hero out of the row at the bottom onto a tile; a second drag sets its direction.
    void Place(const char* hero, Int2 tile, Vec2 direction)
    {
        const Tagger* button = The<TagRegistry>().Find(Tag::Level_HeroBuildButton, hero);
        ASSERT_TRUE(button) << hero;
        const Vec2 from = engine::LocalToScreen(*button->Host(), button->Host()->LocalRect().Center()).value();
        const auto* place = The<battle::SimViewService>().GetMapView()->GetTile(tile);
        const auto* camera = The<battle::GameplayCameraService>().GetCamera();
        const Vec3 to = camera->ToScreen(place->GetWorldPosition());
        Drag(from, {to.x, to.y});
        Drag({to.x, to.y}, Vec2{to.x, to.y} + direction * 200);
        Do("Wait: 1");
    }

    void Drag(Vec2 from, Vec2 to)
    {
        Do(Format("Drag: {0} {1} {2} {3}", static_cast<int>(from.x), static_cast<int>(from.y), static_cast<int>(to.x),
                  static_cast<int>(to.y)));
    }

    // Runs the battle until a dialog opens, in larger steps than a display would show.
    void FightUntil(const char* dialog)
    {
        for (int step = 0; step < 4000 && director->GetCurrentDialogKey() != dialog; step++)
        {
            RunUntil(&WebRequestSender::IsIdle);
            Frame(0.05);
        }
        EXPECT_EQ(director->GetCurrentDialogKey(), dialog);
    }
};

TEST_F(Road, LeadsFromHomeToTheFirstRewardAndOn)
{
    Do("Tap: Home_BattleButton");
    Do("Tap: BattleMode_Campaign");
    Do("Tap: ChapterSelect_Node 1");
    Do("Tap: LevelSelect_BattleButton highest");
    EXPECT_EQ(director->GetCurrentScreenKey(), "team_select");
    Do("Tap: TeamSelect_StartButton");
    Do("Wait: 3");
    EXPECT_EQ(director->GetCurrentScreenKey(), "level");
    Settle("level");

    Place("hero_tide_guard", {8, 4}, {0, 1});
    Place("hero_thorn_archer", {7, 6}, {0, -1});
    FightUntil("victory");
    Do("Wait: 4"); // for the stars
    Settle("victory");
    EXPECT_TRUE(The<WorldService>().IsLevelCompleted("level_1_1"));
    EXPECT_GE(The<WalletService>().GetCurrency("soft_currency"),
              FirstVictory(*Level::GetLevelData("level_1_1")).at("soft_currency"));

    Do("Tap: Victory_Next");
    Do("Wait: 3");
    Settle("next");
    EXPECT_EQ(director->GetCurrentScreenKey(), "level_select");
}
