#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/collectibles_tables.h"

MESSAGE(gamemsg, 260, EnsureNftWalletRequest)
MESSAGE(gamemsg, 261, EnsureNftWalletResponse)
MESSAGE(gamemsg, 227, GetNftsRequest)
MESSAGE(gamemsg, 228, GetNftsResponse)
MESSAGE(gamemsg, 262, RevealNftRequest)
MESSAGE(gamemsg, 263, RevealNftResponse)
MESSAGE(gamemsg, 326, UpdateTomeArtRequest)
MESSAGE(gamemsg, 327, UpdateTomeArtResponse)
MESSAGE(gamemsg, 328, BurnVarnoRequest)
MESSAGE(gamemsg, 329, BurnVarnoResponse)
MESSAGE(gamemsg, 295, InformNftHeroWasSoldRequest)
MESSAGE(gamemsg, 296, InformNftHeroWasSoldResponse)
