#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/players_tables.h"
#include "ZorvikCore/Reflect.h"

MESSAGE(gamemsg, 221, GetPlayerLookupRequest)
MESSAGE(gamemsg, 222, GetPlayerLookupResponse)
MESSAGE(gamemsg, 219, GetLeaderboardDataRequest)
MESSAGE(gamemsg, 220, GetLeaderboardDataResponse)
MESSAGE(gamemsg, 249, AcknowledgePromotionStatusRequest)
MESSAGE(gamemsg, 250, AcknowledgePromotionStatusResponse)

namespace gamemsg
{
REFLECT_SCHEMA_ENUM(LeaderboardRequestResult)
} // namespace gamemsg
