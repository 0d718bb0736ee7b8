#pragma once
// Levels that were won with three stars play themselves: the server keeps for each how it was done.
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
// How a level was won, as the server keeps it.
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
        HeroDestroyed  // a hero who played in it is gone
    };

    AutoPlayService();

    LogStatus GetLevelAutoStatus(const std::string& levelId) const;
    std::shared_ptr<const AutoPlayServerLog> GetAutoLog(const std::string& levelId) const; // or nothing
    const sim::HeroSnapshot* GetHeroSnapshot(const std::string& levelId, const HeroUniqueId& hero) const;

    // The team that won the level. Asks the server if need be.
    Task<std::shared_ptr<const TeamInstance>> GetTeamInstanceForAutoLog(std::string levelId, std::string context,
                                                                        bool logOnFailure);

    // --- the last battle
    bool LogReadyForSaving() const { return _currentLog != nullptr; }
    Task<bool> SaveCurrentLog(); // false without a log

    // --- the battle that runs
    bool AutoPlayIsRunning() const;
    bool AutoPlayHasDiverged() const; // it goes another way than the recorded one
    void TakeControl();

    Task<TaskResult> LoadLogs(Ref<net::ServerCommunicator> server); // at the start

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
