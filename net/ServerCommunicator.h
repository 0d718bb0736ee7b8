#pragma once
// The connection to the game server. Most requests are in ServerRequests.h:
//
//     auto* server = ServicesManager::Set<net::ServerCommunicator>(Make<net::ServerCommunicator>());
//     co_await server->Initialize(true);
//     if (server->GetState() == net::ServerCommunicationState::Initialized) ...
//
// The communicator sends its queue one request at a time, retries after connection errors, and tells the player if that
// doesn't help. When the session has expired, or the player reconnects, a second communicator opens another session,
// takes over the requests that have no reply yet, and replaces the first one: always fetch the registered one.
//
// WebRequestSender needs its HTTP client. The device, the player's login and the screen are accessed through
// net/above/. Main thread only; other threads post to it.
#include "ZorvikCore/Change.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Services.h"
#include "net/ServerRequests.h"
#include <deque>

namespace sim
{
struct BattleLog;
}

namespace gamemsg
{
struct EndBattleResponseT;
struct LoginRequestT;
struct PingResponseT;
struct SetAccountNameResponseT;
struct StartBattleResponseT;
} // namespace gamemsg

struct HttpResponse;

namespace net
{
struct PlatformLogin;
struct QueuedRequest;
struct SendResult;
class SessionResume;

enum class ServerCommunicationState : std::int32_t
{
    NotInitialized,
    Initializing,
    Initialized,
    ErrorInvalidAccessToken,
    ErrorPlayerLaunchFailure, // the platform's login failed
    ErrorPlayerLaunchAccountConflict,
    ErrorLoginFailure, // the game server's login failed
    ErrorLoadFailure,
    GameDataMismatch,
    ErrorConnectFailure
};

// How the last run of the program ended.
enum class NetworkIssueStatus : std::int32_t
{
    None,
    Disconnected,
    DisconnectedWithRetry // the player had chosen to reconnect
};

struct ServerSettings
{
    std::string gameServerAddress;                              // if it is empty, the platform provides one
    std::string clientKey = "e4a9c1f7b20d8e6a53c7f09b1d4e8a62"; // sent with every request, and never logged
};

class ServerCommunicator : public Service, public gamemsg::ServerRequests
{
  public:
    explicit ServerCommunicator(ServerSettings settings = {});
    ~ServerCommunicator() override;
    void OnDestroy() override;

    // Logs in to the platform if necessary, then to the game server. With `skipPlayerLaunch`, uses the platform's last
    // answer as it is. GetState() has the result; after a failure, Initialize may be called again. Cancelled if the
    // player has been told that only a restart helps.
    Task<> Initialize(bool isStartup, bool skipPlayerLaunch = false);
    ServerCommunicationState GetState() const { return _state; }
    bool GameDataMatchesServer() const { return _serverGameDataMatches; }
    const Text& GetSessionId() const { return _sessionId; }
    TimeSpan GetLastDelayForLoadingPlayerSave() const { return _playerLaunchResponseDelay; }

    // How far the device's clock is ahead of the server's.
    TimeSpan GetTimeSkew() const { return _timeSkew; }
    gamemsg::Reply<gamemsg::PingResponseT> SendPing(); // cancelled while the session is renewed

    // From this reply until EndBattle, or until another session, requests are retried until they succeed, so that a
    // lost connection doesn't end a battle.
    gamemsg::Reply<gamemsg::StartBattleResponseT> StartBattle(const Text& levelId, bool isAuto,
                                                              const gamemsg::HeroIds& heroUniqueIds);
    // `localPlayerId` is the id with which the battle was loaded. Answered at once if the log has no such player.
    gamemsg::Reply<gamemsg::EndBattleResponseT> EndBattle(const Text& battleId, const std::string& localPlayerId,
                                                          const sim::BattleLog& results);

    // When the player's identity changes, a new session is opened, and the services of the player's state restart.
    // Before that, new requests for the queue are dropped as long as the caller keeps the result of this:
    //
    //     const auto pause = ServerCommunicator::PreForceNewSession();
    //     if (co_await BecomeSomebodyElse()) co_await ServerCommunicator::ForceNewSession();
    [[nodiscard]] static std::shared_ptr<void> PreForceNewSession();
    static Task<> ForceNewSession();
    void ForgetRequests(); // when the next session is another account's
    Task<std::shared_ptr<gamemsg::SetAccountNameResponseT>> SetAccountNameAsync(std::string name);

