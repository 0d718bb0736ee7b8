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
    const auto isSaid = [](const std::string& id) { return !Split(id, " \t\r\n").empty(); };
    return isSaid(offer.NftTomeOfferId) || isSaid(offer.NftGlobalTomeOfferId);
}
