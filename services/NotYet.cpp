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
AccountService::AccountService() = default;
AccountService::~AccountService() = default;
std::string AccountService::GetId() const
{
    return "unknown";
}
std::string AccountService::GetAccountName() const
{
    return "unknown";
}
std::string AccountService::GetLastEnergyRegenTime() const
{
    return "unknown";
}
std::string AccountService::GetAccountCreationDate() const
{
    return "unknown";
}
bool AccountService::TryParseAccountCreationDateTime(DateTime&) const
{
    return false;
}
bool AccountService::TryGetAccountAvatar(std::string&, bool&) const
{
    return false;
}
int AccountService::GetLevel() const
{
    return -1;
}
const AccountLevelDataT* AccountService::GetAccountLevelData() const
{
    return nullptr;
}
bool AccountService::HasDebugPermissions() const
{
    return false;
}
bool AccountService::HasPvpPreviewPermissions() const
{
    return false;
}
bool AccountService::HasLocalNotificationsAuth() const
{
    return false;
}
bool AccountService::UseExtraLogging() const
{
    return false;
}
bool AccountService::HasFlag(std::string_view) const
{
    return false;
}
bool AccountService::UseActionCams() const
{
    return true;
}
void AccountService::SetUseActionCams(bool) {}
int AccountService::GetLastAcceptedTermsVersion() const
{
    return -1;
}
void AccountService::AcceptLatestTermsVersion() {}
int AccountService::GetPrefferedPvpRegion() const
{
    return 0;
}
bool AccountService::PvpRegionInited() const
{
    return false;
}
void AccountService::AddSeenEntities(const std::vector<std::string>&) {}
const std::string* AccountService::GetDynamicTimespanData(const std::string&) const
{
    return nullptr;
}
TimeOffset AccountService::GetTimeOffset() const
{
    return {};
}
bool AccountService::GetNextEnergyRegenTime(TimeSpan&) const
{
    return false;
}
bool AccountService::GetNextPvpEnergyRegenTime(TimeSpan&) const
{
    return false;
}
bool AccountService::GetNextEquipEnergyRegenTime(TimeSpan&) const
{
    return false;
}
bool AccountService::HasLeveledUp() const
{
    return false;
}
void AccountService::IncrementLastKnownLevel() {}
Task<> AccountService::ShowLevelUp()
{
    return DoneTask();
}
HeroPreview AccountService::ShowHeroRewardPreview(const LootReward&, bool)
{
    return {DoneTask(), DoneTask()};
}
std::shared_ptr<const CalendarRewardRecord> AccountService::GetCalendarRewardData(const std::string&) const
{
    return nullptr;
}
Task<> AccountService::UpdateCalendarRecords(bool)
{
    return DoneTask();
}
Task<AccountService::CalendarClaim> AccountService::ClaimCalendarRewardItem(std::string, int)
{
    return DoneTask(CalendarClaim(std::make_shared<ClaimCalendarRewardResponseT>()));
}
Task<AccountService::CalendarClaim> AccountService::ClaimCalendarRewardItems(net::Records<CalendarDayT>)
{
    return DoneTask(CalendarClaim(std::make_shared<ClaimCalendarRewardResponseT>()));
}
bool AccountService::ShouldMigrate3Day(int&, std::string&)
{
    return false;
}
std::string AccountService::GetInstallId()
{
    return "";
}
void AccountService::ResetInstallId() {}
static const MadeForPlayer<AccountService> accountService;

bool FeatureUnlocks::IsFeatureUnlocked(SystemId)
{
    return true;
}
std::string FeatureUnlocks::ToSystemIDString(SystemId)
{
    return "";
}
bool FeatureUnlocks::IsScreenFeatureLocked(std::string_view)
{
    return false;
}
void FeatureUnlocks::AttemptUnlockableFeatureAction(SystemId, const std::function<void()>& ifUnlocked, std::string,
                                                    std::string)
{
    ifUnlocked();
}

AbTestService::AbTestService() = default;
const AbTestsDataT* AbTestService::GetAbTestDataForThisAccount(const std::string&) const
{
    return nullptr;
}
std::vector<std::string> AbTestService::GetAllActiveGroupIds() const
{
    return {};
}
std::string AbTestService::GetGroupString()
{
    return "";
}
static const MadeForPlayer<AbTestService> abTestService;

MaintenanceModeService::MaintenanceModeService() = default;
bool MaintenanceModeService::IsMaintenanceActive() const
{
    return false;
}
void MaintenanceModeService::ShowMaintenanceActive(bool) {}
static const MadeForPlayer<MaintenanceModeService> maintenanceModeService;

