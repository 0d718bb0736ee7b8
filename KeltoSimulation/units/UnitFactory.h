#pragma once
// Makes units from game data. They are not in play yet.
#include "KeltoRules/EventHub.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/entities/HostilityGroup.h"
#include <memory>

namespace data
{
struct EnemyDataT;
}

namespace sim
{
class UnitFactory : public HubListener
{
  public:
    explicit UnitFactory(ISimContext& context);

    std::unique_ptr<HeroUnit> BuildHero(const HeroIdentity& hero);

    // Nothing, and an error in the log, for an enemy that can't attack.
    std::unique_ptr<CreepUnit> BuildStandardEnemy(HostilityGroup team, const data::EnemyDataT& enemy,
                                                  std::uint32_t level);

    // How far to the right of its path the next enemy on the ground walks: in the middle, to the right, to the left,
    // and so on. Each start of the level begins in the middle.
    float NextPathOffset();

  private:
    void HandleBattleStart() { _nextOffset = 0; }

    ISimContext& _context;
    int _nextOffset = 0;
};
} // namespace sim
