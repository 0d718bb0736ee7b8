#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoSimulation/battle/Gadget.h"
#include "KeltoSimulation/battle/RuneTile.h"
#include "KeltoSimulation/skills/EntityAction.h"
#include "KeltoSimulation/skills/PassiveSkills.h"
#include "KeltoSimulation/skills/SimulationProjectileSystem.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "tests/KeltoSimulation/TestField.h"
#include "tests/support/Support.h"
#include <deque>

using namespace sim;
using data::EntityContextVariables, data::LogicEventTypes, data::ValueSources, data::VariableOperations;

namespace
{
// A hero with a passive skill that only does what its test asks for.
struct PassivesTest : testing::Test
{
    void Enter()
    {
        hero.GetPassives().AddInnate("test", &script);
        field.Deploy({3, 7}, data::Facing::EAST);
    }

    template <class Step>
    const LogicStepData* Make(Step step)
    {
        return &steps.emplace_back(LogicStepData{.Data = std::move(step)});
    }

    const LogicStepData* Set(const char* name, VariableOperations operation, float value)
    {
        return Make(VariableStepData{.VariableName = name, .Operation = operation, .Value = {.StaticValue = value}});
    }

    const LogicStepData* Count(const char* name) { return Set(name, VariableOperations::AddWith, 1); }

    const LogicStepData* Hurt(EntityContextVariables target, FloatValueEntry amount)
    {
        return Make(DamageStepData{.DamageCalcType = data::DamageCalculationTypes::Custom,
                                   .Target = target,
                                   .CustomValue = std::move(amount)});
    }

    UnitPassiveSkillContext& Passive() { return *hero.GetPassives().GetActivePassive("test"); }
    float Get(const char* name) { return Passive().GetValues().GetFloatVar(name); }

    Field field;
    HeroUnit& hero = field.player.GetAllHeroInfo()[0]->GetHeroSpawnInstance();
    CombatManager& combat = field.context.GetCombatManager();
    SkillContextSystem& skills = field.context.GetSkillContextSystem();
    std::deque<LogicStepData> steps;
    PassiveData script;
};
} // namespace

