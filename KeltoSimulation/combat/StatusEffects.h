#pragma once
// What skills, buffs, levels and boosts put on a unit for a while: stats for each stack, flags such as a stun, a
// passive skill, another look.
//
//     if (const auto* slow = library.GetStatusEffectDefinition("status_slow"))
//         unit.GetStatusEffects().ApplyStatusEffect(*slow, {.sourceEntity = hero}, 2, 3.5f);  // two stacks, 3.5
//         seconds
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/Handles.h"
#include "KeltoSimulation/Forward.h"
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace sim
{
// Who applies it: an entity, maybe by a skill.
struct StatusApplicationContext
{
    EntityHandle sourceEntity;
    SkillContextHandle sourceSkillContext;
};

// One effect on one unit, while events tell of it.
class StatusEffectApplication
{
  public:
    const StatusEffectDefinition& GetDefinition() const;
    const StatusApplicationContext& GetApplicationContext() const; // the latest
    int GetStackCount() const;
};

class StatusEffectManager
{
  public:
    StatusEffectManager(IUnit& unit, ISimContext& context);

    void UpdateActivity();

    // For good where the duration is negative.
    void ApplyStatusEffect(const StatusEffectDefinition& effect, const StatusApplicationContext& source, int stacks,
                           float duration);
    void RemoveStatusEffect(const StatusEffectDefinition& effect);
    void RemoveStatusEffectStacks(const StatusEffectDefinition& effect, int stacks); // the oldest
    void ModifyStatusDuration(const StatusEffectDefinition& effect, float delta);
    void RemoveAllStatusEffects(bool includeDeathPersist);

    // The same for all effects with any of the tags.
    using Tags = std::vector<std::string>;
    void RemoveStacksForAnyMatchedTag(const Tags& tags, int stacks);
    void ModifyStatusDurationForAnyMatchedTag(const Tags& tags, float delta);
    void ExpireMostRecentForAnyMatchedTag(const Tags& tags, int maxEffects);

    bool IsAffectedBy(const StatusEffectDefinition& effect) const;
    int GetStackCount(const StatusEffectDefinition& effect) const;
    bool HasEffectWithTag(std::string_view tag) const;
    bool CombatFlagActive(data::StatusCombatEffects flags) const; // all of them
    bool IsStunned() const;                                       // and not immune
};

class StatusEffectLibrary
{
  public:
    explicit StatusEffectLibrary(ISimContext& context);

    bool ContainsDefinition(std::string_view id) const;

    // Nothing, and a warning that names who asked, for an unknown id.
    const StatusEffectDefinition* GetStatusEffectDefinition(std::string_view id, std::string_view asking = {}) const;

    // One that no row tells of. It stays as long as the battle.
    const StatusEffectDefinition& MakeCustomDefinition(const std::map<data::StatTypes, float>& stats,
                                                       data::StatusCombatEffects flags);
};
} // namespace sim
