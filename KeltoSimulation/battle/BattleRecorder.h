#pragma once
// Counts what happens in a battle, for its log.
#include "KeltoRules/AutoPlayLog.h"
#include "KeltoRules/BattleLog.h"
#include "KeltoRules/Events.h"
#include "KeltoSimulation/Forward.h"

namespace sim
{
struct BattleEndData
{
    BattleLog battleLog;
    AutoplaySimLog autoLog; // to replay the battle
};

class BattleRecorder : public HubListener
{
  public:
    explicit BattleRecorder(ISimContext& context);

    void StartLog(const std::string& battleId, bool isAuto); // begins a new log for all players
    BattleLog CompleteLog(const std::vector<PlayerHandle>& winners, BattleEndReason reason);

    static int GetEarnedVictoryStars(bool won, const GameplayLevelData& level, int damagedAmount);

  private:
    PlayerLog* FindLog(const Player* player);
    void HandleActionCast(SkillHandle skill, SkillContextHandle);
    void HandleUnitDestroyed(EntityHandle unit, DestroyType type, SkillContextHandle killer);
    void HandleHeroDeployed(PlayerHero& hero);
    void HandleHeroBoosted(HeroUnit& hero, int cost);
    void HandlePlaySpeed(float speed);
    void HandleAutoplayCancelled() { _log.tookOverAuto = _log.startedAsAuto; }
    void HandlePlayerDamage(Player& player, int, data::PathEnum, CreepUnit*);

    ISimContext& _context;
    BattleLog _log;
    double _startTime = 0;
    float _startSpeed = 0;
};
} // namespace sim
