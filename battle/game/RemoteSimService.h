#pragma once
// Follows a match whose simulation runs on a server: logs in while the battle loads, forwards frames and commands, and
// reconnects when frames stop arriving.
//
//     auto& remote = The<RemoteSimService>();
//     const ConnectToMatchResult result = co_await remote.ConnectToNewMatch(matchInfo);
//
// Every battle has this service; without a match, it does nothing.
#include "ZorvikCore/Change.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Logger.h"
#include "battle/match/MatchConnection.h"

namespace gamemsg
{
struct MatchInfoT;
}

namespace sim
{
struct BattleEndData;
}

namespace battle
{
class RemoteSimService : public Service
{
  public:
    // How far the player got in joining the match, for telemetry.
    enum class MatchConnectionProgress
    {
        MatchInactive,
        MatchActiveButUnconnected,
        ConnectedToMatch,
        LoggedInToMatch,
        LoadedMatch,
        MadeItToLevelScreen
    };

    enum class TelemetryTriggerType
    {
        LeftVoluntarily,
        GameEndedSuccessfully,
        ConnectionError,
        OtherError
    };

    RemoteSimService();
    void OnDestroy() override;

    Task<ConnectToMatchResult> ConnectToNewMatch(std::shared_ptr<const gamemsg::MatchInfoT> matchInfo);
    std::shared_ptr<const ActiveMatchInfo> GetMatch() const { return _match; } // null when it is over
    bool Connected() const;

    void Update(); // called each frame by the battle's session

    // Tell the server that this player has loaded the battle, and then that they are in it. The server starts the
    // battle when all players have done both.
    void SendLoadedMessage();
    void SendInLevelMessage();

    void LeaveForGood(); // leaves the match before its end, without coming back
    void LeavingVoluntarily() { _leftVoluntarily = true; }
    void CompleteMatch(TelemetryTriggerType why); // does nothing if it is over

  private:
    bool NoActiveConnection() const;
    Task<> RunNewConnectionAndAwaitLogin();
    void OnConnectionResult(bool connected);
    void OnLoginResult(std::shared_ptr<const matchmsg::LoginResponseT> reply);
    void OnAllPlayersLoaded();
    void OnMatchCancelled(matchmsg::MatchCancelledReason reason);
    void OnConnectionTerminated();
    void OnSimUpdateReceived(std::span<const std::uint8_t> frames);
    void SendInput(std::span<const std::uint8_t> frame, std::uint32_t frameNumber);

    void Watch();
    void ReconnectIfNeeded();
    Task<> Reconnect();
    void ConnectionFailed();
    void GiveUp(const std::string& reason);
    void EndMatch();

    void OnBattleEnd(const sim::BattleEndData& end);
    void OnAppFocusChanged(bool hasFocus);
    void SendMatchEndTelemetry(TelemetryTriggerType why);

    void Log(std::string_view message, LogFields fields = {}) const;
    void LogError(std::string_view message, LogFields fields = {}) const;
    LogFields WithMatch(LogFields fields) const;

    std::shared_ptr<ActiveMatchInfo> _match;
    std::string _playerId;
    Owned<IMatchConnection> _connection;
    std::shared_ptr<const matchmsg::LoginResponseT> _loginResponse;
    Change _loginChange; // the response has come, or the match is over
    std::optional<Task<>> _reconnection;
    int _reconnectAttempts = 0;
    int _vainAttempts = 0;            // reconnections since the last update that came in time
    float _secondsWithoutUpdates = 0; // without an update that came in time
    bool _isWatching = false;         // from the first connection on
    bool _isCompleted = false;        // the match ends with the next frame
    MatchConnectionProgress _progress{};
    bool _madeItToLevelScreenOnce = false;
    bool _hasSettledUp = false; // the game server was told to charge the energy for the match
    bool _leftVoluntarily = false;
    bool _matchEndTelemetrySent = false;
    std::optional<DateTime> _backgroundTime;
    int _backgroundedDuration = 0; // whole seconds
};
} // namespace battle
