#include "battle/client/ClientSimEventForwarder.h"
#include "ZorvikCore/Logger.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/GameController.h"

namespace battle
{
static void ReportFailure(const TypeName& record)
{
    const auto* game = ServicesManager::Get<GameController>();
    const GameplayLevelData* level = game ? game->GetGameplayLevelData() : nullptr;
    Logger::Error("Client Event Failed", Owner::Tag10,
                  {{"gameplayLevelData", level ? level->Id() : "n/a"}, {"updateType", std::string(record.full)}});
}

template <class ClientEvent, class Record>
static void FireAll(const frames::Items<Record>& records)
{
    bool good = true;
    for (const Record& record : records) good = ClientEvent::Fire(record) && good;
    if (!good) ReportFailure(NameOf<Record>());
}

// Listeners rely on the order: a unit's death comes before its last damage, and what a frame spawns after both.
void ForwardEvents(const frames::SimUpdateFrameT& frame)
{
    FireAll<ClientLevelRestartEvent>(frame.LevelRestartEventDataItems);
    FireAll<ClientLevelStartEvent>(frame.LevelStartEventDataItems);
    FireAll<ClientPlayerDamageEvent>(frame.PlayerDamageEventDataItems);
    FireAll<ClientActionCastEvent>(frame.ActionCastEventDataItems);
    FireAll<ClientActionBufferedEvent>(frame.ActionBufferedEventDataItems);
    FireAll<ClientActionPrepEvent>(frame.ActionPrepEventDataItems);
    FireAll<ClientUnitInvisChangedEvent>(frame.UnitInvisChangedEventDataItems);
    FireAll<ClientActionWindupEvent>(frame.ActionWindupEventDataItems);
    FireAll<ClientActionInterruptedEvent>(frame.ActionInterruptedEventDataItems);
    FireAll<ClientActionTargetingCompleteEvent>(frame.ActionTargetingCompleteEventDataItems);
    FireAll<ClientActionCamEvent>(frame.ActionCamEventDataItems);
    FireAll<ClientUnitDestroyedEvent>(frame.UnitDestroyedEventDataItems);
    FireAll<ClientCurrencyProjectileEvent>(frame.CurrencyProjectileEventDataItems);
    FireAll<ClientUnitDamagedEvent>(frame.UnitDamagedEventDataItems);
    FireAll<ClientUnitEvadeEvent>(frame.UnitEvadeEventDataItems);
    FireAll<ClientUnitHealedEvent>(frame.UnitHealedEventDataItems);
    FireAll<ClientActionSlotChangedBindingEvent>(frame.ActionSlotChangedBindingEventDataItems);
    FireAll<ClientEnemySpawnEvent>(frame.EnemySpawnInitDataItems);
    FireAll<ClientHeroSpawnEvent>(frame.HeroSpawnInitDataItems);
    FireAll<ClientGadgetSpawnEvent>(frame.GadgetSpawnInitDataItems);
    FireAll<ClientRuneSpawnEvent>(frame.RuneSpawnInitDataItems);
    FireAll<ClientUnitLeftPlayEvent>(frame.UnitLeftPlayEventDataItems);
    FireAll<ClientCombatControllerStartedEvent>(frame.CombatControllerStartedEventDataItems);
    FireAll<ClientCombatStepAdvancedEvent>(frame.CombatStepAdvancedEventDataItems);
    FireAll<ClientSimEndEvent>(frame.SimEndEventDataItems);
    FireAll<ClientPlayerExternalSpawnQueuedEvent>(frame.PlayerExternalSpawnQueuedItems);
    FireAll<ClientRoundStartEvent>(frame.RoundStartEventDataItems);
    FireAll<ClientDeploymentPointsSourcedEvent>(frame.DeploymentPointsSourcedEventDataItems);
    FireAll<ClientActionManaBurnEvent>(frame.ActionManaBurnEventDataItems);
    FireAll<ClientActionManaGainSpecialEvent>(frame.ActionManaGainSpecialEventDataItems);
    FireAll<ClientUnitStunnedEvent>(frame.UnitStunnedEventDataItems);
}
} // namespace battle
