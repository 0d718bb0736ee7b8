// How a communicator gets its session: the platform's login, the game server's, and a ping to compare the clocks.
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoNetworking/game/envelopes_generated.h"
#include "KeltoNetworking/game/session_generated.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/IPManager.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/WebRequestSender.h"
#include "net/ConnectionEvents.h"
#include "net/QueuedRequest.h"
#include "net/ServerCommunicator.h"
#include "net/SessionResume.h"
#include "net/above/IDevice.h"
#include "net/above/ILogin.h"
#include "net/above/IOverlays.h"

using namespace gamemsg;

namespace net
{
using enum ServerCommunicationState;

void ServerCommunicator::UnblockPlayer() const
{
    if (auto* resume = _replacing.Get()) resume->UnblockPlayer();
}

void ServerCommunicator::ReportStep(std::string_view step, std::string_view status) const
{
    if (_isLoginStartup) StartupStep::Fire(step, status);
}

Task<> ServerCommunicator::Initialize(bool isStartup, bool skipPlayerLaunch)
{
    if (_state == Initializing || _state == Initialized) co_return;
    const bool triesAgain = _replacing || _state != NotInitialized;
    _state = Initializing;
    _isLoginStartup = isStartup;

    ReportStep("login_player_launch", "start");
    const auto* login = ServicesManager::Get<ILogin>();
    ILogin::Answer launch = login ? login->LastLoginResponse() : nullptr;
    // After a refusal, the next attempt asks the platform again.
    if (!skipPlayerLaunch) launch = co_await PlayerLaunch(triesAgain && launch && !launch->succeeded);
    ReportStep("login_player_launch", "finish");
    RememberNetworkIssue(NetworkIssueStatus::None);
    while (launch && launch->errorCode == "verificationRequired") launch = co_await VerifyPlayer();

    if (launch && launch->succeeded)
    {
        ReportStep("login_debug_success", "event");
        _state = co_await Login(launch) ? Initialized : ErrorLoginFailure;
        co_return;
    }
    _state = ErrorPlayerLaunchFailure;
    if (!launch) co_return ReportStep("login_debug_failure", "event");
    if (launch->errorCode == "accountConflict")
    {
        _state = ErrorPlayerLaunchAccountConflict;
        co_return;
    }
    Logger::Error("Player launch failed with error", Owner::Default,
                  {{"error", launch->errorCode}, {"diagnosis", launch->diagnosis}});
}

// Logs in with the stored sign-in. The token that this returns is used from now on.
static Task<ILogin::Answer> LogInAfresh()
{
    auto* login = ServicesManager::Get<ILogin>(true);
    const ILogin::Answer launch = login ? co_await login->TryLogin() : nullptr;
    login = ServicesManager::Get<ILogin>();
    if (login && launch && launch->succeeded) login->LockInPendingKeys();
    co_return launch;
}

// Returns the platform's last answer. Logs in again if there is none, or with `afresh`.
Task<ILogin::Answer> ServerCommunicator::PlayerLaunch(bool afresh)
{
    const double start = Clock::Seconds();
    auto* login = ServicesManager::Get<ILogin>();
    ILogin::Answer launch = afresh || !login ? nullptr : login->LastLoginResponse();
    if (!launch)
    {
        launch = co_await LogInAfresh();
        bool startsAnew = false;
        if (auto* overlays = ServicesManager::Get<IOverlays>(); overlays && launch && launch->isRefused)
        {
            UnblockPlayer();
            startsAnew =
                co_await overlays->Confirm("title_login_unrecoverable_error", "desc_login_unrecoverable_error");
        }
        login = ServicesManager::Get<ILogin>();
        if (!login) co_return nullptr;
        if (startsAnew) login->ForgetSignIn();
    }
    if (!launch || !launch->succeeded) co_return launch;

    _playerLaunchResponseDelay = TimeSpan::FromSeconds(Clock::Seconds() - start);
    if (_settings.gameServerAddress.empty()) _settings.gameServerAddress = login->GameServerUrl();
    if (!IsThisMachine(_settings.gameServerAddress)) DebugCommand::Allow(false);
    AccessTokenUpdated::Fire(launch->token);
    if (launch->hasGoogleAccount) LoadingStep::Fire("gpgExistingLoggedIn");
    if (launch->hasZorvikAccount) LoadingStep::Fire("zorvikExistingLoggedIn");
    co_return launch;
}

// Returns whether the last session's token has expired, so that the platform is asked for another. True only once.
bool ServerCommunicator::IsTokenTooOld(const SendResult& result, const QueuedRequest& request)
{
    const bool isRefused =
        result.failure == FailureReason::ErrorNotLoggedIn || result.failure == FailureReason::InvalidAccessToken;
    return isRefused && _replacing && request.RequestMessage.MessageType == MessageTypeOf<LoginRequestT>().id &&
           !std::exchange(_hasAskedForToken, true);
}

// Asks the player for the second factor that the platform requires. Whatever the result, the platform is then asked
// again: its last answer would require one forever.
Task<ILogin::Answer> ServerCommunicator::VerifyPlayer()
{
    UnblockPlayer();
    auto result = VerificationAttemptResult::Failure;
    while (result == VerificationAttemptResult::Failure)
    {
        auto* login = ServicesManager::Get<ILogin>();
        if (!login) co_return nullptr;
        result = co_await login->VerificationRequired();
    }
    auto* login = ServicesManager::Get<ILogin>();
    if (login && result == VerificationAttemptResult::Dismissed) login->SignOut();
    co_return co_await PlayerLaunch(true);
}

// Replaces the token while the queue waits for it. So the player isn't asked anything, and if the platform doesn't
// answer soon, the current token stays in use.
Task<> ServerCommunicator::RenewToken(std::string requestType, std::string previousToken)
{
    Logger::Info("Requires new session token, Re-Player Launching", Owner::Default, {{"type", requestType}},
                 ReportingMethod::LocalOnly);
    const auto launch = LogInAfresh();
    co_await WhenAny(launch, Delay(10));
    std::string token;
    if (const auto* login = ServicesManager::Get<ILogin>(); !login || !login->TryGetToken(token))
    {
        Logger::Error("Player launch is invalid, can't process request", Owner::Default);
        co_return;
    }
    if (token != previousToken) AccessTokenUpdated::Fire(token);
    const auto update = MakeRequest(Ask(SessionUpdatedRequestT{.PreviousToken = previousToken}).request,
                                    MessageTypeOf<SessionUpdatedResponseT>());
    while (co_await GoOnAfter{ProcessRequest(update)}) {}
}

Task<bool> ServerCommunicator::Login(ILogin::Answer launch)
{
    const auto fail = [](std::string_view reason) {
        Logger::Error("Login Failed", Owner::Default, {{"reason", std::string(reason)}});
        return false;
    };
    LoginRequestT request;
    int progress = 0;
    try
    {
        DescribeLogin(*launch, request, progress);
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Exception while processing login", Owner::Default,
                          {{"progress", std::to_string(progress)}});
        co_return fail("exception when creating request");
    }

