#pragma once
// Records what the player does in a battle with one lane, and when each unit dies. For a match, it only records the
// seed, the first player's heroes, what is in the level, and when the wave steps begin.
#include "KeltoRules/AutoPlayLog.h"
#include "KeltoRules/Events.h"
#include "KeltoSimulation/Forward.h"

namespace sim
{
class AutoPlayLogRecorder : public HubListener
{
  public:
    explicit AutoPlayLogRecorder(ISimContext& context) : _context(context) {}

    void Start(int seed); // begins a new log
    const AutoplaySimLog& GetLog() const { return _log; }

  private:
    void Log(AutoPlayClientCommand command);
    void HandleActionPrep(SkillHandle skill, SkillContextHandle context);
    void HandleHeroAbilityCommand(HeroUnit& hero);
    void HandleHeroSummonStateChanged(PlayerHero& hero, bool deployed, HeroSummonCause cause);
    void HandleHeroBoosted(HeroUnit& hero, int cost);
    void HandleUnitWillBeDestroyed(EntityHandle unit, DestroyType type, SkillContextHandle killer);
    void HandleStep(const data::LevelCombatControllerDataT&, int, const std::string&, PlayerHandle);

    ISimContext& _context;
    AutoplaySimLog _log;
};
} // namespace sim
