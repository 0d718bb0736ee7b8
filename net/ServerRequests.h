#pragma once
// The client's requests to the game server. ServerCommunicator.h has a few more, such as StartBattle.
//
//     auto& server = The<net::ServerCommunicator>();
//     const auto reply = co_await server.LevelUpHero(hero, levels);
//     if (reply->Result != gamemsg::LevelUpHeroResult::Success) ...       // "KeltoNetworking/game/heroes_generated.h"
//
// - Requests are sent in order, each after the reply to the previous one. When a task ends, the changes that its reply
//   makes to the player's state have been announced (PlayerStateEvents.h).
// - Replies aren't null, except as said below. A request is retried, if necessary in a renewed session; if it is
//   abandoned, or the communicator shuts down for another session, the waiting task is cancelled.
// - If the reply doesn't matter: `server.AddAccountSeenEntities(ids).Forget();`
//
// Other threads post their requests to the main thread:
//
//     MainLoop::Post([id] { The<net::ServerCommunicator>().UpdateHeroData(id).Forget(); });
//
// Requests marked "at once" don't wait for the others. Their reply is null if the exchange failed.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/HeroUniqueId.h"
#include "KeltoNetworking/Messages.h"
#include "ZorvikCore/Flow.h"
#include <functional>

namespace sim
{
struct AutoplaySimLog;
}

namespace gamemsg
{
enum class MatchType : std::int8_t;

template <class T>
using Reply = Task<std::shared_ptr<T>>;

using Texts = std::vector<Text>;
using HeroIds = std::vector<HeroUniqueId>;

class ServerRequests
{
  public:
    virtual ~ServerRequests() = default;

    // The account and its wallet.
    Reply<struct AccountInitResponseT> AccountInit(bool migrate3DayCalendar, const Text& calendarStartDate,
                                                   int calendarProgress);
    Reply<struct GetCurrenciesResponseT> GetCurrencies(const std::optional<Texts>& currencyIds = {}); // all without ids
    Reply<struct AddAccountSeenEntityResponseT> AddAccountSeenEntities(const Texts& seenIds);
    Reply<struct LevelUpAccountResponseT> LevelUpAccount();
    Reply<struct CheckEnergyRegenResponseT> CheckEnergyRegen();
    Reply<struct CheckPvpEnergyRegenResponseT> CheckPvpEnergyRegen();
    Reply<struct CheckEquipEnergyRegenResponseT> CheckEquipEnergyRegen();
    Reply<struct CheckCampaignResetsResponseT> CheckCampaignResets();
    Reply<struct SetUseActionCamsResponseT> SetUseActionCams(bool useActionCams);
    Reply<struct SetLastAcceptedTermsVersionResponseT> SetLastAcceptedTermsVersion(int acceptedVersion);
    Reply<struct LocalNotificationsAuthorizationResponseT> AccountAcceptsNotificationsChange(bool hasAuth);
    Reply<struct SetAccountAvatarResponseT> SetAccountAvatar(const Text& avatar);
    Reply<struct SetAccountPvpRegionResponseT> SetPrefferedPvpRegion(int region); // 1 US, 2 AP, 3 EU
    Reply<struct CheckPlannedMaintenanceResponseT> CheckForPlannedMaintenance();

    // Collectibles.
    Reply<struct EnsureNftWalletResponseT> EnsureNftWallet();
    Reply<struct RevealNftResponseT> RevealNft(const Text& nftId);
    Reply<struct UpdateHeroDataResponseT> UpdateHeroData(const Text& nftId); // at once
    Reply<struct BurnVarnoResponseT> BurnVarno(const HeroUniqueId& nftId);

    // Tutorials.
    Reply<struct TutorialInitResponseT> TutorialInit();
    Reply<struct GetTutorialRecordsResponseT> GetTutorialRecords();
    Reply<struct StartTutorialRecordResponseT> StartTutorialRecord(const Text& tutorialId);
    Reply<struct EndTutorialRecordResponseT> EndTutorialRecord(const Text& tutorialId);
    Reply<struct TutorialTelemetryResponseT> SendTutorialTelemetryRequest(const struct TutorialTelemetryRequestT&);

    // Login calendars and mail.
    Reply<struct GetCalendarRewardsResponseT> GetCalendarRewardsRecords();
    Reply<struct ClaimCalendarRewardResponseT> ClaimCalendarRewards(
        const std::vector<std::shared_ptr<struct CalendarDayT>>& calendarDays);
    Reply<struct GetMailResponseT> GetAllMailMessages();
    Reply<struct ClaimMailResponseT> ClaimMailMessages(const Texts& messageIds);

