#include "KeltoGameDataTypes/schema/store_generated.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/Words.h"
#include "net/above/ICollectibles.h"

namespace net
{
REFLECT_ENUM(MetadataType, NoData, Varno, Tome, Treasury, Equipment)
}

bool net::IsStoreOfferNft(const data::StoreOfferDataT& offer)
{
    return !Trim(offer.NftTomeOfferId).empty() || !Trim(offer.NftGlobalTomeOfferId).empty();
}
