#include "KeltoSimulation/battle/LevelLogicEntity.h"
#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"
#include "KeltoRules/StatScalingLibrary.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/entities/EntitySystem.h"

namespace sim
{
LevelLogicEntity::LevelLogicEntity(ISimContext& context, const GameplayLevelData& level, std::string levelId)
    : IEntity(EntityType::LevelLogic), _levelId(std::move(levelId))
{
    context.GetEntitySystem().SetEntityInPlay(*this);
    if (level.StatSourceId().empty()) return;
    const auto spawnLevel = static_cast<std::uint32_t>(level.SpawnLevel());
    _stats.AddInternalStatSource(
        StatTypes::AttackDamage,
        context.GetStatScaling().GetProfileStatValue(level.StatSourceId(), StatTypes::AttackDamage, spawnLevel));
}
} // namespace sim
