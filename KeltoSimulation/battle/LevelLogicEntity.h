#pragma once
// The level itself as an entity: the source of its effects on heroes, and the owner of the runes and gadgets on its
// tiles.
#include "KeltoRules/Stats.h"
#include "KeltoSimulation/entities/IEntity.h"
#include "KeltoSimulation/time/SimTimeSystem.h"

namespace sim
{
class LevelLogicEntity final : public IEntity, public ITimeStreamSubscriber
{
  public:
    static constexpr bool Is(EntityType type) { return type == EntityType::LevelLogic; }

    // The entity is in play from construction, and stays in play when the level restarts.
    LevelLogicEntity(ISimContext& context, const GameplayLevelData& level, std::string levelId);
    ~LevelLogicEntity() override;

    // Call this once. A rune or gadget without a row or skill is logged and left out.
    void PlaceTileObjects(LevelMap& map);

    // Called when the level restarts. Puts its runes and gadgets back into their initial state.
    void Reset();

    // Returns the gadgets in the order in which they entered play.
    const std::vector<std::unique_ptr<Gadget>>& GetGadgets() const { return _gadgets; }

    const std::string& GetDataId() const override { return _levelId; }
    HostilityGroup GetTeam() const override { return HostilityGroup::Neutral; }
    Vec3 GetPosition() const override { return {}; }
    Quat GetRotation() const override { return {}; }
    StatContainer& GetStats() override { return _stats; }

  private:
    void ProcessTime(float dt) override;
    float GetAttackDamage(const std::string& statSourceId) const;
    void TryAddRune(Tile& tile, const std::string& id);
    void TryAddGadget(Tile& tile, const std::string& id);

    ISimContext& _context;
    const std::uint32_t _spawnLevel;
    std::string _levelId;
    StatContainer _stats;
    std::vector<std::unique_ptr<RuneTile>> _runes;
    std::vector<std::unique_ptr<Gadget>> _gadgets;
};
} // namespace sim
