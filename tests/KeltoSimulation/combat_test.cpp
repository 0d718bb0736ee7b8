#include "KeltoGameDataTypes/SimDefs.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/Support.h"

using namespace sim;
using data::ElementSystemTypes, data::LogicStepTypes;

namespace
{
struct CombatTest : testing::Test, HubListener
{
    CombatTest()
    {
        AttackOperationResolvedEvent::RegisterListener<&CombatTest::HandleAttack>(battle.context.GetEventHub(), this);
        EvasionSuccessEvent::RegisterListener<&CombatTest::HandleEvasion>(battle.context.GetEventHub(), this);
        for (TestUnit* unit : {&hero, &ogre, &goblin, &bat}) battle.context.GetEntitySystem().SetEntityInPlay(*unit);
        Begin({}, {});
    }

    void Begin(BasicStats heroStats, BasicStats ogreStats)
    {
        heroStats[StatTypes::MaxHealth] = ogreStats[StatTypes::MaxHealth] = 1000;
        hero.stats.ResetStatsToStartingStats(heroStats);
        ogre.stats.ResetStatsToStartingStats(ogreStats);
        hero.health = ogre.health = 500;
    }

    AttackData Attack(float damage) const
    {
        return {.sourceHandle = hero.GetEntityHandle(), .targetHandle = ogre.GetEntityHandle(), .damage = damage};
    }

    void HandleAttack(const AttackData& attack, float damage)
    {
        damages.push_back(damage);
        if (!answers) return;
        for (int i = 0; i < 2; i++)
            combat.ProcessOperation(
                AttackData{.sourceHandle = attack.targetHandle, .targetHandle = attack.sourceHandle, .damage = 1});
    }

    void HandleEvasion(EntityHandle) { evasions++; }

    TestBattle battle;
    CombatManager& combat = battle.context.GetCombatManager();
    TestUnit hero{EntityType::Hero};
    TestUnit ogre{EntityType::Creep, HostilityGroup::EnemyGroupA};
    TestUnit goblin{EntityType::Creep, HostilityGroup::EnemyGroupA};
    TestUnit bat{EntityType::Creep, HostilityGroup::EnemyGroupA};
    std::vector<float> damages;
    bool answers = false;
    int evasions = 0;
};

// Records which of its functions are called.
struct TestProcessor : ICombatValueProcessor
{
    explicit TestProcessor(std::string& log) : _log(log) {}

    float ProcessOutgoingDamage(EntityHandle, SkillContextBase*, const CombatValue& value) override
    {
        _log += "out ";
        return value.amount + 10;
    }
    float ProcessIncomingDamage(EntityHandle, SkillContextBase*, const CombatValue& value) override
    {
        _log += "in ";
        return value.amount * 2;
    }
    float ProcessIncomingHeal(EntityHandle, SkillContextBase*, const CombatValue& value) override
    {
        return value.amount / 2;
    }

    std::string& _log;
};
} // namespace

// 100 armour halves the damage.
TEST_F(CombatTest, DamageDependsOnTheStatsOfBothSides)
{
    using enum StatTypes;
    struct Case
    {
        const char* name;
        float expected;
        BasicStats attacker, target;
        bool isCrit = false;
        DamageMods mods = {};
        ElementSystemTypes element = ElementSystemTypes::Neutral;
    };
    const auto* defs = battle.gameData.GetResource<SO_SimDefs>();
    const Case cases[] = {
        {"plain", 100, {}, {}},
        {"armor", 50, {}, {{Armor, 100}}},
        {"pierce", 80, {{PercentArmorPierce, 0.75f}}, {{Armor, 100}}},
        {"pierce by the skill too", 100, {{PercentArmorPierce, 0.75f}}, {{Armor, 100}}, false, {.ArmorPierce = 0.5f}},
        {"not a crit", 100, {{CritDamageMult, 2}}, {}},
        {"crit", 200, {{CritDamageMult, 2}}, {}, true},
        {"crit of the skill too", 250, {{CritDamageMult, 2}}, {}, true, {.CritDamageMult = 0.5f}},
        {"strong", 100 * defs->COUNTER_STRONG_MULT, {}, {}, false, {}, ElementSystemTypes::Fire},
        {"weak", 100 * defs->COUNTER_WEAK_MULT, {}, {}, false, {}, ElementSystemTypes::Water},
        {"reduced", 60, {}, {{PercentDamageReduction, 0.4f}}},
        {"all",
         60 * defs->COUNTER_STRONG_MULT,
         {{CritDamageMult, 2}},
         {{Armor, 100}, {PercentDamageReduction, 0.4f}},
         true,
         {},
         ElementSystemTypes::Fire},
    };
    ogre.element = ElementSystemTypes::Nature;
    for (const Case& c : cases)
    {
        Begin(c.attacker, c.target);
        hero.element = c.element;
        AttackData attack = Attack(100);
        attack.isCrit = c.isCrit;
        attack.damageMods = c.mods;
        combat.ProcessOperation(attack);
        EXPECT_NEAR(500 - ogre.health, c.expected, 0.01f) << c.name;
    }
}

