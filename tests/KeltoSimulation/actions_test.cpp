#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoSimulation/skills/EntityAction.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/ActionController.h"
#include "tests/KeltoSimulation/TestField.h"
#include "tests/support/Support.h"
#include <deque>

using namespace sim;
using data::ActionSlots, data::EntityContextVariables, data::LogicEventTypes, data::ValueSources;

namespace
{
constexpr auto anyElement = data::UnitElementFilters::Everything;
constexpr auto anyRole = data::HeroRoleFilters::Everything;

// A hero with one more action, which only does what its test asks for.
struct ActionsTest : testing::Test, HubListener
{
    ActionsTest()
    {
        EventHub& hub = field.context.GetEventHub();
        ActionPrepEvent::RegisterListener<&ActionsTest::Note<'P'>>(hub, this);
        ActionBufferedEvent::RegisterListener<&ActionsTest::Note<'B'>>(hub, this);
        ActionWindupEvent::RegisterListener<&ActionsTest::Note<'W'>>(hub, this);
        ActionCastEvent::RegisterListener<&ActionsTest::Note<'C'>>(hub, this);
        ActionCompletedEvent::RegisterListener<&ActionsTest::Note<'E'>>(hub, this);
        ActionInterruptedEvent::RegisterListener<&ActionsTest::Note<'I'>>(hub, this);
    }

    template <char letter>
    void Note(SkillHandle skill, SkillContextHandle)
    {
        if (action && action->GetSkillHandle().IsValid() && skill == action->GetSkillHandle()) events += letter;
    }

    // Deploys the hero again, with the current script.
    void Enter()
    {
        hero.Destroy(DestroyType::Cleanup);
        action.emplace(field.context, hero, script);
        field.Deploy({3, 7}, data::Facing::EAST);
    }

    // Runs the action, and returns its events, with a | before each update.
    std::string Play(int updates, float dt)
    {
        events.clear();
        action->Execute();
        for (int i = 0; i < updates; i++)
        {
            events += '|';
            action->Update(dt);
        }
        return events;
    }

    template <class Step>
    const LogicStepData* Make(Step step)
    {
        return &steps.emplace_back(LogicStepData{.Data = std::move(step)});
    }

    void On(LogicEventTypes event, LogicSequence sequence) { script.EventSteps[event] = std::move(sequence); }

    // Makes a step that takes this much of the unit's health, regardless of armour.
    const LogicStepData* Hurt(EntityContextVariables target, FloatValueEntry amount)
    {
        return Make(DamageStepData{.DamageCalcType = data::DamageCalculationTypes::Custom,
                                   .Target = target,
                                   .CustomValue = std::move(amount),
                                   .Mods = {{data::DamageModifiers::ArmorPierce, {.StaticValue = 1}}}});
    }

    Field field;
    HeroUnit& hero = field.player.GetAllHeroInfo()[0]->GetHeroSpawnInstance();
    std::deque<LogicStepData> steps;
    ActionData script;
    std::optional<EntityAction> action;
    std::string events;
};
} // namespace

