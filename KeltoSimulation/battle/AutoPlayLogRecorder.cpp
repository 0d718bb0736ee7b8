#include "KeltoSimulation/battle/AutoPlayLogRecorder.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/Gadget.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/HeroUnit.h"

namespace sim
{
using Command = AutoPlayClientCommand::CommandType;

void AutoPlayLogRecorder::Start(int seed)
{
    const SimController& controller = _context.GetSimController();
    LevelMap& map = controller.GetLevelMap();
    _log = {};
    _log.randomizationSeed = seed;
    _log.levelId = map.GetLvlId();
    for (const auto& hero : controller.GetPlayers().at(0)->GetAllHeroInfo())
        _log.heroesUsed.push_back(*hero->GetIdentity().HeroInstance);
    for (const auto& [enemy, buff] : LevelUtility::GetEnemySpawnData(
             controller.GetGameplayLevelData(), _context.GetGameDataProvider(), _context.GetAbGameDataFetcher()))
        _log.enemyIds.push_back(enemy->Id);
    for (const Tile& tile : map.GetTiles())
    {
        if (!tile.GetData().RuneId.Str().empty()) _log.runeIds.push_back(tile.GetData().RuneId);
        if (!tile.GetData().GadgetId.Str().empty()) _log.gadgetIds.push_back(tile.GetData().GadgetId);
    }

    EventHub& hub = _context.GetEventHub();
    ActionPrepEvent::RegisterListener<&AutoPlayLogRecorder::HandleActionPrep>(hub, this);
    HeroAbilityCommandEvent::RegisterListener<&AutoPlayLogRecorder::HandleHeroAbilityCommand>(hub, this);
    HeroSummonStateChangedEvent::RegisterListener<&AutoPlayLogRecorder::HandleHeroSummonStateChanged>(hub, this);
    HeroBoostedEvent::RegisterListener<&AutoPlayLogRecorder::HandleHeroBoosted>(hub, this);
    UnitWillBeDestroyedEvent::RegisterListener<&AutoPlayLogRecorder::HandleUnitWillBeDestroyed>(hub, this);
    CombatStepAdvancedEvent::RegisterListener<&AutoPlayLogRecorder::HandleStep>(hub, this);
}

void AutoPlayLogRecorder::Log(AutoPlayClientCommand command)
{
    const auto now = _context.GetSimController().TryGetAutoPlayInfo();
    if (!now) return;
    command.timestamp = *now;
    _log.commands.push_back(std::move(command));
}

void AutoPlayLogRecorder::HandleHeroAbilityCommand(HeroUnit& hero)
{
    Log({.type = Command::Ability, .heroUniqueId = hero.GetHero().HeroInstance->HeroUniqueId});
}

void AutoPlayLogRecorder::HandleActionPrep(SkillHandle skill, SkillContextHandle)
{
    const EntityHandle owner = _context.GetSkillContextSystem().GetSkillOwner(skill);
    if (const Gadget* gadget = _context.GetEntitySystem().GetActiveEntity<Gadget>(owner))
        Log({.type = Command::Gadget, .tile = gadget->GetTile().GetCoord()});
}

void AutoPlayLogRecorder::HandleHeroSummonStateChanged(PlayerHero& hero, bool, HeroSummonCause cause)
{
    const HeroUnit& unit = hero.GetHeroSpawnInstance();
    const HeroUniqueId& id = hero.GetIdentity().HeroInstance->HeroUniqueId;
    if (cause == HeroSummonCause::Deployed)
        Log({.type = Command::Deploy,
             .tile = unit.GetTile()->GetCoord(),
             .facing = unit.GetSpawnedFacing(),
             .heroUniqueId = id});
    else if (cause == HeroSummonCause::Sold)
        Log({.type = Command::Sell, .heroUniqueId = id});
}

void AutoPlayLogRecorder::HandleHeroBoosted(HeroUnit& hero, int)
{
    Log({.type = Command::Boost, .heroUniqueId = hero.GetHero().HeroInstance->HeroUniqueId});
}

void AutoPlayLogRecorder::HandleUnitWillBeDestroyed(EntityHandle handle, DestroyType type, SkillContextHandle)
{
    const EntitySystem& entities = _context.GetEntitySystem();
    const IUnit* unit = entities.GetActiveEntity<IUnit>(handle);
    const auto now = _context.GetSimController().TryGetAutoPlayInfo();
    if (!unit || !now || (type != DestroyType::KilledInCombat && type != DestroyType::Leaked)) return;
    _log.deaths.push_back({.timestamp = *now,
                           .unitId = unit->GetDataId(),
                           .isHero = unit->GetType() == EntityType::Hero,
                           .lifetimeMs = entities.GetEntityLifetimeMs(handle).value_or(0),
                           .spawnId = entities.QueryCreepSpawnId(handle).value_or(0)});
}

void AutoPlayLogRecorder::HandleStep(const data::LevelCombatControllerDataT&, int, const std::string&, PlayerHandle)
{
    _log.waveCompletionTimes.push_back(_context.GetTimeSystem().GetMainTimeStreamElapsedMs());
}
} // namespace sim
