#pragma once
// An object on a tile, with an action that any player may pay for.
//
//     Gadget* gadget = entities.GetActiveEntity<Gadget>(tile->GetTileObjectHandle());
//     if (gadget) gadget->TryUseAbility(player);
#include "KeltoRules/Stats.h"
#include "KeltoSimulation/entities/IEntity.h"
#include "KeltoSimulation/skills/EntityAction.h"

namespace data
{
struct GadgetsDataT;
}

namespace sim
{
class Gadget final : public IEntity
{
  public:
    static constexpr bool Is(EntityType type) { return type == EntityType::Gadget; }

    // The gadget is in play from construction until the battle ends. All arguments must outlive it.
    Gadget(ISimContext& context, Tile& tile, const data::GadgetsDataT& row, const ActionData& action,
           float attackDamage);

    void Update(float dt);
    void Reset();
    const Tile& GetTile() const { return _tile; }
    const data::GadgetsDataT& GetGadgetData() const { return _data; }
    IAction& GetAbility() { return _ability; }
    float GetCooldownProgress() const; // 1: ready

    bool AbilityReady(Player& player) const;
    bool TryUseAbility(Player& player); // if it returns false, the player keeps the points

    const std::string& GetDataId() const override;
    HostilityGroup GetTeam() const override { return HostilityGroup::PlayerGroupA; }
    bool IsActionable() const override { return true; }
    Vec3 GetPosition() const override;
    Quat GetRotation() const override { return {}; }
    StatContainer& GetStats() override { return _stats; }

  private:
    const Tile& _tile;
    const data::GadgetsDataT& _data;
    StatContainer _stats;
    const int _pointsToCast;
    EntityAction _ability;
};
} // namespace sim