    ReportStep("login_gameserver_login", "start");
    const auto reply = co_await Reply<LoginResponseT>(Ask(request));
    _sessionId = reply->SessionId;
    ReportStep("login_gameserver_login", "finish");
    ReportStep("login_ping", "start");
    LoggedIn::Fire(reply->IsNewAccount);

    co_await Reply<PingResponseT>(Ask(PingRequestT()));
    ReportStep("login_ping", "finish");
    if (!reply->Success) co_return fail("bad game server login response");
    _serverGameDataMatches = reply->GameDataMatches;
    _lastRequestStartTime = Clock::Seconds();
    co_return true;
}

// `progress` tells the log how far the description got: 1 the device, 2 the player's location, 3 the game.
void ServerCommunicator::DescribeLogin(const PlatformLogin& launch, LoginRequestT& request, int& progress) const
{
    progress = 1;
    auto& device = *(request.DeviceInfo = std::make_shared<DeviceInfoT>());
    auto& tracking = *(request.TrackingInfo = std::make_shared<TrackingInfoT>());
    tracking.AdvertisingId = tracking.IDFV = "";
    ReportStep("login_debug_aid", "start");
    if (auto* here = ServicesManager::Get<IDevice>()) here->Describe(request);
    ReportStep("login_debug_aid", "finish");

    progress = 2;
    ReportStep("login_debug_internal", "start");
    const Text unknown = "n/a";
    const bool isPlaced = static_cast<bool>(launch.ipAddress);
    device.Ipv4 = isPlaced ? launch.ipAddress : unknown;
    device.Ipv6 = IPManager::GetIP(AddressFamily::IPv6);
    device.DeviceType = "android";
    request.CountryCode = isPlaced ? launch.countryCode : unknown;
    request.Screenname = isPlaced ? launch.screenname : unknown;
    if (!request.CountryCode.Str().empty())
        _lastValidCountryCode = request.CountryCode;
    else
    {
        Logger::Info("country code is blank, falling back to last known value", Owner::Default);
        request.CountryCode = _lastValidCountryCode;
    }
    progress = 3;
    if (ServicesManager::Has<GameDataService>()) request.GameDataVersion = Constants().GetGameDataVersion();
    request.SimulationVersion = "unknown";
    ReportStep("login_debug_internal", "finish");
}
} // namespace net
