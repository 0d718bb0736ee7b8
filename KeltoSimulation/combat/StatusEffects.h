#pragma once
// The effects that skills, buffs, levels and boosts put on a unit: stats for each stack, flags such as a stun, a
// passive skill, a morph.
//
//     if (const auto* slow = library.GetStatusEffectDefinition("status_slow"))
//         unit.GetStatusEffects().ApplyStatusEffect(*slow, {.sourceEntity = hero}, 2, 3.5f); // two stacks, 3.5 seconds
//
// The stacks of a refreshing effect all end together; those of an independent one end separately. When a stack ends, it
// removes the stats that it added, no matter which hero has applied the effect since.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/Handles.h"
#include "KeltoRules/Stats.h"
#include "KeltoSimulation/Forward.h"
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace data
{
struct StatusEffectsDataT;
}

namespace sim
{
struct HeroSnapshot;
struct PassiveData;

using StatValues = std::vector<std::shared_ptr<StatValue>>;

// What an effect does to any unit that has it. Definitions live as long as the battle.
class StatusEffectDefinition
{
  public:
    StatusEffectDefinition(ISimContext& context, const data::StatusEffectsDataT& row);
    StatusEffectDefinition(ISimContext& context, const std::map<StatTypes, float>& stats,
                           data::StatusCombatEffects flags);
    StatusEffectDefinition(const StatusEffectDefinition&) = delete;

    std::string Id;                                 // empty for a custom effect
    const PassiveData* PassiveSkillLogic = nullptr; // runs while the effect lasts
    std::string VfxAsset;
    data::EntityMarkers VfxBone{};
    bool TrackBoneRotation = false;
    data::StatusEffectStackTiming StackTiming = data::StatusEffectStackTiming::Refreshing;
    bool DisplayAsTimer = false;
    data::StatusCombatEffects CombatEffects{};
    std::vector<std::string> Tags;
    std::string MorphId;

    bool HasCombatEffect(data::StatusCombatEffects flags) const; // true if the effect has any of them
    bool HasTag(std::string_view tag) const;

    // The maximum number of stacks on a unit, and the stats of each stack. They may depend on the hero that applies the
    // effect, and on its skill.
    int GetStackingCap(const HeroSnapshot* hero = nullptr, const SkillContextBase* skill = nullptr) const;
    const StatValues& GetStats(const HeroSnapshot* hero = nullptr, const SkillContextBase* skill = nullptr) const;

  private:
    const HeroVarSystem& _variables;
    int _stackingCap = 1;
    std::string _stackingCapVar;
    StatValues _stats;
    std::vector<std::string> _statVars;                               // the variable of each stat; may be empty
    mutable std::map<const HeroSnapshot*, StatValues> _statsOfHeroes; // as of each hero's first use of the effect
};

// The source of an effect: an entity, and its skill if there is one.
struct StatusApplicationContext
{
    EntityHandle sourceEntity;
    SkillContextHandle sourceSkillContext;
};

// An effect on a unit. It can be read until the next tick, even after it has expired.
class StatusEffectApplication
{
  public:
    const StatusEffectDefinition& GetDefinition() const { return *_definition; }
    const StatusApplicationContext& GetApplicationContext() const { return _source; } // of the last application
    int GetStackCount() const { return static_cast<int>(_stacks.size()); }
    int GetStackingCap() const { return _stackingCap; }

    // Times as returned by SimTimeSystem::ElapsedSimTime(). Without stacks, the last two return the lowest double.
    double GetStartTime() const { return _startTime; }
    double GetLastApplicationTime() const;
    double GetEndTime() const;
    bool DurationIsInfinite() const { return GetEndTime() == endless; }

  private:
    friend class StatusEffectManager;

    static constexpr double endless = std::numeric_limits<double>::max();

    struct Stack
    {
        double startTime;
        double endTime;
        const StatValues* stats; // the stats that the stack brought
    };