TEST_F(PassivesTest, RunsAtIntervalsWhileItsUnitIsInPlay)
{
    script.Interval.RawValue = 0.52f;
    script.Cooldown.RawValue = 2.9f;
    script.EventSteps[LogicEventTypes::OnPassiveInterval] = {Count("ticks"), Make(TriggerCooldownStepData())};
    Enter();
    EXPECT_TRUE(Passive().SourceSkillCooldownReady());
    field.Run(1.7f);
    EXPECT_EQ(Get("ticks"), 3);
    EXPECT_FALSE(Passive().SourceSkillCooldownReady());

    const SkillHandle skill = Passive().GetSkillHandle();
    hero.Destroy(DestroyType::Cleanup);
    EXPECT_EQ(hero.GetPassives().GetActivePassive("test"), nullptr);
    EXPECT_EQ(skills.GetActiveSkill(skill), nullptr);
    field.Deploy({3, 7}, data::Facing::EAST);
    EXPECT_EQ(Get("ticks"), 0);
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(PassivesTest, SharesOutOfRangeAreClamped)
{
    constexpr float endless = std::numeric_limits<float>::infinity();
    const auto share = [this](const char* name, float from, float to, float value) {
        return Make(VariableStepData{.VariableName = name,
                                     .Operation = VariableOperations::InverseLerp,
                                     .Value = {.StaticValue = from},
                                     .Value2 = {.StaticValue = to},
                                     .Value3 = {.StaticValue = value}});
    };
    script.Interval.RawValue = 0.5f;
    script.EventSteps[LogicEventTypes::OnPassiveInterval] = {share("half", 2, 4, 3), share("beyond", 2, 4, 5),
                                                             share("endless", 2, endless, endless)};
    Enter();
    field.Run(0.7f);
    EXPECT_EQ(Get("half"), 0.5f);
    EXPECT_EQ(Get("beyond"), 1);
    EXPECT_EQ(Get("endless"), 1);
}

TEST_F(PassivesTest, ReactsToItsOwnerAndChangesItsNumbers)
{
    const auto set = VariableOperations::SetTo;
    script.EventSteps[LogicEventTypes::OnProcessOwnerIncomingDamage] = {Set("processed_damage", set, 7)};
    script.EventSteps[LogicEventTypes::OnOwnerCalculateSellValue] = {Set("hero_sell_value", set, 12.7f)};
    script.EventSteps[LogicEventTypes::OnOwnerCalculateCritChance] = {Set("crit_chance", set, -1)};
    script.EventSteps[LogicEventTypes::OnUnitDamaged] = {Count("attacks")};
    script.EventSteps[LogicEventTypes::OnOwnerAttacked] = {Count("mine")};
    script.EventSteps[LogicEventTypes::OnSellHero] = {Count("sold")};
    Enter();
    const EntityHandle self = hero.GetEntityHandle(), ogre = field.Spawn("enemy_ogre").GetEntityHandle();
    const float health = hero.GetCurrentHealth();
    combat.ProcessOperation(AttackData{.sourceHandle = ogre, .targetHandle = self, .damage = 100});
    combat.ProcessOperation(AttackData{.sourceHandle = self, .targetHandle = ogre, .damage = 1});
    EXPECT_EQ(health - hero.GetCurrentHealth(), 7);
    EXPECT_EQ(Get("attacks"), 2);
    EXPECT_EQ(Get("mine"), 1);
    EXPECT_EQ(combat.ComputeSellValue(hero), 12);
    EXPECT_EQ(combat.ProcessCritChanceValue(self, 0.5f), 0);
    PlayerHero& info = *field.player.GetAllHeroInfo()[0];
    using enum HeroSummonCause;
    for (const auto cause : {Deployed, Sold}) // of any hero
        HeroSummonStateChangedEvent::Fire(field.context.GetEventHub(), info, cause == Deployed, cause);
    EXPECT_EQ(Get("sold"), 1);
}

TEST_F(PassivesTest, AStatusEffectAddsAPassiveWhileItLasts)
{
    CreepUnit& ogre = field.Spawn("enemy_ogre", 60);
    Enter();
    const auto& burn = *field.context.GetStatusEffectLibrary().GetStatusEffectDefinition("status_burn");
    const float health = ogre.GetCurrentHealth();
    for (int i = 0; i < 2; i++)
        ogre.GetStatusEffects().ApplyStatusEffect(burn, {.sourceEntity = hero.GetEntityHandle()}, 1, 2.5f);
    field.Run(1.2f);
    const float hurt = health - ogre.GetCurrentHealth();
    EXPECT_GT(hurt, 0);
    EXPECT_EQ(ogre.GetPassives().GetActivePassive("status_burn")->GetSourceEntityHandle(), hero.GetEntityHandle());
    field.Run(5);
    EXPECT_NEAR(health - ogre.GetCurrentHealth(), 2 * hurt, 0.01f);
    EXPECT_EQ(ogre.GetPassives().GetActivePassive("status_burn"), nullptr);
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(PassivesTest, AStatusEffectMayEndItself)
{
    data::StatusEffectsDataT row;
    row.Id = "test_cleanse";
    row.StackingCap = 1;
    StatusEffectDefinition cleanse(field.context, row);
    cleanse.Tags = {"bad"};
    cleanse.PassiveSkillLogic = &script;
    ApplyStatusEffectStepData remove{.Target = EntityContextVariables::OwnerEntity,
                                     .Duration = {.StaticValue = 1},
                                     .StatusEffectRemovalCount = {.StaticValue = 9}};
    remove.Mode = data::ApplyStatusEffectModes::RemoveByTags;
    remove.Tags = {"bad"};
    script.EventSteps[LogicEventTypes::OnLinkedStatusApplied] = {Make(remove)};
    script.EventSteps[LogicEventTypes::OnLinkedStatusRemoved] = {
        Hurt(EntityContextVariables::OwnerEntity, {.StaticValue = 10})};
    field.Deploy({3, 7}, data::Facing::EAST);
    const float health = hero.GetCurrentHealth();
    hero.GetStatusEffects().ApplyStatusEffect(cleanse, {.sourceEntity = hero.GetEntityHandle()}, 1, 60);
    EXPECT_FALSE(hero.GetStatusEffects().IsAffectedBy(cleanse));
    field.Run(0.1f);
    EXPECT_LT(hero.GetCurrentHealth(), health);
    EXPECT_EQ(hero.GetPassives().GetActivePassive("test_cleanse"), nullptr);
}

TEST_F(PassivesTest, HeroesBringTheirTraitsAndSets)
{
    HeroSnapshot snapshot = HeroUtility::CreateFake("hero_tide_guard", 1, 4, 1, 1);
    snapshot.Randomization.TraitIds = {"trait_sturdy", "trait_giant_slayer", "trait_keen", "trait_sturdy"};
    snapshot.EquipmentInfos = {{.id = "a", .set = "set_vigor"}, {.id = "b", .set = "set_vigor"}};
    const auto slayer = field.context.GetUnitFactory().BuildHero(
        {&snapshot, HeroUtility::GetHeroData(snapshot.Id, field.gameData), &field.player});
    EXPECT_EQ(TestLog::Lines("A hero can't have this trait").size(), 1u);
    slayer->SetInPlay({0, 0});
    for (const char* key : {"trait_1", "trait_2", "set_vigor"})
        EXPECT_TRUE(slayer->GetPassives().GetActivePassive(key));
    EXPECT_FALSE(slayer->GetPassives().GetActivePassive("trait_3"));

    // The trait's own variable has the size of the bonus.
    const auto bonus = slayer->GetPassives().GetActivePassive("trait_2")->TryGetHeroTraitFloatVariableValue("bonus");
    EXPECT_GT(bonus.value_or(0), 0);
    slayer->Destroy(DestroyType::Cleanup);
}

TEST_F(PassivesTest, AHealersTraitHeals)
{
    HeroSnapshot snapshot = HeroUtility::CreateFake("hero_moss_healer", 1, 4, 1, 1);
    snapshot.Randomization.TraitIds = {"trait_gentle"};
    const auto healer = field.context.GetUnitFactory().BuildHero(
        {&snapshot, HeroUtility::GetHeroData(snapshot.Id, field.gameData), &field.player});
    healer->SetInPlay({0, 0});
    field.Deploy({3, 7}, data::Facing::EAST);
    hero.ApplyDamage(100);
    const float health = hero.GetCurrentHealth();
    combat.ProcessOperation(
        HealData{.sourceHandle = healer->GetEntityHandle(), .targetHandle = hero.GetEntityHandle(), .healAmount = 40});
    EXPECT_GT(hero.GetCurrentHealth() - health, 40.1f);
    healer->Destroy(DestroyType::Cleanup);
}

TEST_F(PassivesTest, AHeroMayFallAsItEntersPlay)
{
    script.EventSteps[LogicEventTypes::OnUnitEnteredPlay] = {
        Hurt(EntityContextVariables::OwnerEntity, {.StaticValue = 1e6f})};
    hero.GetPassives().AddInnate("test", &script);
    PlayerHero& info = *field.player.GetAllHeroInfo()[0];
    field.player.GetCurrency().GainCurrency(99);
    EXPECT_TRUE(field.player.TryPlaceAndPurchaseHero(*field.map.GetTile({3, 7}),
                                                     hero.GetHero().HeroInstance->HeroUniqueId, data::Facing::EAST));
    EXPECT_TRUE(hero.IsDead());
    EXPECT_FALSE(info.IsDeployed());
    EXPECT_EQ(field.map.GetTile({3, 7})->GetOccupyingHero(), nullptr);
}

TEST_F(PassivesTest, AUnitHitWhileEnteringPlayStaysHurt)
{
    script.EventSteps[LogicEventTypes::OnUnitEnteredPlay] = {
        Hurt(EntityContextVariables::UnitEnteringPlay, {.StaticValue = 100})};
    Enter();
    const CreepUnit& ogre = field.Spawn("enemy_ogre");
    EXPECT_LT(ogre.GetCurrentHealth(), ogre.GetMaxHealth());
}

TEST_F(PassivesTest, AProjectileMayHaveAScriptOfItsOwn)
{
    Enter();
    CreepUnit& ogre = field.Spawn("enemy_ogre", 60);
    const float health = ogre.GetCurrentHealth();
    PassiveData flight;
    flight.Interval.RawValue = 0.12f;
    flight.DeclaredVariables = {{"power", 0}};
    flight.EventSteps[LogicEventTypes::OnPassiveInterval] = {Set("power", VariableOperations::MultiplyBy, 2)};
    flight.EventSteps[LogicEventTypes::OnProjectileImpact] = {
        Hurt(EntityContextVariables::ProjectileTargetEntity,
             {.Mode = ValueSources::LocalVariable, .VariableName = "power"})};
    Passive().GetValues().SetFloatVar("power", 10);
    Passive().GetValues().SetFloatVar("other", 10);

    const ProjectileDefinition arrow{.Mode = ProjectileFlightMode::FixedDuration, .FixedDuration = 0.28f};
    const auto launch = [&] {
        const auto projectile = field.context.GetProjSystem().LaunchProjectile(
            {.definition = arrow, .source = {hero.GetEntityHandle()}, .target = {ogre.GetEntityHandle()}});
        skills.StartProjectileSkill(flight, Passive(), projectile, true);
    };
    launch();
    field.Run(1);
    const float damage = health - ogre.GetCurrentHealth();
    EXPECT_GT(damage, 10);
    EXPECT_LE(damage, 80);

    launch();
    field.context.GetProjSystem().DestroyAllProjectiles();
    field.Run(1);
    EXPECT_EQ(health - ogre.GetCurrentHealth(), damage);
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(PassivesTest, AScriptGoesOnUntilItsAreaIsGone)
{
    ActionData action;
    AffectorSpawnStepData area{.Lifetime = {.StaticValue = 0.6f},
                               .Interval = 0.22f,
                               .PivotTarget = EntityContextVariables::OwnerEntity,
                               .CircleShapeRadius = 4};
    area.TargetingFilterData = {.UnitTypeTargeting = data::UnitTypeTargetOptions::Creep,
                                .UnitElementFiltering = data::UnitElementFilters::Everything,
                                .MaxTargets = {.RawValue = 5}};
    action.EventSteps[LogicEventTypes::OnCast] = {Make(area)};
    action.EventSteps[LogicEventTypes::OnAffectorInterval] = {
        Hurt(EntityContextVariables::AffectorEntity, {.StaticValue = 10})};
    EntityAction cast(field.context, hero, action);
    Enter();
    CreepUnit& ogre = field.Spawn("enemy_ogre", 60);
    ogre.TryMovePos({-5.5f, 2}, true); // too far for the hero itself
    const float health = ogre.GetCurrentHealth();
    cast.Execute();
    cast.Update(0.1f);
    EXPECT_FALSE(cast.IsActive());
    field.Run(0.3f);
    const float once = health - ogre.GetCurrentHealth();
    EXPECT_GT(once, 0);
    field.Run(2);
    EXPECT_NEAR(health - ogre.GetCurrentHealth(), 2 * once, 0.01f);
}

// Each area would create the next one in the same tick, without end.
TEST_F(PassivesTest, AreasThatBringOthersAreCutOff)
{
    AffectorSpawnStepData area{
        .Lifetime = {.StaticValue = 60}, .PivotTarget = EntityContextVariables::OwnerEntity, .CircleShapeRadius = 4};
    area.TargetingFilterData = {.AllyEnemyTargeting = data::AllyEnemyTargetOptions::Ally,
                                .HeroRoleTargeting = data::HeroRoleFilters::Everything,
                                .UnitElementFiltering = data::UnitElementFilters::Everything,
                                .HighLowTargeting = data::HighLowTargetOptions::LowAndHigh,
                                .MaxTargets = {.RawValue = 1}};
    script.EventSteps[LogicEventTypes::OnUnitEnteredPlay] = {Make(area)};
    script.EventSteps[LogicEventTypes::OnAffectorEnter] = {Make(area)};
    Enter();
    field.Run(0.2f);
    EXPECT_EQ(TestLog::Lines("A script sends out projectiles or areas without end").size(), 1u);
}

// The end of one area kills the caster, which ends another area.
TEST_F(PassivesTest, AllAreasOfASkillEndWithIt)
{
    ActionData action;
    AffectorSpawnStepData ofLife{.Lifetime = {.StaticValue = 60},
                                 .DestroyOnSourceDeath = true,
                                 .PivotTarget = EntityContextVariables::OwnerEntity,
                                 .CircleShapeRadius = 4};
    ofLife.TargetingFilterData = {.AllyEnemyTargeting = data::AllyEnemyTargetOptions::Ally,
                                  .HeroRoleTargeting = data::HeroRoleFilters::Everything,
                                  .UnitElementFiltering = data::UnitElementFilters::Everything,
                                  .HighLowTargeting = data::HighLowTargetOptions::LowAndHigh,
                                  .MaxTargets = {.RawValue = 1}};
    AffectorSpawnStepData ofSkill = ofLife;
    ofSkill.DestroyOnSourceDeath = false;
    ofSkill.DestroyOnSkillEnd = true;
    action.EventSteps[LogicEventTypes::OnCast] = {Make(ofLife), Make(ofSkill), Make(ofSkill)};
    action.EventSteps[LogicEventTypes::OnAffectorExit] = {
        Hurt(EntityContextVariables::OwnerEntity, {.StaticValue = 1e6f})};
    action.PhaseData.BackswingDuration = 1;
    EntityAction cast(field.context, hero, action);
    Enter();
    struct Counter : HubListener
    {
        void Count(std::uint32_t) { count++; }
        int count = 0;
    } counter;
    AffectorExpireEvent::RegisterListener<&Counter::Count>(field.context.GetEventHub(), &counter);
    cast.Execute();
    cast.Update(0.1f);
    field.Run(0.1f);
    EXPECT_EQ(counter.count, 0);
    cast.Update(1);
    EXPECT_TRUE(hero.IsDead());
    EXPECT_EQ(counter.count, 3);
}

TEST(TileObjectsTest, ARuneHelpsTheHeroStandingOnIt)
{
    Field field(1, "hero_thorn_archer");
    Int2 place;
    for (const Tile& tile : field.map.GetTiles())
        if (!tile.GetData().RuneId.empty()) place = tile.GetCoord();
    const auto& up = *field.context.GetStatusEffectLibrary().GetStatusEffectDefinition("status_attack_up");
    HeroUnit& hero = field.Deploy({place.x - 1, place.y}, data::Facing::NORTH);
    EXPECT_FALSE(hero.GetStatusEffects().IsAffectedBy(up));
    hero.Destroy(DestroyType::Cleanup);
    field.Deploy(place, data::Facing::NORTH);
    EXPECT_EQ(hero.GetStatusEffects().GetStackCount(up), 1);

    // A hero on the rune is reported once each time, even after a restart.
    struct Counter : HubListener
    {
        void Count(std::uint32_t, EntityHandle) { count++; }
        int count = 0;
    } counter;
    AffectorTargetEnterEvent::RegisterListener<&Counter::Count>(field.context.GetEventHub(), &counter);
    field.Run(0.1f);
    EXPECT_EQ(counter.count, 1);
    field.sim.Restart({}, {});
    field.Deploy(place, data::Facing::NORTH);
    EXPECT_EQ(hero.GetStatusEffects().GetStackCount(up), 1);
    field.Run(0.1f);
    EXPECT_EQ(counter.count, 2);
}

TEST_F(PassivesTest, ARuneReactsToUnitsThatComeAndGo)
{
    using enum EntityContextVariables;
    script.EventSteps[LogicEventTypes::OnHeroPlacedOnRune] = {
        Hurt(HeroOccupyingRune, {.Mode = ValueSources::LocalVariable, .VariableName = "power"})};
    script.EventSteps[LogicEventTypes::OnHeroRemovedFromRune] = {Set("power", VariableOperations::SetTo, 50)};
    script.EventSteps[LogicEventTypes::OnEntityEnteredRuneCollider] = {Hurt(UnitCollidingWithRune, {.StaticValue = 5})};
    script.EventSteps[LogicEventTypes::OnEntityExitedRuneCollider] = {Hurt(UnitCollidingWithRune, {.StaticValue = 10})};
    script.DeclaredVariables = {{"power", 0}};
    const Int2 place{3, 7};
    const data::RunesDataT row{};
    const RuneTile rune(field.context, *field.map.GetTile(place), row, script, 0);

    field.Deploy(place, data::Facing::EAST);
    EXPECT_EQ(hero.GetCurrentHealth(), hero.GetMaxHealth());
    hero.Destroy(DestroyType::Cleanup);
    field.Deploy(place, data::Facing::EAST);
    EXPECT_LT(hero.GetCurrentHealth(), hero.GetMaxHealth());
    hero.Destroy(DestroyType::Cleanup);

    CreepUnit& ogre = field.Spawn("enemy_ogre", 60);
    const auto lost = [&](Vec2 by) {
        const float before = ogre.GetCurrentHealth();
        ogre.TryMovePos(Vec2{rune.GetPosition().x, rune.GetPosition().z} + by, true);
        field.Run(0.2f);
        return before - ogre.GetCurrentHealth();
    };
    const float entering = lost({});
    EXPECT_GT(entering, 0);
    EXPECT_EQ(lost({0.1f, 0}), 0);
    EXPECT_NEAR(lost({3, 0}), 2 * entering, 0.01f);
}

TEST(TileObjectsTest, AGadgetActsForThePlayerWhoPays)
{
    Field field;
    Gadget* gadget = nullptr;
    for (const Tile& tile : field.map.GetTiles())
        if (auto* found = field.entities.GetActiveEntity<Gadget>(tile.GetTileObjectHandle())) gadget = found;
    ASSERT_TRUE(gadget);
    CombatCurrency& currency = field.player.GetCurrency();
    currency.GainCurrency(20);
    const int points = currency.GetCurrentCurrency();
    field.Run(0.1f);
    EXPECT_FALSE(gadget->TryUseAbility(field.player)); // no enemy is there

    CreepUnit& ogre = field.Spawn("enemy_ogre", 60);
    const Vec3 near = gadget->GetPosition();
    ogre.TryMovePos({near.x + 2, near.z}, true);
    const float health = ogre.GetCurrentHealth();
    field.Run(0.1f);
    EXPECT_TRUE(gadget->TryUseAbility(field.player));
    EXPECT_EQ(currency.GetCurrentCurrency(), points - 5);
    field.Run(2);
    EXPECT_LT(ogre.GetCurrentHealth(), health);
    EXPECT_FALSE(gadget->TryUseAbility(field.player));
    EXPECT_LT(gadget->GetCooldownProgress(), 1);
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST(TileObjectsTest, TheyStartOverWithTheLevel)
{
    Field field(1, "hero_thorn_archer");
    Gadget* gadget = nullptr;
    Int2 runeTile;
    for (const Tile& tile : field.map.GetTiles())
    {
        if (auto* found = field.entities.GetActiveEntity<Gadget>(tile.GetTileObjectHandle())) gadget = found;
        if (!tile.GetData().RuneId.empty()) runeTile = tile.GetCoord();
    }
    auto& rune = const_cast<PassiveData&>(*field.context.GetSkillDefs().GetPassiveData("rune_power"));
    rune.Interval.RawValue = 3; // the rune now helps only every 3 seconds
    std::swap(rune.EventSteps[LogicEventTypes::OnPassiveInterval],
              rune.EventSteps[LogicEventTypes::OnHeroPlacedOnRune]);
    const auto& up = *field.context.GetStatusEffectLibrary().GetStatusEffectDefinition("status_attack_up");
    for (int run = 0; run < 2; run++)
    {
        field.sim.Restart({}, {});
        HeroUnit& hero = field.Deploy(runeTile, data::Facing::NORTH);
        field.Run(2.5f);
        EXPECT_EQ(gadget->GetCooldownProgress(), 1);
        EXPECT_FALSE(hero.GetStatusEffects().IsAffectedBy(up));
        field.Run(2);
        EXPECT_TRUE(hero.GetStatusEffects().IsAffectedBy(up));

        CreepUnit& ogre = field.Spawn("enemy_ogre", 60);
        ogre.TryMovePos({gadget->GetPosition().x + 2, gadget->GetPosition().z}, true);
        field.Run(0.1f);
        EXPECT_TRUE(gadget->TryUseAbility(field.player)); // the gadget is about to shoot when the level ends
    }
}
