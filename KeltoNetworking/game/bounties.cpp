#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/bounties_tables.h"

MESSAGE(gamemsg, 303, GetBountiesRequest)
MESSAGE(gamemsg, 304, GetBountiesResponse)
MESSAGE(gamemsg, 305, StartBountyRequest)
MESSAGE(gamemsg, 306, StartBountyResponse)
MESSAGE(gamemsg, 307, ClaimBountyRequest)
MESSAGE(gamemsg, 308, ClaimBountyResponse)
MESSAGE(gamemsg, 309, ClaimMultipleBountiesRequest)
MESSAGE(gamemsg, 310, ClaimMultipleBountiesResponse)
