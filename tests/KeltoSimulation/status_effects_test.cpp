#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/Support.h"

using namespace sim;
using data::StatusCombatEffects, data::StatusEffectStackTiming;

namespace
{
struct StatusEffectsTest : testing::Test, HubListener
{
    StatusEffectsTest()
    {
        battle.context.GetEntitySystem().SetEntityInPlay(unit);
        unit.statusEffects = &effects;
        EventHub& hub = battle.context.GetEventHub();
        StatusEffectAppliedEvent::RegisterListener<&StatusEffectsTest::HandleApplied>(hub, this);
        StatusEffectRefreshedEvent::RegisterListener<&StatusEffectsTest::HandleRefreshed>(hub, this);
        StatusEffectExpiredEvent::RegisterListener<&StatusEffectsTest::HandleExpired>(hub, this);
        UnitStunnedEvent::RegisterListener<&StatusEffectsTest::HandleStunned>(hub, this);
        UnitMorphStateChangedEvent::RegisterListener<&StatusEffectsTest::HandleMorph>(hub, this);
    }

    // Makes an effect that gives 10 armour for each stack.
    data::StatusEffectsDataT Row(const char* id, StatusEffectStackTiming timing = {}, int cap = 3) const
    {
        data::StatusEffectsDataT row;
        row.Id = id;
        row.StackingCap = cap;
        row.StackingMode = timing;
        row.StatTypes = {StatTypes::Armor};
        row.StatValues = {10};
        row.StatValueVars = {""};
        return row;
    }

    void Apply(const StatusEffectDefinition& effect, int stacks, float duration)
    {
        effects.ApplyStatusEffect(effect, {.sourceEntity = unit.GetEntityHandle()}, stacks, duration);
    }

    // Runs half a tick longer, so that rounding errors don't matter.
    void RunUntil(float time)
    {
        while (battle.context.GetTimeSystem().ElapsedSimTime() < time + 0.025f)
        {
            battle.Tick();
            effects.UpdateActivity();
        }
    }

    float Armor() const { return unit.stats.GetBasicStat(StatTypes::Armor); }
    std::string TakeLog() { return std::exchange(log, {}); }

    void HandleApplied(IUnit&, StatusEffectApplication& app) { log += "+" + app.GetDefinition().Id + " "; }
    void HandleRefreshed(IUnit&, StatusEffectApplication& app)
    {
        log += "~" + app.GetDefinition().Id + " ";
        for (int i = 0; i < 2 && isContagious; i++) Apply(app.GetDefinition(), 1, 5);
    }
    void HandleExpired(IUnit&, StatusEffectApplication& app)
    {
        log += "-" + app.GetDefinition().Id + " ";
        if (renewed) Apply(*std::exchange(renewed, nullptr), 1, 5);
    }
    void HandleStunned(IUnit&, bool stunned) { log += stunned ? "stunned " : "free "; }
    void HandleMorph(IUnit&, const std::string& morphId) { log += "[" + morphId + "] "; }

    TestBattle battle;
    TestUnit unit{EntityType::Creep, HostilityGroup::EnemyGroupA};
    StatusEffectManager effects{unit, battle.context};
    const StatusEffectDefinition* renewed = nullptr; // applied again when the next one expires
    bool isContagious = false;
    std::string log;
};
} // namespace

TEST_F(StatusEffectsTest, RefreshingStacksEndTogether)
{
    const StatusEffectDefinition effect(battle.context, Row("a"));
    for (const float nothing : {0.0f, 1e-8f}) Apply(effect, 1, nothing);
    Apply(effect, 0, 1);
    EXPECT_FALSE(effects.IsAffectedBy(effect));

    Apply(effect, 1, 4);
    RunUntil(1);
    Apply(effect, 1, 2); // the stacks never end sooner than before
    RunUntil(3.8f);
    EXPECT_EQ(Armor(), 20);
    Apply(effect, 5, 2); // up to the cap
    EXPECT_EQ(effects.GetStackCount(effect), 3);
    Apply(effect, 1, 3); // no stack is added, but all last longer
    RunUntil(6.6f);
    EXPECT_EQ(Armor(), 30);
    RunUntil(7);
    EXPECT_EQ(Armor(), 0);
    EXPECT_EQ(log, "+a ~a ~a ~a -a ");
}

