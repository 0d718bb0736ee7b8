#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/battles_tables.h"
#include "ZorvikCore/Reflect.h"

MESSAGE(gamemsg, 35, StartBattleRequest)
MESSAGE(gamemsg, 36, StartBattleResponse)
MESSAGE(gamemsg, 37, EndBattleRequest)
MESSAGE(gamemsg, 38, EndBattleResponse)
MESSAGE(gamemsg, 149, EndAllPreviousBattlesRequest)
MESSAGE(gamemsg, 150, EndAllPreviousBattlesResponse)
MESSAGE(gamemsg, 120, SetAutoPlayLogRequest)
MESSAGE(gamemsg, 122, GetAutoPlayLogRequest)
MESSAGE(gamemsg, 162, AutoPlayLogResponse)
MESSAGE(gamemsg, 266, GetAllAutoLogStatusRequest)
MESSAGE(gamemsg, 267, GetAllAutoLogStatusResponse)

namespace gamemsg
{
REFLECT_SCHEMA_ENUM(StartBattleResult)
} // namespace gamemsg
