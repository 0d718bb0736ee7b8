#include "battle/match/RemoteSimConnection.h"
#include "KeltoNetworking/game/matchrecords_generated.h"
#include "KeltoNetworking/match/messages_generated.h"
#include "KeltoSimulation/battle/BattleRecorder.h"
#include "ZorvikCore/Clock.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/SimInputService.h"
#include "battle/match/RemoteSimConnectionUtil.h"
#include "services/account/AccountService.h"
#include "shell/NetworkLogService.h"
#include "shell/above/RemoteSimPingUpdated.h"

using namespace matchmsg;

namespace battle
{
static constexpr double heartbeatEvery = 1, firstAnswerWithin = 30, furtherAnswersWithin = 14; // seconds

static int NextConnectionId()
{
    static int last = 0;
    return ++last;
}

RemoteSimConnection::RemoteSimConnection(std::shared_ptr<const ActiveMatchInfo> match, std::string playerId)
    : ServerConnection("remote server", match->MatchInfo->GameAddress, {.connecting = 7, .attempt = 2}),
      _connectionId(NextConnectionId()), _match(std::move(match)), _playerId(std::move(playerId))
{
}

void RemoteSimConnection::Run(RemoteSimConnectionCallbacks callbacks)
{
    WriteLine("Running new remote sim connection: " + GetId());
    _callbacks = std::move(callbacks);
    ServerConnection::Run().Forget();
}

void RemoteSimConnection::OnConnected(bool success)
{
    _heartbeatTimeout = Clock::Seconds() + firstAnswerWithin;
    _callbacks.onConnectionResult(success);
}

void RemoteSimConnection::SendFirst()
{
    LoginRequestT request;
    request.PlayerId = _playerId;
    request.Secret = _match->MatchInfo->MatchSecret;
    Send<PvpMessageT>(request);
}

void RemoteSimConnection::OnFirstAnswered()
{
    if (!_login && GetState() == State::Connected) LogError("Failed to login due to timeout");
    _callbacks.onLoginResult(_login ? _login : std::make_shared<const LoginResponseT>());
}

void RemoteSimConnection::OnTerminated()
{
    WriteLine("Disposing connection.");
    _callbacks.onConnectionTerminated();
}

// --- heartbeats

void RemoteSimConnection::OnFrame()
{
    const double now = Clock::Seconds();
    if (now > _heartbeatTimeout)
    {
        Log("Heartbeat timed out, cancelling connection");
        return Cancel();
    }
    if (now < _nextHeartbeat) return;
    _nextHeartbeat = now + heartbeatEvery;
    HeartbeatRequestT request;
    request.HeartbeatRequestId = ++_lastHeartbeat;
    request.LastRequestPing = _lastRoundTrip;
    _heartbeats[_lastHeartbeat] = now;
    Send<PvpMessageT>(request, "HeartbeatId: " + std::to_string(_lastHeartbeat));
}

void RemoteSimConnection::OnHeartbeat(int id)
{
    const double now = Clock::Seconds();
    _heartbeatTimeout = now + furtherAnswersWithin;
    const auto sent = _heartbeats.extract(id);
    if (sent.empty()) return;
    const double milliseconds = (now - sent.mapped()) * 1000;
    _lastRoundTrip = static_cast<int>(milliseconds);
    _pingAverager.AddEntry(static_cast<float>(milliseconds));
    RemoteSimPingUpdated::Fire(static_cast<int>(_pingAverager.RunningAvg));
}

// --- receiving

void RemoteSimConnection::OnMessage(std::span<const std::uint8_t> message)
{
    const auto envelope = ParseMessage<PvpMessageT>(message);
    if (!envelope) return LogError("Failed to parse message from remote sim");
    WriteLine("r:" + std::string(matchmsg::Messages().GetMessageName(envelope->MessageId)));
    const bool isKnown =
        If<SimulationUpdateMessageT>(*envelope,
                                     [this](const auto& update) {
                                         Guard("Exception in onSimUpdateReceived Callback",
                                               [&] { _callbacks.onSimUpdateReceived(update.MessageData); });
                                     }) ||
        If<SimulationInputAckMessageT>(*envelope,
                                       [](const auto& ack) {
                                           if (auto* input = ServicesManager::Get<SimInputService>())
                                               input->AckInputFrame(ack.LatestReceived);
                                       }) ||
        If<HeartbeatResponseT>(*envelope, [this](const auto& beat) { OnHeartbeat(beat.HeartbeatRequestId); }) ||
        If<LoginResponseT>(*envelope,
                           [this](const auto& login) { _login = std::make_shared<const LoginResponseT>(login); }) ||
        If<AllClientsLoadedMessageT>(*envelope,
                                     [this](const auto&) {
                                         Guard("Exception in onAllPlayersReady Callback",
                                               [&] { _callbacks.onAllPlayersLoaded(); });
                                     }) ||
        If<BattleEndMessageT>(*envelope, [this](const auto& end) { OnBattleEnd(end); }) ||
        If<MatchCancelledMessageT>(*envelope, [this](const auto& cancelled) {
            Logger::Info("Match Cancelled", Owner::Tag10, {}, ReportingMethod::LocalOnly);
            Guard("Exception in onMatchCancelled Callback", [&] { _callbacks.onMatchCancelled(cancelled.Reason); });
            Cancel();
        });
    if (!isKnown) LogError("Unknown message from remote sim", {{"message_id", std::to_string(envelope->MessageId)}});
}

void RemoteSimConnection::OnBattleEnd(const BattleEndMessageT& end)
{
    if (!end.Log) return LogError("The battle has ended without a log");
    ClientBattleEndEvent::Fire(RemoteSimConnectionUtil::ConvertBattleEndMsg(end));
}

// --- sending

template <class Message>
void RemoteSimConnection::SendIfConnected(const Message& message, std::string_view complaint, Text label)
{
    if (GetState() == State::Connected)
        Send<PvpMessageT>(message, std::move(label));
    else
        LogError(complaint);
}

void RemoteSimConnection::SendInput(std::span<const std::uint8_t> frame, std::uint32_t frameNumber)
{
    SimulationInputMessageT message;
    message.MessageData.assign(frame.begin(), frame.end());
    SendIfConnected(message, "Tried to send input message when not connected to game.", std::to_string(frameNumber));
}

void RemoteSimConnection::SendLoadedMessage()
{
    SendIfConnected(ClientLoadedMessageT(), "Tried to send loaded message when not connected to game");
}

void RemoteSimConnection::SendInLevelMessage()
{
    SendIfConnected(ClientInLevelMessageT(), "Tried to send in level message when not connected to game");
}

void RemoteSimConnection::RequestDroppedFrames(std::uint32_t lastFrameReceived)
{
    LostFramesMessageT message;
    message.PlayerId = _playerId;
    message.LastReceivedFrameNum = lastFrameReceived;
    SendIfConnected(message, "Tried to send dropped frame message when not connected to game");
}

// --- the log

void RemoteSimConnection::WriteLine(const std::string& line) const
{
    if (const auto lines = Lines()) lines->Log(line);
}

void RemoteSimConnection::OnSending(std::string_view message)
{
    if (The<AccountService>().UseExtraLogging()) WriteLine("sending message type:" + std::string(message));
}

std::shared_ptr<INetLogger> RemoteSimConnection::Lines() const
{
    const auto* log = ServicesManager::Get<NetworkLogService>();
    return log ? log->Lines() : nullptr;
}

std::shared_ptr<INetLogger> RemoteSimConnection::SocketLines() const
{
    return std::make_shared<RemoteSimSocketLogger>(Lines(), GetId());
}

LogFields RemoteSimConnection::AboutMe() const
{
    LogFields fields = _match->DescribeForLog();
    fields.insert(fields.begin(), {"connection_id", GetId()});
    return fields;
}
} // namespace battle
