#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollView.h"
#include "services/above/IDialogs.h"
#include "services/account/AccountService.h"
#include "services/rewards/LevelLoot.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/DungeonDialogs.h"
#include "widgets/FloatyText.h"
#include "widgets/GrantedRewards.h"
#include "widgets/InformationDialogs.h"
#include "widgets/RewardDialogs.h"

using namespace engine;
using Type = LootReward::LootType;

namespace
{
class RewardsTest : public SampleScreens
{
  protected:
    SceneObject* InDialog(const char* path) const { return On(director->GetCurrentDialog(), path); }
    std::string TextOf(const char* path) const { return InDialog(path)->Get<ZorvikText>()->Text(); }
    std::vector<RewardItemCell*> Cells() const
    {
        return director->GetCurrentDialog()->Host()->GetInChildren<RewardItemCell>();
    }

    const LootRewards ofAllKinds{{Type::Currency, "soft_currency", 1500},
                                 {Type::Hero, "hero_ember_mage", 1},
                                 {Type::Tome, "summoning_tome", 1},
                                 {Type::Equipment, "set_vigor-4-Epic-weapon", 1},
                                 {Type::LootTable, "small_chest", 1}};
};
} // namespace

TEST_F(RewardsTest, FourStandInARowAndFiveScroll)
{
    bool isDone = false;
    RewardsDialog::Show({ofAllKinds.begin(), ofAllKinds.end() - 1}, [&] { isDone = true; });
    Settle("four_rewards");
    EXPECT_EQ(Cells().size(), 4u);
    EXPECT_TRUE(InDialog("Panel/Content/Centered")->Active());
    TapOn(InDialog("Panel/Buttons/Close"));
    Settle("collected");
    EXPECT_TRUE(isDone);

    RewardsDialog::Show(ofAllKinds);
    Settle("five_rewards");
    EXPECT_EQ(Cells().size(), 5u);
    EXPECT_TRUE(InDialog("Panel/Content/Scrolling")->Active());
    TapOn(Cells()[1]->Host());
    Settle("about_the_hero");
    EXPECT_EQ(The<TooltipManager>().CurrentTarget(), Cells()[1]->Host());
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(RewardsTest, AFewFloatUpByThemselves)
{
    const auto seen = GrantedRewards::Show({ofAllKinds.begin(), ofAllKinds.begin() + 3});
    Settle("float_up");
    EXPECT_TRUE(seen.IsRunning());
    EXPECT_FALSE(director->GetCurrentDialog());
    Wait(4);
    EXPECT_TRUE(seen.IsDone());
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(RewardsTest, AtTheSideTheyFloatUpInSight)
{
    SceneObject* side = director->GetCanvas()->Host()->AddChild(Make<SceneObject>("Side"));
    side->SetAnchoring({{1, 0.5f}, {1, 0.5f}});
    GrantedRewards::Show({ofAllKinds.front()}, side).Forget();
    Settle("float_up_at_the_side");
    const SceneObject* shown = nullptr;
    engine->Walk(Inactive::Skip, [&](const SceneObject& object) {
        if (object.Get<FloatyTextItemMulti>()) shown = &object;
    });
    ASSERT_TRUE(shown);
    const float end = LocalToScreen(*shown, {shown->LocalRect().Right(), 0})->x;
    EXPECT_LT(end, engine->Part<Screen>().Size().x);
}

TEST_F(RewardsTest, TheyFloatUpBehindWhatThePlayerReads)
{
    SceneObject* target = director->GetCanvas()->Host()->AddChild(Make<SceneObject>("Target"));
    auto& tooltips = The<TooltipManager>();
    tooltips.ShowGenericTooltip(target, "Opens tomorrow", "Finish the quests of the first day by then.");
    GrantedRewards::Show({ofAllKinds.begin(), ofAllKinds.begin() + 3}).Forget();
    Settle("float_up_behind_a_tooltip");
    const SceneObject* rewards = nullptr;
    const SceneObject* tooltip = nullptr;
    engine->Walk(Inactive::Skip, [&](const SceneObject& object) {
        if (object.Get<FloatyTextItemMulti>()) rewards = &object;
        if (object.Get<TooltipContainer>()) tooltip = &object;
    });
    ASSERT_TRUE(rewards && tooltip && tooltips.CurrentTarget());
    EXPECT_LT(rewards->SiblingIndex(), tooltip->SiblingIndex());
}

// A reused cell keeps nothing of its previous reward.
TEST_F(RewardsTest, ACellShowsOnlyItsPresentReward)
{
    RewardsDialog::Show({ofAllKinds[1]});
    Settle("hero");
    RewardItemCell* cell = Cells().front();
    const auto stars = [cell] { return cell->Host()->FindChild("Stars")->GetInChildren<Image>().size(); };
    EXPECT_EQ(stars(), 4u);
    cell->Init(0, {ofAllKinds[0], true});
    Settle("gold");
    EXPECT_EQ(stars(), 0u);
    EXPECT_FALSE(cell->Host()->FindChild("Frame/Quality")->ActiveSelf());
    EXPECT_EQ(cell->Host()->FindChild("Amount")->Get<ZorvikText>()->Text(), "1.5k");
}

TEST_F(RewardsTest, ALevelTellsWhatItGivesInRows)
{
    const auto loot = std::make_shared<LevelLootDisplayData>(true, 0);
    loot->AddReward({Type::Currency, LootReward::Category::Regular, "soft_currency", 100}, false, 1);
    loot->AddReward({Type::Currency, LootReward::Category::Extra, "energy", 2}, false, 1);
    loot->AddReward({Type::Hero, LootReward::Category::Extra, "hero_ember_mage", 1}, false, 1);
    LevelRewardsDialog::Show(loot);
    Settle("level_rewards");
    const auto rows = director->GetCurrentDialog()->Host()->GetInChildren<RewardListContainer>();
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(rows[0]->Host()->FindChild("Title")->Get<ZorvikText>()->Text(), "Regular Drops");
    EXPECT_GE(rows[0]->Host()->LocalRect().height, 230) << "they lie upon each other";
    EXPECT_EQ(rows[1]->RewardCellsList().size(), 2u);
    EXPECT_LT(rows[1]->Host()->Position().y, rows[0]->Host()->Position().y);
    EXPECT_EQ(Cells().back()->Index(), 2);
}

TEST_F(RewardsTest, EachLevelOfTheAccountIsCelebrated)
{
    const auto celebrated = The<IDialogs>().ShowLevelUp(2);
    Settle("level_up");
    Frames(150);
    Settle("level_up_done");
    EXPECT_EQ(TextOf("Stage/Badge/Level"), "2");
    EXPECT_TRUE(celebrated.IsRunning());
    TapOn(InDialog("Stage/Continue"));
    Settle("celebrated");
    EXPECT_TRUE(celebrated.IsDone());
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(RewardsTest, AMaterialTellsWhereItIsFound)
{
    const auto places = ParseMatObtainInfoSting("xp_currency");
    ASSERT_EQ(places.size(), 2u);
    EXPECT_EQ(places[0].CampaignId, "chapter_1_normal");
    EXPECT_TRUE(places[0].GoToForceLocked); // level 1-2, before 1-1 was won
    EXPECT_TRUE(places[0].TitleString.starts_with("1-2  "));
    EXPECT_EQ(ParseMatObtainInfoSting("water_shard")[0].TitleString, "The meadow (Hard)");

    MaterialInfoDialog::Show("fire_shard").Forget();
    Settle("material");
    EXPECT_NE(TextOf("Panel/Header/Title"), "");
    EXPECT_TRUE(InDialog("Panel/Content/Places/Place1")->Active());
    EXPECT_FALSE(InDialog("Panel/Content/Places/Place1/Go")->Get<ZorvikButton>()->Interactable());
    GenericDialog::Show("a", "b"); // this dialog lies above
    Settle("above");
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST(UnlockDungeonDialogTest, DurationsAreReadable)
{
    EXPECT_EQ(UnlockDungeonDialog::GetDuration(TimeSpan::FromMinutes(90)), "1h 30m");
}

TEST_F(RewardsTest, OddsOfABookAreShares)
{
    Finish(SummonRatesDialog::Show("summoning_tome"));
    Settle("odds");
    EXPECT_EQ(TextOf("Panel/Content/Table/Row1/All"), "-"); // no hero of one star
    EXPECT_EQ(TextOf("Panel/Content/Table/Row3/All"), "75.00%");
}
