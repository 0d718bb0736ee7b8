#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/mail_tables.h"

MESSAGE(gamemsg, 211, GetMailRequest)
MESSAGE(gamemsg, 212, GetMailResponse)
MESSAGE(gamemsg, 213, ClaimMailRequest)
MESSAGE(gamemsg, 214, ClaimMailResponse)
