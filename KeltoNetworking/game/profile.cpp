#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/profile_tables.h"

MESSAGE(gamemsg, 132, SetAccountNameRequest)
MESSAGE(gamemsg, 133, SetAccountNameResponse)
MESSAGE(gamemsg, 130, SetAccountAvatarRequest)
MESSAGE(gamemsg, 131, SetAccountAvatarResponse)
MESSAGE(gamemsg, 301, SetAccountPvpRegionRequest)
MESSAGE(gamemsg, 302, SetAccountPvpRegionResponse)
MESSAGE(gamemsg, 280, SetChatTitleRequest)
MESSAGE(gamemsg, 281, SetChatTitleResponse)
MESSAGE(gamemsg, 289, SetLastAcceptedTermsVersionRequest)
MESSAGE(gamemsg, 290, SetLastAcceptedTermsVersionResponse)
MESSAGE(gamemsg, 209, SetUseActionCamsRequest)
MESSAGE(gamemsg, 210, SetUseActionCamsResponse)
MESSAGE(gamemsg, 205, LocalNotificationsAuthorizationRequest)
MESSAGE(gamemsg, 206, LocalNotificationsAuthorizationResponse)
