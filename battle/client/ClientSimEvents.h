#pragma once
// Events for what happens in the simulation. For each frame, the views are updated first; then each of its records that
// has an event here is fired.
//
//     ClientUnitDamagedEvent::RegisterListener<&HitVfxDispatcher::CheckForHitVfx>(this);
//     void HitVfxDispatcher::CheckForHitVfx(const frames::UnitDamagedEventDataT& damage);
//
// A record is only valid during the call: copy what you need later. If a frame has several kinds of records, they are
// fired in the order of this file.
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
template <class Record>
struct Told : Event<Told<Record>, const Record&>
{
};

using ClientLevelRestartEvent = Told<frames::LevelRestartEventDataT>;
using ClientLevelStartEvent = Told<frames::LevelStartEventDataT>;
using ClientPlayerDamageEvent = Told<frames::PlayerDamageEventDataT>;
using ClientActionCastEvent = Told<frames::ActionCastEventDataT>;
using ClientActionBufferedEvent = Told<frames::ActionBufferedEventDataT>;
using ClientActionPrepEvent = Told<frames::ActionPrepEventDataT>;
using ClientUnitInvisChangedEvent = Told<frames::UnitInvisChangedEventDataT>;
using ClientActionWindupEvent = Told<frames::ActionWindupEventDataT>;
using ClientActionInterruptedEvent = Told<frames::ActionInterruptedEventDataT>;
using ClientActionTargetingCompleteEvent = Told<frames::ActionTargetingCompleteEventDataT>;
using ClientActionCamEvent = Told<frames::ActionCamEventDataT>;
using ClientUnitDestroyedEvent = Told<frames::UnitDestroyedEventDataT>;
using ClientCurrencyProjectileEvent = Told<frames::CurrencyProjectileEventDataT>;
using ClientUnitDamagedEvent = Told<frames::UnitDamagedEventDataT>;
using ClientUnitEvadeEvent = Told<frames::UnitEvadeEventDataT>;
using ClientUnitHealedEvent = Told<frames::UnitHealedEventDataT>;
using ClientActionSlotChangedBindingEvent = Told<frames::ActionSlotChangedBindingEventDataT>;
using ClientEnemySpawnEvent = Told<frames::EnemySpawnInitDataT>;
using ClientHeroSpawnEvent = Told<frames::HeroSpawnInitDataT>;
using ClientGadgetSpawnEvent = Told<frames::GadgetSpawnInitDataT>;
using ClientRuneSpawnEvent = Told<frames::RuneSpawnInitDataT>;
using ClientUnitLeftPlayEvent = Told<frames::UnitLeftPlayEventDataT>;
using ClientCombatControllerStartedEvent = Told<frames::CombatControllerStartedEventDataT>;
using ClientCombatStepAdvancedEvent = Told<frames::CombatStepAdvancedEventDataT>;
using ClientSimEndEvent = Told<frames::SimEndEventDataT>;
using ClientPlayerExternalSpawnQueuedEvent = Told<frames::PlayerExternalSpawnQueuedT>;
using ClientRoundStartEvent = Told<frames::RoundStartEventDataT>;
using ClientDeploymentPointsSourcedEvent = Told<frames::DeploymentPointsSourcedEventDataT>;
using ClientActionManaBurnEvent = Told<frames::ActionManaBurnEventDataT>;
using ClientActionManaGainSpecialEvent = Told<frames::ActionManaGainSpecialEventDataT>;
using ClientUnitStunnedEvent = Told<frames::UnitStunnedEventDataT>;

// The last event of a frame, after everything else was shown and fired.
struct ProcessingClientUpdateState : Event<ProcessingClientUpdateState, const UpdateState&>
{
};

// --- the battle's time: fired for each frame shown, before its records
struct SimSlowMoStateChangedEvent : Event<SimSlowMoStateChangedEvent, bool>
{
};

struct SimTimeElapsedTotalEvent : Event<SimTimeElapsedTotalEvent, float /*seconds since the battle's start*/>
{
};

struct SimTimeDeltaEvent : Event<SimTimeDeltaEvent, float /*seconds*/>
{
};

// For everything that may move at another pace than the battle, such as a hero while the camera shows its ability.
struct TimeStreamAdvancedEvent : Event<TimeStreamAdvancedEvent, const DeltaTimeContainer&>
{
};

// --- fired by other classes
struct ClientHeroAbilityStartedInSim : Event<ClientHeroAbilityStartedInSim, HeroGameplayView&>
{
};

struct ClientHeroAbilityButtonPressed : Event<ClientHeroAbilityButtonPressed, HeroGameplayView&>
{
};

// The camera begins to show a hero's ability. Until it stops, only the ability's targets and units that are hit or
// healed have a health bar.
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
