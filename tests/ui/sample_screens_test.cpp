#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/ZorvikText.h"
#include "toolkit/ui/lists/ScrollViewContentController.h"

TEST_F(SampleScreens, HeroesAreListedAndTellAboutThemselves)
{
    TapOn(On(director->GetCurrentScreen(), "Tabs/Heroes"));
    Settle("heroes");
    EXPECT_EQ(director->GetCurrentScreenKey(), "heroes");
    const auto cells = director->GetCurrentScreen()->Host()->GetInChildren<ScrollViewContentCell>();
    ASSERT_EQ(cells.size(), 10);
    TapOn(cells.front()->Host());
    Settle("hero");
    EXPECT_EQ(director->GetCurrentDialogKey(), "hero_card");
    EXPECT_EQ(On(director->GetCurrentDialog(), "Panel/Header/Title")->Get<ZorvikText>()->Text(), "Dawn Cleric");
    EXPECT_EQ(On(director->GetCurrentDialog(), "Panel/Stats")->ChildCount(), 3u);
    TapOn(On(director->GetCurrentDialog(), "Panel/Close"));
    Settle("closed");
    TapOn(On(director->GetCurrentScreen(), "Back"));
    Settle("back");
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
    EXPECT_EQ(TestLog::Complaints(), "");
}
