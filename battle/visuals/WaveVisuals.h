#pragma once
// Announces the waves: pulses along the enemies' paths, texts over the whole screen, and events that waves name. In
// matches, also shows when players send enemies to each other. Made by BattleVisuals.
#include "KeltoGameDataTypes/Enums.h"
#include "SimUpdateDataTypes/records_generated.h"
#include "ZorvikCore/Event.h"
#include "battle/visuals/EventScheduler.h"
#include <set>

namespace data
{
struct EnemyWaveDataT;
}

namespace battle
{
class CombatWaveVisualsService : public Service
{
  public:
    CombatWaveVisualsService();

    static data::ElementSystemTypes GetElementFromSpawnId(const std::string& enemyId); // None if there is no enemy

  private:
    void OnCombatBegin(const frames::LevelStartEventDataT&);
    void OnNextCombatStep(const frames::CombatStepAdvancedEventDataT& step);
    void OnSimAdvanced(float seconds);
    void OnClientPlayerDamaged(const frames::PlayerDamageEventDataT& damage);

    void SchedulePath(const data::EnemyWaveDataT& wave, bool isInitial);
    Task<> ShowOverlay(std::string address);

    EventScheduler _pathVisualScheduler, _overlayScheduler, _visualEventScheduler;
    std::set<std::pair<std::string, data::PathEnum>> _spawnedWaves; // this step's, by id and path
};

class CombatPvpVisualsService : public Service
{
  public:
    CombatPvpVisualsService();

  private:
    void OnEnemySpawned(const frames::EnemySpawnInitDataT& spawned);
    void OnUnitDestroyed(const frames::UnitDestroyedEventDataT& death);
};
} // namespace battle
