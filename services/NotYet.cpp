// What is still to be written answers "nothing yet".
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/accountrecords_generated.h"
#include "KeltoNetworking/game/calendars_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "ZorvikCore/TimeService.h"
#include "services/account/AbTestService.h"
#include "services/account/AccountEvents.h"
#include "services/account/AccountService.h"
#include "services/account/FeatureUnlocks.h"
#include "services/account/MaintenanceModeService.h"
#include "services/bounties/BountyService.h"
#include "services/calendars/CalendarReward.h"
#include "services/calendars/LiveEventService.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/mail/MailService.h"
#include "services/players/LeaderboardService.h"
#include "services/players/PlayerService.h"
#include "services/quests/QuestService.h"
#include "services/rewards/LevelLoot.h"
#include "services/rewards/LootTable.h"
#include "services/store/StoreService.h"

using namespace data;
using namespace gamemsg;

// account

MaintenanceModeService::MaintenanceModeService() = default;
bool MaintenanceModeService::IsMaintenanceActive() const
{
    return false;
}
void MaintenanceModeService::ShowMaintenanceActive(bool) {}
static const MadeForPlayer<MaintenanceModeService> maintenanceModeService;

// rewards

// quests
const QuestDataT* Quest::GetData(std::string_view)
{
    return nullptr;
}
bool Quest::IsRepeatable(const QuestDataT&)
{
    return false;
}
bool Quest::IsRepeatable(std::string_view)
{
    return false;
}
bool Quest::HasMetAllUnlockRequirements(const QuestDataT*)
{
    return false;
}
bool Quest::HasMetAllVisibleRequirements(const QuestDataT*)
{
    return false;
}
bool Quest::IsQuestTimelineActive(const QuestDataT*)
{
    return false;
}
QuestService::QuestService() = default;
QuestService::~QuestService() = default;
QuestRecord QuestService::GetQuestInstance(const std::string&) const
{
    return nullptr;
}
QuestRecords QuestService::GetSortedActiveQuestList() const
{
    return {};
}
QuestRecords QuestService::GetCompletedQuestList() const
{
    return {};
}
QuestRecords QuestService::GetQuestsReadyToCollectForCategory(QuestCategory) const
{
    return {};
}
bool QuestService::HasAnActiveQuest(QuestSuperCategory, QuestCategory) const
{
    return false;
}
bool QuestService::HasActiveQuests(QuestSuperCategory, const QuestCategories&) const
{
    return false;
}
bool QuestService::HasAQuestReadyToCollect(QuestSuperCategory, QuestCategory) const
{
    return false;
}
bool QuestService::HasAQuestReadyToCollect(QuestSuperCategory, const QuestCategories&) const
{
    return false;
}
bool QuestService::HasAQuestReadyToCollect(const QuestCategories&) const
{
    return false;
}
bool QuestService::CategoryHasMetAllConditions(const QuestCategoryDataT&) const
{
    return false;
}
bool QuestService::IsQuestVisible(const QuestDataT&, const QuestInstance&) const
{
    return false;
}
bool QuestService::IsQuestCollectableUnlocked(const QuestDataT&) const
{
    return false;
}
QuestService::QuestCategories QuestService::CheckForQuestsReadyToCollect()
{
    return {};
}
QuestService::QuestCategories QuestService::CheckActiveQuestCategories() const
{
    return {};
}
const QuestDataT* QuestService::TryFindGroupParent(const std::string&) const
{
    return nullptr;
}
bool QuestService::IsGroupParent(const std::string&) const
{
    return false;
}
QuestService::ResetTimes QuestService::GetResetTimes() const
{
    return {};
}
Task<std::shared_ptr<const CompleteQuestResponseT>> QuestService::CompleteQuest(std::string)
{
    return DoneTask(std::shared_ptr<const CompleteQuestResponseT>(std::make_shared<CompleteQuestResponseT>()));
}
Task<std::shared_ptr<const CompleteQuestsResponseT>> QuestService::CompleteQuests(std::vector<std::string>)
{
    return DoneTask(std::shared_ptr<const CompleteQuestsResponseT>(std::make_shared<CompleteQuestsResponseT>()));
}
void QuestService::FakeCompleteQuest(const std::string&) {}
void QuestService::FakeCompleteQuests(const std::vector<std::string>&) {}
Task<> QuestService::RefreshAllQuests()
{
    return DoneTask();
}
void QuestService::TryFireQuestToast() {}
void QuestService::ResetBattleQuestTracking() {}
void QuestService::Count(const BattleDeed&) {}
void QuestService::SendBattleQuestsProgress(const sim::BattleLog&) {}
bool QuestService::MeetsQuestObjectiveOption(QuestObjectiveOption, LevelCategory, bool)
{
    return false;
}
static const MadeForPlayer<QuestService> questService;

