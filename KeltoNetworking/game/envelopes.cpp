#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/envelopes_tables.h"

MESSAGE(gamemsg, 68, Request)
MESSAGE(gamemsg, 69, Response)
MESSAGE(gamemsg, 169, FailedResponse)
MESSAGE(gamemsg, 71, PingRequest)
MESSAGE(gamemsg, 72, PingResponse)
