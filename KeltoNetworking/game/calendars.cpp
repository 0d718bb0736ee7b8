#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/calendars_tables.h"

MESSAGE(gamemsg, 93, GetCalendarRewardsRequest)
MESSAGE(gamemsg, 94, GetCalendarRewardsResponse)
MESSAGE(gamemsg, 95, ClaimCalendarRewardRequest)
MESSAGE(gamemsg, 96, ClaimCalendarRewardResponse)
MESSAGE(gamemsg, 174, Migrate3DayCalendarDataRequest)
MESSAGE(gamemsg, 175, Migrate3DayCalendarDataResponse)
