#include "KeltoSimulation/skills/SimulationProjectileSystem.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/Support.h"

using namespace sim;

namespace
{
struct ProjectileTest : testing::Test, HubListener
{
    ProjectileTest()
    {
        EventHub& hub = battle.context.GetEventHub();
        SimProjectileLaunchedEvent::RegisterListener<&ProjectileTest::HandleLaunched>(hub, this);
        ProjectileSpawnEvent::RegisterListener<&ProjectileTest::HandleSpawn>(hub, this);
        ProjectileImpactEvent::RegisterListener<&ProjectileTest::HandleImpact>(hub, this);
        ProjectileDestroyedEvent::RegisterListener<&ProjectileTest::HandleDestroyed>(hub, this);
        battle.Enter(archer, {0, 0});
        battle.Enter(goblin, {3, 0});
    }

    void HandleLaunched(ProjectileHandle) { lines += "launched "; }
    void HandleSpawn(ProjectileHandle, EntityHandle) { lines += "spawn "; }
    void HandleImpact(ProjectileHandle, EntityHandle) { lines += "impact "; }
    void HandleDestroyed(ProjectileHandle, EntityHandle) { lines += "destroyed "; }

    std::string After(int ticks)
    {
        lines.clear();
        battle.Tick(ticks);
        return lines;
    }

    ProjectileHandle Launch(const ProjectileDefinition& definition, EntityHandle target, float delay = 0)
    {
        return projectiles.LaunchProjectile({.definition = definition,
                                             .start = {0, 1, 0},
                                             .delay = delay,
                                             .source = {archer.GetEntityHandle()},
                                             .target = {target, {}, {0, 0.5f, 0}}});
    }

    TestUnit archer{EntityType::Hero}, goblin{EntityType::Creep, HostilityGroup::EnemyGroupA};
    TestBattle battle;
    SimulationProjectileSystem& projectiles = battle.context.GetProjSystem();
    std::string lines;
    const ProjectileDefinition light{.Mode = ProjectileFlightMode::FixedDuration, .FixedDuration = 0.24f};
    const ProjectileDefinition arrow{.GroundSpeed = 10, .ArcFactor = 0.1f};
};
} // namespace

TEST_F(ProjectileTest, FliesToItsTargetWhereverThatIs)
{
    const ProjectileHandle handle = Launch(light, goblin.GetEntityHandle(), 0.08f);
    SimulationProjectile& projectile = *projectiles.TryGetProjectile(handle);
    EXPECT_EQ(After(1), "");
    EXPECT_EQ(After(1), "spawn ");
    EXPECT_EQ(projectile.GetFlightPercentComplete(), 0);
    EXPECT_GT(projectile.GetHeading().x, 0.9f);
    EXPECT_EQ(projectile.GetTeam(), HostilityGroup::PlayerGroupA);
    EXPECT_EQ(&projectile.GetStats(), &archer.stats);
    EXPECT_EQ(After(4), "");

    // The target has moved elsewhere, and left play there.
    goblin.collider->SetPosIgnoringCollision({0, 4});
    battle.context.GetEntitySystem().RemoveFromPlay(goblin.GetEntityHandle());
    EXPECT_EQ(After(1), "impact destroyed ");
    EXPECT_EQ(projectile.GetPosition(), (Vec3{0, 0.5f, 4}));
    EXPECT_GE(projectiles.TryGetProjectile(handle)->GetFlightPercentComplete(), 1);
    EXPECT_EQ(After(1), "destroyed ");
    EXPECT_EQ(projectiles.TryGetProjectile(handle), nullptr);
    EXPECT_TRUE(projectiles.GetActiveProjectiles().Empty());
}

TEST_F(ProjectileTest, TakesAsLongAsItsDistanceRequires)
{
    Launch(arrow, goblin.GetEntityHandle());
    EXPECT_EQ(After(6), "spawn ");
    EXPECT_EQ(After(2), "impact destroyed ");
}

TEST_F(ProjectileTest, EndsWithoutImpactWhenItHasNoTargetOrIsDestroyed)
{
    Launch(arrow, EntityHandle(99));
    EXPECT_EQ(After(3), "spawn destroyed destroyed ");

    Launch(light, goblin.GetEntityHandle());
    After(1);
    projectiles.DestroyAllProjectiles();
    EXPECT_EQ(lines, "spawn destroyed ");
    EXPECT_EQ(After(9), "destroyed ");
}

// Projectiles have ids of 16 bits, and their scripts may launch others.
TEST_F(ProjectileTest, TheirNumberIsLimited)
{
    for (int i = 0; i < 70000; i++) Launch(light, goblin.GetEntityHandle());
    EXPECT_EQ(TestLog::Lines("Scripts launch projectiles without end").size(), 1u);
    After(9);
    EXPECT_TRUE(Launch(light, goblin.GetEntityHandle()).IsValid());
}

TEST(ProjectileDefinitionTest, ReadsTheGameData)
{
    const SampleGameData gameData;
    const ProjectileDefinitionLibrary library(gameData);
    const ProjectileDefinition& light = *library.GetProjectileDefinition("projectile_light");
    EXPECT_EQ(light.Mode, ProjectileFlightMode::FixedDuration);
    EXPECT_GT(light.FixedDuration, 0);
    const ProjectileDefinition& arrow = *library.GetProjectileDefinition("projectile_arrow");
    EXPECT_EQ(arrow.Mode, ProjectileFlightMode::GroundSpeed);
    EXPECT_GT(arrow.GroundSpeed, 0);
    EXPECT_EQ(library.GetProjectileDefinition("projectile_none"), nullptr);
}