    const StatusEffectDefinition* _definition = nullptr;
    StatusApplicationContext _source;
    int _stackingCap = 0;
    double _startTime = 0;
    std::vector<Stack> _stacks; // the oldest first
    SimVfxCallHandle _vfx;
};

class StatusEffectManager
{
  public:
    StatusEffectManager(IUnit& unit, ISimContext& context) : _unit(unit), _context(context) {}

    void UpdateActivity();

    // The effect is permanent if the duration is negative.
    void ApplyStatusEffect(const StatusEffectDefinition& effect, const StatusApplicationContext& source, int stacks,
                           float duration);
    void RemoveStatusEffect(const StatusEffectDefinition& effect);
    void RemoveStatusEffectStacks(const StatusEffectDefinition& effect, int stacks); // removes the oldest
    void ModifyStatusDuration(const StatusEffectDefinition& effect, float delta);
    void RemoveAllStatusEffects(bool includeDeathPersist);

    // These remove or change effects that have any of the tags. An effect with two of them counts twice.
    using Tags = std::vector<std::string>;
    void RemoveStacksForAnyMatchedTag(const Tags& tags, int stacks); // all if it is negative
    void ModifyStatusDurationForAnyMatchedTag(const Tags& tags, float delta);
    void ExpireMostRecentForAnyMatchedTag(const Tags& tags, int maxEffects); // all if it is below 1

    // An effect whose stacks were removed still counts until the next tick.
    bool IsAffectedBy(const StatusEffectDefinition& effect) const { return Find(effect); }
    int GetStackCount(const StatusEffectDefinition& effect) const;
    bool HasEffectWithTag(std::string_view tag) const;
    bool CombatFlagActive(data::StatusCombatEffects flags) const { return (_combatFlags & flags) == flags; } // all set
    bool IsStunned() const; // and not immune to stuns

    // The remaining time of the oldest effect that is shown as a timer, from 1 to 0, as of the last tick.
    std::optional<float> GetTimerPercent() const { return _timerPercent; }

  private:
    using Applications = std::vector<std::unique_ptr<StatusEffectApplication>>;

    StatusEffectApplication* Find(const StatusEffectDefinition& effect) const;
    bool IsActive(const StatusEffectApplication& application) const;
    StatusEffectApplication& Begin(const StatusEffectDefinition& effect);
    void Refresh(StatusEffectApplication& application, float duration);
    void Expire(StatusEffectApplication& application);

    void AddStacks(StatusEffectApplication& application, const StatusApplicationContext& source, int stacks,
                   float duration);
    void RemoveStacks(StatusEffectApplication& application, double endTime);
    void RemoveOldestStacks(StatusEffectApplication& application, int stacks);
    static void ModifyDuration(StatusEffectApplication& application, float delta);

    void StartVfx(StatusEffectApplication& application);
    void UpdateCombatFlags();
    void UpdateMorph();
    void UpdateTimer();
    double Now() const;

    IUnit& _unit;
    ISimContext& _context;
    Applications _active;  // in the order in which the effects came
    Applications _expired; // since the last tick; listeners may still use them
    Applications _unused;
    data::StatusCombatEffects _combatFlags{};
    std::string_view _morphId;
    std::optional<float> _timerPercent;
};

class StatusEffectLibrary
{
  public:
    explicit StatusEffectLibrary(ISimContext& context);

    bool ContainsDefinition(std::string_view id) const { return _definitions.contains(id); }

    // Returns null for an unknown id, and logs a warning that names `asking`.
    const StatusEffectDefinition* GetStatusEffectDefinition(std::string_view id, std::string_view asking = {}) const;

    // Makes an effect that has no row in the game data. It is limited to one stack.
    const StatusEffectDefinition& MakeCustomDefinition(const std::map<StatTypes, float>& stats,
                                                       data::StatusCombatEffects flags);

  private:
    ISimContext& _context;
    std::map<std::string, StatusEffectDefinition, std::less<>> _definitions;
    std::vector<std::unique_ptr<const StatusEffectDefinition>> _customDefinitions;
};
} // namespace sim
