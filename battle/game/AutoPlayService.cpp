#include "battle/game/AutoPlayService.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoRules/HeroMessages.h"
#include "KeltoSimulation/battle/BattleRecorder.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/SimInputService.h"
#include "battle/game/BattleReturn.h"
#include "battle/game/GameController.h"
#include "battle/visuals/SimViewService.h"
#include "net/PlayerStateEvents.h"
#include "net/ServerCommunicator.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/heroes/HeroService.h"

namespace battle
{
static const LoadsAtStart<&AutoPlayService::LoadLogs> logs{"AutoPlayService-logs"};

using LogStatus = AutoPlayService::LogStatus;

AutoPlayService::AutoPlayService()
{
    ClientBattleEndEvent::RegisterListener<&AutoPlayService::OnBattleEnd>(this);
    net::AutoPlayLogsDeprecatedByHeroRemoval::RegisterListener<&AutoPlayService::OnLogsLostHero>(this);
    HeroesRemoved::RegisterListener<&AutoPlayService::OnHeroesRemoved>(this);
}

Task<TaskResult> AutoPlayService::LoadLogs(Ref<net::ServerCommunicator> server)
{
    const auto reply = co_await server->GetAutoLogsStatus();
    for (const auto& level : reply->Statuses)
        _statuses[level->LevelId] = level->Deprecated       ? LogStatus::LogDeprecated
                                    : level->HeroWasDeleted ? LogStatus::HeroDestroyed
                                                            : LogStatus::PresentAndValid;
    co_return TaskResult::Success();
}

LogStatus AutoPlayService::GetLevelAutoStatus(const std::string& levelId) const
{
    const auto found = _statuses.find(levelId);
    return found == _statuses.end() ? LogStatus::Absent : found->second;
}

std::shared_ptr<const AutoPlayServerLog> AutoPlayService::GetAutoLog(const std::string& levelId) const
{
    const auto found = _logCache.find(levelId);
    const bool isValid = found != _logCache.end() && GetLevelAutoStatus(levelId) == LogStatus::PresentAndValid;
    return isValid ? found->second : nullptr;
}

const sim::HeroSnapshot* AutoPlayService::GetHeroSnapshot(const std::string& levelId, const HeroUniqueId& hero) const
{
    const auto found = _logCache.find(levelId);
    if (found == _logCache.end()) return nullptr;
    const auto& heroes = found->second->heroSnapshots;
    const auto snapshot = std::ranges::find(heroes, hero, &sim::HeroSnapshot::HeroUniqueId);
    return snapshot == heroes.end() ? nullptr : &*snapshot;
}

// --- recordings from the server

static std::optional<sim::AutoPlayClientCommand> BuildClientCommand(const gamemsg::AutoPlayCommandT& message)
{
    const int type = static_cast<int>(message.CommandType);
    if (type < 0 || type > static_cast<int>(sim::AutoPlayClientCommand::CommandType::Boost))
    {
        Logger::Warning("Failed to Build Autoplay Command from server data", Owner::Tag10,
                        {{"commandTypeVal", std::to_string(type)}});
        return {};
    }
    sim::AutoPlayClientCommand command;
    command.timestamp = {message.StepId, message.StepTimeMs};
    command.type = static_cast<sim::AutoPlayClientCommand::CommandType>(type);
    command.tile = {message.TileX, message.TileY};
    const int facing = static_cast<int>(message.Facing); // north is 0 on the server, and 1 here
    command.facing = facing >= 0 && facing <= 3 ? static_cast<data::Facing>(facing + 1) : data::Facing::NORTH;
    if (const auto hero = sim::ParseHeroUniqueId(message.HeroUniqueId)) command.heroUniqueId = *hero;
    return command;
}

static std::shared_ptr<const AutoPlayServerLog> BuildServerLog(const gamemsg::AutoPlayLogResponseT& reply)
{
    auto log = std::make_shared<AutoPlayServerLog>();
    log->levelId = reply.LevelId;
    if (reply.Team) log->teamId = reply.Team->Id;
    for (const auto& message : reply.Commands)
        if (const auto command = BuildClientCommand(*message)) log->commands.push_back(*command);
    for (const auto& death : reply.Deaths)
        log->deaths.push_back(
            {{death->StepId, death->StepTimeMs}, death->UnitId, death->IsHero, death->LifetimeMs, death->EntityHandle});
    log->waveCompletionTimes = reply.WaveCompletionTimes;
    log->randomizationSeed = reply.RandomizationSeed;
    log->heroSnapshots = sim::BuildHeroSnapshotListFromNetMessage(reply.HeroSnapshots);
    return log;
}

static std::shared_ptr<const TeamInstance> FindTeam(const std::string& teamId)
{
    return The<HeroService>().GetTeam(teamId);
}

Task<std::shared_ptr<const TeamInstance>> AutoPlayService::GetTeamInstanceForAutoLog(std::string levelId,
                                                                                     std::string context,
                                                                                     bool logOnFailure)
{
    if (const auto found = _logCache.find(levelId); found != _logCache.end()) co_return FindTeam(found->second->teamId);
    const auto reply = co_await The<net::ServerCommunicator>().GetAutoPlayLog(levelId);
    if (reply && reply->Success)
    {
        const auto log = BuildServerLog(*reply);
        _logCache[levelId] = log;
        co_return FindTeam(log->teamId);
    }
    if (logOnFailure)
        Logger::Info("Auto Team failed to fetch from server.", Owner::Tag10,
                     {{"lvlId", levelId}, {"context", context}});
    co_return nullptr;
}

// --- the last battle

void AutoPlayService::OnBattleEnd(const sim::BattleEndData& results)
{
    const sim::BattleLog& battle = results.battleLog;
    const auto* level = The<AbGameDataService>().GetItem<SO_LevelData>(battle.levelId, false);
    if (!level || !level->Autoplayable) return;
    _currentLog = std::make_shared<const sim::AutoplaySimLog>(results.autoLog);
    if (battle.playerLogs.empty() || battle.startedAsAuto) return;
    const sim::PlayerLog& player = battle.playerLogs.front();
    if (player.won && player.starsEarned == 3 && GetLevelAutoStatus(battle.levelId) != LogStatus::PresentAndValid)
        SaveAfterReport().Forget();
}

// Saves the recording one frame later, so that the report of the victory neither fails with it nor waits for it.
Task<> AutoPlayService::SaveAfterReport()
{
    co_await NextFrame();
    co_await SaveCurrentLog();
}

Task<bool> AutoPlayService::SaveCurrentLog()
{
    if (!_currentLog) co_return false;
    const auto reply = co_await The<net::ServerCommunicator>().SetAutoPlayLog(*_currentLog);
    if (!reply || !reply->Success)
    {
        Logger::Error("Autoplay log failed to save", Owner::Tag10);
        co_return false;
    }
    _logCache[reply->LevelId] = BuildServerLog(*reply);
    _statuses[reply->LevelId] = LogStatus::PresentAndValid;
    co_return true;
}

// --- removed heroes

void AutoPlayService::LoseLog(const std::string& levelId)
{
    _statuses[levelId] = LogStatus::HeroDestroyed;
    _logCache.erase(levelId);
}

void AutoPlayService::OnLogsLostHero(std::vector<Text>& levelIds)
{
    for (const Text& id : levelIds) LoseLog(id);
}

void AutoPlayService::OnHeroesRemoved(const std::vector<HeroUniqueId>& heroes)
{
    const auto isGone = [&heroes](const sim::HeroSnapshot& hero) {
        return std::ranges::find(heroes, hero.HeroUniqueId) != heroes.end();
    };
    const auto logsNow = _logCache;
    for (const auto& [levelId, log] : logsNow)
        if (std::ranges::any_of(log->heroSnapshots, isGone)) LoseLog(levelId);
}

// --- the running battle

// The view may be missing, because the screen of one battle still exists while the next one is being loaded.
static sim::AutoState GetAutoState()
{
    const auto* view = ServicesManager::Get<SimViewService>();
    return view ? view->GetGameSimView().GetAutoState() : sim::AutoState::NotRunning;
}

bool AutoPlayService::AutoPlayIsRunning() const
{
    return GetAutoState() == sim::AutoState::AutoplayActive || AutoPlayHasDiverged();
}

bool AutoPlayService::AutoPlayHasDiverged() const
{
    return GetAutoState() == sim::AutoState::AutoplayActiveAndDiverged;
}

void AutoPlayService::TakeControl()
{
    if (!AutoPlayIsRunning()) return;
    if (ClientInputBuffer* commands = SimInputService::Commands()) commands->CancelAutoplay();
    The<GameController>().SetAuto(false);
}
} // namespace battle
