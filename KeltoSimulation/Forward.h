#pragma once
// Forward declarations of the simulation's classes.

class AbGameDataProvider;
class GameplayLevelData;
class IGameDataProvider;

namespace sim
{
// The battle as a whole
class GameSim;
class ISimContext;
class ScratchLists;
class SimContext;
class SimRandom;
class SimTimeSystem;
struct EnvSettings;

// Entities and the map
class EntitySystem;
class IEntity;
class LevelMap;
class MapData;
class Tile;
struct Path;

// Units
class CreepUnit;
class HeroUnit;
class IActionController;
class IUnit;
class Unit;
class UnitFactory;
struct HeroIdentity;

// Combat and targeting
class CombatManager;
class PhysicsSystem;
class StatusEffectApplication;
class StatusEffectDefinition;
class StatusEffectLibrary;
class StatusEffectManager;
class TargetPrioritizer;
class TargetTracker;

// Skills
class AffectorSystem;
class EntityAction;
class GridRangeLibrary;
class HeroVarSystem;
class IAction;
class ISkill;
class ISkillDefinitionProvider;
class SimulationProjectile;
class SimulationProjectileSystem;
class SkillContextBase;
class SkillContextSystem;
class SkillDefinitionLibrary;
class StatContainer;
class StatScalingLibrary;

// Players and lanes
class AutoplaySystem;
class CombatCurrency;
class Gadget;
class LevelLogicEntity;
class Player;
class PlayerHero;
class RuneTile;
class SimController;
struct AutoplayLog;
struct BattleEndData;

// Input and output
class SimInputProcessor;
class SimViewDataCollector;
} // namespace sim
