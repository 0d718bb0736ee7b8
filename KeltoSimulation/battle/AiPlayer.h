#pragma once
// A side that the computer plays, by a logic of the game data.
//
// The logic lists which hero to place where, the most urgent first. The first that can't be paid yet holds back those
// behind it. Abilities are used as soon as they have targets.
#include "KeltoSimulation/battle/Player.h"
#include "ZorvikCore/Logger.h"

namespace data
{
struct AiLogicT;
struct PlacementT;
} // namespace data

namespace sim
{
class AiPlayer : public Player
{
  public:
    // Where there is no such logic, nothing is ever placed.
    AiPlayer(ISimContext& context, PlayerSetup setup, std::string_view logicId);

    void Update(float dt) override;
    void Reset() override;

  private:
    static constexpr float deployInterval = 5; // seconds, from the start and after each purchase

    void Start();
    void UpdateDeploys(float dt);
    bool IsUrgent(const data::PlacementT& placement, bool& isSaving);
    void Deploy(const data::PlacementT& placement, PlayerHero& hero, Tile& tile);
    void ReportOnce(const char* error, const data::PlacementT& placement, LogFields more = {});

    ISimContext& _context;
    const std::string _levelId;
    const data::AiLogicT* const _logic;
    std::vector<const data::PlacementT*> _placements; // the most urgent first
    std::vector<const data::PlacementT*> _later;      // while they are judged
    float _deployCooldown = 0;
    bool _hasReported = false;
};
} // namespace sim
