#pragma once
// The level itself as an entity: the source of what it does to heroes, and the owner of its runes and gadgets.
//
// Runes (RuneTile) run a passive skill for whoever stands on or crosses their tile; gadgets have an action that players
// pay for. They stay in play, also when the level starts anew.
#include "KeltoSimulation/entities/IEntity.h"
#include "KeltoSimulation/time/SimTimeSystem.h"

namespace sim
{
class LevelLogicEntity : public IEntity, public ITimeStreamSubscriber
{
  public:
    static constexpr bool Is(EntityType type) { return type == EntityType::LevelLogic; }

    // With those that the map has.
    LevelLogicEntity(ISimContext& context, LevelMap& map);
};
} // namespace sim
