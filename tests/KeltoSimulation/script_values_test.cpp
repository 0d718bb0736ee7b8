#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoSimulation/skills/ScriptValues.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/Support.h"

using namespace sim;
using data::EntityContextVariables, data::ValueSources;

namespace
{
struct TestSkill : ISkill
{
    bool IsActive() const override { return true; }
    SkillHandle GetSkillHandle() const override { return SkillHandle(1); }
    EntityHandle GetOwnerHandle() const override { return owner; }
    EntityHandle GetSourceEntityHandle() const override { return source; }
    const SkillData& GetSkillData() const override { return data; }

    EntityHandle owner, source;
    SkillData data;
};

struct ScriptValuesTest : testing::Test
{
    ScriptValuesTest()
    {
        mage.position = {3, 4, 0};
        battle.context.GetEntitySystem().SetEntityInPlay(mage);
        battle.context.GetEntitySystem().SetEntityInPlay(goblin);
        skill.owner = skill.source = mage.GetEntityHandle();
        skill.data.SkillProfile = data::SkillProfiles::HeroAbility;
        skill.data.DeclaredVariables = {{"hits", 2}, {"hits", 3}};
        values.Start(skill, SkillContextHandle(1));
        values.PushEntityVar(EntityContextVariables::AttackedEntity, goblin.GetEntityHandle());
    }

    std::optional<float> StateOf(EntityContextVariables entity, data::ExposedFloatEntityState state)
    {
        return values.TryGetFloatValueEntry(
            {.Mode = ValueSources::EntityState, .EntityTarget = entity, .EntityState = state});
    }

    std::optional<float> Variable(ValueSources source, const std::string& name)
    {
        return values.TryGetFloatValueEntry({.Mode = source, .VariableName = name});
    }

    TestBattle battle;
    const HeroSnapshot snapshot{.Id = "hero_ember_mage", .Level = 1, .Ascension = 2, .Evo = 1, .Skill = 4};
    TestUnit mage{EntityType::Hero,
                  HostilityGroup::PlayerGroupA,
                  {&snapshot, battle.gameData.GetItem<SO_HeroData>("hero_ember_mage")}};
    TestUnit goblin{EntityType::Creep, HostilityGroup::EnemyGroupA};
    TestSkill skill;
    ScriptValues values{battle.context};
};
} // namespace

TEST_F(ScriptValuesTest, VariablesGoBackToWhatTheyWere)
{
    const auto attacked = EntityContextVariables::AttackedEntity;
    values.PushEntityVar(attacked, mage.GetEntityHandle());
    values.PushEntityVar(attacked, {});
    EXPECT_EQ(values.GetActiveEntityVar<IUnit>(attacked), &mage);
    for (TestUnit* now : {&goblin, static_cast<TestUnit*>(nullptr), static_cast<TestUnit*>(nullptr)})
    {
        values.PopEntityVar(attacked);
        EXPECT_EQ(values.GetActiveEntityVar<IUnit>(attacked), now);
    }

    // Setting a variable again replaces its value: a script may do so at each interval, for hours.
    for (const TestUnit* unit : {&mage, &goblin})
        values.SetEntityVar(EntityContextVariables::EntityVarA, unit->GetEntityHandle());
    EXPECT_EQ(values.GetActiveEntityVar<IUnit>(EntityContextVariables::EntityVarA), &goblin);
    values.PopEntityVar(EntityContextVariables::EntityVarA);
    EXPECT_EQ(values.GetActiveEntityVar<IUnit>(EntityContextVariables::EntityVarA), nullptr);

    EXPECT_EQ(values.GetFloatVar("hits"), 2);
    values.PushFloatVar("hits", 7);
    values.SetFloatVar("hits", 8);
    EXPECT_EQ(Variable(ValueSources::LocalVariable, "hits"), 8);
    values.PopFloatVar("hits");
    EXPECT_EQ(values.GetFloatVar("hits"), 2);
    EXPECT_EQ(values.GetFloatVar("unheard_of"), 0);
}

TEST_F(ScriptValuesTest, ReadsHeroesAndUnitsThatLeft)
{
    using enum data::ExposedFloatEntityState;
    const auto owner = EntityContextVariables::OwnerEntity, attacked = EntityContextVariables::AttackedEntity;
    EXPECT_EQ(Variable(ValueSources::SkillProfileVariable, "hero_skill"), 4);
    EXPECT_EQ(Variable(ValueSources::SkillProfileVariable, "ability_power"),
              battle.context.GetVarSystem().TryGetFloatVar("ability_power", snapshot));
    const FloatValueEntry distance{
        .Mode = ValueSources::Distance, .EntityTarget = owner, .EntityForDistanceCalculation = attacked};
    goblin.health = 25;
    EXPECT_EQ(StateOf(attacked, PercentHp), 0.25f);

    battle.context.GetEntitySystem().RemoveFromPlay(goblin.GetEntityHandle());
    EXPECT_EQ(StateOf(attacked, MaxHp), 100);
    EXPECT_EQ(StateOf(attacked, CurrentHp), 0);
    EXPECT_EQ(StateOf(attacked, PercentHp), std::nullopt);
    EXPECT_EQ(values.TryGetFloatValueEntry(distance), 5);
    values.PopEntityVar(attacked);
    EXPECT_EQ(StateOf(attacked, MaxHp), std::nullopt);
    EXPECT_EQ(values.TryGetFloatValueEntry(distance), std::nullopt);
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(ScriptValuesTest, ConditionsOnWhatAnEntityIsntAreFalse)
{
    using enum data::ExposedBoolEntityState;
    const data::HeroDataT& row = *mage.GetHero().HeroData;
    const auto check = [&](data::ExposedBoolEntityState state, EntityContextVariables entity) {
        return values.TryGetBoolValueEntry({.Mode = ValueSources::EntityState,
                                            .EntityTarget = entity,
                                            .EntityToCompareWith = EntityContextVariables::SourceEntity,
                                            .EntityState = state,
                                            .RoleForCompare = row.Role,
                                            .DataIdToCompare = "test_unit",
                                            .HeroFamilyIdToCompare = row.FamilyId});
    };
    goblin.airGround = data::AirGroundTypes::Aerial;
    for (const auto state : {IsGrounded, IsAllyTo, IsRole, HasHeroFamilyId, HasDataId})
    {
        EXPECT_EQ(check(state, EntityContextVariables::OwnerEntity), true)
            << data::EnumNameExposedBoolEntityState(state);
        EXPECT_EQ(check(state, EntityContextVariables::AttackedEntity), state == HasDataId);
        EXPECT_EQ(check(state, EntityContextVariables::HeroSold), false);
    }
    EXPECT_EQ(values.TryGetBoolValueEntry({.Mode = ValueSources::Static}), std::nullopt);
}
