#include "engine/ui/Rectangles.h"
#include "tests/toolkit/ToolkitTest.h"
#include "ui/heroes/HeroTabs.h"

using namespace engine;

using HeroTabsTest = ToolkitTest;

TEST_F(HeroTabsTest, OneIsChosenAndStandsOut)
{
    auto* strip = Open(R"({ "name": "Strip", "size": [600, 118], "components": [
        { "type": "HeroTabs", "tabTemplate": "tab-hero", "tabsParent": "@" },
        { "type": "HorizontalLayoutGroup", "childWidth": "Fill" } ] })")
                      ->Get<heroes::HeroTabs>();
    std::string heard, badges, heights;
    for (int i = 0; i < 3; i++)
        strip->AddTab("atlas-icons[stats]", "title_hero_stats", [](int index) { return index == 1; })
            .OnTabActivated.Add([&heard](int index) { heard += std::to_string(index); });
    strip->RefreshBadges();
    Frames(2);
    for (const int index : {2, 3, -1, 2}) strip->ActivateTab(index);
    const SceneObject& first = *strip->Host()->Child(0);
    for (int tap = 0; tap < 2; tap++) Tap(LocalToScreen(first, first.LocalRect().Center()).value());
    EXPECT_EQ(heard, "20");
    for (const auto* tab : strip->Host()->GetInChildren<heroes::BadgedTabWidget>())
    {
        badges += tab->Host()->FindChild("Badge")->ActiveSelf() ? "!" : "-";
        heights += std::to_string(static_cast<int>(tab->Host()->FindChild("Toggle")->LocalRect().height)) + " ";
    }
    EXPECT_EQ(badges, "-!-");
    EXPECT_EQ(heights, "134 118 118 ");
}
