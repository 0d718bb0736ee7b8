#pragma once
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Text.h"
#include <vector>

namespace data
{
struct StoreOfferDataT;
}

namespace net
{
enum class MetadataType : std::int32_t
{
    NoData,
    Varno, // a hero
    Tome,  // a book
    Treasury,
    Equipment
};

// The collectible service.
class ICollectibles
{
  public:
    virtual ~ICollectibles() = default;

    virtual Task<> AwaitNfts() const = 0; // until this session's collectibles are there, however often that takes
    virtual Task<> AwaitUpdateNftDetails(std::vector<Text> nftIds) = 0;

    // The row of SO_TomeData of a book that the player owns; empty for any other id.
    virtual std::string GetTome(const std::string& /*uniqueId*/) const { return {}; }
    virtual bool HasTomesToReveal() const { return false; }

    // A collectible of this type is on its way to the player, or from him.
    virtual bool HasAPendingTransaction(MetadataType /*type*/) const { return false; }
};

// Whether the offer's content comes as a collectible.
bool IsStoreOfferNft(const data::StoreOfferDataT& offer);
} // namespace net
