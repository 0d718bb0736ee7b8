#pragma once
// Writes down what the player does in a battle with one lane, and which unit dies when. Of a match it only keeps the
// seed and what takes part.
#include "KeltoRules/AutoPlayLog.h"
#include "KeltoRules/Events.h"
#include "KeltoSimulation/Forward.h"

namespace sim
{
class AutoPlayLogRecorder : public HubListener
{
  public:
    explicit AutoPlayLogRecorder(ISimContext& context) : _context(context) {}

    void Start(int seed); // a new log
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
