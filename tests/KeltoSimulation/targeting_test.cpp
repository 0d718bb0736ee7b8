#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoSimulation/targeting/Targeting.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/Support.h"

using namespace sim;
using data::AirGroundTypes, data::ElementSystemTypes, data::PriorityType;

namespace
{
TargetFiltersData Everybody()
{
    return {.AllyEnemyTargeting = data::AllyEnemyTargetOptions::Both,
            .UnitTypeTargeting = data::UnitTypeTargetOptions::Both,
            .HeroRoleTargeting = data::HeroRoleFilters::Everything,
            .UnitElementFiltering = data::UnitElementFilters::Everything,
            .AirGroundTargeting = data::AirGroundTargetOptions::GroundAndAir,
            .HighLowTargeting = data::HighLowTargetOptions::LowAndHigh,
            .RespectInvisibility = false};
}

struct TestHero : TestUnit, IHasFacing
{
    TestHero(std::string name, data::Role role, data::EntityPlacementFlags placement)
        : TestUnit(EntityType::Hero, HostilityGroup::PlayerGroupA, {&snapshot, &row})
    {
        dataId = std::move(name);
        row.Role = role;
        row.Placement = placement;
    }

    data::Facing GetSpawnedFacing() const override { return facing; }

    data::Facing facing = data::Facing::NORTH;
    HeroSnapshot snapshot{.Id = "hero_sun_lancer", .Ascension = 2};
    data::HeroDataT row;
};

struct TestCreep : TestUnit
{
    explicit TestCreep(std::string name) : TestUnit(EntityType::Creep, HostilityGroup::EnemyGroupA)
    {
        dataId = std::move(name);
    }
};

struct Targeting : testing::Test
{
    std::string Names(const EntityHandles& handles)
    {
        std::string names;
        for (const EntityHandle handle : handles)
        {
            const IUnit* unit = context.GetEntitySystem().GetActiveEntity<IUnit>(handle);
            names += unit ? unit->GetDataId() : "-";
        }
        return names;
    }

    std::string Choose(const TargetFiltersData& filters, int max = -1, std::optional<Vec3> reference = Vec3{})
    {
        std::vector<IUnit*> units;
        context.GetEntitySystem().GetActiveEntities(units);
        EntityHandles targets;
        for (const IUnit* unit : units) targets.push_back(unit->GetEntityHandle());
        TargetPrioritizer::FilterAndPrioritize(context, HostilityGroup::PlayerGroupA, filters, max, reference, targets);
        return Names(targets);
    }

    TestBattle battle;
    SimContext& context = battle.context;
};

// Makes an attack on the enemies of its owner.
ActionData Attack()
{
    ActionData attack;
    attack.TargetFilteringData = Everybody();
    attack.TargetFilteringData.AllyEnemyTargeting = data::AllyEnemyTargetOptions::Enemy;
    attack.TargetFilteringData.TargetingPriority = PriorityType::ClosestToPosition;
    attack.MaxCastTargets.RawValue = 2;
    attack.RequiredCastTargets = 2;
    attack.TargetingRadius = 2;
    return attack;
}

struct Ranges : Targeting
{
    static constexpr auto layer = KeltoPhysicsLayers::EntityTargeting;
    EntityHandles found;
};
} // namespace

TEST_F(Targeting, FiltersExcludeWhatASkillMayNotHit)
{
    TestHero healer("H", data::Role::Healer, data::EntityPlacementFlags::HIGH);
    TestHero specialist("S", data::Role::Specialist, data::EntityPlacementFlags::LOW);
    TestCreep goblin("g"), bat("b"), wisp("w");
    TestUnit other(EntityType::Hero, HostilityGroup::PlayerGroupB, healer.GetHero());
    other.dataId = "O";
    for (TestUnit* unit : std::initializer_list<TestUnit*>{&healer, &specialist, &goblin, &bat, &wisp, &other})
        battle.Enter(*unit, {});
    healer.health = 50;
    specialist.element = ElementSystemTypes::Fire;
    goblin.element = ElementSystemTypes::Water;
    bat.element = ElementSystemTypes::Nature;
    bat.airGround = AirGroundTypes::Aerial;
    wisp.airGround = AirGroundTypes::Both;
    wisp.isInvisible = true;
    wisp.stats.ResetStatsToStartingStats({});

    using Filters = TargetFiltersData;
    const auto health = [](data::DataProcessorCompareTypes compare) {
        return std::vector<ComparisonFilter>{{data::ExposedFloatEntityState::CurrentHp, compare, 1000},
                                             {data::ExposedFloatEntityState::PercentHp, compare, 0.5f}};
    };
    const std::pair<std::function<void(Filters&)>, std::string> cases[] = {
        {[](Filters&) {}, "HSgbw"},
        {[](Filters& f) { f.AllyEnemyTargeting = data::AllyEnemyTargetOptions::Ally; }, "HS"},
        {[](Filters& f) { f.AllyEnemyTargeting = data::AllyEnemyTargetOptions::Enemy; }, "gbw"},
        {[](Filters& f) { f.UnitTypeTargeting = data::UnitTypeTargetOptions::Hero; }, "HS"},
        {[](Filters& f) { f.UnitTypeTargeting = data::UnitTypeTargetOptions::Creep; }, "gbw"},
        {[](Filters& f) { f.HeroRoleTargeting = data::HeroRoleFilters::Specialist; }, "Sgbw"},
        {[](Filters& f) { f.HeroRoleTargeting = ~data::HeroRoleFilters::Specialist; }, "Hgbw"},
        {[](Filters& f) { f.UnitElementFiltering = data::UnitElementFilters::Fire; }, "S"},
        {[](Filters& f) { f.UnitElementFiltering = data::UnitElementFilters::Water; }, "g"},
        {[](Filters& f) { f.AirGroundTargeting = data::AirGroundTargetOptions::GroundOnly; }, "HSgw"},
        {[](Filters& f) { f.AirGroundTargeting = data::AirGroundTargetOptions::AirOnly; }, "bw"},
        {[](Filters& f) { f.RespectInvisibility = true; }, "HSgb"},
        {[](Filters& f) { f.HighLowTargeting = data::HighLowTargetOptions::HighOnly; }, "Hgbw"},
        {[](Filters& f) { f.HighLowTargeting = data::HighLowTargetOptions::LowOnly; }, "Sgbw"},
        {[&](Filters& f) { f.ComparisonFilters = health(data::DataProcessorCompareTypes::GreaterThan); }, "Sgb"},
        {[&](Filters& f) { f.ComparisonFilters = health(data::DataProcessorCompareTypes::LessThanOrEqual); }, "H"},
    };
    int number = 0;
    for (const auto& [change, permitted] : cases)
    {
        TargetFiltersData filters = Everybody();
        change(filters);
        EXPECT_EQ(Choose(filters), permitted) << "case " << number;
        number++;
    }
}

