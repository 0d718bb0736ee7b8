#pragma once
// Automatic play: a level that was won with three stars can play itself, from a recording that the server keeps.
//
//     if (autoPlay->GetLevelAutoStatus("level_1_1") == AutoPlayService::LogStatus::PresentAndValid) ...
//     const auto team = co_await autoPlay->GetTeamInstanceForAutoLog("level_1_1", "TeamSelect", true);
#include "KeltoRules/AutoPlayLog.h"
#include "ZorvikCore/Delegate.h"
#include "services/GameService.h"
#include <map>

struct TeamInstance; // services/heroes/HeroService.h

namespace sim
{
struct BattleEndData;
}

namespace battle
{
// The recording of a won level, as the server keeps it.
struct AutoPlayServerLog : sim::AutoplayLog
{
    std::string levelId, teamId;
    std::vector<sim::HeroSnapshot> heroSnapshots; // the heroes as they were in that battle
};

class AutoPlayService : public GameService
{
  public:
    enum class LogStatus
    {
        Absent,
        PresentAndValid,
        LogDeprecated, // the level has changed since
        HeroDestroyed  // a hero that fought in it is gone
    };

    AutoPlayService();

    LogStatus GetLevelAutoStatus(const std::string& levelId) const;
    std::shared_ptr<const AutoPlayServerLog> GetAutoLog(const std::string& levelId) const; // or null
    const sim::HeroSnapshot* GetHeroSnapshot(const std::string& levelId, const HeroUniqueId& hero) const;

    // Returns the team that won the level. Asks the server if necessary.
    Task<std::shared_ptr<const TeamInstance>> GetTeamInstanceForAutoLog(std::string levelId, std::string context,
                                                                        bool logOnFailure);

    // --- the last battle
    bool LogReadyForSaving() const { return _currentLog != nullptr; }
    Task<bool> SaveCurrentLog(); // returns whether a log was saved

    // --- the running battle
    bool AutoPlayIsRunning() const;
    bool AutoPlayHasDiverged() const; // it no longer follows the recording
    void TakeControl();

    Task<TaskResult> LoadLogs(Ref<net::ServerCommunicator> server); // called when the game starts

  private:
    void OnBattleEnd(const sim::BattleEndData& results);
    Task<> SaveAfterReport();
    void OnLogsLostHero(std::vector<Text>& levelIds);
    void OnHeroesRemoved(const std::vector<HeroUniqueId>& heroes);
    void LoseLog(const std::string& levelId);

    std::shared_ptr<const sim::AutoplaySimLog> _currentLog;
    std::map<std::string, std::shared_ptr<const AutoPlayServerLog>> _logCache;
    std::map<std::string, LogStatus> _statuses;
};
} // namespace battle