TEST_F(CombatTest, BothSidesChangeTheDamageAndGetTheirShare)
{
    Begin({{StatTypes::PercentLifesteal, 0.5f}}, {{StatTypes::Armor, 100}, {StatTypes::PercentDamageReflect, 0.1f}});
    std::string log;
    TestProcessor ofHero(log), ofOgre(log);
    combat.AddProcessor(ogre.GetEntityHandle(), ofOgre);
    combat.AddProcessor(hero.GetEntityHandle(), ofHero);
    combat.ProcessOperation(Attack(100));
    EXPECT_EQ(log, "out in ");
    EXPECT_EQ(damages, std::vector<float>{(50 + 10) * 2});
    EXPECT_EQ(ogre.health, 500 - 120);
    EXPECT_EQ(hero.health, 500 - 10 + 60);

    combat.ProcessOperation(
        HealData{.sourceHandle = hero.GetEntityHandle(), .targetHandle = ogre.GetEntityHandle(), .healAmount = 40});
    EXPECT_EQ(ogre.health, 400);
    combat.RemoveProcessor(ogre.GetEntityHandle(), ofOgre);
    combat.ProcessOperation(Attack(100));
    EXPECT_EQ(damages.back(), 60);

    battle.context.GetEntitySystem().RemoveFromPlay(hero.GetEntityHandle());
    combat.ProcessOperation(Attack(100));
    EXPECT_EQ(damages.size(), 2u);
}

TEST_F(CombatTest, AnExchangeWithoutEndIsCutOff)
{
    answers = true;
    combat.ProcessOperation(Attack(1));
    EXPECT_GT(damages.size(), 10u);
    EXPECT_LT(damages.size(), 100u);
    EXPECT_EQ(TestLog::Lines("Scripts answer each other without end").size(), 1u);
    answers = false;
    combat.ProcessOperation(Attack(7));
    EXPECT_EQ(damages.back(), 7);
}

TEST_F(CombatTest, OneEvasionSwallowsTheWholeHit)
{
    EvasionSystem evasion(battle.context);
    const auto evades = [&](std::uint32_t action, LogicStepTypes step) {
        return evasion.TryEvade(ogre.GetEntityHandle(), SkillContextHandle(action), step);
    };
    EXPECT_FALSE(evades(1, LogicStepTypes::Damage));
    Begin({}, {{StatTypes::PercentEvasion, 1}});
    EXPECT_FALSE(evades(1, LogicStepTypes::PlayVfx));
    EXPECT_TRUE(evades(1, LogicStepTypes::Damage));
    Begin({}, {});
    EXPECT_TRUE(evades(1, LogicStepTypes::ApplyStatusEffect));
    EXPECT_TRUE(evades(1, LogicStepTypes::PlayVfx));
    EXPECT_FALSE(evades(1, LogicStepTypes::PlaySound));
    EXPECT_FALSE(evades(2, LogicStepTypes::Damage));
    EXPECT_EQ(evasions, 1);
    battle.Tick();
    EXPECT_FALSE(evades(1, LogicStepTypes::Damage));
}

TEST_F(CombatTest, AHeroBlocksAsManyAsItCan)
{
    Begin({{StatTypes::Block, 2}}, {});
    const auto blocked = [&] {
        std::string names;
        for (const TestUnit* unit : {&ogre, &goblin, &bat})
            names += combat.CheckIsBlocked(unit->GetEntityHandle()) ? 'x' : '-';
        EXPECT_EQ(combat.GetEntitiesImBlocking(hero.GetEntityHandle()).size(), std::ranges::count(names, 'x'));
        return names;
    };
    const auto request = [&](const TestUnit& unit, bool block = true) {
        combat.ProcessOperation(BlockData{hero.GetEntityHandle(), unit.GetEntityHandle(), block});
    };
    const auto destroy = [&](const TestUnit& unit) {
        UnitDestroyedEvent::Fire(battle.context.GetEventHub(), unit.GetEntityHandle(), DestroyType::KilledInCombat, {});
    };
    hero.isInvisible = true;
    request(ogre);
    EXPECT_EQ(blocked(), "---");
    hero.isInvisible = false;
    for (const TestUnit* unit : {&ogre, &ogre, &goblin, &bat}) request(*unit);
    EXPECT_EQ(blocked(), "xx-");
    request(ogre, false);
    request(bat);
    EXPECT_EQ(blocked(), "-xx");
    destroy(goblin);
    EXPECT_EQ(blocked(), "--x");
    ogre.isBlockable = false;
    request(ogre);
    EXPECT_EQ(blocked(), "--x");
    destroy(hero);
    EXPECT_EQ(blocked(), "---");
}