TEST_F(Targeting, PrioritiesPutTheBestFirst)
{
    TestCreep a("a"), b("b"), c("c"), d("d");
    battle.Enter(a, {3, 0});
    battle.Enter(b, {1, 0});
    battle.Enter(c, {0, 2});
    battle.Enter(d, {0, 1});
    a.goalDistance = 4, b.goalDistance = 2, c.goalDistance = 3, d.goalDistance = 1;
    a.health = 20, b.health = 30, c.health = 10, d.health = 10;
    c.stats.ResetStatsToStartingStats({{StatTypes::MaxHealth, 10}});
    a.airGround = AirGroundTypes::Aerial, d.airGround = AirGroundTypes::Both;

    using enum PriorityType;
    const std::tuple<PriorityType, PriorityType, std::string> cases[] = {
        {None, LowestRawHp, "abcd"},
        {ClosestToPosition, None, "bdca"},
        {ClosestToPosition, First, "dbca"},
        {FarthestFromPosition, None, "acbd"},
        {First, None, "dbca"},
        {HighestRawHp, None, "bacd"},
        {LowestRawHp, None, "cdab"},
        {LowestRawHp, First, "dcab"},
        {HighestPercentHp, None, "cbad"},
        {LowestPercentHp, None, "dabc"},
        {Grounded, None, "bcda"},
        {Aerial, HighestRawHp, "adbc"},
    };
    TargetFiltersData filters = Everybody();
    for (const auto& [primary, secondary, order] : cases)
    {
        filters.TargetingPriority = primary;
        filters.SecondaryPriority = secondary;
        EXPECT_EQ(Choose(filters), order) << data::EnumNamePriorityType(primary);
    }
    EXPECT_EQ(Choose(filters, 2), "ad");
    EXPECT_EQ(Choose(filters, 0), "");

    // Almost equal values count as equal, so that the next priority decides.
    a.health = 0.5f, b.health = 0.5f - 0x1p-25f;
    filters.TargetingPriority = LowestRawHp;
    filters.SecondaryPriority = Aerial;
    EXPECT_EQ(Choose(filters), "abdc");

    filters.TargetingPriority = ClosestToPosition;
    filters.AllyEnemyTargeting = data::AllyEnemyTargetOptions::Ally;
    EXPECT_EQ(Choose(filters, -1, {}), "");
    filters.AllyEnemyTargeting = data::AllyEnemyTargetOptions::Enemy;
    EXPECT_EQ(Choose(filters, 2, {}), "ab");
    EXPECT_EQ(TestLog::Lines("You tried to use a distance compare without ever providing a reference position.").size(),
              2u);
}

TEST_F(Ranges, ReachColliders)
{
    TestCreep a("a"), b("b"), c("c"), tip("t"), gone("x");
    battle.Enter(a, {1, 0.9f});
    battle.Enter(b, {0.5f, 1});
    battle.Enter(c, {-2.1f, 0});
    battle.Enter(tip, {});
    battle.Enter(gone, {});
    context.GetEntitySystem().RemoveFromPlay(gone.GetEntityHandle());

    TargetingQuery::FindTargetsInRadius(context, layer, {}, 2, found);
    EXPECT_EQ(Names(found), "abct");
    TargetingQuery::FindTargetsInRadius(context, KeltoPhysicsLayers::EntityBlocking, {}, 2, found);
    EXPECT_EQ(Names(found), "");
    TargetingQuery::FindTargetsInPie(context, layer, {}, {3, 0}, 90, 2, found);
    EXPECT_EQ(Names(found), "at");
    TargetingQuery::FindTargetsInPie(context, layer, {}, {}, 90, 2, found);
    EXPECT_EQ(Names(found), "abct");
    TargetingQuery::FindTargetsInAABB(context, layer, {0, 1}, {2, 1}, found);
    EXPECT_EQ(Names(found), "ab");
}

