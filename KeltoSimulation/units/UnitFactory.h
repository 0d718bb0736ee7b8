#pragma once
// Makes units from game data. They are not in play yet.
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/entities/HostilityGroup.h"
#include <memory>

namespace data
{
struct EnemyDataT;
}

namespace sim
{
class UnitFactory
{
  public:
    explicit UnitFactory(ISimContext& context);

    std::unique_ptr<HeroUnit> BuildHero(const HeroIdentity& hero);

    // Nothing, and an error in the log, for an enemy that can't attack.
    std::unique_ptr<CreepUnit> BuildStandardEnemy(HostilityGroup team, const data::EnemyDataT& enemy,
                                                  std::uint32_t level);
};
} // namespace sim
