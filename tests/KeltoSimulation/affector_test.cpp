#include "ZorvikCore/Format.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/Support.h"

using namespace sim;

namespace
{
struct AffectorTest : testing::Test, HubListener
{
    AffectorTest()
    {
        EventHub& hub = battle.context.GetEventHub();
        AffectorTargetEnterEvent::RegisterListener<&AffectorTest::HandleEnter>(hub, this);
        AffectorTargetIntervalEvent::RegisterListener<&AffectorTest::HandleInterval>(hub, this);
        AffectorTargetExitEvent::RegisterListener<&AffectorTest::HandleExit>(hub, this);
        AffectorExpireEvent::RegisterListener<&AffectorTest::HandleExpire>(hub, this);
    }

    void HandleEnter(std::uint32_t area, EntityHandle unit) { Write("in", area, unit); }
    void HandleInterval(std::uint32_t area, EntityHandle unit) { Write("tick", area, unit); }
    void HandleExit(std::uint32_t area, EntityHandle unit) { Write("out", area, unit); }
    void HandleExpire(std::uint32_t area) { lines += "over " + std::to_string(area) + "; "; }

    void Write(std::string_view what, std::uint32_t area, EntityHandle unit)
    {
        lines += Format("{0} {1}:{2}; ", what, area, unit == goblin.GetEntityHandle() ? "goblin" : "archer");
        if (onEvent) std::exchange(onEvent, {})();
    }

    std::string After(int ticks)
    {
        lines.clear();
        battle.Tick(ticks);
        return lines;
    }

    TestUnit goblin{EntityType::Creep, HostilityGroup::EnemyGroupA}, archer{EntityType::Hero};
    TestBattle battle;
    AffectorSystem& affectors = battle.context.GetAffectorSystem();
    std::function<void()> onEvent;
    std::string lines;
};
} // namespace

TEST_F(AffectorTest, ReportsTheUnitsInsideUntilItExpires)
{
    battle.Enter(goblin, {0, 0});
    battle.Enter(archer, {5, 0});
    const auto area = affectors.Create({0, 0}, AffectorCircle{1}, 0.28f);
    affectors.SetInterval(area, 0.12f);
    EXPECT_EQ(After(1), "in 1:goblin; ");
    archer.collider->SetPosIgnoringCollision({1, 0});
    EXPECT_EQ(After(2), "in 1:archer; tick 1:goblin; tick 1:archer; ");
    goblin.collider->SetPosIgnoringCollision({3, 0});
    EXPECT_EQ(After(1), "out 1:goblin; ");
    EXPECT_EQ(After(2), "tick 1:archer; out 1:archer; over 1; ");
    EXPECT_EQ(affectors.GetAffectorPos(area), std::nullopt);

    // The next affector has no interval, and doesn't report units that leave play.
    affectors.Create({3, 0}, AffectorBox{{1, 1}});
    EXPECT_EQ(After(10), "in 2:goblin; ");
    battle.context.GetEntitySystem().RemoveFromPlay(goblin.GetEntityHandle());
    EXPECT_EQ(After(1), "");
    affectors.DestroyAllAffectors();
    EXPECT_EQ(After(1), "");
}

TEST_F(AffectorTest, SeesOnlyTheTargetsOfItsHost)
{
    TestUnit second(EntityType::Creep, HostilityGroup::EnemyGroupA);
    battle.Enter(archer, {0, 0});
    battle.Enter(second, {0.8f, 0});
    battle.Enter(goblin, {0.5f, 0});
    const TargetFiltersData closest{.UnitTypeTargeting = data::UnitTypeTargetOptions::Both,
                                    .UnitElementFiltering = data::UnitElementFilters::Everything,
                                    .AirGroundTargeting = data::AirGroundTargetOptions::GroundAndAir,
                                    .TargetingPriority = data::PriorityType::ClosestToPosition,
                                    .MaxTargets = {.RawValue = 1.9f}};
    const auto area = affectors.Create({0, 0}, AffectorCircle{1});
    affectors.AddFiltering(area, EntityHandle(99), closest);
    EXPECT_EQ(TestLog::Lines("Cannot add affector filtering, failed to find team for host").size(), 1u);
    affectors.AddFiltering(area, archer.GetEntityHandle(), closest);
    EXPECT_EQ(After(1), "in 1:goblin; ");
    EXPECT_TRUE(TestLog::Lines("distance compare").empty());
}

TEST_F(AffectorTest, ListenersMayEndItAndBeginAnother)
{
    battle.Enter(goblin, {0, 0});
    battle.Enter(archer, {0, 0});
    const auto area = affectors.Create({0, 0}, AffectorCircle{1});
    onEvent = [&] {
        affectors.Destroy(area);
        affectors.Create({9, 9}, AffectorCircle{1});
    };
    EXPECT_EQ(After(2), "in 1:goblin; ");

    const auto other = affectors.Create({0, 0}, AffectorCircle{1});
    After(1);
    lines.clear();
    onEvent = [&] { affectors.Expire(other); };
    affectors.Expire(other);
    EXPECT_EQ(lines, "out 3:goblin; out 3:archer; over 3; ");
}
