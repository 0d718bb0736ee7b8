#pragma once
// What the two players of a match do to each other: each lane has a PvpExpansions, which sends enemies to the other
// lane, gives points for enemies that get through, and makes later enemies stronger.
//
// Deploying a hero or killing an enemy sends enemies to the opponent. Enemies that a player requests come in the
// player's own lane.
#include "KeltoGameDataTypes/schema/waves_generated.h"
#include "KeltoRules/Events.h"
#include "KeltoSimulation/Forward.h"

namespace data
{
struct EnemyDataT;
}

namespace sim
{
class LevelCombatInstance;

struct SentEnemy
{
    data::EnemyWaveDataT row;                     // made or changed for the other lane
    std::vector<std::string> startingStatusIds{}; // see CreepSpawn::otherStartingStatusIds
};

class PvpExpansions : public HubListener
{
  public:
    PvpExpansions(ISimContext& context, LevelCombatInstance& lane);

    void OnCombatStepAdvanced(const data::LevelCombatControllerDataT& step);
    void OnCreepSpawn(CreepUnit& creep) const;
    void OnEnemyKilled(const CreepUnit& creep, const data::EnemyWaveDataT& row, const HeroUnit& killer) const;
    void OnEnemyLeaked(const CreepUnit& creep) const;
    void OnTrySendMore() const;

  private:
    void HandleHeroSummonStateChanged(PlayerHero& hero, bool deployed, HeroSummonCause cause);
    void Send(SentEnemy enemy, const data::EnemyDataT& enemyData) const;

    ISimContext& _context;
    LevelCombatInstance& _lane;
    std::string _sendMoreWave; // empty until a step names a wave
};
} // namespace sim
