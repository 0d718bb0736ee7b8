#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/campaigns/HeroSelectMultScreen.h"
#include "ui/campaigns/LevelInfoDialog.h"
#include "ui/campaigns/LevelSelectScreen.h"
#include "ui/campaigns/TeamSelectScreen.h"
#include "widgets/Navigation.h"

using namespace engine;
using namespace campaigns;

namespace
{
class CampaignTest : public SampleScreens
{
  protected:
    ScreenController* Screen() const { return director->GetCurrentScreen(); }
    std::string Text(const char* path) const { return On(Screen(), path)->Get<ZorvikText>()->Text(); }
    void Tap(const char* path) { TapOn(On(Screen(), path)); }

    template <class T>
    T* Open(Task<> opening, const char* name)
    {
        Finish(std::move(opening));
        Settle(name);
        return dynamic_cast<T*>(Screen());
    }
};
} // namespace

TEST_F(CampaignTest, AWayLeadsFromHomeIntoTheFirstBattle)
{
    ShowRoute("ui-screen-battle_mode").Forget();
    Settle("modes");
    TapOn(On(director->GetCurrentDialog(), "Panel/Campaign"));
    Settle("chapters");
    EXPECT_EQ(director->GetCurrentScreenKey(), "chapter_select");
    Tap("Chapters/Viewport/Content/Chapter1");
    Settle("map");
    EXPECT_EQ(director->GetCurrentScreenKey(), "level_select");
    EXPECT_EQ(Text("Info/Header/Title"), "1-1  The old gate");
    Tap("Info/Buttons/Battle");
    Settle("team");
    EXPECT_EQ(director->GetCurrentScreenKey(), "team_select");
    Tap("Team/Places/Place1/Empty");
    Settle("picker");
    EXPECT_EQ(director->GetCurrentScreenKey(), "hero_select_multiple");
    Tap("Done");
    Settle("picked");
    EXPECT_EQ(director->GetCurrentScreenKey(), "team_select");
    Tap("Quick");
    Settle("quick");
    auto cells = Screen()->Host()->GetInChildren<heroes::HeroThumbnailCell>();
    for (int i = 1; i < 5; i++) TapOn(cells[i]->Host());
    Settle("chosen");
    Tap("Done");
    Settle("filled");
    Tap("Play");
    Settle("play");
}
