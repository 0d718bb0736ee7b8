#pragma once
// Writes into update frames how units and heroes have changed since the last tick; for new units, all their data.
#include "KeltoRules/EventHub.h"
#include "KeltoRules/Handles.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/HandleTable.h"
#include "SimUpdateDataTypes/Frames.h"
#include <optional>
#include <unordered_map>

namespace sim
{
class UnitStateCollector : public HubListener
{
  public:
    explicit UnitStateCollector(ISimContext& context);

    void Collect(frames::SimUpdateFrameT& frame);
    void CollectFor(Player& player, frames::SimUpdateFrameT& frame); // adds the player's heroes that aren't deployed
    void SetAllDataAsDirty();

  private:
    // What was last sent about a unit, to find out what has changed.
    struct Memory
    {
        std::optional<Vec3> position;
        std::optional<Vec2> forward;
        std::optional<std::uint8_t> rotation; // quantized, as it is sent
        std::optional<frames::UnitStatsT> stats;
        std::optional<frames::UnitViewActivityDataT> activity;
        std::optional<frames::HeroOnlyStatsT> heroStats;
        std::optional<frames::HeroAbilStateDataT> abilityState;
    };

    void CollectPosition(const Unit& unit, Memory& memory, frames::SimUpdateFrameT& frame);
    void CollectRotation(const Unit& unit, Memory& memory, frames::SimUpdateFrameT& frame);
    void CollectStats(const Unit& unit, Memory& memory, frames::SimUpdateFrameT& frame);
    void CollectActivity(Unit& unit, Memory& memory, frames::SimUpdateFrameT& frame);
    void CollectHeroStats(HeroUnit& hero, Memory& memory, frames::SimUpdateFrameT& frame);
    void CollectAbilityState(HeroUnit& hero, Memory& memory, frames::SimUpdateFrameT& frame);
    void CollectUndeployed(PlayerHero& hero, frames::SimUpdateFrameT& frame);
    void HandleLeavingPlay(EntityHandle entity);

    ISimContext& _context;
    std::vector<Unit*> _units; // only used while collecting; a member to reuse its memory
    HandleTable<EntityHandle, Memory> _memories;
    std::unordered_map<const PlayerHero*, frames::UndeployedHeroStateT> _undeployed; // never iterated, so unordered
};
} // namespace sim