TEST_F(ActionsTest, PhasesTakeTheirTime)
{
    struct Case
    {
        ActionPhaseData phases;
        float dt;
        std::string events;
    };
    const Case cases[] = {
        {{.WindupDuration = 0.25f, .BackswingDuration = 0.25f}, 0.125f, "P|W|C||E"},
        {{.WindupDuration = 0.25f, .BackswingDuration = 0.25f}, 2, "P|WCE|||"},
        {{.WindupDuration = 0.5f, .CastPointCount = 3, .CastPointIntervals = {0.5f, 0.5f}}, 0.5f, "P|WC|C|CE|"},
        {{.WindupDuration = 0.5f, .CastPointCount = 3, .CastPointIntervals = {0.5f, 0.5f, 0}}, 0.5f, "P|WC|C|C|E"},
    };
    for (const Case& c : cases)
    {
        script.PhaseData = c.phases;
        Enter();
        EXPECT_EQ(Play(4, c.dt), c.events);
    }
    script.Cooldown = {.UseSkillProfileVariable = true, .VariableName = "ability_duration"}; // 6 seconds
    Enter();
    action->GetPhaseController().SetSpeedSource([] { return 2.0f; });
    EXPECT_EQ(Play(4, 0.25f), "P|WC|C|C|E");
    EXPECT_EQ(Play(1, 6), "|");
    EXPECT_EQ(Play(1, 0.1f), "P|W");
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(ActionsTest, AnActionMayWaitForTargets)
{
    script.RequiredCastTargets = 1;
    script.TargetingRadius = 1;
    script.TargetFilteringData = {.UnitTypeTargeting = data::UnitTypeTargetOptions::Creep,
                                  .UnitElementFiltering = anyElement};
    script.MaxCastTargets.RawValue = 1;
    script.PhaseData = {.MaximumBufferDuration = 0.5f,
                        .WindupDuration = 0.25f,
                        .UseTargetingBuffer = true,
                        .RequireTargetsThroughWindup = true};
    On(LogicEventTypes::OnCastPerCastTarget, {Hurt(EntityContextVariables::CastTargetEntity, {.StaticValue = 30})});
    Enter();
    field.Run(0.1f);
    EXPECT_EQ(Play(3, 0.25f), "P|B|I|"); // no target came

    CreepUnit& ogre = field.Spawn("enemy_ogre");
    ogre.TryMovePos({-2.5f, 2}, true);
    field.Run(0.1f);
    const float health = ogre.GetCurrentHealth();
    EXPECT_EQ(Play(2, 0.125f), "P|W|C");
    EXPECT_LT(ogre.GetCurrentHealth(), health);
    action->Interrupt();

    action->Update(1);
    EXPECT_EQ(Play(1, 0.125f), "P|W");
    ogre.Destroy(DestroyType::KilledInCombat);
    EXPECT_EQ(events, "P|WI");

    script.IsAutocast = true;
    Enter();
    EXPECT_EQ(Play(1, 1), "P|WCE"); // autocast actions don't wait
}

TEST_F(ActionsTest, AnActionThatKillsItsHeroIsOver)
{
    script.PhaseData = {.CastPointCount = 3};
    On(LogicEventTypes::OnCast, {Hurt(EntityContextVariables::OwnerEntity, {.StaticValue = 1e6f}),
                                 Make(CustomActionStepData{.ActionToPerform = ActionSlots::SpecialActionA})});
    On(LogicEventTypes::OnEnd, {Make(CustomActionStepData{.ActionToPerform = ActionSlots::SpecialActionA,
                                                          .ExecutionType = data::CustomActionExecutionTypes::Force})});
    auto ownAction = std::make_unique<EntityAction>(field.context, hero, script);
    const EntityAction& own = *ownAction;
    hero.GetActionControl().RegisterAction(ActionSlots::SpecialActionA, std::move(ownAction));
    field.Deploy({3, 7}, data::Facing::EAST);
    hero.GetActionControl().ForceAction(ActionSlots::SpecialActionA);
    EXPECT_TRUE(own.IsActive());
    field.Run(0.1f);
    EXPECT_TRUE(hero.IsDead());
    EXPECT_FALSE(own.IsActive());
    EXPECT_EQ(hero.GetActionControl().GetCurrentAction(),
              hero.GetActionControl().GetCurrentlyAssignedAction(ActionSlots::Death));
    field.Run(2);
    EXPECT_FALSE(hero.IsInPlay());
    EXPECT_EQ(field.context.GetSkillContextSystem().GetActiveSkill(own.GetSkillHandle()), nullptr);
    EXPECT_EQ(&field.context.GetSkillContextSystem().GetSkillData(own.GetSkillHandle()), &script);
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(ActionsTest, AQueuedActionComesNext)
{
    script.PhaseData.WindupDuration = 0.5f;
    ActionController& control = hero.GetActionControl();
    for (const ActionSlots slot : {ActionSlots::SpecialActionA, ActionSlots::SpecialActionB})
        control.RegisterAction(slot, std::make_unique<EntityAction>(field.context, hero, script));
    const IAction* first = control.GetCurrentlyAssignedAction(ActionSlots::SpecialActionA);
    const IAction* second = control.GetCurrentlyAssignedAction(ActionSlots::SpecialActionB);
    field.Deploy({3, 7}, data::Facing::EAST);
    for (const bool isInterrupted : {false, true})
    {
        control.ForceAction(ActionSlots::SpecialActionA);
        control.QueueAction(ActionSlots::SpecialActionB);
        field.Run(0.2f);
        EXPECT_EQ(control.GetCurrentAction(), first);
        if (isInterrupted) control.Interrupt();
        field.Run(0.5f);
        EXPECT_EQ(control.GetCurrentAction() == second, !isInterrupted);
        field.Run(1);
        EXPECT_EQ(control.GetCurrentAction(), nullptr);
    }
}

TEST_F(ActionsTest, AHeroKilledByAnInterruptionFalls)
{
    On(LogicEventTypes::OnEnd, {Hurt(EntityContextVariables::OwnerEntity, {.StaticValue = 1e6f})});
    script.PhaseData.WindupDuration = 1;
    ActionController& control = hero.GetActionControl();
    control.RegisterAction(ActionSlots::SpecialActionA, std::make_unique<EntityAction>(field.context, hero, script));
    field.Deploy({3, 7}, data::Facing::EAST);
    control.ForceAction(ActionSlots::SpecialActionA);
    control.ForceAction(ActionSlots::BasicAttack, {.IgnoreReqs = true});
    EXPECT_TRUE(hero.IsDead());
    const IAction* fall = control.GetCurrentlyAssignedAction(ActionSlots::Death);
    EXPECT_EQ(control.GetCurrentAction(), fall);

    // The player may not have seen the fall yet, and still try to use the ability.
    hero.GetCoreAbility()->SetManaPercent(1);
    EXPECT_FALSE(hero.TryUseAbility());
    control.ForceAction(ActionSlots::BasicAttack); // as a script may want it to
    EXPECT_EQ(control.GetCurrentAction(), fall);
}

TEST_F(ActionsTest, EndlessRecursionIsCutOff)
{
    On(LogicEventTypes::OnSkillCalculateCritChance,
       {Make(CustomActionStepData{.ActionToPerform = ActionSlots::SpecialActionA,
                                  .ExecutionType = data::CustomActionExecutionTypes::Force})});
    hero.GetActionControl().RegisterAction(ActionSlots::SpecialActionA,
                                           std::make_unique<EntityAction>(field.context, hero, script));
    field.Deploy({3, 7}, data::Facing::EAST);
    struct Counter : HubListener
    {
        void Count(SkillHandle, SkillContextHandle) { count++; }
        int count = 0;
    } counter;
    ActionPrepEvent::RegisterListener<&Counter::Count>(field.context.GetEventHub(), &counter);
    hero.GetActionControl().ForceAction(ActionSlots::SpecialActionA);
    EXPECT_EQ(TestLog::Lines("Scripts answer each other without end").size(), 1u);
    EXPECT_EQ(counter.count, 1);
}

TEST_F(ActionsTest, AScriptActsOnTheTargetsItFinds)
{
    const auto acquired = EntityContextVariables::AcquiredTargetEntity;
    const auto state = [&](data::ExposedFloatEntityState which) {
        return FloatValueEntry{.Mode = ValueSources::EntityState, .EntityTarget = acquired, .EntityState = which};
    };
    const FloatValueEntry hits{.Mode = ValueSources::LocalVariable, .VariableName = "hits"};
    const auto set = [&](data::VariableOperations operation, float value) {
        return Make(VariableStepData{.VariableName = "hits", .Operation = operation, .Value = {.StaticValue = value}});
    };
    AcquireTargetsThenDoData closest{.PivotTarget = EntityContextVariables::OwnerEntity, .CircleShapeRadius = 3};
    closest.TargetingFilterData = {.UnitTypeTargeting = data::UnitTypeTargetOptions::Creep,
                                   .UnitElementFiltering = anyElement,
                                   .TargetingPriority = data::PriorityType::ClosestToPosition,
                                   .ReferencePosition = EntityContextVariables::OwnerEntity,
                                   .MaxTargets = {.RawValue = 2}};
    IfThenDoStepData ifWounded{.ValueA = state(data::ExposedFloatEntityState::PercentHp),
                               .CompareType = data::DataProcessorCompareTypes::LessThan,
                               .ValueB = {.StaticValue = 1}};
    ifWounded.Then = {Hurt(acquired, {.StaticValue = 1e6f})};
    ifWounded.Else = {set(data::VariableOperations::AddWith, 1), Hurt(acquired, hits)};
    closest.Do = {Make(ifWounded)};
    script.DeclaredVariables = {{"hits", 9}};
    On(LogicEventTypes::OnCast,
       {set(data::VariableOperations::DivideBy, 0), Make(closest), Make(ProjectileSpawnStepData())});
    On(LogicEventTypes::OnSkillKilledUnit, {set(data::VariableOperations::SetTo, 20)});
    Enter();
    field.context.SeedRandomizer(1); // no critical hits

    CreepUnit* ogres[3];
    for (int i = 0; i < 3; i++)
    {
        ogres[i] = &field.Spawn("enemy_ogre");
        ogres[i]->TryMovePos({-1.5f + static_cast<float>(i) * 0.7f, 2}, true);
    }
    ogres[0]->ApplyDamage(1);
    const float health = ogres[1]->GetCurrentHealth();
    EXPECT_EQ(Play(1, 1), "P|WCE");
    EXPECT_TRUE(ogres[0]->IsDead());
    // The first ogre's death has set `hits` before the second one is hurt.
    const float damage = health - ogres[1]->GetCurrentHealth();
    EXPECT_GE(damage, 21 * 0.5f);
    EXPECT_LE(damage, 21 * 2);
    EXPECT_EQ(ogres[2]->GetCurrentHealth(), health);
    action->Update(1);
    Play(1, 1);
    EXPECT_EQ(TestLog::Lines("Failed to find projectile def").size(), 2u);
}

TEST_F(ActionsTest, ABattleSurvivesAnEndlessKnockback)
{
    AcquireTargetsThenDoData all{.PivotTarget = EntityContextVariables::OwnerEntity, .CircleShapeRadius = 3};
    all.TargetingFilterData = {.UnitTypeTargeting = data::UnitTypeTargetOptions::Creep,
                               .UnitElementFiltering = anyElement,
                               .MaxTargets = {.RawValue = 9}};
    all.Do = {
        Make(ApplyKnockbackStepData{.KnockbackSpeedValue = {.StaticValue = std::numeric_limits<float>::infinity()},
                                    .Target = EntityContextVariables::AcquiredTargetEntity})};
    On(LogicEventTypes::OnCast, {Make(all)});
    Enter();
    CreepUnit& ogre = field.Spawn("enemy_ogre");
    ogre.TryMovePos({-1.5f, 2}, true);
    Play(1, 1);
    field.Run(0.1f);
    EXPECT_GT(Distance(ogre.GetPosition(), hero.GetPosition()), 10);
}

// The script passes on these amounts; armor and the like are applied later.
TEST_F(ActionsTest, AmountsAreSharesOfAttackAndHealth)
{
    using enum data::DamageCalculationTypes;
    using Heal = data::HealingCalculationTypes;
    const auto owner = EntityContextVariables::OwnerEntity;
    On(LogicEventTypes::OnCast,
       {Make(DamageStepData{.DamageCalcType = AttackDamage, .MultiplierValue = {.StaticValue = 1.5f}, .Target = owner}),
        Make(DamageStepData{
            .DamageCalcType = PercentOfTargetMaxHP, .Target = owner, .CustomValue = {.StaticValue = 0.25f}}),
        Make(HealStepData{.HealCalcType = Heal::AttackDamage, .Multiplier = 0.5f, .Target = owner}),
        Make(HealStepData{.HealCalcType = Heal::PercentTargetMaxHp, .PercentOfMaxHP = 0.1f, .Target = owner})});
    Enter();
    struct Amounts : HubListener
    {
        void Hurt(const AttackData& attack, float) { all.push_back(attack.damage); }
        void Heal(const HealData& heal, float) { all.push_back(heal.healAmount); }
        std::vector<float> all;
    } amounts;
    AttackOperationResolvedEvent::RegisterListener<&Amounts::Hurt>(field.context.GetEventHub(), &amounts);
    HealOperationResolvedEvent::RegisterListener<&Amounts::Heal>(field.context.GetEventHub(), &amounts);
    Play(1, 1);
    const float attack = hero.GetStats().GetCompositeValue(CompositeStatTypes::TotalAttackDamage);
    const float health = hero.GetStats().GetCompositeValue(CompositeStatTypes::TotalHealth);
    EXPECT_EQ(amounts.all, (std::vector<float>{attack * 1.5f, health * 0.25f, attack * 0.5f, health * 0.1f}));

    On(LogicEventTypes::OnCast, {Make(ManaStepData{.Target = owner, .ManaAmountVariable = {.StaticValue = 30}})});
    Enter();
    const int mana = hero.GetCoreAbility()->GetCurMana();
    Play(1, 1);
    EXPECT_EQ(hero.GetCoreAbility()->GetCurMana(), mana + 30);
}

TEST_F(ActionsTest, ResponsesTriggerNoResponses)
{
    DamageStepData answer{.DamageCalcType = data::DamageCalculationTypes::Custom,
                          .Target = EntityContextVariables::AttackedEntity,
                          .CustomValue = {.StaticValue = 100},
                          .ContextTagTypes = data::ContextTagTypes::ResponseEffect};
    On(LogicEventTypes::OnCast, {Hurt(EntityContextVariables::OwnerEntity, {.StaticValue = 100})});
    On(LogicEventTypes::OnSkillAttackedEntity, {Make(answer)});
    On(LogicEventTypes::OnProcessSkillDamage,
       {Make(VariableStepData{.VariableName = "processed_damage", .Value = {.StaticValue = -5}})});
    Enter();
    struct Counter : HubListener
    {
        void Count(const AttackData&, float damage) { damages.push_back(damage); }
        std::vector<float> damages;
    } counter;
    AttackOperationResolvedEvent::RegisterListener<&Counter::Count>(field.context.GetEventHub(), &counter);
    Play(1, 1);
    EXPECT_EQ(counter.damages, (std::vector<float>{0, 0}));
}

TEST_F(ActionsTest, AScriptAddsAndRemovesStatusEffects)
{
    using enum data::ApplyStatusEffectModes;
    ApplyStatusEffectStepData step{.StatusEffectSelector = {.SelectedId = "status_slow"},
                                   .Target = EntityContextVariables::OwnerEntity,
                                   .Duration = {.StaticValue = 1},
                                   .Stacks = {.StaticValue = 1},
                                   .StatusEffectRemovalCount = {.StaticValue = 1}};
    step.Tags = {"slow"};
    const StatusEffectDefinition& slow =
        *field.context.GetStatusEffectLibrary().GetStatusEffectDefinition("status_slow");
    On(LogicEventTypes::OnWindupStart, {Make(step)});
    for (const auto mode : {RemoveSpecific, RemoveByTags})
    {
        step.Mode = mode;
        On(LogicEventTypes::OnCast, {Make(step)});
        script.PhaseData.WindupDuration = 1;
        Enter();
        Play(1, 0.5f);
        EXPECT_EQ(hero.GetStatusEffects().GetStackCount(slow), 1);
        action->Update(0.5f);
        EXPECT_EQ(hero.GetStatusEffects().GetStackCount(slow), 0);
    }
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(ActionsTest, HeroesGainManaAndSpendItOnCasts)
{
    script.UsesMana = true;
    script.ManaConfig = {.StaticManaCost = 100, .ManaPerSecond = 10, .ManaPerAttackReceived = 5};
    Enter();
    const float factor = hero.GetStatValue(StatTypes::ManaRegenMult);
    ASSERT_GT(factor, 0);
    EXPECT_EQ(Play(1, 1), "|");
    EXPECT_EQ(action->GetCurMana(), ToInteger(10 * factor));
    action->SetManaVal(0);
    hero.ApplyDamage(1);
    hero.Heal(1);
    EXPECT_EQ(action->GetCurMana(), ToInteger(5 * factor));
    action->SetManaCapPercent(0.5f);
    action->GiveMana(1000);
    EXPECT_EQ(action->ManaProgressPercent(), 0.5f);
    action->BurnMana(1000);
    EXPECT_EQ(action->GetCurMana(), 0);
    action->SetManaPercent(1);
    EXPECT_EQ(Play(1, 0), "P|");
    action->Update(0.01f);
    EXPECT_EQ(events, "P|WCE");
    EXPECT_LT(action->GetCurMana(), 1);

    script.ManaConfig = {
        .StaticManaCost = 10, .ManaPerSecond = 100, .ConvertManaToCharges = true, .RequireChargeToCast = true};
    script.MaxCharges.RawValue = 2.9f;
    Enter();
    SkillContextSystem& skills = field.context.GetSkillContextSystem();
    for (int i = 0; i < 5; i++) action->Update(1);
    EXPECT_EQ(skills.GetChargeCount(action->GetSkillHandle()), 2);
    EXPECT_EQ(Play(1, 0.001f), "P|WCE");
    EXPECT_EQ(skills.GetChargeCount(action->GetSkillHandle()), 1);
}

TEST(ActionControllerTest, ABasicAttackAlsoSpendsTheManaOfItsOwnCast)
{
    Field field;
    const HeroSnapshot snapshot = HeroUtility::CreateFake("hero_ember_mage", 1, 0, 1, 1);
    const auto* row = HeroUtility::GetHeroData(snapshot.Id, field.gameData);
    auto& script = const_cast<ActionData&>(*field.context.GetSkillDefs().GetActionData(row->AutoAttack));
    script.UsesMana = true;
    script.ManaConfig = {.StaticManaCost = 100, .ManaPerBasicAttackCast = 10};
    const auto mage = field.context.GetUnitFactory().BuildHero({&snapshot, row, &field.player});
    mage->SetInPlay({3, 7});
    auto& attack = static_cast<EntityAction&>(*mage->GetBasicAttack());
    attack.SetManaVal(50);
    const int before = mage->GetCoreAbility()->GetCurMana();
    attack.Execute({.IgnoreReqs = true});
    while (attack.IsActive()) attack.Update(0.05f);
    EXPECT_EQ(attack.GetCurMana(), 0);
    EXPECT_GT(mage->GetCoreAbility()->GetCurMana(), before);
}

TEST(ActionControllerTest, EnemiesFollowTheirAttackStyle)
{
    using enum data::CreepAttackStyles;
    struct Case
    {
        data::CreepAttackStyles style;
        int casts; // in the time that three take
        bool moves;
    };
    for (const Case& c : {Case{AttackIfBlocked, 0, true},
                          {MoveBetweenAttacks, 3, true},
                          {HoldIfTargetsPresent, 3, false},
                          {HitThenRun, 1, true}})
    {
        Field field;
        ActionData attack;
        attack.RequiredCastTargets = 1;
        attack.TargetingRadius = 2;
        attack.TargetFilteringData = {.HeroRoleTargeting = anyRole, .UnitElementFiltering = anyElement};
        attack.MaxCastTargets.RawValue = 1;
        attack.Cooldown.RawValue = 1;
        TestUnit goblin(EntityType::RuneTile, HostilityGroup::EnemyGroupA); // a Creep would have to be a CreepUnit
        EnemyActionController control(field.context, goblin, c.style);
        control.RegisterAction(ActionSlots::BasicAttack, std::make_unique<EntityAction>(field.context, goblin, attack));
        field.Deploy({3, 7}, data::Facing::EAST);
        goblin.position = {-2, 0, 3};
        field.entities.SetEntityInPlay(goblin);

        struct Counter : HubListener
        {
            void Count(SkillHandle skill, SkillContextHandle) { casts += skill == counted->GetSkillHandle(); }
            IAction* counted;
            int casts = 0;
        } counter;
        counter.counted = control.GetCurrentlyAssignedAction(ActionSlots::BasicAttack);
        ActionCastEvent::RegisterListener<&Counter::Count>(field.context.GetEventHub(), &counter);
        for (int i = 0; i < 50; i++)
        {
            field.Run(0.05f);
            control.UpdateActivity(0.05f);
        }
        EXPECT_EQ(counter.casts, c.casts) << static_cast<int>(c.style);
        EXPECT_EQ(control.CanMove(), c.moves);
        field.entities.RemoveFromPlay(goblin.GetEntityHandle());
    }
}

struct SlotLog : HubListener
{
    explicit SlotLog(EventHub& hub) { ActionSlotChangedBindingEvent::RegisterListener<&SlotLog::Handle>(hub, this); }

    void Handle(IUnit&, ActionSlots slot, IAction*, IAction* now) { changes.emplace_back(slot, now); }

    std::vector<std::pair<ActionSlots, IAction*>> changes;
};

TEST(ActionControllerTest, AMorphPutsAnotherActionInPlace)
{
    Field field;
    ActionData plain, usesMana;
    usesMana.UsesMana = true;
    usesMana.ManaConfig.StaticManaCost = 50;
    TestUnit mage(EntityType::RuneTile);
    mage.dataId = "hero_ember_mage";
    HeroActionController control(field.context, mage);
    for (const ActionSlots slot : {ActionSlots::BasicAttack, ActionSlots::SpecialActionA})
        control.RegisterAction(slot, std::make_unique<EntityAction>(field.context, mage, usesMana));
    IAction* attack = control.GetCurrentlyAssignedAction(ActionSlots::BasicAttack);
    IAction* blazing = control.GetCurrentlyAssignedAction(ActionSlots::SpecialActionA);
    attack->SetManaVal(30);
    const SlotLog log(field.context.GetEventHub());

    UnitMorphStateChangedEvent::Fire(field.context.GetEventHub(), mage, "blazing");
    EXPECT_EQ(control.GetCurrentlyAssignedAction(ActionSlots::BasicAttack), blazing);
    EXPECT_EQ(control.ContainsAction(*blazing), ActionSlots::BasicAttack);
    EXPECT_EQ(blazing->GetCurMana(), 30);
    UnitMorphStateChangedEvent::Fire(field.context.GetEventHub(), mage, "");
    EXPECT_EQ(control.GetCurrentlyAssignedAction(ActionSlots::BasicAttack), attack);
    EXPECT_EQ(control.ContainsAction(*blazing), ActionSlots::SpecialActionA);
    EXPECT_EQ(log.changes,
              (std::vector{std::pair(ActionSlots::BasicAttack, blazing), std::pair(ActionSlots::BasicAttack, attack)}));
}

TEST(ActionControllerTest, ASpecialActionTakesNoSlotFromOthers)
{
    Field field;
    const auto& rows = *field.gameData.GetItem<SO_SpecialActionsData>("hero_ember_mage");
    const_cast<data::SpecialActionsDataT&>(rows.at(0)).ActionSlot = ActionSlots::BasicAttack;
    const HeroSnapshot snapshot = HeroUtility::CreateFake("hero_ember_mage", 1, 0, 1, 1);
    const auto* row = HeroUtility::GetHeroData(snapshot.Id, field.gameData);
    const auto mage = field.context.GetUnitFactory().BuildHero({&snapshot, row, &field.player});
    EXPECT_EQ(&mage->GetBasicAttack()->GetActionData(), field.context.GetSkillDefs().GetActionData(row->AutoAttack));
    EXPECT_EQ(TestLog::Lines("Two actions of a unit have the same slot").size(), 1u);
}

// The attack that replaces the other one has a shorter windup.
TEST(ActionControllerTest, AMorphKeepsTheAttackSpeed)
{
    Field field(1, "hero_ember_mage");
    HeroUnit& mage = field.Deploy({3, 7}, data::Facing::EAST);
    CreepUnit& ogre = field.Spawn("enemy_ogre", 60);
    ogre.GetStats().AddInternalStatSource(StatTypes::MaxHealth, 1e6f);
    ogre.ApplyStatus("status_stun", ogre.GetEntityHandle());
    ogre.TryMovePos({-1, 2}, true);

    struct Counter : HubListener
    {
        void Count(SkillHandle skill, SkillContextHandle)
        {
            casts += skill == mage->GetBasicAttack()->GetSkillHandle();
        }
        HeroUnit* mage;
        int casts = 0;
    } counter;
    counter.mage = &mage;
    ActionCastEvent::RegisterListener<&Counter::Count>(field.context.GetEventHub(), &counter);
    for (const bool blazing : {false, true})
    {
        if (blazing) mage.ApplyStatus("status_blazing", mage.GetEntityHandle());
        field.Run(2);
        counter.casts = 0;
        field.Run(20);
        const float period = 1 / mage.GetStats().GetCompositeValue(CompositeStatTypes::TotalAttackSpeed);
        EXPECT_NEAR(counter.casts, 20 / period, 1.5f) << blazing;
    }
}

TEST(HeroAbilitiesTest, OneUsedTooEarlyWaitsForATarget)
{
    for (const char* id : {"hero_thorn_archer", "hero_ember_knight", "hero_ember_mage", "hero_sun_lancer",
                           "hero_night_blade", "hero_raven_witch"})
    {
        Field field(1, id);
        HeroUnit& hero = field.Deploy({3, 7}, data::Facing::EAST);
        field.Run(2);
        hero.GetCoreAbility()->SetManaPercent(1);
        EXPECT_TRUE(hero.TryUseAbility()) << id;
        field.Run(60);
        EXPECT_EQ(hero.GetCoreAbility()->ManaProgressPercent(), 1) << id;
        field.Spawn("enemy_ogre", 60).TryMovePos({-1, 2}, true);
        field.Run(1);
        EXPECT_LT(hero.GetCoreAbility()->ManaProgressPercent(), 1) << id;
    }
}

TEST(HeroAbilitiesTest, TheNightBladeStrikesAgainAtOnceWhenAnEnemyFalls)
{
    Field field(1, "hero_night_blade", 4);
    field.Deploy({3, 7}, data::Facing::EAST);
    CreepUnit& weak = field.Spawn("enemy_goblin", 60);
    CreepUnit& next = field.Spawn("enemy_goblin", 60);
    for (CreepUnit* goblin : {&weak, &next}) goblin->TryMovePos({-1, 2}, true);
    weak.ApplyDamage(weak.GetCurrentHealth() - 1);
    for (int i = 0; i < 40 && !weak.IsDead(); i++) field.Run(0.05f);
    EXPECT_EQ(next.GetCurrentPercentHealth(), 1);
    field.Run(0.5f);
    EXPECT_LT(next.GetCurrentPercentHealth(), 1);
}
