#pragma once
// The steps of ability scripts, and where they get their values from. They never change after they are built, and all
// runs of a script share them.
//
//     for (const LogicStepData* step : sequence)
//         std::visit([&](const auto& data) { Resolve(data, context); }, step->Data);
//
// KeltoGameDataTypes/schema/script*.fbs says what the members do.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/BattleEnums.h"
#include "ZorvikCore/Vectors.h"
#include <string>
#include <variant>
#include <vector>

namespace sim
{
// Values

// A number that doesn't change while a skill runs: fixed, or a variable of the skill's hero or trait.
struct FloatData
{
    float RawValue = 0;
    bool UseSkillProfileVariable = false;
    std::string VariableName;
};

struct StatusEffectSelector
{
    data::StatusEffectSources Mode = data::StatusEffectSources::Static;
    std::string SelectedId; // the id, or the name of the hero's variable that holds it
};

struct RangeSelector
{
    data::RangeSources Mode = data::RangeSources::Static;
    std::string SelectedRangeId; // the id, or the name of the hero's variable that holds it
};

// A number that is evaluated each time a step runs.
struct FloatValueEntry
{
    data::ValueSources Mode = data::ValueSources::Static;
    float StaticValue = 0;
    float RandomMin = 0;
    float RandomMax = 0;
    std::string VariableName;
    data::EntityContextVariables EntityTarget{};
    data::ExposedFloatEntityState EntityState{};
    data::EntityContextVariables EntityForDistanceCalculation{};
    StatusEffectSelector StatusEffectForCompare;
    std::string EquipmentSetToInspect;
};

struct BoolValueEntry
{
    data::ValueSources Mode = data::ValueSources::Static;
    data::EntityContextVariables EntityTarget{};
    data::EntityContextVariables EntityToCompareWith{};
    data::ExposedBoolEntityState EntityState{};
    data::ExposedBoolActionState SkillState{};
    data::SkillContextVariables SkillToExamine{};
    sim::StatusEffectSelector StatusEffectSelector;
    data::ElementSystemTypes ElementForCompare{};
    data::Role RoleForCompare{};
    std::string StatusEffectTag;
    std::string DataIdToCompare;
    std::string HeroFamilyIdToCompare;
};

struct Direction
{
    data::DirectionMode Mode{};
    data::EntityContextVariables DirectionSource{};
    data::EntityContextVariables DirectionTarget{};
    Vec3 StaticDirection;
};

struct DamageModifierEntry
{
    data::DamageModifiers Type{};
    FloatValueEntry Value;
};

struct ComparisonFilter
{
    data::ExposedFloatEntityState StateToCompare{};
    data::DataProcessorCompareTypes CompareType{};
    float Value = 0;
};

struct TargetFiltersData
{
    data::AllyEnemyTargetOptions AllyEnemyTargeting{};
    data::UnitTypeTargetOptions UnitTypeTargeting{};
    data::HeroRoleFilters HeroRoleTargeting{};
    data::UnitElementFilters UnitElementFiltering{};
    data::AirGroundTargetOptions AirGroundTargeting{};
    data::HighLowTargetOptions HighLowTargeting{};
    data::PriorityType TargetingPriority{};
    data::PriorityType SecondaryPriority{};
    data::EntityContextVariables ReferencePosition{};
    FloatData MaxTargets;
    bool RespectInvisibility = true;
    std::vector<ComparisonFilter> ComparisonFilters;
};

// Steps

struct LogicStepData;

// Steps in the order in which they run.
using LogicSequence = std::vector<const LogicStepData*>;

struct DamageStepData
{
    data::DamageCalculationTypes DamageCalcType{};
    FloatValueEntry MultiplierValue;
    bool HideDefaultHitVfx = false;
    bool HideDamageText = false;
    bool IgnoreEvasion = false;
    data::EntityContextVariables Target{};
    FloatValueEntry CustomValue;
    std::vector<DamageModifierEntry> Mods;
    data::ContextTagTypes ContextTagTypes{};
};

struct HealStepData
{
    data::HealingCalculationTypes HealCalcType{};
    bool UseSkillProfileVarForMultiplier = false;
    std::string VariableNameForMult;
    float Multiplier = 0;
    float PercentOfMaxHP = 0;
    data::EntityContextVariables Target{};
    FloatValueEntry HealAmountVariable;
    std::vector<DamageModifierEntry> Mods;
    FloatValueEntry ManaAmountVariable;
    data::ContextTagTypes ContextTagTypes{};
};

struct ProjectileSpawnStepData
{
    std::string ProjectileDefinitionId;
    bool UseDiffProjForCrit = false;
    std::string CritProjectileDefinitionId;
    data::EntityContextVariables Source{};
    data::EntityMarkers SourceBoneMarker{};
    Vec3 SourceOffset;
    data::EntityContextVariables Target{};
    data::EntityMarkers TargetBoneMarker{};
    Vec3 TargetOffset;
    bool UseAdvancedProjectileLogic = false;
    std::string AdvancedProjLogicAddress;
    bool PassLocalVariableValues = false;
};

struct ApplyStatusEffectStepData
{
    data::ApplyStatusEffectModes Mode{};
    sim::StatusEffectSelector StatusEffectSelector;
    data::EntityContextVariables Target{};
    FloatValueEntry Duration;
    FloatValueEntry Stacks;
    FloatValueEntry StatusEffectRemovalCount;
    bool IgnoreEvasion = false;
    std::vector<std::string> Tags;
    data::StatusEffectRemovalModes RemovalMode{};
};

struct PlayVfxStepData
{
    std::string VfxAddressId;
    float Delay = 0;
    float Duration = 0;
    data::EntityContextVariables Target{};
    data::EntityMarkers TargetBoneMarker{};
    bool TrackBonePosition = false;
    Vec3 Offset;
    Orientation OffsetOrientation{};
    bool TrackBoneRotation = false;
    Orientation RotationOrientation{};
    Direction ForwardDirection;
};

struct AcquireTargetsThenDoData
{
    data::EntityContextVariables PivotTarget{};
    data::TargetingShapes TargetingShape{};
    RangeSelector GridShape;
    data::GridOrientations GridOrientation{};
    float CircleShapeRadius = 0;
    float ArcDegrees = 0;
    Direction TargetingDirection;
    std::vector<data::EntityContextVariables> IgnoreTargets;
    TargetFiltersData TargetingFilterData;
    LogicSequence Do; // the steps to run for each target
};

struct VariableStepData
{
    data::VariableTypes VarType{};
    data::EntityContextVariables EntityToSet{};
    data::EntityContextVariables EntityValue{};
    std::string VariableName;
    data::VariableOperations Operation{};
    FloatValueEntry Value;
    FloatValueEntry Value2;
    FloatValueEntry Value3;
};

struct IfThenDoStepData
{
    data::IfThenDoModes Mode{};
    BoolValueEntry BoolValue;
    FloatValueEntry ValueA;
    data::DataProcessorCompareTypes CompareType{};
    FloatValueEntry ValueB;
    data::EntityContextVariables EntityA{};
    data::EntityContextVariables EntityB{};
    LogicSequence Then;
    LogicSequence Else;
};

struct PlayerResourceStepData
{
    FloatValueEntry DeploymentCur;
};

struct ApplyKnockbackStepData
{
    FloatValueEntry KnockbackSpeedValue;
    float FrictionFactor = 0;
    data::DirectionMode DirectionMode{};
    data::EntityContextVariables Target{};
    data::EntityContextVariables Source{};
};

struct PlaySoundStepData
{
    std::string SoundAssetAddress;
    float Delay = 0;
    float VolumeMult = 0;
    float Pitch = 0;
};

struct AffectorSpawnStepData
{
    std::string VfxAddress;
    FloatValueEntry Lifetime;
    float Interval = 0;
    bool DestroyOnSkillEnd = false;
    bool DestroyOnSourceDeath = false;
    data::EntityContextVariables PivotTarget{};
    data::TargetingShapes TargetingShape{};
    std::string GridShapeId;
    data::GridOrientations GridOrientation{};
    float CircleShapeRadius = 0;
    TargetFiltersData TargetingFilterData;
};

struct TriggerCooldownStepData
{
};

struct CustomActionStepData
{
    data::ActionSlots ActionToPerform{};
    data::CustomActionExecutionTypes ExecutionType{};
    bool OverrideTargeting = false;
    data::EntityContextVariables EntityToTarget{};
};

struct ManaStepData
{
    data::EntityContextVariables Target{};
    data::ManaFunction ManaFunction{};
    FloatValueEntry ManaAmountVariable;
};

struct LogicStepData
{
    int SiblingGroupId = 0;
    int SiblingPosition = 0;
    std::variant<DamageStepData, HealStepData, ProjectileSpawnStepData, ApplyStatusEffectStepData, PlayVfxStepData,
                 AcquireTargetsThenDoData, VariableStepData, IfThenDoStepData, PlayerResourceStepData,
                 ApplyKnockbackStepData, PlaySoundStepData, AffectorSpawnStepData, TriggerCooldownStepData,
                 CustomActionStepData, ManaStepData>
        Data;
};
} // namespace sim