// store
StoreService::StoreService() = default;
StoreService::~StoreService() = default;
StoreOfferState StoreService::GetOfferState(const StoreOfferDataT*) const
{
    return StoreOfferState::Inactive;
}
StoreService::PurchaseInfo StoreService::GetPurchaseInfo(const std::string&) const
{
    return nullptr;
}
bool StoreService::HasPurchasedStoreOfferId(const std::string&) const
{
    return false;
}
bool StoreService::TryGetTimespanForActiveOffer(const std::string&, bool&, std::shared_ptr<const TimespanDataT>&) const
{
    return false;
}
bool StoreService::ContextualAisleExistsForCurrency(const std::string&) const
{
    return false;
}
std::set<std::string> StoreService::GetSeenShopAisles() const
{
    return {};
}
bool StoreService::HasAisleBeenSeenToday(const std::string&) const
{
    return false;
}
void StoreService::SetAisleAsSeenToday(const std::string&) {}
bool StoreService::HaveAnyBadgedAislesNotBeenSeenToday() const
{
    return false;
}
void StoreService::UpdateNotifiedStoreBadges(const std::vector<Text>&, const Text&) {}
Task<std::optional<StoreService::Purchase>> StoreService::TryPurchase(std::string, std::string)
{
    return DoneTask(std::optional<Purchase>());
}
Task<std::shared_ptr<const TryPurchaseResponseT>> StoreService::TryPurchaseSilently(std::string, std::string)
{
    return DoneTask(std::shared_ptr<const TryPurchaseResponseT>());
}
Task<bool> StoreService::CheckPopups(StorePopupFlags)
{
    return DoneTask(false);
}
Task<> StoreService::RefreshActiveOfferIds(bool)
{
    return DoneTask();
}
static const MadeForPlayer<StoreService> storeService;

// mail
MailService::MailService() = default;
MailService::~MailService() = default;
MailService::Message MailService::GetMessage(std::string_view) const
{
    return nullptr;
}
bool MailService::HasUnclaimedMessage() const
{
    return false;
}
Task<> MailService::UpdateLatestMessages()
{
    return DoneTask();
}
Task<std::shared_ptr<const ClaimMailResponseT>> MailService::ClaimMessages(std::vector<std::string>)
{
    return DoneTask(std::shared_ptr<const ClaimMailResponseT>(std::make_shared<ClaimMailResponseT>()));
}
void MailService::StartQuickRefreshTimer() {}
void MailService::StartSlowRefreshTimer() {}
void MailService::StopRefreshTimer() {}
static const MadeForPlayer<MailService> mailService;

// players
PlayerService::PlayerService() = default;
PlayerService::PlayerInfo PlayerService::GetPlayerInfo(const std::string&)
{
    return nullptr;
}
Task<PlayerService::PlayerInfos> PlayerService::FetchPlayerInfos(std::vector<std::string>)
{
    return DoneTask(PlayerInfos());
}
static const MadeForPlayer<PlayerService> playerService;
LeaderboardService::LeaderboardService() = default;
Task<LeaderboardService::Leaderboard> LeaderboardService::GetLeaderboard(std::string, bool)
{
    return DoneTask(Leaderboard());
}
Task<bool> LeaderboardService::AcknowledgeLeaderboardPromotion(std::string)
{
    return DoneTask(false);
}
const LeaderboardsDataT* LeaderboardService::GetParent(const std::vector<LeaderboardsDataT>*)
{
    return nullptr;
}
DateTime LeaderboardService::GetLeaderboardEndTime(const std::string&) const
{
    return DateTime::Max();
}
DateTime LeaderboardService::GetLeaderboardTierEndTime(const std::string&, int) const
{
    return DateTime::Max();
}
static const MadeForPlayer<LeaderboardService> leaderboardService;

// calendars

LiveEventService::LiveEventService() = default;
LiveEventService::Events LiveEventService::GetLiveEventMarqueeEvents() const
{
    return {};
}
Task<> LiveEventService::LoadEventImages(Events, std::string)
{
    return DoneTask();
}
static const MadeForPlayer<LiveEventService> liveEventService;

// bounties
BountyService::BountyService() = default;
bool BountyService::HasClaimableBounties() const
{
    return false;
}
bool BountyService::TryGetLastRemainingBountyCompletionTime(DateTime&) const
{
    return false;
}
bool BountyService::IsBountyAvailable(std::string_view) const
{
    return false;
}
bool BountyService::BoardHasResetSinceLastOpen()
{
    return false;
}
void BountyService::RememberBoardWasOpened() {}
static const MadeForPlayer<BountyService> bountyService;
