#include "battle/match/MatchmakingLobbyService.h"

namespace battle
{
class LobbyConnection : public Object
{
};

MatchmakingLobbyService::MatchmakingLobbyService() = default;
MatchmakingLobbyService::~MatchmakingLobbyService() = default;

void MatchmakingLobbyService::ConnectToNewLobby(std::shared_ptr<const gamemsg::LobbyInfoT>)
{
    MatchmakingLobbyEnded::Fire(false, nullptr, true);
}

void MatchmakingLobbyService::LeaveLobby()
{
    _connection = nullptr;
}

Owned<IMatchConnection> MatchmakingLobbyService::Make(std::shared_ptr<ActiveMatchInfo>, std::string)
{
    return nullptr;
}
} // namespace battle