    // From now on the player may reconnect when the connection is lost; before, only a restart helps.
    void SetCanRetryNetworkErrors() { _canRetryNetworkErrors = true; }

    static NetworkIssueStatus GetLastSessionNetworkingIssueStatus(); // and clears it
    std::string CalcAverageResponseDelayMSLogString() const;

    // Ends when another communicator has replaced the registered one.
    static Task<> NextSession() { return _nextSession.Next(); }
    void DebugForceExpireSession();

  private:
    friend class SessionResume;
    using RequestPtr = std::shared_ptr<QueuedRequest>;

    // The queue.
    RequestPtr MakeRequest(PackedRequest packed, const MessageType& replyType) const;
    void Send(PackedRequest packed, const MessageType& replyType, Answer answer) override;
    Task<> SendQueued();
    Task<bool> ProcessRequest(RequestPtr request);
    Task<> RenewToken(std::string requestType, std::string previousToken);
    Task<> SendOutOfOrder(RequestPtr request);
    bool IsBusy() const { return !_underWay->empty() || !_requests.empty(); }
    bool IsTimeToPing() const;
    Task<> PingWhenIdle();
    Task<> KeepTryingFrom(gamemsg::Reply<gamemsg::StartBattleResponseT> start);

    // The exchange.
    Task<SendResult> SendHttpMessage(RequestPtr request);
    Task<SendResult> ProcessResponse(RequestPtr request, std::shared_ptr<const HttpResponse> response, double start,
                                     double sentAt, DateTime sentOn);
    void UpdateTimeSkew(double sentAt, DateTime sentOn, double arrivedAt, const Text& serverTimestamp);
    void ChangeDelayedMessageStatus(bool isDelayed);

    // Failures and recovery.
    bool ProcessResponseError(const SendResult& result, const RequestPtr& request);
    bool ShowNetworkErrorConfirmation(const SendResult& result, const QueuedRequest& request);
    void TakeBack(RequestPtr request);
    void GiveUp();
    bool IsBeingReplaced() const { return _resume || !Alive(); }
    void StartNewSession(bool skipPlayerLaunch);
    static void OfferToReconnect(std::string title, std::string body);
    static void RememberNetworkIssue(NetworkIssueStatus status);

    // The login.
    Task<std::shared_ptr<const PlatformLogin>> PlayerLaunch(bool afresh = false);
    bool IsTokenTooOld(const SendResult& result, const QueuedRequest& request);
    Task<std::shared_ptr<const PlatformLogin>> VerifyPlayer();
    Task<bool> Login(std::shared_ptr<const PlatformLogin> launch);
    void DescribeLogin(const PlatformLogin& launch, gamemsg::LoginRequestT& request, int& progress) const;
    void UnblockPlayer() const;
    void ReportStep(std::string_view step, std::string_view status) const;

    static inline Text _lastValidCountryCode = "";
    static inline Change _nextSession;

    ServerSettings _settings;
    ServerCommunicationState _state = ServerCommunicationState::NotInitialized;
    bool _isLoginStartup = false; // the steps of the login are reported
    bool _serverGameDataMatches = false;
    Text _sessionId = "unknown";
    TimeSpan _playerLaunchResponseDelay;
    TimeSpan _timeSkew;

    std::deque<RequestPtr> _requests;
    int _lastRequestId = 0;
    double _lastRequestStartTime; // by Clock::Seconds()
    // Requests being sent. In a renewed session also the old one's, which end before it takes over the rest.
    std::shared_ptr<std::vector<RequestPtr>> _underWay = std::make_shared<std::vector<RequestPtr>>();
    bool _hadNetworkError = false; // nothing more is sent: another session is needed, or a restart
    bool _hasGivenUp = false;      // only a restart helps
    bool _hasAskedForToken = false;
    std::weak_ptr<void> _pause; // while it is held, new requests for the queue are dropped
    bool _retryNetworkErrorsInfinitely = false;
    bool _canRetryNetworkErrors = false;
    bool _hasDelayedMessage = false;
    bool _hasQueuedFirstPingRequest = false;

    int _numRequestsWithResponses = 0;
    int _numRequestsWithoutResponses = 0;
    float _requestResponseDelayTotalSeconds = 0;

    Owned<SessionResume> _resume;  // opens the session of this one's replacement
    Ref<SessionResume> _replacing; // set while this one is a replacement that isn't registered yet
};
} // namespace net
