#include "battle/match/ServerConnection.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/ParallelSocketConnection.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/WebRequestSender.h"
#include "services/account/AccountService.h"

namespace battle
{
static constexpr double pauseBetweenAttempts = 0.1, repeatFirstAfter = 1.5, longestWaitForAnswer = 15; // seconds

Task<> ServerConnection::Run()
{
    if (_state != State::PreConnect)
    {
        LogError("Cannot run a connection that's already started");
        co_return;
    }
    _state = State::Connecting;
    const auto socket = co_await Connect();
    if (socket) _state = State::Connected;
    Guard("Exception in onConnectionResult Callback", [&] { OnConnected(socket != nullptr); });
    if (!socket)
    {
        Cancel();
        co_return Dispose();
    }
    Pump(socket).Forget();

    const double giveUp = Clock::Seconds() + longestWaitForAnswer;
    double sendAgain = 0;
    for (bool isWaiting = true; isWaiting || _state == State::Connected; co_await NextFrame())
    {
        Receive();
        const double now = Clock::Seconds();
        if (isWaiting && (IsAnswered() || now >= giveUp || _state != State::Connected))
        {
            isWaiting = false;
            Guard("Exception in onLoginResult Callback", [&] { OnFirstAnswered(); });
        }
        else if (isWaiting && now >= sendAgain)
        {
            SendFirst();
            sendAgain = now + repeatFirstAfter;
        }
        if (_state == State::Connected) OnFrame();
    }
}

Task<std::shared_ptr<ClientWebSocket>> ServerConnection::Connect()
{
    Log("Trying to connect to " + _server, {{"server", _address}});
    std::string failure;
    int attempts = 0;
    const double deadline = Clock::Seconds() + _limits.connecting;
    const bool isSafe = KeepsSecrets(_address);
    if (!isSafe) failure = "the address doesn't keep secrets";
    while (isSafe && !_cancel.IsCancelled() && Clock::Seconds() < deadline)
    {
        attempts++;
        try
        {
            const WebSocketOptions options{.headers = {{"User-Agent", "Kelto-Game-Client"}}};
            auto socket = std::make_shared<ClientWebSocket>(options);
            co_await socket->Connect(_address, CancellationSource(_limits.attempt).Token());
            if (_cancel.IsCancelled()) break;
            Log("Connected to " + _server);
            co_return socket;
        }
        catch (const std::exception& error)
        {
            failure = error.what();
            Log("Attempt to connect to pvp server failed, trying again.",
                {{"attempt_num", std::to_string(attempts)}, {"exception_msg", failure}});
        }
        co_await Delay(pauseBetweenAttempts);
    }
    LogError("Failed to connect to " + _server + ", cancelled or timed out",
             {{"attempt_num", std::to_string(attempts)}, {"last_exception", failure}});
    co_return nullptr;
}

Task<> ServerConnection::Pump(std::shared_ptr<ClientWebSocket> socket)
{
    try
    {
        co_await ParallelSocketConnection::Run(std::move(socket), _cancel.Token(), _toSend, _received, SocketLines());
    }
    catch (const WebSocketError& error)
    {
        Logger::Verbose(
            "Web Socket Exception in ParallelSocketConnection", Owner::Tag10,
            WithMe({{"error_code", std::to_string(error.code)}, {"web_socket_error_code", ToText(error.kind)}}));
    }
    catch (const std::exception& error)
    {
        Logger::Verbose("Exception in ParallelSocketConnection", Owner::Tag10, WithMe({{"message", error.what()}}));
    }
    Receive(); // delivers the last messages
    Dispose();
}

void ServerConnection::Receive()
{
    while (_state == State::Connected && _received->TryCopyNextMessageFromQueue(_message))
        Guard("Exception while handling a message", [this] { OnMessage(_message.Bytes()); });
}

void ServerConnection::Queue(std::span<const std::uint8_t> message, Text label)
{
    _toSend->CopyMessageToQueue(message, std::move(label));
}

void ServerConnection::Cancel()
{
    if (_state == State::Cancelled || _state == State::Disposed) return;
    _state = State::Cancelled;
    _cancel.Cancel();
}

void ServerConnection::Dispose()
{
    if (std::exchange(_state, State::Disposed) != State::Disposed)
        Guard("Exception in onConnectionTerminated Callback", [this] { OnTerminated(); });
}

// --- the log

LogFields ServerConnection::WithMe(const LogFields& fields) const
{
    LogFields all = AboutMe();
    all.insert(all.end(), fields.begin(), fields.end());
    return all;
}

void ServerConnection::Log(std::string_view message, const LogFields& fields) const
{
    const LogFields all = WithMe(fields);
    if (const auto lines = Lines()) lines->Log(message, all);
    const auto* account = ServicesManager::Get<AccountService>(); // null while the game closes
    if (account && account->UseExtraLogging()) Logger::Info(message, Owner::Tag10, all);
}

void ServerConnection::LogError(std::string_view message, const LogFields& fields) const
{
    const LogFields all = WithMe(fields);
    if (const auto lines = Lines()) lines->Log("Error: " + std::string(message), all);
    Logger::Error(message, Owner::Tag10, all);
}

void ServerConnection::LogException(std::string_view message) const
{
    const auto error = std::current_exception();
    if (const auto lines = Lines()) lines->LogException(error, message, AboutMe());
    Logger::Exception(error, message, Owner::Tag10, AboutMe());
}
} // namespace battle