    // Other players.
    Reply<struct GetPlayerLookupResponseT> GetPlayerLookupData(const Texts& accountIds);
    Reply<struct GetLeaderboardDataResponseT> GetLeaderboardData(const Text& leaderboardId); // at once
    Reply<struct AcknowledgePromotionStatusResponseT> AcknowledgeLeaderboardPromotion(const Text& leaderboardId);

    // Campaigns.
    Reply<struct WorldInitResponseT> WorldInit(bool endPreviousBattles);
    Reply<struct CheckForLevelUnlocksResponseT> CheckForLevelUnlocks();
    void SetLastTeamUsedInfo(const Text& teamId, const Text& levelId, const Text& campaignId);
    Reply<struct GetLevelRunInfoResponseT> GetLevelRunsData(const Texts& levelIds); // at once
    Reply<struct BuyDungeonPassResponseT> BuyDungeonPass(const Text& campaignId);
    Reply<struct GetChapterStarRewardsResponseT> GetChapterStarRewardsData();
    Reply<struct ClaimChapterStarRewardsResponseT> ClaimChapterStarRewards(const Text& rewardId);
    Reply<struct GetABTestGroupsResponseT> GetABTestGroups();

    // Heroes and teams.
    Reply<struct GetTeamsResponseT> GetTeam(const std::optional<Texts>& teamIds = {}); // all without ids
    Reply<struct RemoveTeamResponseT> RemoveTeam(const Text& teamId);
    Reply<struct SetTeamResponseT> SetTeam(const Text& teamId, const Text& name, int teamSlot,
                                           const std::optional<HeroIds>& heroUniqueIds);
    Reply<struct LevelUpHeroResponseT> LevelUpHero(const HeroUniqueId& heroUniqueId, int levels);
    Reply<struct AscendHeroResponseT> AscendHero(const HeroUniqueId& heroUniqueId, const HeroUniqueId& heroToConsume);
    Reply<struct EvolveHeroResponseT> EvolveHero(const HeroUniqueId& heroUniqueId, const HeroIds& heroesToConsume);
    Reply<struct RankUpHeroSkillResponseT> RankUpHeroSkill(const HeroUniqueId& heroUniqueId);

    // Equipment.
    Reply<struct EquipmentEquipResponseT> EquipEquipment(const Text& equipmentId, const HeroUniqueId& varnoId);
    Reply<struct EquipmentUnequipResponseT> UnequipEquipment(const HeroUniqueId& varnoId, data::EquipmentSlot slot);
    Reply<struct EquipmentLevelUpResponseT> LevelUpEquipment(const Text& equipmentId, const Texts& fodderIds);
    Reply<struct EquipmentBurnResponseT> BurnEquipment(const Text& equipmentId);

    // The shop.
    Reply<struct StoreInitResponseT> StoreInit();
    Reply<struct GetActiveShopOffersResponseT> GetActiveOfferIds();
    Reply<struct UpdateTimespannedStoreOffersResponseT> UpdateStoreOffersRequest(const Texts& offerIds);
    Reply<struct CheckPopUpOffersResponseT> GetPopUpOffers();
    Reply<struct UpdatePopUpOfferResponseT> UpdatePopUpOffer(const Text& offerId);
    void UpdateNotifiedStoreOffers(const Texts& offerIds, int intervalMinutes); // the shop gets the reply
    Reply<struct TryPurchaseResponseT> TryPurchase(const Text& offerId, const Text& storePopup, bool wasAutoRetry);

    // Quests.
    Reply<struct QuestsInitResponseT> QuestsInit();
    Reply<struct StartQuestsResponseT> StartQuests(const Texts& questIds);
    Reply<struct ProgressQuestsResponseT> ProgressQuests(const Texts& questIds, const std::vector<int>& progress);
    Reply<struct CompleteQuestResponseT> CompleteQuest(const Text& questId);
    Reply<struct CompleteQuestsResponseT> CompleteQuests(const Texts& questIds);
    Reply<struct CalculateQuestResetTimersResponseT> CalculateQuestResetTimers();

    // Bounty boards.
    Reply<struct GetBountiesResponseT> GetBounties();
    Reply<struct StartBountyResponseT> StartBounty(const Text& bountyUniqueId, const HeroIds& varnoIds);
    Reply<struct ClaimBountyResponseT> ClaimBounty(const Text& bountyUniqueId);
    Reply<struct ClaimMultipleBountiesResponseT> ClaimMultipleBounties(const Texts& bountyUniqueIds);

    // The logs for playing levels automatically.
    Reply<struct AutoPlayLogResponseT> SetAutoPlayLog(const sim::AutoplaySimLog& log); // stored if Success is set
    Reply<struct AutoPlayLogResponseT> GetAutoPlayLog(const Text& levelId);
    Reply<struct GetAllAutoLogStatusResponseT> GetAutoLogsStatus();

