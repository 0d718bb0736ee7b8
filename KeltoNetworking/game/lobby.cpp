#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/lobby_tables.h"

MESSAGE(gamemsg, 253, LobbyMessage)
MESSAGE(gamemsg, 259, LobbyUpdateMessage)
MESSAGE(gamemsg, 255, JoinLobbyRequest)
MESSAGE(gamemsg, 256, JoinLobbyResponse)
MESSAGE(gamemsg, 251, LeaveLobbyRequest)
MESSAGE(gamemsg, 252, LeaveLobbyResponse)
MESSAGE(gamemsg, 257, GetLobbySessionRequest)
MESSAGE(gamemsg, 258, GetLobbySessionResponse)
MESSAGE(gamemsg, 270, LobbyMatchConfirmationRequest)
MESSAGE(gamemsg, 271, LobbyMatchConfirmationResponse)
MESSAGE(gamemsg, 272, LobbyMatchCancelRequest)
MESSAGE(gamemsg, 273, LobbyMatchCancelResponse)
MESSAGE(gamemsg, 291, LobbyHeartbeatRequest)
MESSAGE(gamemsg, 292, LobbyHeartbeatResponse)
