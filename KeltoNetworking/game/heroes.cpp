#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/heroes_tables.h"
#include "ZorvikCore/Reflect.h"

MESSAGE(gamemsg, 5, GetTeamsRequest)
MESSAGE(gamemsg, 6, GetTeamsResponse)
MESSAGE(gamemsg, 9, SetTeamRequest)
MESSAGE(gamemsg, 10, SetTeamResponse)
MESSAGE(gamemsg, 7, RemoveTeamRequest)
MESSAGE(gamemsg, 8, RemoveTeamResponse)
MESSAGE(gamemsg, 13, LevelUpHeroRequest)
MESSAGE(gamemsg, 14, LevelUpHeroResponse)
MESSAGE(gamemsg, 15, AscendHeroRequest)
MESSAGE(gamemsg, 16, AscendHeroResponse)
MESSAGE(gamemsg, 17, EvolveHeroRequest)
MESSAGE(gamemsg, 18, EvolveHeroResponse)
MESSAGE(gamemsg, 19, RankUpHeroSkillRequest)
MESSAGE(gamemsg, 20, RankUpHeroSkillResponse)
MESSAGE(gamemsg, 293, UpdateHeroDataRequest)
MESSAGE(gamemsg, 294, UpdateHeroDataResponse)

namespace gamemsg
{
REFLECT_SCHEMA_ENUM(LevelUpHeroResult)
REFLECT_SCHEMA_ENUM(AscendHeroResult)
REFLECT_SCHEMA_ENUM(EvolveHeroResult)
REFLECT_SCHEMA_ENUM(RankUpHeroSkillResult)
} // namespace gamemsg
