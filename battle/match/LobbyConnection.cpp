#include "battle/match/LobbyConnection.h"
#include "KeltoNetworking/game/lobby_generated.h"
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "shell/MatchmakingLogService.h"

using namespace gamemsg;

namespace battle
{
LobbyConnection::LobbyConnection(std::shared_ptr<const LobbyInfoT> lobby, std::string playerId)
    : ServerConnection("lobby", lobby->LobbyAddress, {.connecting = 5, .attempt = 3}), _lobby(std::move(lobby)),
      _playerId(std::move(playerId))
{
}

void LobbyConnection::Run(LobbyConnectionCallbacks callbacks)
{
    _callbacks = std::move(callbacks);
    ServerConnection::Run().Forget();
}

void LobbyConnection::CancelConnection()
{
    Log("Cancel Lobby Connection");
    Cancel();
}

void LobbyConnection::OnTerminated()
{
    Log("Dispose Lobby Connection");
    _callbacks.onConnectionTerminated();
}

void LobbyConnection::SendFirst()
{
    Log("Trying to join lobby");
    JoinLobbyRequestT request;
    request.PlayerId = _playerId;
    request.LobbyId = _lobby->LobbyId;
    request.LobbySecret = _lobby->LobbySecret;
    Send<LobbyMessageT>(request);
}

void LobbyConnection::OnFirstAnswered()
{
    const bool success = _join && _join->Success;
    Log("Join Lobby Result", {{"success", success ? "True" : "False"}});
    _callbacks.onJoinResult(success);
}

void LobbyConnection::OnMessage(std::span<const std::uint8_t> message)
{
    Guard("Exception in LobbyConnection.ProcessMessage", [&] { ProcessMessage(message); });
}

void LobbyConnection::ProcessMessage(std::span<const std::uint8_t> message)
{
    const auto envelope = ParseMessage<LobbyMessageT>(message);
    if (!envelope) return LogError("Failed to parse message from lobby");
    const bool isKnown =
        If<JoinLobbyResponseT>(
            *envelope, [this](const auto& join) { _join = std::make_shared<const JoinLobbyResponseT>(join); }) ||
        If<LobbyUpdateMessageT>(*envelope, [this](const auto& update) { OnUpdate(update.State); }) ||
        If<GetLobbySessionResponseT>(*envelope, [this](const auto& session) { OnSession(session); }) ||
        If<LobbyMatchConfirmationRequestT>(*envelope,
                                           [this](const auto&) {
                                               Log("Sending match confirmation");
                                               _callbacks.onSentOurMatchConfirmation();
                                               LobbyMatchConfirmationResponseT reply;
                                               reply.Success = GetState() == State::Connected;
                                               Send<LobbyMessageT>(reply);
                                           }) ||
        If<LobbyHeartbeatRequestT>(*envelope, [this](const auto& beat) {
            LobbyHeartbeatResponseT reply;
            reply.HeartbeatId = beat.HeartbeatId;
            Send<LobbyMessageT>(reply);
        });
    if (!isKnown) LogError("Unknown message from lobby", {{"message_id", std::to_string(envelope->MessageId)}});
}

void LobbyConnection::OnUpdate(LobbyState state)
{
    if (std::exchange(_lobbyState, state) == LobbyState::AwaitingConfirmation && state == LobbyState::ReenteringQueue)
        _callbacks.onMatchConfirmationFailed();
    if (state == LobbyState::SessionReady && !_hasSession)
    {
        Log("Game session for lobby was created, requesting info");
        Send<LobbyMessageT>(GetLobbySessionRequestT());
    }
    if (state == LobbyState::Cancelled) CancelConnection();
}

void LobbyConnection::OnSession(const GetLobbySessionResponseT& session)
{
    if (_hasSession || session.Result != LobbySessionResultType::Success || !session.MatchInfo) return;
    _hasSession = true;
    Log("Game session for lobby was created, info received", {{"game_address", session.MatchInfo->GameAddress}});
    _callbacks.onSessionCreated(session);
}

std::shared_ptr<INetLogger> LobbyConnection::Lines() const
{
    const auto* log = ServicesManager::Get<MatchmakingLogService>();
    return log ? log->Lines() : nullptr;
}

LogFields LobbyConnection::AboutMe() const
{
    return {{"domain", "LobbyService"}, {"lobbyId", _lobby->LobbyId}};
}
} // namespace battle
