#include "KeltoSimulation/targeting/Targeting.h"
#include "KeltoSimulation/units/AttackTiming.h"
#include "tests/KeltoSimulation/TestField.h"
#include "tests/support/Support.h"

using namespace sim;

namespace
{
constexpr float speeds[] = {1, 2};
} // namespace

TEST(UnitsTest, EnemiesWalkToTheEndOfTheirPath)
{
    for (const float speed : speeds)
    {
        Field field(speed);
        const CreepUnit& goblin = field.Spawn("enemy_goblin"); // 0.8 tiles a second
        field.Run(5);
        EXPECT_NEAR(goblin.GetPosition().z, 1, 0.01f);
        EXPECT_NEAR(goblin.GetGoalDistance(), 11, 0.01f);
        field.Run(5);
        EXPECT_NEAR(goblin.GetPosition().x, 1, 0.1f); // the step that reaches a corner ends there
        EXPECT_EQ(goblin.GetPosition().z, 0);
        EXPECT_NEAR(goblin.GetForward().x, 1, 0.01f);
        field.Run(8.6f);
        EXPECT_EQ(field.player.GetDamagedAmount(), 0);
        const EntityHandle handle = goblin.GetEntityHandle();
        field.Run(0.6f);
        EXPECT_EQ(field.player.GetDamagedAmount(), 1);
        EXPECT_EQ(field.destroyed, std::vector{DestroyType::Leaked});
        EXPECT_FALSE(field.entities.IsInPlay(handle));
    }
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST(UnitsTest, EnemiesLookAlongPathsWhosePointsAreDoubled)
{
    Field field;
    auto& points = const_cast<Path*>(field.map.TryGetPathById(data::PathEnum::GroundedA))->Points;
    points.insert(points.begin(), points.front());
    points.push_back(points.back());
    EXPECT_EQ(field.map.TryGetPathById(data::PathEnum::GroundedA)->GetFinalSegmentDir(), (Vec3{0, 0, -1}));
    const CreepUnit& goblin = field.Spawn("enemy_goblin");
    EXPECT_EQ(goblin.GetForward(), (Vec2{0, -1}));
    field.Run(20);
    EXPECT_EQ(field.player.GetDamagedAmount(), 1);
}

TEST(UnitsTest, EnemiesMayWaitNearTheStart)
{
    for (const float speed : speeds)
    {
        Field field(speed);
        const CreepUnit& goblin = field.Spawn("enemy_goblin", 2);
        field.Run(0.8f);
        const float waitsAt = goblin.GetPosition().z;
        EXPECT_NEAR(waitsAt, 4.5f, 0.1f);
        EXPECT_TRUE(goblin.IsStalling());
        field.Run(1.6f);
        EXPECT_EQ(goblin.GetPosition().z, waitsAt);
        field.Run(0.6f);
        EXPECT_FALSE(goblin.IsStalling());
        EXPECT_LT(goblin.GetPosition().z, waitsAt);
    }
}

TEST(UnitsTest, EnemiesOnTheGroundWalkSideBySide)
{
    Field field;
    std::vector<float> tracks;
    for (const char* enemy : {"enemy_goblin", "enemy_goblin", "enemy_bat", "enemy_goblin", "enemy_goblin"})
        tracks.push_back(std::round(field.Spawn(enemy).GetPosition().x * 100) / 100);
    const float bat = field.map.TryGetPathById(data::PathEnum::FlyingA)->Points[0].x;
    EXPECT_EQ(tracks, (std::vector<float>{-2, -2.2f, bat, -1.8f, -2}));
}

TEST(UnitsTest, EnemiesComeWithTheirBuffs)
{
    Field field;
    const auto& armorBreak = *field.context.GetStatusEffectLibrary().GetStatusEffectDefinition("status_armor_break");
    const auto spawn = [&](const char* buff) -> CreepUnit& {
        auto creep = field.context.GetUnitFactory().BuildStandardEnemy(
            HostilityGroup::EnemyGroupA, *field.gameData.GetItem<SO_EnemyData>("enemy_goblin"), 1);
        CreepUnit& goblin = *creep;
        goblin.SpawnOnPath({.path = *field.map.TryGetPathById(data::PathEnum::GroundedA),
                            .targetPlayer = field.player.GetPlayerHandle(),
                            .creepBuffId1 = buff,
                            .otherStartingStatusIds = {"status_armor_break"}});
        field.entities.Keep(std::move(creep));
        return goblin;
    };
    CreepUnit& swift = spawn("buff_swift");
    EXPECT_GT(swift.GetCurrentMovementSpeed(), field.Spawn("enemy_goblin").GetCurrentMovementSpeed());
    EXPECT_EQ(swift.GetStatusEffects().GetStackCount(armorBreak), 2); // once for each buff slot, even an empty one
    EXPECT_EQ(spawn("buff_unknown").GetStatusEffects().GetStackCount(armorBreak), 1);
    EXPECT_EQ(TestLog::Complaints(), "Creep Buff does not exist\n");
}

TEST(UnitsTest, AKnockbackThrowsEnemiesOffTheirPath)
{
    for (const float speed : speeds)
    {
        Field field(speed);
        CreepUnit& goblin = field.Spawn("enemy_goblin");
        field.Run(2.5f);
        goblin.ApplyKnockback({}, 1);
        goblin.ApplyKnockback({4, 0}, 1);
        const float distance = goblin.GetGoalDistance();
        field.Run(0.1f);
        EXPECT_GT(goblin.GetPosition().x, -1.7f);
        field.Run(2);
        EXPECT_NEAR(goblin.GetPosition().z, 3, 0.1f); // on the way back
        EXPECT_NEAR(goblin.GetGoalDistance(), distance, 0.1f);
        field.Run(25);
        EXPECT_EQ(field.player.GetDamagedAmount(), 1);
    }
}

TEST(UnitsTest, HeroesStopEnemiesUntilTheyFall)
{
    for (const float speed : speeds)
    {
        Field field(speed);
        HeroUnit& hero = field.Deploy({3, 7}, data::Facing::EAST);
        const EntityHandle first = hero.GetEntityHandle();
        EXPECT_EQ(hero.GetForward(), (Vec2{1, 0}));
        EXPECT_EQ(hero.GetPosition(), (Vec3{-2, 0, 2}));
        const CreepUnit& ogre = field.Spawn("enemy_ogre");
        field.Run(14);
        const Vec3 stopped = ogre.GetPosition();
        EXPECT_GT(stopped.z, 2);
        EXPECT_TRUE(field.context.GetCombatManager().CheckIsBlocked(ogre.GetEntityHandle()));
        EXPECT_LT(hero.GetCurrentPercentHealth(), 1);

        hero.ApplyDamage(10'000);
        EXPECT_TRUE(hero.IsDead());
        EXPECT_EQ(hero.GetTile(), nullptr);
        EXPECT_EQ(hero.GetPosition(), (Vec3{-2, 0, 2}));
        field.Run(0.9f);
        EXPECT_TRUE(hero.IsInPlay()); // it is still falling over
        field.Run(0.3f);
        EXPECT_FALSE(hero.IsInPlay());
        EXPECT_LT(ogre.GetPosition().z, stopped.z);

        field.Deploy({3, 8}, data::Facing::NONE);
        EXPECT_FALSE(hero.GetEntityHandle() == first);
        EXPECT_EQ(hero.GetSpawnedFacing(), data::Facing::EAST);
        EXPECT_EQ(hero.GetCurrentPercentHealth(), 1);
        EXPECT_EQ(hero.GetPosition(), (Vec3{-2, 0, 3}));
    }
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST(UnitsTest, OneIsDestroyedOnce)
{
    Field field;
    HeroUnit& hero = field.Deploy({3, 7}, data::Facing::NORTH);
    hero.Destroy(DestroyType::Sold);
    hero.Destroy(DestroyType::KilledInCombat);
    hero.ApplyDamage(10'000);
    EXPECT_EQ(field.destroyed, std::vector{DestroyType::Sold});
    field.Run(0.1f);
    EXPECT_FALSE(hero.IsInPlay());

    field.Deploy({3, 7}, data::Facing::NORTH);
    hero.Destroy(DestroyType::Wiped);
    hero.Destroy(DestroyType::Cleanup); // it needn't fall over any more
    EXPECT_FALSE(hero.IsInPlay());
    EXPECT_EQ(field.destroyed, (std::vector{DestroyType::Sold, DestroyType::Wiped}));
}

TEST(UnitsTest, HealthKeepsItsShareOfTheMaximum)
{
    Field field;
    HeroUnit& hero = field.Deploy({3, 7}, data::Facing::NORTH);
    const float health = hero.GetMaxHealth();
    hero.ApplyDamage(health / 2);
    hero.GetStats().AddInternalStatSource(StatTypes::MaxHealth, health);
    EXPECT_FLOAT_EQ(hero.GetCurrentHealth(), health);
    hero.Heal(health * 9);
    EXPECT_FLOAT_EQ(hero.GetCurrentHealth(), health * 2);
    hero.Destroy(DestroyType::Cleanup);
    EXPECT_EQ(hero.GetCurrentHealth(), -1);

    // A hero that has lost all of its maximum health can still be defeated.
    field.Deploy({3, 7}, data::Facing::NORTH);
    hero.GetStats().AddInternalStatSource(StatTypes::PercentMaxHealthReduction, 1);
    EXPECT_FALSE(hero.IsDead());
    hero.ApplyDamage(1);
    EXPECT_TRUE(hero.IsDead());
}

TEST(UnitsTest, AHeroWithoutAGoalIsReportedOnce)
{
    Field field;
    const HeroUnit& hero = field.Deploy({3, 7}, data::Facing::NORTH);
    const CreepUnit& ogre = field.Spawn("enemy_ogre");
    const TargetFiltersData first{.AllyEnemyTargeting = data::AllyEnemyTargetOptions::Both,
                                  .UnitTypeTargeting = data::UnitTypeTargetOptions::Both,
                                  .HeroRoleTargeting = data::HeroRoleFilters::Everything,
                                  .UnitElementFiltering = data::UnitElementFilters::Everything,
                                  .AirGroundTargeting = data::AirGroundTargetOptions::GroundAndAir,
                                  .HighLowTargeting = data::HighLowTargetOptions::LowAndHigh,
                                  .TargetingPriority = data::PriorityType::First};
    for (int i = 0; i < 3; i++)
    {
        EntityHandles targets{hero.GetEntityHandle(), ogre.GetEntityHandle()};
        TargetPrioritizer::FilterAndPrioritize(field.context, hero.GetTeam(), first, -1, {}, targets);
        EXPECT_EQ(targets, (EntityHandles{ogre.GetEntityHandle(), hero.GetEntityHandle()}));
    }
    EXPECT_EQ(TestLog::Lines("You're using a goal distance compare on an entity with no goal.").size(), 1u);
}

TEST(UnitsTest, AttacksThatTakeTooLongArePlayedFaster)
{
    const AttackTiming quick(4, 0.6f, 0.3f);
    EXPECT_FLOAT_EQ(quick.playSpeed, 2.4f);
    EXPECT_FLOAT_EQ(quick.cooldown, 0.125f);
    const AttackTiming slow(0, 0.6f, 0.3f);
    EXPECT_FLOAT_EQ(slow.playSpeed, 1);
    EXPECT_FLOAT_EQ(slow.cooldown, 9.7f);
    EXPECT_FLOAT_EQ(AttackTiming(20, 0.6f, 0.3f).playSpeed, 6);
}
