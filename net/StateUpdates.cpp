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
    co_await WhenAny(fetch); // also when the service is gone meanwhile
    if (fetch.Error()) Logger::Exception(fetch.Error(), "Failed to fetch changed collectibles", Owner::Default);
}

template <class E, class L>
void FireUnlessEmpty(L& list)
{
    if (!list.empty()) E::Fire(list);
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

Task<> ProcessResponseUpdates(std::shared_ptr<UpdatesT> updates)
{
    if (!updates) co_return;
    co_await FetchCollectibles(updates->NftUpdates);

    if (updates->UpdatedAccount) AccountDetailsUpdated::Fire(updates->UpdatedAccount);
    FireUnlessEmpty<CampaignProgressUpdated>(updates->UpdatedCampaigns);
    FireUnlessEmpty<CurrenciesUpdated>(updates->UpdatedCurrencies);
    FireUnlessEmpty<TeamsUpdated>(updates->UpdatedTeams);
    FireUnlessEmpty<QuestsUpdated>(updates->UpdatedQuests);
    FireUnlessEmpty<QuestsReset>(updates->ResetQuests);
    FireUnlessEmpty<QuestsCollected>(updates->CollectedQuests);
    FireUnlessEmpty<TeamsRemoved>(updates->RemovedTeams);
    FireUnlessEmpty<SeenEntitiesUpdated>(updates->UpdatedSeenEntities);
    FireUnlessEmpty<LevelRunInfoUpdated>(updates->UpdatedLevelRunInfos);
    FireUnlessEmpty<DynamicTimespansUpdated>(updates->UpdatedDynamicTimespans);
    if (updates->InventoryLevel >= 0) InventoryLevelUpdated::Fire(updates->InventoryLevel);
    FireUnlessEmpty<AutoPlayLogsDeprecatedByHeroRemoval>(updates->AutoLogsAffectedByHeroRemoval);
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
