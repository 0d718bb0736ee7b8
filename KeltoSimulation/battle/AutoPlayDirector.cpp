#include "KeltoSimulation/battle/AutoPlayDirector.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/Gadget.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "ZorvikCore/Logger.h"
#include <algorithm>

namespace sim
{
static void CountUp(int& counter)
{
    if (counter < std::numeric_limits<int>::max()) counter++;
}

void AutoPlayDirector::Start(const AutoplayLog& log)
{
    for (const AutoPlayClientCommand& command : log.commands) _commands.push_back({command});
    _deaths = log.deaths;
    _steps = {"PRE_SPAWN_STEP"};
    _deathsDiverged = _commandsDiverged = 0;
    _hasLostWhatWasHeld = false;

    _context.GetTimeSystem().Subscribe(*this);
    EventHub& hub = _context.GetEventHub();
    PreSimTickEvent::RegisterListener<&AutoPlayDirector::GiveCommands>(hub, this);
    CombatStepAdvancedEvent::RegisterListener<&AutoPlayDirector::HandleStep>(hub, this);
    UnitEnteredPlayEvent::RegisterListener<&AutoPlayDirector::HandleUnitEnteredPlay>(hub, this);
    UnitDestroyedEvent::RegisterListener<&AutoPlayDirector::HandleUnitDestroyed>(hub, this);
}

void AutoPlayDirector::Stop()
{
    _context.GetTimeSystem().Unsubscribe(*this);
    EventHub& hub = _context.GetEventHub();
    PreSimTickEvent::UnregisterListener<&AutoPlayDirector::GiveCommands>(hub, this);
    CombatStepAdvancedEvent::UnregisterListener<&AutoPlayDirector::HandleStep>(hub, this);
    UnitEnteredPlayEvent::UnregisterListener<&AutoPlayDirector::HandleUnitEnteredPlay>(hub, this);
    UnitDestroyedEvent::UnregisterListener<&AutoPlayDirector::HandleUnitDestroyed>(hub, this);
    _commands.clear();
    _deaths.clear();
    _creeps.clear();
}

void AutoPlayDirector::ProcessTime(float dt)
{
    _lastTick = dt;
    CheckLivingCreeps();
}

// Commands

// Carries out due commands before anything moves, like the player's own: in the middle of a tick, they would affect
// some units a tick earlier than others.
void AutoPlayDirector::GiveCommands()
{
    for (Command& command : _commands)
    {
        if (command.isDone || !HasCome(command.timestamp)) continue;
        command.isDone = TryExecute(command);
        if (!command.isDone) CountFailure(command);
    }
}

void AutoPlayDirector::HandleStep(const data::LevelCombatControllerDataT&, int, const std::string& stepId, PlayerHandle)
{
    _steps.push_back(stepId);
}

// Returns whether the battle has reached a recorded moment, by the clock with which it was recorded.
bool AutoPlayDirector::HasCome(const CombatStepTimestamp& moment) const
{
    const auto now = _context.GetSimController().TryGetAutoPlayInfo();
    if (now && now->stepId == moment.stepId) return now->stepTimeMs >= moment.stepTimeMs;
    return std::ranges::find(_steps, moment.stepId) != _steps.end();
}

// Checks first whether the command would be refused: otherwise, that would be logged on every tick.
bool AutoPlayDirector::TryExecute(const Command& command)
{
    const SimController& controller = _context.GetSimController();
    Player& player = *controller.GetPlayers().at(0);
    using enum AutoPlayClientCommand::CommandType;
    if (command.type == Gadget)
    {
        const Tile* tile = controller.GetLevelMap().GetTile(command.tile);
        auto* gadget =
            tile ? _context.GetEntitySystem().GetActiveEntity<sim::Gadget>(tile->GetTileObjectHandle()) : nullptr;
        return gadget && gadget->TryUseAbility(player);
    }

    PlayerHero* hero = player.GetHeroInfo(command.heroUniqueId);
    if (!hero) return false;
    HeroUnit& unit = hero->GetHeroSpawnInstance();
    switch (command.type)
    {
    case Deploy: {
        Tile* tile = controller.GetLevelMap().GetTile(command.tile);
        return tile && !tile->GetOccupyingHero() && tile->PlacementTypeMatches(unit) && player.CanPurchaseHero(*hero) &&
               player.TryPlaceAndPurchaseHero(*tile, command.heroUniqueId, command.facing);
    }
    case Sell: _context.GetCombatManager().ProcessOperation(SellData{.hero = unit.GetEntityHandle()}); return true;
    case Ability: return unit.IsInPlay() && (unit.CancelAbility() || unit.TryUseAbility());
    case Boost: return unit.IsInPlay() && player.TryBoostHero(unit.GetEntityHandle());
    default: return false;
    }
}

void AutoPlayDirector::CountFailure(Command& command)
{
    const bool wasLate = command.failedMs > tolerance;
    if (!wasLate) command.failedMs += static_cast<int>(_lastTick * 1000);
    if (command.failedMs <= tolerance) return;
    CountUp(_commandsDiverged);
    if (!wasLate)
        Logger::Warning("A recorded command can't be carried out", Owner::Tag10,
                        {{"stepId", command.timestamp.stepId},
                         {"stepTimeMs", std::to_string(command.timestamp.stepTimeMs)},
                         {"type", std::to_string(static_cast<int>(command.type))}});
}

// Deaths

std::vector<UnitDeathLog>::iterator AutoPlayDirector::FindDeath(EntityHandle creep)
{
    return std::ranges::find_if(
        _deaths, [id = _context.GetEntitySystem().QueryCreepSpawnId(creep).value_or(0)](const UnitDeathLog& death) {
            return !death.isHero && death.spawnId == id;
        });
}

void AutoPlayDirector::HandleUnitEnteredPlay(EntityHandle unit)
{
    if (_context.GetEntitySystem().GetActiveEntity<CreepUnit>(unit)) _creeps.push_back(unit);
}

// Counts each enemy that outlives its recorded death, but only once.
void AutoPlayDirector::CheckLivingCreeps()
{
    std::erase_if(_creeps, [this](EntityHandle creep) {
        const auto death = FindDeath(creep);
        const int lifetime = _context.GetEntitySystem().GetEntityLifetimeMs(creep).value_or(0);
        if (death == _deaths.end() || lifetime - death->lifetimeMs <= tolerance) return false;
        CountUp(_deathsDiverged);
        _deaths.erase(death);
        return true;
    });
}

void AutoPlayDirector::HandleUnitDestroyed(EntityHandle handle, DestroyType type, SkillContextHandle)
{
    const EntitySystem& entities = _context.GetEntitySystem();
    const IUnit* unit = entities.GetActiveEntity<IUnit>(handle);
    if (!unit) return;
    const int lifetime = entities.GetEntityLifetimeMs(handle).value_or(0);
    if (type == DestroyType::Leaked)
    {
        // If this enemy got through in the recording too, it had lived about as long there.
        const auto death = FindDeath(handle);
        _hasLostWhatWasHeld |= death == _deaths.end() || lifetime - death->lifetimeMs > tolerance;
        _deathsDiverged = std::numeric_limits<int>::max();
    }
    if (type != DestroyType::KilledInCombat) return;

    if (unit->GetType() == EntityType::Hero)
    {
        const auto death = std::ranges::find_if(_deaths, [&](const UnitDeathLog& log) {
            return log.isHero && log.unitId == unit->GetDataId() && std::abs(log.lifetimeMs - lifetime) < tolerance;
        });
        if (death == _deaths.end())
            CountUp(_deathsDiverged);
        else
            _deaths.erase(death);
    }
    else if (std::erase(_creeps, handle) > 0)
    {
        const auto death = FindDeath(handle);
        if (death == _deaths.end()) return;
        if (std::abs(death->lifetimeMs - lifetime) > tolerance) CountUp(_deathsDiverged);
        _deaths.erase(death);
    }
}
} // namespace sim
