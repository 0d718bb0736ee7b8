#include "KeltoGameDataTypes/schema/store_generated.h"
#include "ZorvikCore/Words.h"
#include "net/above/ICollectibles.h"

bool net::IsStoreOfferNft(const data::StoreOfferDataT& offer)
{
    return !Trim(offer.NftTomeOfferId).empty() || !Trim(offer.NftGlobalTomeOfferId).empty();
}
