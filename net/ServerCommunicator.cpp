#include "net/ServerCommunicator.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/session_generated.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "net/ConnectionEvents.h"
#include "net/QueuedRequest.h"
#include "net/SessionResume.h"
#include "net/above/ILogin.h"
#include <stdexcept>

using namespace gamemsg;

namespace net
{
static constexpr double secondsBetweenPings = 60;

static bool TryGetToken(std::string& token)
{
    const auto* login = ServicesManager::Get<ILogin>();
    return login && login->TryGetToken(token);
}

ServerCommunicator::ServerCommunicator(ServerSettings settings)
    : _settings(std::move(settings)), _lastRequestStartTime(Clock::Seconds())
{
    SendQueued().Forget();
}

ServerCommunicator::~ServerCommunicator() = default;

void ServerCommunicator::OnDestroy()
{
    if (_resume) _resume->End();
    const auto unanswered = std::move(_requests);
}

ServerCommunicator::RequestPtr ServerCommunicator::MakeRequest(PackedRequest packed, const MessageType& replyType) const
{
    auto request = std::make_shared<QueuedRequest>();
    request->RequestMessage.MessageType = packed.type->id;
    request->RequestMessage.MessageData = std::move(packed.message);
    request->RequestMessage.MessageVersion = _settings.clientKey;
    request->ExpectedResponseType = &replyType;
    request->RequiresNewSessionToken = packed.sending == Sending::RenewsToken;
    // Requests made while a communicator opens a session belong to this attempt; the next one makes new ones.
    request->OutlivesSession =
        !_replacing && packed.type != &MessageTypeOf<LoginRequestT>() && packed.type != &MessageTypeOf<PingRequestT>();
    return request;
}

void ServerCommunicator::Send(PackedRequest packed, const MessageType& replyType, Answer answer)
{
    if (!MainLoop::IsMainThread()) throw std::logic_error("Requests begin on the main thread only");
    const Sending sending = packed.sending;
    const bool isPaused = !_pause.expired() && sending != Sending::ThroughShutdown;
    if (!Alive() || ((_hasGivenUp || isPaused) && sending != Sending::AtOnce)) return;

    auto request = MakeRequest(std::move(packed), replyType);
    request->Callback = std::move(answer);
    if (sending == Sending::AtOnce)
        SendOutOfOrder(std::move(request)).Forget();
    else
        _requests.push_back(std::move(request));
}

// Sends the queue. Completes and answers what it has begun, even if another communicator has taken over meanwhile.
Task<> ServerCommunicator::SendQueued()
{
    while (Alive())
    {
        if (_hadNetworkError || _requests.empty())
        {
            if (IsTimeToPing()) PingWhenIdle().Forget();
            co_await NextFrame();
            continue;
        }
        const RequestPtr request = std::move(_requests.front());
        _requests.pop_front();
        _underWay->push_back(request);
        for (bool mustSend = true; mustSend;)
        {
            // Whatever happens to one request, the queue continues.
            const Task<bool> exchange = ProcessRequest(request);
            co_await GoOnAfter{WhenAny(exchange)};
            mustSend = exchange.IsDone() && exchange.Get();
        }
        std::erase(*_underWay, request);
    }
}

// Returns whether the request has to be sent again.
Task<bool> ServerCommunicator::ProcessRequest(RequestPtr request)
{
    _lastRequestStartTime = Clock::Seconds();
    std::string token;
    if (!TryGetToken(token))
    {
        Logger::Error("Player launch is invalid, can't process request - missing token that should exist",
                      Owner::Default);
        co_return false;
    }
    request->RequestMessage.AccessToken = token;
    request->RequestMessage.RequestId = ++_lastRequestId;

    SendResult result = co_await GoOnAfter{SendHttpMessage(request)};
    if (IsTokenTooOld(result, *request))
    {
        const auto launch = co_await PlayerLaunch(true);
        if (launch && launch->succeeded) co_return true;
        const bool isSomebodyElse = launch && launch->errorCode == "accountConflict";
        if (isSomebodyElse) result.failure = FailureReason::SessionMismatch;
        result.hadConnectionIssue = !launch || !(launch->isRefused || isSomebodyElse); // then the player may reconnect
    }
    // If the session expired again before the player was back, the player may ask for another.
    if (_replacing && result.failure == FailureReason::SessionExpired) result.hadConnectionIssue = true;
    if (!result.response)
    {
        if (!ProcessResponseError(result, request)) co_return false;
        Logger::Info("retrying request because of session mismatch", Owner::Default, {}, ReportingMethod::LocalOnly);
        co_return true;
    }
    if (request->Callback) request->Callback(result.response);
    if (request->RequiresNewSessionToken && !IsBeingReplaced()) co_await RenewToken(request->TypeNumber(), token);
    co_return false;
}

Task<> ServerCommunicator::SendOutOfOrder(RequestPtr request)
{
    std::string token;
    TryGetToken(token);
    request->RequestMessage.AccessToken = token;
    request->RequestMessage.RequestId = QueuedRequest::outOfOrderId;
    const SendResult result = co_await GoOnAfter{SendHttpMessage(request)};
    request->Callback(result.response);
}

Reply<PingResponseT> ServerCommunicator::SendPing()
{
    if (_resume || _replacing) return Completion<std::shared_ptr<PingResponseT>>().Get();
    return Ask(PingRequestT());
}

bool ServerCommunicator::IsTimeToPing() const
{
    return _state == ServerCommunicationState::Initialized && !_hadNetworkError && !_replacing &&
           Clock::Seconds() - _lastRequestStartTime > secondsBetweenPings;
}

Task<> ServerCommunicator::PingWhenIdle()
{
    const bool isFirst = !std::exchange(_hasQueuedFirstPingRequest, true);
    co_await SendPing();
    const double milliseconds = (Clock::Seconds() - _lastRequestStartTime) * 1000;
    if (isFirst)
    {
        const char* latency = milliseconds <= 100    ? "< 100"
                              : milliseconds <= 500  ? "101 - 500"
                              : milliseconds <= 1000 ? "501 - 1000"
                              : milliseconds <= 2000 ? "1001 - 2000"
                              : milliseconds <= 3000 ? "2001 - 3000"
                                                     : "> 3000";
        Logger::Info("Logging Ping Latency Once", Owner::Default,
                     {{"ms", latency}, {"avgResponseMS", CalcAverageResponseDelayMSLogString()}});
    }
    NetworkPingTime::Fire(static_cast<float>(milliseconds));
}

static Task<> PingAfter(Reply<DebugResponseT> reply)
{
    co_await reply;
    if (auto* server = ServicesManager::Get<ServerCommunicator>()) server->SendPing().Forget();
}

void ServerCommunicator::DebugForceExpireSession()
{
    PingAfter(Ask(DebugForceSessionTimeoutRequestT())).Forget();
}
} // namespace net