    // Matches between players.
    Reply<struct FindMatchResponseT> FindMatch(MatchType matchType, const Text& leaderboardId, const Text& teamId,
                                               const Text& levelId, const Text& matchCode, int preferredRegion);
    Reply<struct StartingMultiplayerDataResponseT> StartingMultiplayer(const Texts& heroes, const Text& opponentId,
                                                                       const Text& sessionId, const Text& levelId);
    Reply<struct SettleUpMultiplayerTransactionResponseT> SettleUpMultiplayerEnergy();
    Reply<struct GetMatchRewardsResponseT> GetMatchRewards(const Text& matchId);
    Reply<struct GetCurrentMatchResponseT> GetCurrentMatch();

    // For the developer's menu. The replies say whether the server did it.
    Reply<struct DebugResponseT> DebugGiveCurrency(const Text& currencyId, int quantity);
    Reply<struct DebugResponseT> DebugGiveMultipleCurrencies(
        const std::vector<std::shared_ptr<struct DebugCurrencyRecordT>>&);
    Reply<struct DebugResponseT> DebugGiveReward(const Text& reward); // written as in game data
    Reply<struct DebugResponseT> DebugGiveTrophies(const Text& leaderboardId, int quantity);
    Reply<struct DebugResponseT> DebugAwardVarno(const Text& familyElementName);
    Reply<struct DebugResponseT> DebugBurnVarno(const Text& varnoId);
    Reply<struct DebugResponseT> DebugAwardNftTreasury(const Text& treasuryId);
    Reply<struct DebugResponseT> DebugAwardNftTome(const Text& tomeId);
    Reply<struct DebugResponseT> DebugSendRandomMailboxReward();
    Reply<struct DebugResponseT> DebugSetHeroProgression(const HeroUniqueId& heroUniqueId, int level, int ascension,
                                                         int evolution, int skill);
    Reply<struct DebugResponseT> DebugSetMultipleHeroesProgression(
        const std::vector<std::shared_ptr<struct DebugHeroProgressionRecordT>>&);
    Reply<struct DebugResponseT> DebugSetCampaignProgress(const Text& campaignId, int progress);
    Reply<struct DebugResponseT> DebugSetMultipleCampaignsProgress(
        const std::vector<std::shared_ptr<struct DebugCampaignProgressRecordT>>&);
    Reply<struct DebugResponseT> DebugSetCalendarProgress(const Text& calendarId, int progress);
    Reply<struct DebugResponseT> DebugCompleteQuests(const Texts& questIds, bool autoCollect);
    Reply<struct DebugResponseT> DebugAddBounties(const Texts& bountyDataIds);
    Reply<struct DebugResponseT> DebugAddAccountFlag(const Text& flag);
    Reply<struct DebugResponseT> DebugSetAbTestGroup(const Text& testId, const Text& groupId);
    Reply<struct DebugResponseT> DebugSetTimeOffset(int days, int hours, int minutes); // the total offset, not a change
    Reply<struct DebugResponseT> DebugSetLastAcceptedTermsVersion(int versionNumber);
    Reply<struct DebugResponseT> DebugTriggerLeaderboardRollover();
    Reply<struct DebugResponseT> DebugSetMMR(int mmr);
    Reply<struct DebugGetMMRResponseT> DebugGetMMR();

  protected:
    enum class Sending
    {
        InOrder,
        AtOnce,
        ThroughShutdown, // also while the communicator shuts down
        RenewsToken      // the reply changes who the player is: afterwards the session gets a new token
    };

    struct PackedRequest
    {
        const MessageType* type;
        std::vector<std::uint8_t> message;
        Sending sending = Sending::InOrder;
    };

    // Called with the reply. If it is destroyed without being called, the waiting task is cancelled.
    using Answer = std::function<void(std::shared_ptr<void> reply)>;

    virtual void Send(PackedRequest request, const MessageType& replyType, Answer answer) = 0;

    // A request that is sent when it is converted to the Reply that the calling function returns.
    struct Asked
    {
        ServerRequests* server;
        PackedRequest request;

        template <class T>
        operator Reply<T>()
        {
            auto done = std::make_shared<Completion<std::shared_ptr<T>>>();
            auto task = done->Get();
            server->Send(std::move(request), MessageTypeOf<T>(), [done = std::move(done)](std::shared_ptr<void> reply) {
                done->Set(std::static_pointer_cast<T>(std::move(reply)));
            });
            return task;
        }
    };

    template <class T>
    Asked Ask(const T& request, Sending sending = Sending::InOrder)
    {
        return {this, {&MessageTypeOf<T>(), PackMessage(request), sending}};
    }
};
} // namespace gamemsg
