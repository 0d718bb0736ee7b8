#pragma once
// What happens in the battle, as events: first the views show a frame, then these tell of it, once for each record.
//
//     ClientUnitDamagedEvent::RegisterListener<&HitEffects::OnDamaged>(this);
//     void HitEffects::OnDamaged(const frames::UnitDamagedEventDataT& damage);
//
// Records are good during the call; copy what you need later. When a frame brings several kinds, they come in the order
// of this file.
#include "SimUpdateDataTypes/records_generated.h"
#include "ZorvikCore/Event.h"

namespace sim
{
struct BattleEndData; // KeltoSimulation/battle/BattleRecorder.h
}

namespace battle
{
class DeltaTimeContainer; // battle/client/TimeStreams.h
class HeroGameplayView;
struct UpdateState; // battle/client/UpdateState.h

// --- records of frames
struct ClientLevelRestartEvent : Event<ClientLevelRestartEvent, const frames::LevelRestartEventDataT&>
{
};

struct ClientLevelStartEvent : Event<ClientLevelStartEvent, const frames::LevelStartEventDataT&>
{
};

struct ClientPlayerDamageEvent : Event<ClientPlayerDamageEvent, const frames::PlayerDamageEventDataT&>
{
};

struct ClientActionCastEvent : Event<ClientActionCastEvent, const frames::ActionCastEventDataT&>
{
};

struct ClientActionBufferedEvent : Event<ClientActionBufferedEvent, const frames::ActionBufferedEventDataT&>
{
};

struct ClientActionPrepEvent : Event<ClientActionPrepEvent, const frames::ActionPrepEventDataT&>
{
};

struct ClientUnitInvisChangedEvent : Event<ClientUnitInvisChangedEvent, const frames::UnitInvisChangedEventDataT&>
{
};

struct ClientActionWindupEvent : Event<ClientActionWindupEvent, const frames::ActionWindupEventDataT&>
{
};

struct ClientActionInterruptedEvent : Event<ClientActionInterruptedEvent, const frames::ActionInterruptedEventDataT&>
{
};

struct ClientActionTargetingCompleteEvent
    : Event<ClientActionTargetingCompleteEvent, const frames::ActionTargetingCompleteEventDataT&>
{
};

struct ClientActionCamEvent : Event<ClientActionCamEvent, const frames::ActionCamEventDataT&>
{
};

struct ClientUnitDestroyedEvent : Event<ClientUnitDestroyedEvent, const frames::UnitDestroyedEventDataT&>
{
};

struct ClientCurrencyProjectileEvent : Event<ClientCurrencyProjectileEvent, const frames::CurrencyProjectileEventDataT&>
{
};

struct ClientUnitDamagedEvent : Event<ClientUnitDamagedEvent, const frames::UnitDamagedEventDataT&>
{
};

struct ClientUnitEvadeEvent : Event<ClientUnitEvadeEvent, const frames::UnitEvadeEventDataT&>
{
};

struct ClientUnitHealedEvent : Event<ClientUnitHealedEvent, const frames::UnitHealedEventDataT&>
{
};

struct ClientActionSlotChangedBindingEvent
    : Event<ClientActionSlotChangedBindingEvent, const frames::ActionSlotChangedBindingEventDataT&>
{
};

struct ClientEnemySpawnEvent : Event<ClientEnemySpawnEvent, const frames::EnemySpawnInitDataT&>
{
};

struct ClientHeroSpawnEvent : Event<ClientHeroSpawnEvent, const frames::HeroSpawnInitDataT&>
{
};

struct ClientGadgetSpawnEvent : Event<ClientGadgetSpawnEvent, const frames::GadgetSpawnInitDataT&>
{
};

struct ClientRuneSpawnEvent : Event<ClientRuneSpawnEvent, const frames::RuneSpawnInitDataT&>
{
};

struct ClientUnitLeftPlayEvent : Event<ClientUnitLeftPlayEvent, const frames::UnitLeftPlayEventDataT&>
{
};

struct ClientCombatControllerStartedEvent
    : Event<ClientCombatControllerStartedEvent, const frames::CombatControllerStartedEventDataT&>
{
};

struct ClientCombatStepAdvancedEvent : Event<ClientCombatStepAdvancedEvent, const frames::CombatStepAdvancedEventDataT&>
{
};

struct ClientSimEndEvent : Event<ClientSimEndEvent, const frames::SimEndEventDataT&>
{
};

struct ClientPlayerExternalSpawnQueuedEvent
    : Event<ClientPlayerExternalSpawnQueuedEvent, const frames::PlayerExternalSpawnQueuedT&>
{
};

struct ClientRoundStartEvent : Event<ClientRoundStartEvent, const frames::RoundStartEventDataT&>
{
};

struct ClientDeploymentPointsSourcedEvent
    : Event<ClientDeploymentPointsSourcedEvent, const frames::DeploymentPointsSourcedEventDataT&>
{
};

struct ClientActionManaBurnEvent : Event<ClientActionManaBurnEvent, const frames::ActionManaBurnEventDataT&>
{
};

struct ClientActionManaGainSpecialEvent
    : Event<ClientActionManaGainSpecialEvent, const frames::ActionManaGainSpecialEventDataT&>
{
};

struct ClientUnitStunnedEvent : Event<ClientUnitStunnedEvent, const frames::UnitStunnedEventDataT&>
{
};

// The last that a frame brings: all has been shown and told.
struct ProcessingClientUpdateState : Event<ProcessingClientUpdateState, const UpdateState&>
{
};

// --- the battle's time, with each frame that is shown, before the records
struct SimSlowMoStateChangedEvent : Event<SimSlowMoStateChangedEvent, bool>
{
};

struct SimTimeElapsedTotalEvent : Event<SimTimeElapsedTotalEvent, float /*seconds since its start*/>
{
};

struct SimTimeDeltaEvent : Event<SimTimeDeltaEvent, float /*seconds*/>
{
};

// For whoever may move at another pace than the battle, as heroes do while their ability is on camera.
struct TimeStreamAdvancedEvent : Event<TimeStreamAdvancedEvent, const DeltaTimeContainer&>
{
};

// --- what others derive or do
struct ClientHeroAbilityStartedInSim : Event<ClientHeroAbilityStartedInSim, HeroGameplayView&>
{
};

struct ClientHeroAbilityButtonPressed : Event<ClientHeroAbilityButtonPressed, HeroGameplayView&>
{
};

// The camera shows a hero's ability, and only whom it concerns has a health bar.
struct ActionCamStateStartEvent : Event<ActionCamStateStartEvent, const std::vector<sim::EntityHandle>& /*targets*/>
{
};

struct ActionCamStateStopEvent : Event<ActionCamStateStopEvent>
{
};

// The simulation has ended, here or at the match server.
struct ClientBattleEndEvent : Event<ClientBattleEndEvent, const sim::BattleEndData&>
{
};
} // namespace battle
