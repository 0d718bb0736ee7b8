#include "net/StateUpdates.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/bounties_generated.h"
#include "KeltoNetworking/game/calendars_generated.h"
#include "KeltoNetworking/game/campaigns_generated.h"
#include "KeltoNetworking/game/envelopes_generated.h"
#include "KeltoNetworking/game/mail_generated.h"
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "ZorvikCore/Logger.h"
#include "net/PlayerStateEvents.h"
#include "net/QueuedRequest.h"
#include "net/above/ICollectibles.h"
#include <algorithm>

using namespace gamemsg;

namespace net
{
namespace
{
Task<> FetchCollectibles(std::vector<Text> nftIds)
{
    auto* collectibles = ServicesManager::Get<ICollectibles>();
    if (nftIds.empty() || !collectibles) co_return;
    const Task<> fetch = collectibles->AwaitUpdateNftDetails(std::move(nftIds));
    co_await WhenAny(fetch); // also ends if the service is destroyed meanwhile
    if (fetch.Error()) Logger::Exception(fetch.Error(), "Failed to fetch changed collectibles", Owner::Default);
}

// The events in the order in which they are fired: listeners may rely on what earlier updates changed.
std::vector<TellUpdate>& Tellers()
{
    static std::vector<TellUpdate> tellers{&AccountDetailsUpdated::Tell,
                                           &CampaignProgressUpdated::Tell,
                                           &CurrenciesUpdated::Tell,
                                           &TeamsUpdated::Tell,
                                           &QuestsUpdated::Tell,
                                           &QuestsReset::Tell,
                                           &QuestsCollected::Tell,
                                           &TeamsRemoved::Tell,
                                           &SeenEntitiesUpdated::Tell,
                                           &LevelRunInfoUpdated::Tell,
                                           &DynamicTimespansUpdated::Tell,
                                           &InventoryLevelUpdated::Tell,
                                           &AutoPlayLogsDeprecatedByHeroRemoval::Tell};
    return tellers;
}

template <class T>
bool HasNftTransaction(const MessageType& type, const void* message)
{
    if (&type != &MessageTypeOf<T>()) return false;
    return std::ranges::any_of(static_cast<const T*>(message)->Rewards, [](const std::shared_ptr<RewardT>& reward) {
        return reward->RewardType == RewardType::NftTransaction;
    });
}

template <class... T>
bool HasNftTransactionInOneOf(const MessageType& type, const void* message)
{
    return (HasNftTransaction<T>(type, message) || ...);
}
} // namespace

void TellAlso(TellUpdate tell)
{
    auto& tellers = Tellers();
    if (std::ranges::find(tellers, tell) == tellers.end()) tellers.push_back(tell);
}

Task<> ProcessResponseUpdates(std::shared_ptr<UpdatesT> updates, std::shared_ptr<const QueuedRequest> request)
{
    if (!updates) co_return;
    co_await FetchCollectibles(updates->NftUpdates);
    if (request->IsForgotten()) co_return;
    for (const TellUpdate tell : std::vector(Tellers())) tell(*updates); // listeners may add others
}

void CheckForTransactionRewards(const MessageType& type, const void* message)
{
    if (message &&
        HasNftTransactionInOneOf<TryPurchaseResponseT, EndBattleResponseT, CompleteQuestResponseT,
                                 ClaimCalendarRewardResponseT, ClaimChapterStarRewardsResponseT,
                                 CompleteAllQuestsResponseT, CompleteQuestsResponseT, ClaimMailResponseT,
                                 GetMatchRewardsResponseT, ClaimBountyResponseT, ClaimMultipleBountiesResponseT>(
            type, message))
        NewNftTransaction::Fire();
}
} // namespace net
