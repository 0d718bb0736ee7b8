#pragma once
// All events of a battle; see EventHub.h. References in an event are only valid during the call.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/BattleEnums.h"
#include "KeltoRules/EventHub.h"
#include "KeltoRules/Handles.h"
#include "ZorvikCore/Vectors.h"

namespace data
{
struct LevelCombatControllerDataT;
}

namespace sim
{
class Collider2D;
class CreepUnit;
class EntityAction;
class Gadget;
class HeroUnit;
class IAction;
class IUnit;
class Player;
class PlayerHero;
class RuneTile;
class StatusEffectApplication;
struct AttackData;
struct HealData;

using EntityHandles = std::vector<EntityHandle>;

// clang-format off

// Entities and units. A unit that enters play raises EntityEnteredPlay, HeroSpawnedEvent if it is a hero, and
// UnitEnteredPlayEvent; a destroyed unit raises the two events of its destruction and, when it leaves play,
// EntityLeavingPlay.
struct EntityEnteredPlay : HubEvent<EntityEnteredPlay, EntityHandle> {};
struct EntityLeavingPlay : HubEvent<EntityLeavingPlay, EntityHandle> {}; // fired while it is still in play
struct UnitEnteredPlayEvent : HubEvent<UnitEnteredPlayEvent, EntityHandle> {};
struct HeroSpawnedEvent : HubEvent<HeroSpawnedEvent, HeroUnit&> {};
struct EnemySpawnedEvent : HubEvent<EnemySpawnedEvent, CreepUnit&, int /*remainingSpawns*/, bool /*isKillSent*/> {};
struct UnitHealthChangedEvent : HubEvent<UnitHealthChangedEvent, EntityHandle, float /*previous*/> {};
// The context is that of the skill that killed the unit, if one did.
struct UnitWillBeDestroyedEvent : HubEvent<UnitWillBeDestroyedEvent, EntityHandle, DestroyType, SkillContextHandle> {};
struct UnitDestroyedEvent : HubEvent<UnitDestroyedEvent, EntityHandle, DestroyType, SkillContextHandle> {};
struct UnitStunnedEvent : HubEvent<UnitStunnedEvent, IUnit&, bool /*stunned*/> {};
struct UnitInvisStateChangedEvent : HubEvent<UnitInvisStateChangedEvent, IUnit&, bool /*invisible*/> {};
struct UnitMorphStateChangedEvent : HubEvent<UnitMorphStateChangedEvent, IUnit&, const std::string& /*morphId*/> {};
struct CollisionEvent : HubEvent<CollisionEvent, Collider2D&> {}; // the collider's move ended at an obstacle

// Actions, skills and mana
struct ActionPrepEvent : HubEvent<ActionPrepEvent, SkillHandle, SkillContextHandle> {};
struct ActionBufferedEvent : HubEvent<ActionBufferedEvent, SkillHandle, SkillContextHandle> {};
struct ActionTargetingCompleteEvent
    : HubEvent<ActionTargetingCompleteEvent, SkillHandle, SkillContextHandle, const EntityHandles& /*targets*/> {};
struct ActionWindupEvent : HubEvent<ActionWindupEvent, SkillHandle, SkillContextHandle> {};
struct ActionCastEvent : HubEvent<ActionCastEvent, SkillHandle, SkillContextHandle> {}; // at each cast point
struct ActionCompletedEvent : HubEvent<ActionCompletedEvent, SkillHandle, SkillContextHandle> {};
struct ActionInterruptedEvent : HubEvent<ActionInterruptedEvent, SkillHandle, SkillContextHandle> {};
// The camera turns to the action, or drops it: it was interrupted, or found no targets in time.
struct ActionCamEvent : HubEvent<ActionCamEvent, SkillHandle, bool /*begins*/, const EntityHandles& /*targets*/> {};
struct ActionCooldownReadyEvent : HubEvent<ActionCooldownReadyEvent, EntityAction&> {};
struct ActionSlotChangedBindingEvent
    : HubEvent<ActionSlotChangedBindingEvent, IUnit&, data::ActionSlots, IAction* /*old*/, IAction* /*new*/> {};
struct ManaGainSpecialEvent : HubEvent<ManaGainSpecialEvent, SkillHandle, float /*amount*/> {};
struct ManaBurnEvent : HubEvent<ManaBurnEvent, SkillHandle, float /*amount*/> {};

// Status effects and combat
struct StatusEffectAppliedEvent : HubEvent<StatusEffectAppliedEvent, IUnit&, StatusEffectApplication&> {};
struct StatusEffectRefreshedEvent : HubEvent<StatusEffectRefreshedEvent, IUnit&, StatusEffectApplication&> {};
struct StatusEffectExpiredEvent : HubEvent<StatusEffectExpiredEvent, IUnit&, StatusEffectApplication&> {};
struct StunApplicationEvent : HubEvent<StunApplicationEvent, IUnit&, float /*duration*/, bool /*immune*/> {};
struct AttackOperationResolvedEvent : HubEvent<AttackOperationResolvedEvent, const AttackData&, float /*damage*/> {};
struct HealOperationResolvedEvent : HubEvent<HealOperationResolvedEvent, const HealData&, float /*healed*/> {};
struct EvasionSuccessEvent : HubEvent<EvasionSuccessEvent, EntityHandle /*who evaded*/> {};
struct BlockedStatusChangedEvent : HubEvent<BlockedStatusChangedEvent, EntityHandle, bool /*blocked*/> {};
struct BlockingCountChangedEvent : HubEvent<BlockingCountChangedEvent, EntityHandle /*blocker*/, int /*count*/> {};
// The damage is the change of the player's health: 0 or less. The enemy is null if it has left play.
struct PlayerDamageEvent : HubEvent<PlayerDamageEvent, Player&, int /*damage*/, data::PathEnum, CreepUnit*> {};

// Affectors, by their id, and projectiles
struct AffectorTargetEnterEvent : HubEvent<AffectorTargetEnterEvent, std::uint32_t, EntityHandle> {};
struct AffectorTargetIntervalEvent : HubEvent<AffectorTargetIntervalEvent, std::uint32_t, EntityHandle> {};
struct AffectorTargetExitEvent : HubEvent<AffectorTargetExitEvent, std::uint32_t, EntityHandle> {};
struct AffectorExpireEvent : HubEvent<AffectorExpireEvent, std::uint32_t> {};
struct ProjectileSpawnEvent : HubEvent<ProjectileSpawnEvent, ProjectileHandle, EntityHandle> {};
struct SimProjectileLaunchedEvent : HubEvent<SimProjectileLaunchedEvent, ProjectileHandle> {};
struct ProjectileImpactEvent : HubEvent<ProjectileImpactEvent, ProjectileHandle, EntityHandle> {};
struct ProjectileDestroyedEvent : HubEvent<ProjectileDestroyedEvent, ProjectileHandle, EntityHandle> {};

// The level, its lanes and players
struct LevelStartedEvent : HubEvent<LevelStartedEvent> {};
struct LevelRestartedEvent : HubEvent<LevelRestartedEvent> {}; // fired after the new start
struct PreSimTickEvent : HubEvent<PreSimTickEvent> {};
struct ClientCancelledAutoplayEvent : HubEvent<ClientCancelledAutoplayEvent> {}; // the player takes over from a replay
struct SimEndEvent : HubEvent<SimEndEvent> {};
struct GameSimPlaySpeedChangedEvent : HubEvent<GameSimPlaySpeedChangedEvent, float /*normal speed*/> {};
struct CombatControllerStarted : HubEvent<CombatControllerStarted, const std::string& /*levelCombatId*/, PlayerHandle> {};
struct RoundStartEvent : HubEvent<RoundStartEvent, PlayerHandle, float /*duration*/> {};
struct CombatStepAdvancedEvent
    : HubEvent<CombatStepAdvancedEvent, const data::LevelCombatControllerDataT&, int /*remaining*/,
               const std::string& /*stepId*/, PlayerHandle> {};
struct ExternalSpawnQueuedEvent : HubEvent<ExternalSpawnQueuedEvent, PlayerHandle, const std::string& /*creepId*/> {};
struct SendMoreEnableChangingEvent
    : HubEvent<SendMoreEnableChangingEvent, PlayerHandle, bool /*enabled*/, float /*timeToChange*/> {};
struct SendMoreChargesChangedEvent : HubEvent<SendMoreChargesChangedEvent, PlayerHandle, int /*charges*/> {};
struct CurrencyProjectileBeginEvent : HubEvent<CurrencyProjectileBeginEvent, Vec3 /*from*/, PlayerHandle> {};
struct DeploymentPointsSourcedEvent
    : HubEvent<DeploymentPointsSourcedEvent, PlayerHandle, int /*increment*/, data::DeploymentPointSource> {};
struct HeroDeployedEvent : HubEvent<HeroDeployedEvent, PlayerHero&> {};
enum class HeroSummonCause : std::int32_t { Deployed, Sold, Killed, RemovedFromPlay };
struct HeroSummonStateChangedEvent
    : HubEvent<HeroSummonStateChangedEvent, PlayerHero&, bool /*deployed*/, HeroSummonCause> {};
struct HeroAbilityCommandEvent : HubEvent<HeroAbilityCommandEvent, HeroUnit&> {}; // to use or cancel the ability
struct HeroBoostedEvent : HubEvent<HeroBoostedEvent, HeroUnit&, int /*cost*/> {};
struct HeroProgModifiedEvent : HubEvent<HeroProgModifiedEvent, HeroUnit&> {}; // the hero was built from its progress
struct GadgetSpawnedEvent : HubEvent<GadgetSpawnedEvent, Gadget&> {};
struct RuneSpawnedEvent : HubEvent<RuneSpawnedEvent, RuneTile&> {};

// clang-format on
} // namespace sim