TEST_F(StatusEffectsTest, IndependentStacksEndOneByOne)
{
    const StatusEffectDefinition effect(battle.context, Row("a", StatusEffectStackTiming::Independent));
    Apply(effect, 1, 3);
    Apply(effect, 1, 1);
    Apply(effect, 1, 2);
    for (const float time : {0.5f, 1.5f, 2.5f, 3.5f})
    {
        RunUntil(time);
        EXPECT_EQ(Armor(), 10 * std::round(3 - time + 0.1f)) << time;
    }
    EXPECT_EQ(TakeLog(), "+a -a ");

    Apply(effect, 2, -1);
    effects.ModifyStatusDuration(effect, -100);
    RunUntil(100);
    EXPECT_EQ(Armor(), 20);
    effects.RemoveStatusEffectStacks(effect, 2);
    EXPECT_EQ(Armor(), 0);
    EXPECT_TRUE(effects.IsAffectedBy(effect));
    RunUntil(100.1f);
    EXPECT_FALSE(effects.IsAffectedBy(effect));
}

TEST_F(StatusEffectsTest, TheirDurationDoesntDependOnTheirStart)
{
    const StatusEffectDefinition slow(battle.context, Row("slow"));
    for (int run = 0; run < 200; run++)
    {
        Apply(slow, 1, 3);
        int ticks = 0;
        for (; effects.IsAffectedBy(slow); ticks++)
        {
            battle.Tick();
            effects.UpdateActivity();
        }
        ASSERT_EQ(ticks, 60) << run;
        battle.Tick(run % 7);
    }
}

TEST_F(StatusEffectsTest, EachStackTakesAwayWhatItBrought)
{
    const auto* ember = battle.gameData.GetItem<SO_HeroData>("hero_ember_mage");
    const HeroSnapshot weak{.Id = "hero_ember_mage", .Level = 1, .Evo = 1, .Skill = 1};
    const HeroSnapshot strong{.Id = "hero_ember_mage", .Level = 1, .Evo = 1, .Skill = 5};
    TestUnit a(EntityType::Hero, HostilityGroup::PlayerGroupA, {&weak, ember});
    TestUnit b(EntityType::Hero, HostilityGroup::PlayerGroupA, {&strong, ember});
    for (TestUnit* hero : {&a, &b}) battle.context.GetEntitySystem().SetEntityInPlay(*hero);
    const float ofA = *battle.context.GetVarSystem().TryGetFloatVar("ability_power", weak);
    const float ofB = *battle.context.GetVarSystem().TryGetFloatVar("ability_power", strong);
    ASSERT_NE(ofA, ofB);

    auto row = Row("a", StatusEffectStackTiming::Independent);
    row.StatValueVars = {"ability_power"};
    const StatusEffectDefinition effect(battle.context, row);
    effects.ApplyStatusEffect(effect, {.sourceEntity = a.GetEntityHandle()}, 2, 1);
    effects.ApplyStatusEffect(effect, {.sourceEntity = b.GetEntityHandle()}, 1, 2);
    EXPECT_FLOAT_EQ(Armor(), 2 * ofA + ofB);
    RunUntil(1.5f);
    EXPECT_FLOAT_EQ(Armor(), ofB);
    RunUntil(2.5f);
    EXPECT_EQ(Armor(), 0);
}

TEST_F(StatusEffectsTest, ImmunityBlocksStuns)
{
    StatusEffectLibrary& library = battle.context.GetStatusEffectLibrary();
    const auto& stun = library.MakeCustomDefinition({}, StatusCombatEffects::Stun);
    const auto& immunity = library.MakeCustomDefinition({}, StatusCombatEffects::StunImmunity);
    Apply(stun, 1, 5);
    EXPECT_TRUE(effects.IsStunned());
    effects.RemoveStatusEffect(stun);
    EXPECT_EQ(TakeLog(), "+ stunned free - ");
    Apply(immunity, 1, 1);
    Apply(stun, 1, 5);
    EXPECT_FALSE(effects.IsStunned());
    RunUntil(2);
    EXPECT_TRUE(effects.IsStunned());
    EXPECT_EQ(TakeLog(), "+ + - ");
}

