#pragma once
// An ability script, as the battle and the hero screens read it. It never changes after it is built.
//
//     if (const LogicSequence* steps = skill.EventSteps.Find(data::LogicEventTypes::OnCast)) ...
//
// An action made without a script has no steps, needs no targets and costs nothing: that is how units deploy and die.
#include "KeltoRules/SkillSteps.h"
#include "ZorvikCore/Places.h"
#include <memory>
#include <optional>

namespace sim
{
// What must be loaded for a script, in the order in which the script names it.
struct DependencyData
{
    PlaceSet<std::string> StaticStatusEffects;
    PlaceSet<std::string> StatusEffectVars; // names of the hero's variables, like RangeVars
    PlaceSet<std::string> StaticRanges;
    PlaceSet<std::string> RangeVars;
    PlaceSet<std::string> ProjUsed;
    PlaceSet<std::string> DirectScriptRefs;
    PlaceSet<std::string> DirectVfx;
    PlaceSet<std::string> Sprites;
};

struct SkillData
{
    struct Variable
    {
        std::string Name;
        float InitialValue = 0;
    };

    std::string ScriptSourceId;
    std::optional<data::SkillProfiles> SkillProfile;           // empty without a script
    PlaceMap<data::LogicEventTypes, LogicSequence> EventSteps; // an event that only child steps name has an empty list
    std::vector<std::unique_ptr<const LogicStepData>> AllSteps;
    std::vector<Variable> DeclaredVariables;
    FloatData MaxCharges;
    FloatData ChargeRegenRate; // per second
    FloatData Cooldown;        // seconds
    std::string Icon;
    std::string NameId;
    std::string DescId;
    std::string InnateBonusStatsId; // stat bonuses for the skill's owner; may be empty
    sim::DependencyData DependencyData;
};

// The phases of an action. All durations are in seconds.
struct ActionPhaseData
{
    float PreperationDuration = 0;
    float MaximumBufferDuration = 0; // 0 or less: unlimited
    float WindupDuration = 0;
    float BackswingDuration = 0;
    bool UseTargetingBuffer = false;
    int CastPointCount = 0; // below 2: one cast
    std::vector<float> CastPointIntervals;
    bool RequireTargetsThroughWindup = false;
    bool ShowCastDurationAsTimer = false;
};

struct ManaConfig
{
    bool UseSkillProfileVarForManaCost = false;
    int StaticManaCost = 0;
    std::string ManaCostVarName;
    float ManaPerSecond = 0;
    float ManaPerBasicAttackCast = 0;
    float ManaPerAttackReceived = 0;
    bool ConvertManaToCharges = false;
    bool RequireChargeToCast = false;
};

struct ActionData : SkillData
{
    FloatData MaxCastTargets;
    int RequiredCastTargets = 0;
    sim::ManaConfig ManaConfig;
    ActionPhaseData PhaseData;
    float TargetingRadius = 0;
    bool IsAutocast = false;
    bool LockTurning = false;
    bool UsesMana = false;
    data::TargetingShapes TargetingShape = data::TargetingShapes::Circle;
    TargetFiltersData TargetFilteringData;
    RangeSelector TargetingGrid;
    bool AddBlockedUnitsToValidTargets = false;
    data::ActionTypes ActionType = data::ActionTypes::Other;
    FloatData CPCost;              // a gadget's price in combat currency
    std::string LinkedPassiveData; // the address of a passive script; may be empty
    FloatData SloMoExtensionData;  // seconds
    FloatData ActionCamExtensionData;

    bool AutoTargetsEntities() const { return RequiredCastTargets > 0; }
};

struct PassiveData : SkillData
{
    FloatData Interval; // seconds
};
} // namespace sim
