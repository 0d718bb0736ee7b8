#pragma once
// The level itself as an entity: the source of what it does to heroes.
#include "KeltoRules/Stats.h"
#include "KeltoSimulation/entities/IEntity.h"

namespace sim
{
class LevelLogicEntity : public IEntity
{
  public:
    static constexpr bool Is(EntityType type) { return type == EntityType::LevelLogic; }

    // In play from the start, also when the level starts anew.
    LevelLogicEntity(ISimContext& context, const GameplayLevelData& level, std::string levelId);

    const std::string& GetDataId() const override { return _levelId; }
    HostilityGroup GetTeam() const override { return HostilityGroup::Neutral; }
    Vec3 GetPosition() const override { return {}; }
    Quat GetRotation() const override { return {}; }
    StatContainer& GetStats() override { return _stats; }

  private:
    std::string _levelId;
    StatContainer _stats;
};
} // namespace sim
