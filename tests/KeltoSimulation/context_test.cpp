#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/Support.h"
#include <climits>

using namespace sim;

TEST(SimContextTest, ATickGoesOnWhenAStageThrows)
{
    struct FailingTime : TestTime
    {
        float GetMasterClientGameTimeScale() const override { throw std::runtime_error("the host is gone"); }
    } failing;
    TestBattle battle;
    SimContext context({.TimeSettings = failing}, battle.gameData, battle.abTests);
    context.Tick();
    context.Tick();
    EXPECT_EQ(TestLog::Lines("Exception in TimeSystem Tick").size(), 2u);
    EXPECT_EQ(context.GetTimeSystem().GetCurFrame(), 2u);
}

TEST(ScratchListsTest, OverlappingTakersGetDifferentLists)
{
    ScratchLists lists;
    const IUnit* const* memory = nullptr;
    {
        const auto outer = lists.Take<IUnit*>();
        outer->assign(5, nullptr);
        const auto inner = lists.Take<IUnit*>();
        EXPECT_TRUE(inner->empty());
        memory = outer->data();
    }
    const auto next = lists.Take<IUnit*>();
    EXPECT_TRUE(next->empty());
    EXPECT_EQ(next->data(), memory);
}

TEST(SimRandomTest, ASeedGivesTheSameNumbersEverywhere)
{
    SimRandom random(0);
    EXPECT_FLOAT_EQ(random.Range(0.0f, 1.0f), 0.72624327f);
    EXPECT_FLOAT_EQ(random.Range(0.0f, 1.0f), 0.81732536f);
    EXPECT_FLOAT_EQ(random.Range(5.0f, 10.0f), 5.7680227f);
    EXPECT_EQ(random.Range(4.0f, 4.0f), 4);

    SimRandom positive(7), negative(-7);
    for (int i = 0; i < 200; i++)
    {
        const int number = positive.Range(3, 7);
        EXPECT_EQ(number, negative.Range(3, 7));
        EXPECT_TRUE(number >= 3 && number < 7);
    }
    EXPECT_THROW(positive.Range(4, 3), std::out_of_range);
    for (const int seed : {INT_MIN, INT_MAX}) EXPECT_LT(SimRandom(seed).Range(0.0f, 1.0f), 1);
}
