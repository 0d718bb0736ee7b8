#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/store_tables.h"
#include "ZorvikCore/Reflect.h"

MESSAGE(gamemsg, 188, StoreInitRequest)
MESSAGE(gamemsg, 189, StoreInitResponse)
MESSAGE(gamemsg, 103, GetActiveShopOffersRequest)
MESSAGE(gamemsg, 104, GetActiveShopOffersResponse)
MESSAGE(gamemsg, 170, UpdateTimespannedStoreOffersRequest)
MESSAGE(gamemsg, 171, UpdateTimespannedStoreOffersResponse)
MESSAGE(gamemsg, 116, UpdateNotifiedStoreOffersRequest)
MESSAGE(gamemsg, 117, UpdateNotifiedStoreOffersResponse)
MESSAGE(gamemsg, 110, CheckPopUpOffersRequest)
MESSAGE(gamemsg, 111, CheckPopUpOffersResponse)
MESSAGE(gamemsg, 112, UpdatePopUpOfferRequest)
MESSAGE(gamemsg, 113, UpdatePopUpOfferResponse)
MESSAGE(gamemsg, 1, TryPurchaseRequest)
MESSAGE(gamemsg, 2, TryPurchaseResponse)

namespace gamemsg
{
REFLECT_SCHEMA_ENUM(PurchaseResult)
} // namespace gamemsg
