#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoSimulation/battle/Gadget.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/Support.h"

using namespace sim;

namespace
{
class EntityTest : public testing::Test
{
  protected:
    std::string InPlay()
    {
        std::vector<IUnit*> units;
        entities.GetActiveEntities(units);
        std::string names;
        for (const IUnit* unit : units) names += unit->GetDataId();
        return names;
    }

    TestBattle battle;
    EntitySystem& entities = battle.context.GetEntitySystem();
    const HeroSnapshot snapshot{.Id = "hero_ember_mage", .Level = 1, .Evo = 1, .Skill = 1};
    const HeroIdentity ember{&snapshot, battle.gameData.GetItem<SO_HeroData>("hero_ember_mage")};
    TestUnit a{EntityType::Hero, HostilityGroup::PlayerGroupA, ember};
    TestUnit b{EntityType::Creep, HostilityGroup::EnemyGroupA};
    TestUnit c{EntityType::Creep, HostilityGroup::EnemyGroupA};

    EntityTest() { a.dataId = "a", b.dataId = "b", c.dataId = "c"; }
};

struct LeavingLog : HubListener
{
    explicit LeavingLog(SimContext& battle) : context(battle)
    {
        EntityLeavingPlay::RegisterListener<&LeavingLog::On>(context.GetEventHub(), this);
    }

    void On(EntityHandle entity) { wasInPlay = context.GetEntitySystem().IsInPlay(entity); }

    SimContext& context;
    bool wasInPlay = false;
};
} // namespace

TEST_F(EntityTest, TheyAreListedInTheOrderInWhichTheyEntered)
{
    for (TestUnit* unit : {&a, &b, &c, &b}) battle.Enter(*unit, {});
    EXPECT_EQ(InPlay(), "abc");
    entities.RemoveFromPlay(a.GetEntityHandle());
    entities.SetEntityInPlay(a);
    EXPECT_EQ(InPlay(), "bca");
    EXPECT_EQ(entities.GetActiveEntity<IUnit>(b.GetEntityHandle()), &b);
    EXPECT_EQ(entities.GetActiveEntity<Gadget>(b.GetEntityHandle()), nullptr);
    {
        TestUnit gone(EntityType::Hero);
        entities.SetEntityInPlay(gone);
    }
    EXPECT_EQ(InPlay(), "bca");
}

TEST_F(EntityTest, OneThatLeftIsRememberedAsItWas)
{
    LeavingLog leaving(battle.context);
    a.stats.ResetStatsToStartingStats({{StatTypes::Armor, 50}, {StatTypes::PercentArmorIncrease, 0.5f}});
    a.position = {1, 2, 3};
    battle.Tick(2);
    entities.SetEntityInPlay(a);
    battle.Tick(10);
    const EntityHandle before = a.GetEntityHandle();
    entities.RemoveFromPlay(before);
    EXPECT_TRUE(leaving.wasInPlay);

    a.team = HostilityGroup::PlayerGroupB;
    a.position = {};
    a.stats.ResetStatsToStartingStats({});
    entities.SetEntityInPlay(a);
    battle.Tick(2);
    const EntityHandle now = a.GetEntityHandle();
    EXPECT_FALSE(now == before);
    EXPECT_FALSE(entities.IsInPlay(before));
    EXPECT_EQ(entities.GetEntityPos(before), (Vec3{1, 2, 3}));
    EXPECT_EQ(entities.GetEntityPos(now), Vec3{});
    EXPECT_EQ(entities.GetEntityTeam(before), HostilityGroup::PlayerGroupA);
    EXPECT_EQ(entities.GetEntityTeam(now), HostilityGroup::PlayerGroupB);
    EXPECT_EQ(entities.GetEntityStats(before)->GetCompositeValue(CompositeStatTypes::TotalArmor), 75);
    EXPECT_EQ(entities.GetEntityStats(now), &a.stats);
    EXPECT_EQ(entities.TryGetEntityInfo(before)->HeroInstance, &snapshot);
    EXPECT_EQ(entities.GetEntityLifetimeMs(before), 500);
    EXPECT_EQ(entities.GetEntityLifetimeMs(now), 100);
    EXPECT_FALSE(entities.GetEntityPos(EntityHandle(77)));
    EXPECT_FALSE(entities.GetEntityPos(EntityHandle()));
}

TEST_F(EntityTest, ARestartForgetsAllButWhatBelongsToTheMap)
{
    TestUnit rune(EntityType::RuneTile);
    for (TestUnit* unit : {&a, &b, &rune, &c}) battle.Enter(*unit, {});
    EXPECT_EQ(entities.QueryCreepSpawnId(a.GetEntityHandle()), 0u);
    EXPECT_EQ(entities.QueryCreepSpawnId(c.GetEntityHandle()), 2u);
    battle.Tick(4);
    entities.RemoveFromPlay(c.GetEntityHandle());
    LevelStartedEvent::Fire(battle.context.GetEventHub());
    LevelRestartedEvent::Fire(battle.context.GetEventHub());
    EXPECT_EQ(InPlay(), "");
    EXPECT_FALSE(a.IsInPlay());
    EXPECT_FALSE(entities.GetEntityPos(c.GetEntityHandle()));
    EXPECT_TRUE(entities.IsInPlay(rune.GetEntityHandle()));
    EXPECT_EQ(entities.GetEntityLifetimeMs(rune.GetEntityHandle()), 0);
    entities.SetEntityInPlay(c);
    EXPECT_EQ(entities.QueryCreepSpawnId(c.GetEntityHandle()), 1u);
}

TEST_F(EntityTest, KeptUnitsAreFreedAfterTheTickInWhichTheyLeft)
{
    struct Creep : TestUnit
    {
        explicit Creep(bool& freed) : TestUnit(EntityType::Creep), isFreed(freed) {}
        ~Creep() override { isFreed = true; }
        bool& isFreed;
    };
    bool isFreed = false;
    auto creep = std::make_unique<Creep>(isFreed);
    entities.SetEntityInPlay(*creep);
    const EntityHandle handle = creep->GetEntityHandle();
    entities.Keep(std::move(creep));
    battle.Tick();
    entities.RemoveFromPlay(handle);
    EXPECT_FALSE(isFreed);
    battle.Tick();
    EXPECT_TRUE(isFreed);
}

TEST_F(EntityTest, ScriptsReadVariablesOfHeroesOnly)
{
    for (TestUnit* unit : {&a, &b}) battle.Enter(*unit, {});
    const FloatData power{.UseSkillProfileVariable = true, .VariableName = "ability_power"};
    EXPECT_EQ(entities.ExtractFloatData(EntityHandle(), {.RawValue = 3}), 3);
    EXPECT_GT(entities.ExtractFloatData(a.GetEntityHandle(), power), 0);
    EXPECT_EQ(entities.ExtractFloatData(b.GetEntityHandle(), power), 0);
    EXPECT_EQ(TestLog::Lines("Only heroes may use skill variables.").size(), 1u);
    EXPECT_EQ(entities.ExtractFloatData(a.GetEntityHandle(), {.UseSkillProfileVariable = true, .VariableName = "x"}),
              0);
    EXPECT_EQ(TestLog::Lines("ExtractFloatData failed.").at(0).Field("var"), "x");
}
