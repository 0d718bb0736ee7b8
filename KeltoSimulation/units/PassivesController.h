#pragma once
// The passive skills of a unit: innate ones, which run while the unit is in play, and those that status effects bring.
//
//     passives.AddInnate("talent_1", skills.GetPassiveData(rank.Talent1Def));          // before it enters play
//     if (const auto* talent = passives.GetActivePassive("talent_1")) talent->...
#include "KeltoRules/Events.h"
#include "KeltoSimulation/Forward.h"
#include <string_view>

namespace data
{
struct TraitsDataT;
}

namespace sim
{
class UnitPassiveSkillContext;
struct PassiveData;

class PassivesController : public HubListener
{
  public:
    PassivesController(ISimContext& context, IUnit& unit);

    // Ignores a missing script, and a second one with the same key.
    void AddInnate(const std::string& key, const PassiveData* script, const data::TraitsDataT* trait = nullptr);

    void StartInnate(); // call this when the unit has its handle
    void UpdateActivity(float dt);
    void Reset(); // ends them all immediately, without running their last steps

    // Finds a passive by its key, or by the id of the status effect that brought it.
    UnitPassiveSkillContext* GetActivePassive(std::string_view key) const;

  private:
    struct Innate
    {
        std::string key;
        const PassiveData* script;
        const data::TraitsDataT* trait;
    };

    struct Passive
    {
        std::string_view key;
        SkillContextHandle context;
        bool isEnding = false; // its status effect has expired
    };

    UnitPassiveSkillContext* GetContext(const Passive& passive) const;
    void HandleStatusEffectApplied(IUnit& unit, StatusEffectApplication& effect);
    void HandleStatusEffectExpired(IUnit& unit, StatusEffectApplication& effect);

    ISimContext& _context;
    IUnit& _unit;
    std::vector<Innate> _innate;
    std::vector<Passive> _passives;
};
} // namespace sim
