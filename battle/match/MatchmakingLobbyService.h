#pragma once
// The lobby in which a match is found: joins the lobby that the game server has named, and reports the outcome.
//
//     MatchmakingLobbyEnded::RegisterListener<&QueueScreen::OnLobbyEnded>(this);
//     The<MatchmakingLobbyService>().ConnectToNewLobby(reply->Lobby);
//
// Once there is a match, leave the lobby before loading it. This service also makes the connections to matches.
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Logger.h"
#include "battle/match/MatchConnection.h"

namespace gamemsg
{
struct GetLobbySessionResponseT;
struct LobbyInfoT;
} // namespace gamemsg

namespace battle
{
using MatchInfo = std::shared_ptr<const gamemsg::MatchInfoT>; // KeltoNetworking/game/matchrecords_generated.h

// The lobby has ended. After an error or a match, a second event follows that reports neither.
struct MatchmakingLobbyEnded : Event<MatchmakingLobbyEnded, bool /*found a match*/, const MatchInfo&, bool /*by error*/>
{
};

// The lobby has proposed a match, and this client has confirmed it.
struct SentMatchmakingConfirmation : Event<SentMatchmakingConfirmation>
{
};

// The opponent didn't confirm: the search goes on.
struct MatchConfirmationFailed : Event<MatchConfirmationFailed>
{
};

class LobbyConnection;

class MatchmakingLobbyService : public Service, public IMatchConnections
{
  public:
    MatchmakingLobbyService();
    ~MatchmakingLobbyService() override;
    void OnDestroy() override { LeaveLobby(); }

    bool InLobby() const { return _connection != nullptr; }
    void ConnectToNewLobby(std::shared_ptr<const gamemsg::LobbyInfoT> lobby);

    void LeaveLobby() override;
    Owned<IMatchConnection> Make(std::shared_ptr<ActiveMatchInfo> match, std::string playerId) override;

  private:
    void OnConnectionResult(bool success);
    void OnJoinResult(bool success);
    void OnSessionCreated(const gamemsg::GetLobbySessionResponseT& session);
    void OnConnectionTerminated();

    void Log(std::string_view message, LogFields fields = {}) const;
    void LogError(std::string_view message) const;

    Owned<LobbyConnection> _connection;
    Owned<LobbyConnection> _left; // the earlier lobby, until its connection has ended
};
} // namespace battle
