#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/matchmaking_tables.h"

MESSAGE(gamemsg, 196, FindMatchRequest)
MESSAGE(gamemsg, 197, FindMatchResponse)
MESSAGE(gamemsg, 200, GetCurrentMatchRequest)
MESSAGE(gamemsg, 201, GetCurrentMatchResponse)
MESSAGE(gamemsg, 224, StartingMultiplayerDataRequest)
MESSAGE(gamemsg, 225, StartingMultiplayerDataResponse)
MESSAGE(gamemsg, 284, SettleUpMultiplayerTransactionRequest)
MESSAGE(gamemsg, 285, SettleUpMultiplayerTransactionResponse)
MESSAGE(gamemsg, 215, GetMatchRewardsRequest)
MESSAGE(gamemsg, 216, GetMatchRewardsResponse)
