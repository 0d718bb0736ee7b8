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
// What this layer needs from the collectible service.
class ICollectibles
{
  public:
    virtual ~ICollectibles() = default;

    virtual Task<> AwaitNfts() const = 0; // until this session's collectibles are loaded, with any number of retries
    virtual Task<> AwaitUpdateNftDetails(std::vector<Text> nftIds) = 0;
};

// Returns whether the offer's content comes as a collectible.
bool IsStoreOfferNft(const data::StoreOfferDataT& offer);
} // namespace net
