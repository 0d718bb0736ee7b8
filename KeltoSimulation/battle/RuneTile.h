#pragma once
// A rune on a tile. It runs a passive script: when a hero is placed on its tile or leaves it, when units walk over it,
// and at intervals.
#include "KeltoRules/EventHub.h"
#include "KeltoRules/Events.h"
#include "KeltoRules/Stats.h"
#include "KeltoSimulation/entities/IEntity.h"

namespace data
{
struct RunesDataT;
}

namespace sim
{
class RuneTileSkillContext;
struct PassiveData;

class RuneTile final : public IEntity, public HubListener
{
  public:
    static constexpr bool Is(EntityType type) { return type == EntityType::RuneTile; }

    // The rune is in play from construction until the battle ends. All arguments must outlive it.
    RuneTile(ISimContext& context, Tile& tile, const data::RunesDataT& row, const PassiveData& script,
             float attackDamage);

    void Update(float dt);
    void Reset();
    const Tile& GetTile() const { return _tile; }
    const data::RunesDataT& GetRuneData() const { return _data; }

    const std::string& GetDataId() const override;
    HostilityGroup GetTeam() const override { return HostilityGroup::Neutral; }
    Vec3 GetPosition() const override;
    Quat GetRotation() const override { return {}; }
    StatContainer& GetStats() override { return _stats; }

  private:
    void StartIdleEffect();
    void HandleAffector(data::LogicEventTypes event, std::uint32_t affector, EntityHandle entity);

    void HandleUnitEnteredPlay(EntityHandle unit);
    void HandleUnitWillBeDestroyed(EntityHandle unit, DestroyType type, SkillContextHandle killer);
    void HandleAffectorEnter(std::uint32_t affector, EntityHandle entity);
    void HandleAffectorExit(std::uint32_t affector, EntityHandle entity);

    ISimContext& _context;
    Tile& _tile;
    const data::RunesDataT& _data;
    const PassiveData& _passiveData;
    StatContainer _stats;
    RuneTileSkillContext* _script = nullptr; // the running script
    std::uint32_t _affector = 0;
};
} // namespace sim
