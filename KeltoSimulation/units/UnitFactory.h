#pragma once
// Makes units from game data. The units are not in play yet.
#include "KeltoRules/EventHub.h"
#include "KeltoRules/SkillData.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/entities/HostilityGroup.h"
#include <map>

namespace data
{
struct EnemyDataT;
struct HeroStatsSkillRankDataT;
} // namespace data

namespace sim
{
class ActionController;

class UnitFactory : public HubListener
{
  public:
    explicit UnitFactory(ISimContext& context);

    // Throws for a hero without a basic attack or an ability.
    std::unique_ptr<HeroUnit> BuildHero(const HeroIdentity& hero);

    // Returns null and logs an error for an enemy that can't attack.
    std::unique_ptr<CreepUnit> BuildStandardEnemy(HostilityGroup team, const data::EnemyDataT& enemy,
                                                  std::uint32_t level);

    // Returns how far to the right of its path the next enemy on the ground walks: in the middle, to the right, to the
    // left, and so on. Each start of the level begins with the middle.
    float NextPathOffset();

  private:
    const ActionData& GetTimedAction(const char* name, float duration);
    EntityAction& AddAction(ActionController& control, Unit& unit, data::ActionSlots slot, const ActionData& data);
    void AddBasicAttack(ActionController& control, Unit& unit, const ActionData& data);
    void AddSpecialActions(ActionController& control, Unit& unit);
    void AddPassives(HeroUnit& unit, const ActionData& attack, const ActionData& ability,
                     const data::HeroStatsSkillRankDataT& rank);
    void HandleBattleStart() { _nextOffset = 0; }

    ISimContext& _context;
    std::map<std::pair<std::string, float>, ActionData> _timedActions; // actions without a script, by name and duration
    int _nextOffset = 0;
};
} // namespace sim
