#include "KeltoRules/Handles.h"
#include "tests/support/Support.h"

using namespace sim;

TEST(Handles, IdsStartOverAndSkipThoseInUse)
{
    HandleIds<ProjectileHandle> ids;
    HandleIds<TimeStreamHandle> streams(2);
    const auto none = [](auto) { return false; };
    const auto isSecond = [](ProjectileHandle handle) { return handle.GetId() == 2; };
    EXPECT_EQ(ids.Next(none).GetId(), 1u);
    EXPECT_EQ(streams.Next(none).GetId(), 2u);
    for (int i = 0; i < 65'533; i++) ids.Next(none);
    EXPECT_EQ(ids.Next(none).GetId(), 65'535u);
    EXPECT_EQ(ids.Next(isSecond).GetId(), 1u);
    EXPECT_EQ(ids.Next(isSecond).GetId(), 3u);
    EXPECT_THROW(ids.Next([](auto) { return true; }), std::length_error);
}

TEST(Handles, SomeUsesOfAnUnsetHandleAreLogged)
{
    const auto mistakes = [] { return TestLog::Lines("A handle should never be used in its default state").size(); };
    EXPECT_EQ(ProjectileHandle().GetId(), 0u);
    EXPECT_NE(ProjectileHandle(), ProjectileHandle(1));
    EXPECT_EQ(EntityHandle(), EntityHandle());
    EXPECT_EQ(SkillHandle().GetId(), 0u);
    EXPECT_EQ(mistakes(), 0u);
    EXPECT_EQ(EntityHandle().GetId(), 0u);
    EXPECT_EQ(mistakes(), 1u);
    EXPECT_NE(PlayerHandle(), PlayerHandle(1));
    EXPECT_EQ(mistakes(), 2u);
}