TEST_F(Ranges, OfTilesTurnAndListEachUnitOnce)
{
    TestCreep north("n"), east("e"), between("b");
    battle.Enter(north, {5, 6});
    battle.Enter(east, {6, 5});
    battle.Enter(between, {6.5f, 5});
    const GridRange ahead({{0, 2}, {0, 1}});
    TargetingQuery::FindTargetsInGrid(context, layer, {5, 5}, ahead, data::Facing::EAST, found);
    EXPECT_EQ(Names(found), "be");
    TargetingQuery::FindTargetsInGrid(context, layer, {5, 5}, ahead, data::Facing::NONE, found);
    EXPECT_EQ(Names(found), "n");
}

TEST_F(Targeting, ATrackerFollowsUnitsThatComeAndGo)
{
    TestCreep archer("A");
    TestHero a("a", {}, {}), b("b", {}, {}), c("c", {}, {});
    battle.Enter(archer, {});
    battle.Enter(a, {1, 0});
    battle.Enter(b, {0.5f, 0});
    const ActionData attack = Attack();
    TargetTracker tracker(context, archer, attack);

    battle.Tick();
    EXPECT_FALSE(tracker.MeetsTargetingRequirements());
    battle.Tick();
    EXPECT_TRUE(tracker.MeetsTargetingRequirements());
    EXPECT_EQ(Names(tracker.GetAcquiredTargets()), "ba");
    EXPECT_EQ(tracker.GetUnitTarget(), &b);

    battle.Enter(c, {0.1f, 0});
    a.collider->SetPosIgnoringCollision({9, 0});
    battle.Tick();
    tracker.MeetsTargetingRequirements();
    EXPECT_EQ(Names(tracker.GetAcquiredTargets()), "ba");
    battle.Tick();
    tracker.MeetsTargetingRequirements();
    EXPECT_EQ(Names(tracker.GetAcquiredTargets()), "cb");

    tracker.OverrideTargeting(a.GetEntityHandle());
    EXPECT_EQ(tracker.GetUnitTarget(), &a);
    for (const TestUnit* dead : {&a, &c})
        UnitDestroyedEvent::Fire(context.GetEventHub(), dead->GetEntityHandle(), DestroyType::KilledInCombat, {});
    EXPECT_TRUE(tracker.MeetsTargetingRequirements());
    EXPECT_EQ(tracker.GetUnitTarget(), nullptr);
    tracker.CancelOverrideTargeting();
    EXPECT_FALSE(tracker.MeetsTargetingRequirements());
    EXPECT_EQ(Names(tracker.GetAcquiredTargets()), "b");

    battle.time.speed = 1e5f; // each tick takes more than an hour
    battle.Tick();
    battle.time.speed = 1;
    for (int i = 0; i < 20; i++)
    {
        tracker.MeetsTargetingRequirements();
        b.collider->SetPosIgnoringCollision({i % 2 ? 0.5f : 9.0f, 0});
        battle.Tick(2);
        tracker.MeetsTargetingRequirements();
        EXPECT_EQ(Names(tracker.GetAcquiredTargets()), i % 2 ? "cb" : "c") << i;
    }
}

TEST_F(Targeting, HeroesReachTilesWithTheirBasicAttack)
{
    TestHero lancer("L", {}, {});
    lancer.facing = data::Facing::EAST;
    TestCreep ahead("a"), behind("b");
    battle.Enter(lancer, {5, 5});
    battle.Enter(ahead, {7, 5});
    battle.Enter(behind, {4, 5});
    ActionData attackData = Attack(), abilityData = Attack();
    attackData.ActionType = data::ActionTypes::BasicAttack;
    attackData.TargetingGrid = {data::RangeSources::HeroProgressionVariable, "attack_range"};
    abilityData.ActionType = data::ActionTypes::Ability;
    abilityData.TargetingRadius = 1.5f;
    abilityData.MaxCastTargets.RawValue = std::numeric_limits<float>::infinity();
    for (ActionData* data : {&attackData, &abilityData}) data->TargetingShape = data::TargetingShapes::Pie;

    TargetTracker attack(context, lancer, attackData);
    EXPECT_EQ(TestLog::Complaints(), "");
    TargetTracker ability(context, lancer, abilityData);
    EXPECT_EQ(TestLog::Lines("Unsupported targeting shape for hero action, defaulting to circle").size(), 1u);

    battle.Tick(2);
    attack.MeetsTargetingRequirements();
    EXPECT_EQ(Names(attack.GetAcquiredTargets()), "a");
    ability.MeetsTargetingRequirements();
    EXPECT_EQ(Names(ability.GetAcquiredTargets()), "b");
}
