#pragma once
// The connection to the lobby in which a match is found: joins, confirms the proposed match, and fetches it.
#include "battle/match/ServerConnection.h"

namespace gamemsg
{
enum class LobbyState : std::int8_t;
struct GetLobbySessionResponseT;
struct JoinLobbyResponseT;
struct LobbyInfoT;
} // namespace gamemsg

namespace battle
{
struct LobbyConnectionCallbacks
{
    Delegate<void(bool connected)> onConnectionResult;
    Delegate<void(bool success)> onJoinResult;
    Delegate<void(const gamemsg::GetLobbySessionResponseT&)> onSessionCreated; // called once
    Delegate<void()> onConnectionTerminated;                                   // called once
    Delegate<void()> onSentOurMatchConfirmation;
    Delegate<void()> onMatchConfirmationFailed;
};

class LobbyConnection : public ServerConnection
{
  public:
    LobbyConnection(std::shared_ptr<const gamemsg::LobbyInfoT> lobby, std::string playerId);

    void Run(LobbyConnectionCallbacks callbacks);
    void CancelConnection();

  private:
    void OnConnected(bool success) override { _callbacks.onConnectionResult(success); }
    void SendFirst() override;
    bool IsAnswered() const override { return _join != nullptr; }
    void OnFirstAnswered() override;
    void OnMessage(std::span<const std::uint8_t> message) override;
    void OnTerminated() override;

    void ProcessMessage(std::span<const std::uint8_t> message);
    void OnUpdate(gamemsg::LobbyState state);
    void OnSession(const gamemsg::GetLobbySessionResponseT& session);

    std::shared_ptr<INetLogger> Lines() const override;
    LogFields AboutMe() const override;

    const std::shared_ptr<const gamemsg::LobbyInfoT> _lobby;
    const std::string _playerId;
    LobbyConnectionCallbacks _callbacks;
    std::shared_ptr<const gamemsg::JoinLobbyResponseT> _join;
    gamemsg::LobbyState _lobbyState{};
    bool _hasSession = false;
};
} // namespace battle
