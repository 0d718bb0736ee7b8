#pragma once
// A computer player, which follows an AI logic from the game data.
//
// The logic lists which hero to place where, the most urgent first. While a hero can't be afforded yet, the placements
// after it wait too. Abilities are used as soon as they have targets.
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
    // If the game data has no logic with this id, the player never places a hero.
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
    std::vector<const data::PlacementT*> _later;      // the placements that aren't urgent; kept to reuse its memory
    float _deployCooldown = 0;
    bool _hasReported = false;
};
} // namespace sim