// rewards
LootReward LootReward::BuildFromServerReward(const RewardT&)
{
    return {};
}
std::vector<LootReward> LootReward::BuildFromServerRewards(const std::vector<std::shared_ptr<RewardT>>&)
{
    return {};
}
LootReward::LootType LootReward::GetLootTypeForNftTransaction(const std::string&, const std::string&)
{
    return LootType::None;
}
int LevelLootDisplayData::Entry::GetDisplayAmount() const
{
    return 0;
}
void LevelLootDisplayData::AddReward(const LootReward&, bool, float) {}
void LevelLootDisplayData::Sort(LootReward::Category) {}
std::vector<LootDisplayData> LevelLootDisplayData::GetItemsFromCategory(LootReward::Category) const
{
    return {};
}
std::vector<LootDisplayData> LevelLootDisplayData::GetAllCollapsedAndSorted(bool) const
{
    return {};
}
Task<LevelLoot::Display> LevelLoot::GetLevelPotentialRewardsDisplayData(const LevelDataT*)
{
    return DoneTask(Display(std::make_shared<LevelLootDisplayData>(false, 0)));
}
Task<LevelLoot::Display> LevelLoot::GetLevelServerRewardsDisplayData(const LevelDataT*, LootRewards)
{
    return DoneTask(Display());
}
LootRewards LevelLoot::GetAllRewardsFromLevel(const LevelDataT&)
{
    return {};
}
const LootTable::Rows* LootTable::GetRows(std::string_view)
{
    return nullptr;
}
std::vector<LootTable::Chance> LootTable::ComputeOddsForEachLootTableItem(const Rows&)
{
    return {};
}
std::vector<std::string> LootTable::GetPreviewRewards(std::string_view)
{
    return {};
}
LootRewards LootTable::GetNonLootTableRewards(const LootTableDataT&)
{
    return {};
}
void LootTable::AddToDisplay(LevelLootDisplayData&, LootReward::Category, const LootReward&) {}
std::optional<LootTable::DisplayFields> LootTable::GetDisplayFieldValues(std::string_view)
{
    return {};
}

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
TimespanRow TimeSpanHelper::GetTimespanData(std::string_view)
{
    return nullptr;
}
bool TimeSpanHelper::IsTimespanActive(std::string_view, DateTime*)
{
    return false;
}
bool TimeSpanHelper::IsTimespanActive(const TimespanRow&, DateTime*)
{
    return false;
}
bool TimeSpanHelper::IsAnyTimespanActive(const std::vector<Text>&, DateTime*)
{
    return false;
}
bool TimeSpanHelper::IsAnyTimespanActive(const std::vector<TimespanRow>&, DateTime*)
{
    return false;
}
TimespanRow TimeSpanHelper::GetCurrentActiveTimespan(const std::vector<Text>&)
{
    return nullptr;
}
TimespanRow TimeSpanHelper::TryGetCurrentOrNextActiveTimespan(const std::vector<Text>&, TimeSpan*)
{
    return nullptr;
}
std::optional<TimeSpan> TimeSpanHelper::TryGetTimeUntilTimeSpanStarts(const TimespanRow&)
{
    return {};
}
std::optional<TimeSpanHelper::TimeSpanDuration> TimeSpanHelper::TryGetNextTimeSpanDuration(const TimespanRow&)
{
    return {};
}
bool TimeSpanHelper::NowIsPassedEndDate(const TimespanRow&)
{
    return false;
}
TimeSpan TimeSpanHelper::GetRemainingActiveTimeSpan(const TimespanRow&)
{
    return {};
}
TimeSpan TimeSpanHelper::GetTimeRemainingInCurrentTimeSpan(const std::vector<TimespanRow>&)
{
    return {};
}
bool TimeSpanHelper::IsDayOfTheWeek(std::string_view)
{
    return false;
}
DateTime TimeSpanHelper::ParseDate(std::string_view)
{
    return {};
}
bool TimeSpanHelper::ParseDayOfTheWeek(std::string_view, int&, int&)
{
    return false;
}
DateTime TimeSpanHelper::GetNextDayOfWeek(int, int)
{
    return {};
}
std::string TimeSpanHelper::GetDayStringId(int)
{
    return "";
}
std::string TimeSpanHelper::GetOpensStringId(int)
{
    return "";
}
std::string TimeSpanHelper::GetTimeSpanLeftText(TimeSpan, bool)
{
    return "";
}
std::string TimeSpanHelper::GetTimeFromNowUntilDateText(DateTime, bool)
{
    return "";
}
TimespanRow DynamicTimeSpanHelper::ConvertDynamicTimespanData(std::string_view)
{
    return nullptr;
}
TimespanRow DynamicTimeSpanHelper::CreateTimespanData(DateTime, DateTime)
{
    return nullptr;
}
TimeSpan DynamicTimeSpanHelper::GetEndOffset(std::string_view)
{
    return {};
}

CalendarRewardRecord CalendarRewardRecord::Convert(const CalendarRewardInfoT&)
{
    return {};
}
const std::vector<std::string>& CalendarReward::GetActiveCalendarIds()
{
    static const std::vector<std::string> none;
    return none;
}
const CalendarDataT* CalendarReward::GetCalendarData(std::string_view)
{
    return nullptr;
}
const std::vector<CalendarRewardsDataT>* CalendarReward::GetRewardRows(std::string_view)
{
    return nullptr;
}
int CalendarReward::DaysInCalendar(std::string_view)
{
    return 0;
}
int CalendarReward::GetCalendarMaxDays(std::string_view)
{
    return 0;
}
CalendarReward::RewardState CalendarReward::CalculateRewardState(const CalendarRewardRecord*,
                                                                 const CalendarRewardsDataT&)
{
    return RewardState::Empty;
}
bool CalendarReward::HasClaimedCalendarDay(const std::string&, int)
{
    return false;
}
bool CalendarReward::IsCalendarCompleted(const std::string&)
{
    return false;
}
bool CalendarReward::IsCalendarCompletedBeforeToday(const std::string&)
{
    return false;
}
bool CalendarReward::ShouldShowCalendar(const std::string&)
{
    return false;
}
bool CalendarReward::IsCalendarClaimable(const std::string&)
{
    return false;
}
bool CalendarReward::AreCalendarRewardsAvaialbe(const std::vector<std::string>&)
{
    return false;
}
bool CalendarReward::IsTimespanCalendarThatOpenedToday(const std::string&)
{
    return false;
}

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
