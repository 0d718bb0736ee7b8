#include "battle/game/RemoteSimService.h"
#include "KeltoNetworking/game/matchrecords_generated.h"
#include "KeltoNetworking/match/messages_generated.h"
#include "KeltoSimulation/battle/BattleRecorder.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Reflect.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/GameState.h"
#include "battle/client/SimInputService.h"
#include "battle/client/TickManager.h"
#include "battle/game/GameplayLoadingService.h"
#include "battle/visuals/SimViewService.h"
#include "net/ServerCommunicator.h"
#include "services/account/AccountService.h"
#include "services/players/PlayerService.h"
#include "shell/NetworkLogService.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/AppLoopEvents.h"
#include <cmath>

namespace battle
{
using ConnectionState = IMatchConnection::State;
using Trigger = RemoteSimService::TelemetryTriggerType;
REFLECT_ENUM(Trigger, LeftVoluntarily, GameEndedSuccessfully, ConnectionError, OtherError)
using Progress = RemoteSimService::MatchConnectionProgress;
REFLECT_ENUM(Progress, MatchInactive, MatchActiveButUnconnected, ConnectedToMatch, LoggedInToMatch, LoadedMatch,
             MadeItToLevelScreen)

static constexpr float longestWaitForFirstFrame = 7; // seconds of the battle
static constexpr double lateAfterMs = 500;           // milliseconds without a frame
static constexpr float reconnectAfter = 0.75f;       // seconds after that
static constexpr float giveUpAfter = 5;

RemoteSimService::RemoteSimService()
{
    ClientBattleEndEvent::RegisterListener<&RemoteSimService::OnBattleEnd>(this);
    AppLoopEvents::OnApplicationFocus::RegisterListener<&RemoteSimService::OnAppFocusChanged>(this);
}

void RemoteSimService::OnDestroy()
{
    CompleteMatch(_leftVoluntarily ? TelemetryTriggerType::LeftVoluntarily : TelemetryTriggerType::OtherError);
    EndMatch();
}

// --- connecting

Task<ConnectToMatchResult> RemoteSimService::ConnectToNewMatch(std::shared_ptr<const gamemsg::MatchInfoT> matchInfo)
{
    if (_match)
    {
        LogError("You're already connected to a match, cannot connect to new one");
        co_return ConnectToMatchResult();
    }
    The<NetworkLogService>().StartLog(matchInfo->SessionId);
    _playerId = The<AccountService>().GetId();
    const auto& players = matchInfo->Players;
    const auto isMine = [this](const auto& player) { return player->PlayerId == _playerId; };
    const auto mine = std::ranges::find_if(players, isMine);
    const auto other = std::ranges::find_if_not(players, isMine);
    if (mine == players.end()) throw std::invalid_argument("The match doesn't list the player");

    std::vector<std::string> ids{_playerId};
    if (other != players.end() && !(*other)->IsAi) ids.push_back((*other)->PlayerId);
    PlayerService::PlayerInfos infos;
    infos = co_await The<PlayerService>().FetchPlayerInfos(ids);
    const auto infoOf = [&infos](const std::string& id) {
        const auto found = infos.find(id);
        return found == infos.end() ? nullptr : found->second;
    };

    _match = std::make_shared<ActiveMatchInfo>();
    _match->MatchInfo = matchInfo;
    _match->LocalPlayer = {.PlayerId = _playerId, .LookupInfo = infoOf(_playerId)};
    if (other != players.end())
        _match->OpponentPlayer = {
            .PlayerId = (*other)->PlayerId, .LookupInfo = infoOf((*other)->PlayerId), .IsAi = (*other)->IsAi};
    _progress = MatchConnectionProgress::MatchActiveButUnconnected;
    Log("Attempting to login to match");
    co_await RunNewConnectionAndAwaitLogin();
    _isWatching = Connected();
    co_return ConnectToMatchResult{Connected(), _loginResponse};
}

// Ends when the server has answered, or the match is over.
Task<> RemoteSimService::RunNewConnectionAndAwaitLogin()
{
    if (_connection) _connection->CancelConnection();
    _loginResponse = nullptr;
    auto* connections = ServicesManager::Get<IMatchConnections>();
    if (!connections)
    {
        LogError("Nobody can connect to matches");
        co_return EndMatch();
    }
    _connection = connections->Make(_match, _playerId);
    using Self = RemoteSimService;
    RemoteSimConnectionCallbacks callbacks;
    callbacks.onConnectionResult = decltype(callbacks.onConnectionResult)::To<&Self::OnConnectionResult>(this);
    callbacks.onLoginResult = decltype(callbacks.onLoginResult)::To<&Self::OnLoginResult>(this);
    callbacks.onAllPlayersLoaded = Delegate<void()>::To<&Self::OnAllPlayersLoaded>(this);
    callbacks.onMatchCancelled = decltype(callbacks.onMatchCancelled)::To<&Self::OnMatchCancelled>(this);
    callbacks.onConnectionTerminated = Delegate<void()>::To<&Self::OnConnectionTerminated>(this);
    callbacks.onSimUpdateReceived = decltype(callbacks.onSimUpdateReceived)::To<&Self::OnSimUpdateReceived>(this);
    _connection->Run(std::move(callbacks));
    while (_match && !_loginResponse) co_await _loginChange.Next();
}

void RemoteSimService::OnConnectionResult(bool connected)
{
    Log("Connection attempt finished", {{"success", connected ? "True" : "False"}});
    if (connected)
        _progress = MatchConnectionProgress::ConnectedToMatch;
    else
        ConnectionFailed();
}

void RemoteSimService::OnLoginResult(std::shared_ptr<const matchmsg::LoginResponseT> reply)
{
    if (!_match) return;
    Log("Login finished", {{"success", reply->Success ? "True" : "False"}});
    _loginResponse = reply;
    _loginChange.Tell();
    if (!reply->Success) return ConnectionFailed();
    _progress = _madeItToLevelScreenOnce ? MatchConnectionProgress::MadeItToLevelScreen
                                         : MatchConnectionProgress::LoggedInToMatch;
    for (const auto& player : reply->Players) _match->PlayerLoggedIn(player);
    if (const auto& me = _match->LocalPlayer.SimPlayer)
        The<SimInputService>().RegisterInputReceiver(sim::PlayerHandle(me->PlayerSimHandle),
                                                     SimInputService::Receiver::To<&RemoteSimService::SendInput>(this),
                                                     SimInputService::Keep::Unacknowledged);
}

// Handles a failed connection. While the battle loads, its loader tells the player; later, only this service can.
void RemoteSimService::ConnectionFailed()
{
    if (_isWatching)
        GiveUp("Failed to reconnect");
    else
        EndMatch();
}

void RemoteSimService::OnAllPlayersLoaded()
{
    Log("All players loaded");
    if (_match) _match->SetAllPlayersLoaded();
}

void RemoteSimService::OnMatchCancelled(matchmsg::MatchCancelledReason reason)
{
    if (_match) _match->CancelMatch(reason);
}

void RemoteSimService::OnConnectionTerminated()
{
    if (!_isCompleted && _match)
        Log("Connection terminated", {{"match_active", "True"},
                                      {"all_players_loaded", _match->AllPlayersLoaded() ? "True" : "False"},
                                      {"cur_match_not_completed", "True"}});
}

bool RemoteSimService::Connected() const
{
    return _connection && _connection->CurState() == ConnectionState::Connected;
}

bool RemoteSimService::NoActiveConnection() const
{
    return !_connection || _connection->CurState() == ConnectionState::Cancelled ||
           _connection->CurState() == ConnectionState::Disposed;
}

// --- forwarding frames and commands

void RemoteSimService::OnSimUpdateReceived(std::span<const std::uint8_t> frames)
{
    auto* view = ServicesManager::Get<SimViewService>();
    if (!view) return LogError("No sim view service available to forward update bytes!!!");
    if (!std::exchange(_hasSettledUp, true)) The<net::ServerCommunicator>().SettleUpMultiplayerEnergy().Forget();
    view->ReceiveUpdateBytes(frames);
}

// If the commands can't be sent now, the next connection sends them.
void RemoteSimService::SendInput(std::span<const std::uint8_t> frame, std::uint32_t frameNumber)
{
    if (Connected()) _connection->SendInput(frame, frameNumber);
}

void RemoteSimService::SendLoadedMessage()
{
    if (!_match) return LogError("Cannot send loaded message, match not active");
    if (!Connected()) return LogError("Cannot send loaded message, connection not established");
    _progress = MatchConnectionProgress::LoadedMatch;
    _connection->SendLoadedMessage();
}

void RemoteSimService::SendInLevelMessage()
{
    if (!_match) return LogError("Cannot send in level message, match not active");
    if (!Connected()) return LogError("Cannot send in level message, connection not established");
    _madeItToLevelScreenOnce = true;
    _progress = MatchConnectionProgress::MadeItToLevelScreen;
    _connection->SendInLevelMessage();
}

// --- watching

void RemoteSimService::Update()
{
    if (!_isWatching) return;
    try
    {
        Watch();
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Error in RemoteSimService Update", Owner::Tag10);
    }
}

void RemoteSimService::Watch()
{
    if (_isCompleted) return EndMatch();
    const auto* view = ServicesManager::Get<SimViewService>();
    if (!view) return; // the view is made while the battle loads
    ReconnectIfNeeded();
    if (!_isWatching) return;
    if (!view->FirstUpdateReceived())
    {
        if (The<TickManager>().TimeSinceStartup() > longestWaitForFirstFrame)
            GiveUp("Never received updates from server");
        return;
    }
    if (view->MsSinceLastUpdate() <= lateAfterMs)
    {
        _secondsWithoutUpdates = 0;
        _vainAttempts = 0;
        return;
    }
    _secondsWithoutUpdates += static_cast<float>(MainLoop::FrameTime());
    if (_secondsWithoutUpdates <= giveUpAfter) return;
    SendMatchEndTelemetry(TelemetryTriggerType::ConnectionError);
    Log("Ending match due to failed connection");
    GiveUp("Never received updates from server");
    The<NetworkLogService>().UploadLog("Failed to maintain connection.");
}

void RemoteSimService::ReconnectIfNeeded()
{
    if (_reconnection)
    {
        if (_reconnection->IsRunning()) return;
        _secondsWithoutUpdates = 0;
        _reconnection.reset();
    }
    const bool isOver = The<IGame>().InGameEndedState();
    if (isOver || !_match->AllPlayersLoaded()) return;
    const float patience = std::ldexp(reconnectAfter, _vainAttempts); // doubles with each attempt, for slow networks
    if (NoActiveConnection() || _secondsWithoutUpdates > patience) _reconnection = Reconnect();
}

Task<> RemoteSimService::Reconnect()
{
    Log("Attempting to reconnect");
    _reconnectAttempts++;
    _vainAttempts++;
    co_await RunNewConnectionAndAwaitLogin();
    if (!_match) co_return Log("Match cancelled during reconnect.");
    if (!_loginResponse->Success || !Connected()) co_return LogError("Failed to reconnect");
    Log("Reconnect Success!", {{"new_connection", _connection->GetId()}});
    The<SimInputService>().SendUnacknowledgedFrames();
    _connection->RequestDroppedFrames(The<SimViewService>().GetLastFrameReceived());
}

void RemoteSimService::GiveUp(const std::string& reason)
{
    EndMatch();
    The<GameplayLoadingService>()
        .ShowRestartError("battle_connection_error_title", "battle_connection_error_desc",
                          "Disconnected from remote battle", reason)
        .Forget();
}

// --- the end

void RemoteSimService::LeaveForGood()
{
    CompleteMatch(TelemetryTriggerType::LeftVoluntarily);
    EndMatch();
}

void RemoteSimService::EndMatch()
{
    _isWatching = false;
    _match = nullptr;
    _loginChange.Tell();
    _progress = MatchConnectionProgress::MatchInactive;
    if (auto connection = std::move(_connection)) connection->CancelConnection();
}

void RemoteSimService::OnBattleEnd(const sim::BattleEndData& end)
{
    if (_match && end.battleLog.battleId == _match->MatchInfo->SessionId.Str())
        CompleteMatch(TelemetryTriggerType::GameEndedSuccessfully);
}

void RemoteSimService::CompleteMatch(TelemetryTriggerType why)
{
    if (!_match) return;
    _isCompleted = true;
    SendMatchEndTelemetry(why);
}

void RemoteSimService::SendMatchEndTelemetry(TelemetryTriggerType why)
{
    if (std::exchange(_matchEndTelemetrySent, true)) return;
    auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>();
    if (telemetry && _match)
        telemetry->Send_clientpvpconnect(_match->OpponentPlayer.PlayerId, _reconnectAttempts,
                                         _match->MatchInfo->SessionId, ToText(why), ToText(_progress),
                                         _backgroundedDuration);
}

void RemoteSimService::OnAppFocusChanged(bool hasFocus)
{
    if (!hasFocus)
        _backgroundTime = DateTime::UtcNow();
    else if (const auto since = std::exchange(_backgroundTime, std::nullopt))
        _backgroundedDuration += static_cast<int>((DateTime::UtcNow() - *since).TotalSeconds());
}

// --- the log

LogFields RemoteSimService::WithMatch(LogFields fields) const
{
    LogFields all = _match ? _match->DescribeForLog() : LogFields{{"domain", "RemotePlayService"}};
    all.insert(all.end(), std::make_move_iterator(fields.begin()), std::make_move_iterator(fields.end()));
    return all;
}

void RemoteSimService::Log(std::string_view message, LogFields fields) const
{
    fields = WithMatch(std::move(fields));
    The<NetworkLogService>().Log(message, fields);
    if (The<AccountService>().UseExtraLogging()) Logger::Info(message, Owner::Tag10, fields);
}

void RemoteSimService::LogError(std::string_view message, LogFields fields) const
{
    fields = WithMatch(std::move(fields));
    The<NetworkLogService>().Log("Error: " + std::string(message), fields);
    Logger::Error(message, Owner::Tag10, fields);
}
} // namespace battle
