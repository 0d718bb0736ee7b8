#pragma once
// A thing on a tile with an action that any player may pay for.
#include "KeltoSimulation/entities/IEntity.h"

namespace sim
{
class Gadget : public IEntity
{
  public:
    static constexpr bool Is(EntityType type) { return type == EntityType::Gadget; }

    const Tile& GetTile() const;
    IAction& GetAbility();
    float GetCooldownProgress();
    bool TryUseAbility(Player& player);
};
} // namespace sim
