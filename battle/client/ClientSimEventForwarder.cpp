#include "battle/client/ClientSimEventForwarder.h"
#include "ZorvikCore/Logger.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/GameState.h"

namespace battle
{
static void ReportFailure(const TypeName& record)
{
    const auto* game = ServicesManager::Get<IGame>();
    const GameplayLevelData* level = game ? game->GetGameplayLevelData() : nullptr;
    Logger::Error("Client Event Failed", Owner::Tag10,
                  {{"gameplayLevelData", level ? level->Id() : "n/a"}, {"updateType", std::string(record.full)}});
}

template <class Record>
static void FireAll(const frames::Items<Record>& records)
{
    bool good = true;
    for (const Record& record : records) good = Told<Record>::Fire(record) && good;
    if (!good) ReportFailure(NameOf<Record>());
}

// Listeners rely on the order: a unit's death comes before its last damage, and what a frame spawns after both.
void ForwardEvents(const frames::SimUpdateFrameT& frame)
{
    FireAll(frame.LevelRestartEventDataItems);
    FireAll(frame.LevelStartEventDataItems);
    FireAll(frame.PlayerDamageEventDataItems);
    FireAll(frame.ActionCastEventDataItems);
    FireAll(frame.ActionBufferedEventDataItems);
    FireAll(frame.ActionPrepEventDataItems);
    FireAll(frame.UnitInvisChangedEventDataItems);
    FireAll(frame.ActionWindupEventDataItems);
    FireAll(frame.ActionInterruptedEventDataItems);
    FireAll(frame.ActionTargetingCompleteEventDataItems);
    FireAll(frame.ActionCamEventDataItems);
    FireAll(frame.UnitDestroyedEventDataItems);
    FireAll(frame.CurrencyProjectileEventDataItems);
    FireAll(frame.UnitDamagedEventDataItems);
    FireAll(frame.UnitEvadeEventDataItems);
    FireAll(frame.UnitHealedEventDataItems);
    FireAll(frame.ActionSlotChangedBindingEventDataItems);
    FireAll(frame.EnemySpawnInitDataItems);
    FireAll(frame.HeroSpawnInitDataItems);
    FireAll(frame.GadgetSpawnInitDataItems);
    FireAll(frame.RuneSpawnInitDataItems);
    FireAll(frame.UnitLeftPlayEventDataItems);
    FireAll(frame.CombatControllerStartedEventDataItems);
    FireAll(frame.CombatStepAdvancedEventDataItems);
    FireAll(frame.SimEndEventDataItems);
    FireAll(frame.PlayerExternalSpawnQueuedItems);
    FireAll(frame.RoundStartEventDataItems);
    FireAll(frame.DeploymentPointsSourcedEventDataItems);
    FireAll(frame.ActionManaBurnEventDataItems);
    FireAll(frame.ActionManaGainSpecialEventDataItems);
    FireAll(frame.UnitStunnedEventDataItems);
}
} // namespace battle