TEST_F(StatusEffectsTest, SomeOutlastDeath)
{
    auto row = Row("b");
    row.CombatEffects = StatusCombatEffects::PersistDeath | StatusCombatEffects::Unblockable;
    const StatusEffectDefinition mortal(battle.context, Row("a")), lasting(battle.context, row);
    Apply(mortal, 1, -1);
    Apply(lasting, 1, -1);
    effects.RemoveAllStatusEffects(false);
    EXPECT_EQ(TakeLog(), "+a +b -a ");
    EXPECT_EQ(Armor(), 10);
    EXPECT_TRUE(effects.CombatFlagActive(StatusCombatEffects::Unblockable));
    unit.health = 0;
    Apply(mortal, 1, 1);
    EXPECT_FALSE(effects.IsAffectedBy(mortal));
    effects.RemoveAllStatusEffects(true);
    EXPECT_EQ(Armor(), 0);
    EXPECT_EQ(TakeLog(), "-b ");
}

TEST_F(StatusEffectsTest, TheLatestDecidesOnTheLookAndTheOldestOnTheTimer)
{
    auto a = Row("a"), b = Row("b");
    a.MorphId = "wolf";
    b.MorphId = "bear";
    a.DisplayAsTimer = b.DisplayAsTimer = true;
    a.Tags = "good|shape of old";
    b.Tags = "good | shape";
    const StatusEffectDefinition wolf(battle.context, a), bear(battle.context, b);
    EXPECT_FALSE(effects.GetTimerPercent());
    Apply(wolf, 1, 4);
    RunUntil(1);
    Apply(bear, 1, 2);
    EXPECT_NEAR(*effects.GetTimerPercent(), 0.75f, 0.02f);
    EXPECT_TRUE(effects.HasEffectWithTag("shapeofold"));
    effects.ExpireMostRecentForAnyMatchedTag({"good", "shape"}, 1);
    effects.RemoveStacksForAnyMatchedTag({"good"}, -1);
    RunUntil(1.1f);
    EXPECT_EQ(log, "+a [wolf] +b [bear] [wolf] -b [] -a ");
}

TEST_F(StatusEffectsTest, ListenersMayRenewWhatIsAboutToEnd)
{
    const StatusEffectDefinition a(battle.context, Row("a")), b(battle.context, Row("b"));
    for (const auto* effect : {&a, &b}) Apply(*effect, 1, 1);
    renewed = &b;
    RunUntil(2);
    EXPECT_TRUE(effects.IsAffectedBy(b));
    EXPECT_EQ(Armor(), 10);
    renewed = &a;
    effects.RemoveAllStatusEffects(true);
    EXPECT_EQ(log, "+a +b -a ~b -b +a ");
    EXPECT_EQ(Armor(), 10);
}

TEST_F(StatusEffectsTest, OnesThatRenewEachOtherAreCutOff)
{
    const StatusEffectDefinition plague(battle.context, Row("a"));
    Apply(plague, 1, 5);
    isContagious = true;
    Apply(plague, 1, 5);
    EXPECT_LT(log.size(), 200u);
    EXPECT_EQ(TestLog::Lines("Scripts answer each other without end").size(), 1u);
    isContagious = false;
    Apply(plague, 1, 5);
    EXPECT_TRUE(log.ends_with("~a "));
}

TEST_F(StatusEffectsTest, MistakesAreReported)
{
    const StatusEffectLibrary& library = battle.context.GetStatusEffectLibrary();
    EXPECT_TRUE(library.GetStatusEffectDefinition("status_burn")->PassiveSkillLogic);
    EXPECT_EQ(TestLog::Complaints(), "");
    EXPECT_FALSE(library.GetStatusEffectDefinition("status_unheard_of", "goblin_attack"));
    EXPECT_EQ(TestLog::Lines("Status effect id does not exist").at(0).Field("context"), "goblin_attack");

    auto row = Row("a");
    row.StatTypes = {StatTypes::Armor, StatTypes::None, StatTypes::Armor, static_cast<StatTypes>(99)};
    row.StatValues = {10, 20, 30, 40};
    row.StatValueVars = {"", "", "", ""};
    const StatusEffectDefinition twice(battle.context, row);
    Apply(twice, 1, 1);
    EXPECT_EQ(Armor(), 10);
    EXPECT_EQ(TestLog::Lines("A status effect has the same stat type defined multiple times").size(), 1u);
}
