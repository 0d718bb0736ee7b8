// A screen that tools/new has written, compiled with these tests.
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/NavigationController.h"

TEST_F(SampleScreens, ANewScreenShowsWhatTheServerKnows)
{
    assets.AddFolder(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "new_screen/ui");
    Win("level_1_1", 3);
    Win("level_1_2", 2);
    Finish(NavigationController::DirectNavigationCheck("ui-screen-trophy_hall"));
    Settle("new_screen");
    ASSERT_EQ(director->GetCurrentScreenKey(), "trophy_hall");
    const auto* content = On(director->GetCurrentScreen(), "List/Viewport/Content");
    ASSERT_EQ(content->ChildCount(), 2u);
    EXPECT_EQ(content->Child(1)->FindChild("Stars")->Get<ZorvikText>()->Text(), "2");
    EXPECT_FALSE(On(director->GetCurrentScreen(), "Empty")->Active());
}
