#include "services/collectibles/NftServiceComms.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/WebRequestSender.h"
#include "ZorvikCore/Words.h"
#include <nlohmann/json.hpp>

using nlohmann::json;

REFLECT(VarnoNft, void, Field(id), Field(family), Field(element), Field(role), Field(rarity), Field(personality),
        Field(foil), Field(traits), Field(stats), Field(statsBonusParams), Field(upgradeTable), Field(rollVersion),
        Field(level), Field(skill), Field(ascension), Field(evolution), Field(heroScore), Field(transactionId),
        Field(setEdition), Field(originalOwner), Field(originalOwnerDate), Field(locked), Field(equipment))
REFLECT(TomeNft, void, Field(id), Field(tomeId), Field(setEdition), Field(transactionId))
REFLECT(TreasuryNft, void, Field(id), Field(treasuryId), Field(setEdition), Field(transactionId))
REFLECT(StoredCurrency, void, Field(id), Field(quantity))
REFLECT(EquipmentNft, void, Field(id), Field(slot), Field(equipmentType), Field(stars), Field(rarity),
        Field(primaryStat), Field(secondaryStats), Field(runeSlots), Field(equippedRunes), Field(level),
        Field(ascension), Field(unlockedStats), Field(upgradedStats), Field(storedCurrency), Field(transactionId),
        Field(setEdition), Field(originalOwner), Field(originalOwnerDate), Field(locked))
REFLECT_ENUM(MetadataType, NoData, Varno, Tome, Treasury, Equipment)
REFLECT_ENUM(TransactionStatus, Pending, Started, Failed, Succeeded)
REFLECT_ENUM(TransactionType, AwardNft, BurnNft, BurnAndProgressNfts)
REFLECT(Transaction, void, Field(id), Field(status), Field(transactionType), Field(metadataType), Field(creation))
REFLECT(OkDetailsResponse, void, Field(varnos), Field(tomes), Field(equipment), Field(treasuries))
REFLECT(OkNftsResponse, OkDetailsResponse, Field(nextCursor), Field(total))
REFLECT(OkNftIdsResponse, void, Field(ids))
REFLECT(OkTransactionsResponse, void, Field(transactions))
REFLECT(NftCount, void, Field(nftType), Field(count))
REFLECT(OkNftCountResponse, void, Field(typeCounts))
REFLECT(OkHasVarnosResponse, void, Field(familyElementNames))
REFLECT(OkHasTomeResponse, void, Field(hasTome))
REFLECT(OkSaleLimitResponse, void, Field(pendingSales), Field(limit))
REFLECT(OkGemsResponse, void, Field(gems))

namespace NftServiceComms
{
Config::Config(std::string_view platformAddress)
{
    while (platformAddress.ends_with('/')) platformAddress.remove_suffix(1);
    baseUrl = std::string(platformAddress) + "/nft/v2";
}

namespace
{
template <class T>
Response<T> Read(const std::string& text)
{
    const json all = json::parse(text, nullptr, false);
    if (!all.is_object()) return {{}, "The reply is no JSON object"};
    Response<T> reply;
    JsonReader reader;
    reader.ignoresCase = true;
    bool fits = true;
    for (const auto& [name, value] : all.items())
        if (const std::string member = ToLower(name); value.is_null())
            continue;
        else if (member == "ok")
            fits &= reader.Read(TypeOf<T>(), &reply.Ok.emplace(), value);
        else if (member == "error")
            fits &= reader.Read(TypeOf<std::string>(), &reply.Error, value);
    reply.IsRefused = !reply.Ok;
    if (fits) return reply;
    std::string problems = "The reply doesn't fit";
    for (const std::string& problem : reader.problems)
        if (!problem.ends_with(": unknown")) problems += "; " + problem;
    return {{}, std::move(problems), true};
}

bool IsRefusal(int status)
{
    constexpr int tookTooLong = 408, tooManyRequests = 429;
    return status >= 400 && status < 500 && status != tookTooLong && status != tooManyRequests;
}

// Sends the parameters as a list with one element.
template <class T>
Answer<T> SendPost(Config config, std::string methodName, json question)
{
    std::shared_ptr<const HttpResponse> response;
    try
    {
        response = co_await WebRequestSender::SendHttpRequest(
            {"POST",
             config.baseUrl + "/" + methodName,
             {{"Content-Type", "application/json"}},
             json::array({std::move(question)}).dump(-1, ' ', false, json::error_handler_t::replace)});
    }
    catch (const HttpFailure& failure)
    {
        co_return Response<T>{{}, std::string("Http error: ") + failure.what()};
    }
    if (!response) co_return Response<T>{{}, "Http error: there is no client"};
    if (!response->IsSuccess())
        co_return Response<T>{{}, "Http error: " + HttpStatusName(response->status), IsRefusal(response->status)};
    if (response->body.size() < 20'000) co_return Read<T>(response->body); // faster than going to the pool and back
    co_return co_await RunOnPool([response] { return Read<T>(response->body); });
}
} // namespace

Answer<OkNftsResponse> User::nfts(Config config, std::string cursor, std::string userToken)
{
    return SendPost<OkNftsResponse>(std::move(config), "user/nfts", {{"authToken", userToken}, {"cursor", cursor}});
}

Answer<OkNftIdsResponse> User::nftIds(Config config, std::string userToken)
{
    return SendPost<OkNftIdsResponse>(std::move(config), "user/nftIds", {{"authToken", userToken}});
}

Answer<OkTransactionsResponse> User::transactions(Config config, std::string userToken)
{
    return SendPost<OkTransactionsResponse>(std::move(config), "user/transactions", {{"authToken", userToken}});
}

Answer<std::string> User::link(Config config, std::string countryCode, std::string userToken, int version)
{
    return SendPost<std::string>(std::move(config), "user/link",
                                 {{"authToken", userToken}, {"countryCode", countryCode}, {"version", version}});
}

Answer<std::string> User::setSaleLimit(Config config, std::string adminToken, std::string zorvikAccount, int limit)
{
    return SendPost<std::string>(std::move(config), "user/setSaleLimit",
                                 {{"authToken", adminToken}, {"zorvikAccount", zorvikAccount}, {"saleLimit", limit}});
}

Answer<OkNftCountResponse> User::nftCount(Config config, std::string adminToken, std::string zorvikAccount)
{
    return SendPost<OkNftCountResponse>(std::move(config), "user/nftCount",
                                        {{"authToken", adminToken}, {"zorvikAccount", zorvikAccount}});
}

Answer<OkHasVarnosResponse> User::hasVarnos(Config config, std::string adminToken, std::string zorvikAccount,
                                            std::vector<std::string> familyElementNames)
{
    return SendPost<OkHasVarnosResponse>(
        std::move(config), "user/hasVarnos",
        {{"authToken", adminToken}, {"zorvikAccount", zorvikAccount}, {"familyElementNames", familyElementNames}});
}

Answer<OkHasTomeResponse> User::hasTome(Config config, std::string adminToken, std::string zorvikAccount,
                                        std::string tomeId)
{
    return SendPost<OkHasTomeResponse>(
        std::move(config), "user/hasTome",
        {{"authToken", adminToken}, {"zorvikAccount", zorvikAccount}, {"tomeId", tomeId}});
}

Answer<OkDetailsResponse> Nft::details(Config config, std::vector<std::string> ids)
{
    return SendPost<OkDetailsResponse>(std::move(config), "nft/details", {{"ids", ids}});
}
} // namespace NftServiceComms
