#pragma once
// Replays the commands of a recorded battle, each at its recorded time, and counts how often the battle diverges from
// the recording.
#include "KeltoRules/AutoPlayLog.h"
#include "KeltoRules/Events.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/time/SimTimeSystem.h"

namespace sim
{
class AutoPlayDirector : public HubListener, public ITimeStreamSubscriber
{
  public:
    explicit AutoPlayDirector(ISimContext& context) : _context(context) {}

    void Start(const AutoplayLog& log);
    void Stop();

    int GetDeathsDiverged() const { return _deathsDiverged; }       // the highest int once an enemy has got through
    int GetCommandsDiverged() const { return _commandsDiverged; }   // ticks in which a command was late
    bool HasLostWhatWasHeld() const { return _hasLostWhatWasHeld; } // an enemy got through that didn't in the recording

  private:
    static constexpr int tolerance = 1300; // milliseconds

    struct Command : AutoPlayClientCommand
    {
        bool isDone = false;
        int failedMs = 0;
    };

    void GiveCommands();
    void ProcessTime(float dt) override;
    bool HasCome(const CombatStepTimestamp& moment) const;
    bool TryExecute(const Command& command);
    void CountFailure(Command& command);
    void CheckLivingCreeps();
    std::vector<UnitDeathLog>::iterator FindDeath(EntityHandle creep);

    void HandleStep(const data::LevelCombatControllerDataT&, int, const std::string& stepId, PlayerHandle);
    void HandleUnitEnteredPlay(EntityHandle unit);
    void HandleUnitDestroyed(EntityHandle unit, DestroyType type, SkillContextHandle killer);

    ISimContext& _context;
    std::vector<Command> _commands;
    std::vector<UnitDeathLog> _deaths; // the recorded deaths that are still to come
    std::vector<EntityHandle> _creeps; // enemies that weren't killed and haven't outlived their recorded death
    std::vector<std::string> _steps;   // ids of the steps that have begun so far
    float _lastTick = 0;               // the length of the last tick, in seconds
    int _deathsDiverged = 0;
    int _commandsDiverged = 0;
    bool _hasLostWhatWasHeld = false;
};
} // namespace sim
