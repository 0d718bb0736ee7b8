#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/session_tables.h"

MESSAGE(gamemsg, 73, LoginRequest)
MESSAGE(gamemsg, 74, LoginResponse)
MESSAGE(gamemsg, 235, SessionUpdatedRequest)
MESSAGE(gamemsg, 236, SessionUpdatedResponse)
MESSAGE(gamemsg, 147, AccountLinkSetRequest)
MESSAGE(gamemsg, 148, AccountLinkSetResponse)
MESSAGE(gamemsg, 282, AccountSummaryRequest)
MESSAGE(gamemsg, 283, AccountSummaryResponse)
MESSAGE(gamemsg, 297, CheckPlannedMaintenanceRequest)
MESSAGE(gamemsg, 298, CheckPlannedMaintenanceResponse)
