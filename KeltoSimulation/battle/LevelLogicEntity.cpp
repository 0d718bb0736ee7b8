#include "KeltoSimulation/battle/LevelLogicEntity.h"
#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoRules/SkillDefinitions.h"
#include "KeltoRules/StatScalingLibrary.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/Gadget.h"
#include "KeltoSimulation/battle/RuneTile.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
LevelLogicEntity::LevelLogicEntity(ISimContext& context, const GameplayLevelData& level, std::string levelId)
    : IEntity(EntityType::LevelLogic), _context(context), _spawnLevel(static_cast<std::uint32_t>(level.SpawnLevel())),
      _levelId(std::move(levelId))
{
    context.GetTimeSystem().Subscribe(*this);
    context.GetEntitySystem().SetEntityInPlay(*this);
    if (!level.StatSourceId().empty())
        _stats.AddInternalStatSource(StatTypes::AttackDamage, GetAttackDamage(level.StatSourceId()));
}

LevelLogicEntity::~LevelLogicEntity() = default;

float LevelLogicEntity::GetAttackDamage(const std::string& statSourceId) const
{
    return _context.GetStatScaling().GetProfileStatValue(statSourceId, StatTypes::AttackDamage, _spawnLevel);
}

void LevelLogicEntity::PlaceTileObjects(LevelMap& map)
{
    for (Tile& tile : map.GetTiles())
    {
        if (const std::string& rune = tile.GetData().RuneId; !rune.empty()) TryAddRune(tile, rune);
        if (const std::string& gadget = tile.GetData().GadgetId; !gadget.empty()) TryAddGadget(tile, gadget);
    }
}

void LevelLogicEntity::TryAddRune(Tile& tile, const std::string& id)
{
    const auto* row = _context.GetGameDataProvider().GetItem<SO_RunesData>(id);
    const PassiveData* script = row ? _context.GetSkillDefs().GetPassiveData(row->PassiveSkill) : nullptr;
    if (!script) return Logger::Error("A rune has no data or skill", Owner::Tag10, {{"rune", id}});
    _runes.push_back(std::make_unique<RuneTile>(_context, tile, *row, *script, GetAttackDamage(row->StatSourceId)));
    RuneSpawnedEvent::Fire(_context.GetEventHub(), *_runes.back());
}

void LevelLogicEntity::TryAddGadget(Tile& tile, const std::string& id)
{
    const auto* row = _context.GetGameDataProvider().GetItem<SO_GadgetsData>(id);
    const ActionData* action = row ? _context.GetSkillDefs().GetActionData(row->ActiveSkill) : nullptr;
    if (!action) return Logger::Error("A gadget has no data or skill", Owner::Tag10, {{"gadget", id}});
    _gadgets.push_back(std::make_unique<Gadget>(_context, tile, *row, *action, GetAttackDamage(row->StatSourceId)));
    GadgetSpawnedEvent::Fire(_context.GetEventHub(), *_gadgets.back());
}

void LevelLogicEntity::Reset()
{
    for (const auto& gadget : _gadgets) gadget->Reset();
    for (const auto& rune : _runes) rune->Reset();
}

void LevelLogicEntity::ProcessTime(float dt)
{
    for (const auto& rune : _runes) rune->Update(dt);
    for (const auto& gadget : _gadgets) gadget->Update(dt);
}
} // namespace sim
