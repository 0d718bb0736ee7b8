#pragma once
// Requests to the collectible service. A failed reply has no `Ok`, and says why.
//
//     const NftServiceComms::Config config("https://platform.example.com");
//     const auto reply = co_await NftServiceComms::User::nfts(config, cursor, token);
//     if (!reply.Ok) Log(reply.Error);
//
// Replies are read on the pool: they can be long.
#include "ZorvikCore/Flow.h"
#include "services/collectibles/NftRecords.h"

namespace NftServiceComms
{
struct Config
{
    explicit Config(std::string_view platformAddress);
    std::string baseUrl;
};

template <class T>
struct Response
{
    std::optional<T> Ok;
    std::string Error;
    bool IsRefused = false; // the service rejects the request, and would reject it again
};

template <class T>
using Answer = Task<Response<T>>;

namespace User
{
Answer<OkNftsResponse> nfts(Config config, std::string cursor, std::string userToken); // one page
Answer<OkNftIdsResponse> nftIds(Config config, std::string userToken);
Answer<OkTransactionsResponse> transactions(Config config, std::string userToken);

// For programs other than the game.
Answer<std::string> link(Config config, std::string countryCode, std::string userToken, int version);
Answer<std::string> setSaleLimit(Config config, std::string adminToken, std::string zorvikAccount, int limit);
Answer<OkNftCountResponse> nftCount(Config config, std::string adminToken, std::string zorvikAccount);
Answer<OkHasVarnosResponse> hasVarnos(Config config, std::string adminToken, std::string zorvikAccount,
                                      std::vector<std::string> familyElementNames);
Answer<OkHasTomeResponse> hasTome(Config config, std::string adminToken, std::string zorvikAccount, std::string tomeId);
} // namespace User

namespace Nft
{
Answer<OkDetailsResponse> details(Config config, std::vector<std::string> ids);
}
} // namespace NftServiceComms
