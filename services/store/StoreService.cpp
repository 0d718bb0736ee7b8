#include "services/store/StoreService.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "KeltoGameDataTypes/schema/timespans_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/Words.h"
#include "net/ConnectionEvents.h"
#include "net/PlayerStateEvents.h"
#include "net/ServerCommunicator.h"
#include "net/above/ICollectibles.h"
#include "services/Condition.h"
#include "services/above/IBattle.h"
#include "services/account/AccountEvents.h"
#include "services/account/PlayerMemory.h"
#include "services/calendars/TimeSpanHelper.h"
#include "toolkit/AppLoopEvents.h"
#include <algorithm>

using data::StoreOfferDataT;
using gamemsg::StoreOfferPurchaseInfoT;
using gamemsg::Texts;

static const LoadsAtStart<&StoreService::StartupTaskCacheOffers> cacheOffers{"StoreService-cacheoffers",
                                                                             {.after = {"AccountService-server"}}};
static const LoadsAtStart<&StoreService::StartupTaskInit> init{"StoreService-server",
                                                               {.after = {"StoreService-cacheoffers"}}};

static const StoreOfferDataT* GetOffer(std::string_view offerId)
{
    return The<AbGameDataService>().GetItem<SO_StoreOfferData>(offerId);
}

StoreService::StoreService()
{
    ServicesManager::Share<net::IStoreBadges>(this);
    net::CampaignProgressUpdated::RegisterListener<&StoreService::OnCampaignProgressUpdated>(this);
    AppLoopEvents::OnApplicationFocus::RegisterListener<&StoreService::OnApplicationFocus>(this);
    net::SessionExpired::RegisterListener<&StoreService::OnSessionExpired>(this);
    SessionRenewed::RegisterListener<&StoreService::OnNewSession>(this);
    DailyReset::RegisterListener<&StoreService::OnDailyReset>(this);
    net::QuestsUpdated::RegisterListener<&StoreService::OnQuestsUpdated>(this);
    KeepUpToDate().Forget();
}

StoreService::~StoreService() = default;

Task<TaskResult> StoreService::StartupTaskCacheOffers(Ref<net::ServerCommunicator>)
{
    CacheAllOfferTimespanTimes();
    return DoneTask(TaskResult::Success());
}

Task<TaskResult> StoreService::StartupTaskInit(Ref<net::ServerCommunicator> server)
{
    const auto reply = co_await server->StoreInit();
    SetOffers(reply->Offers, reply->TimespanIds, reply->LifetimePurchasedOfferIds);
    SetPopUps(reply->Popups);
    _serverInit = true;
    co_return TaskResult::Success();
}

void StoreService::OnSessionExpired()
{
    _serverInit = false;
    _activeShopOffers.clear();
    _lifetimePurchasedOfferIds.clear();
    _popUpHistory.clear();
}

void StoreService::OnNewSession(net::ServerCommunicator& server)
{
    StartupTaskInit(&server).Forget();
}

// Ignores the first update, which comes with the login.
void StoreService::OnCampaignProgressUpdated(net::Records<gamemsg::CampaignProgressT>&)
{
    if (std::exchange(_hasCampaignProgress, true)) RefreshActiveOfferIds(true).Forget();
}

void StoreService::OnQuestsUpdated(net::Records<gamemsg::QuestT>&)
{
    RefreshActiveOfferIds(true).Forget();
}

void StoreService::OnApplicationFocus(bool hasFocus)
{
    if (hasFocus) RefreshActiveOfferIds(true).Forget();
}

void StoreService::OnDailyReset()
{
    RefreshActiveOfferIds(true).Forget();
    CacheAllOfferTimespanTimes();
    SetSeenShopAisles({});
}

// --- what is on offer

StoreOfferState StoreService::GetOfferState(const StoreOfferDataT* offer) const
{
    using enum StoreOfferState;
    if (!offer) return Inactive;
    if (_pendingOfferIds.contains(offer->Id)) return PurchasePending;
    const auto info = GetPurchaseInfo(offer->Id);
    const auto timespan = _activeShopOfferTimespans.find(offer->Id);
    if (IsNft(*offer) || !info || timespan == _activeShopOfferTimespans.end()) return Inactive;
    if (!timespan->second.empty() && !TimeSpanHelper::IsTimespanActive(std::string_view(timespan->second)))
        return OutOfTimespan;
    if (offer->MaxNumPurchases <= 0 || info->TimesPurchased < offer->MaxNumPurchases) return Purchasable;
    return offer->RefreshType.Str().empty() ? SoldOut : SoldOutButResettable;
}

bool StoreService::IsNft(const StoreOfferDataT& offer)
{
    return net::IsStoreOfferNft(offer);
}

StoreService::PurchaseInfo StoreService::GetPurchaseInfo(const std::string& offerId) const
{
    const auto found = _activeShopOffers.find(offerId);
    return found == _activeShopOffers.end() ? nullptr : found->second;
}

bool StoreService::HasPurchasedStoreOfferId(const std::string& offerId) const
{
    return _lifetimePurchasedOfferIds.contains(ToLower(offerId));
}

bool StoreService::TryGetTimespanForActiveOffer(const std::string& offerId, bool& hasTimespan,
                                                TimespanRow& timespan) const
{
    hasTimespan = false;
    timespan = nullptr;
    const auto found = _activeShopOfferTimespans.find(offerId);
    if (found == _activeShopOfferTimespans.end() || !GetPurchaseInfo(offerId)) return false;
    hasTimespan = !found->second.empty();
    if (hasTimespan) timespan = TimeSpanHelper::GetTimespanData(found->second);
    return true;
}

bool StoreService::ContextualAisleExistsForCurrency(const std::string& currencyId) const
{
    return std::ranges::any_of(_activeShopOffers, [&](const auto& entry) {
        const auto* offer = GetOffer(entry.first);
        return offer && !offer->ContextualStoreAisle.Str().empty() &&
               ToLower(offer->ContextualStoreAisle) == ToLower(currencyId);
    });
}

// --- asking the server

Task<> StoreService::RefreshActiveOfferIds(bool updateAll)
{
    if (!_serverInit) return DoneTask();
    _shouldRefreshAll |= updateAll || _activeShopOffers.empty();
    return _refresh.Ask<&StoreService::Refresh>(*this);
}

Task<> StoreService::Refresh()
{
    co_await NextFrame(); // a reply may cause several requests for this: a single refresh serves them all
    _refresh.Join();
    const bool isAll = std::exchange(_shouldRefreshAll, false);
    co_await (isAll ? RefreshAll() : RefreshTimespans());
    SetPopUps((co_await The<net::ServerCommunicator>().GetPopUpOffers())->Popups);
}

Task<> StoreService::RefreshAll()
{
    const auto reply = co_await The<net::ServerCommunicator>().GetActiveOfferIds();
    SetOffers(reply->Offers, reply->TimespanIds, reply->LifetimePurchasedOfferIds);
}

void StoreService::SetOffers(const Offers& offers, const Texts& timespanIds, const Texts& purchased)
{
    const std::size_t countBefore = _activeShopOffers.size();
    _activeShopOffers.clear();
    _activeShopOfferTimespans.clear();
    for (std::size_t i = 0; i < offers.size(); i++)
    {
        _activeShopOffers[offers[i]->Id] = offers[i];
        _activeShopOfferTimespans[offers[i]->Id] = i < timespanIds.size() ? timespanIds[i].Str() : "";
    }
    _lifetimePurchasedOfferIds.clear();
    for (const Text& id : purchased) _lifetimePurchasedOfferIds.insert(ToLower(id));
    RefreshBadgedAislesOffers();
    if (_activeShopOffers.size() != countBefore) StoreOffersWereUpdated::Fire();
}

// Asks only about offers that are active, or may become active.
Task<> StoreService::RefreshTimespans()
{
    std::set<std::string> ids;
    for (const auto& [id, offer] : _activeShopOffers) ids.insert(id);
    for (const auto& [id, time] : _nextTimespanChanges) ids.insert(id);
    const auto reply = co_await The<net::ServerCommunicator>().UpdateStoreOffersRequest(Texts(ids.begin(), ids.end()));
    const std::size_t count = std::min(
        {reply->OfferIds.size(), reply->IsActive.size(), reply->PurchaseInfos.size(), reply->TimespanIds.size()});
    for (std::size_t i = 0; i < count; i++)
    {
        const std::string& id = reply->OfferIds[i];
        if (reply->IsActive[i])
        {
            _activeShopOffers[id] = reply->PurchaseInfos[i];
            _activeShopOfferTimespans[id] = reply->TimespanIds[i];
        }
        else
        {
            _activeShopOffers.erase(id);
            _activeShopOfferTimespans.erase(id);
        }
    }
    RefreshBadgedAislesOffers();
    if (count) StoreOffersWereUpdated::Fire();
}

void StoreService::SetPopUps(const PopUps& popUps)
{
    _popUpHistory.clear();
    for (const auto& popUp : popUps) _popUpHistory[popUp->Id] = popUp;
}

// --- what changes with time

void StoreService::CacheAllOfferTimespanTimes()
{
    _nextTimespanChanges.clear();
    const auto& gameData = The<AbGameDataService>();
    for (const auto& [id, offer] : gameData.GetDictionary<SO_StoreOfferData>())
    {
        DateTime next;
        TimeSpanHelper::IsAnyTimespanActive(offer->Timespans, &next);
        if (next != DateTime::Max()) _nextTimespanChanges[std::string(id)] = next;
    }
}

// Returns when an offer may get a dot again; long ago if it never had one.
static std::optional<DateTime> GetNotifyTime(const StoreOfferPurchaseInfoT& info)
{
    std::int64_t fileTime = 0;
    if (!info.NextNotifyTime.Str().empty() && !StandardParser::ParseLong(info.NextNotifyTime, fileTime)) return {};
    return DateTime::FromFileTime(fileTime);
}

bool StoreService::HasAnythingChanged(DateTime since, DateTime now) const
{
    const auto isDue = [&](std::optional<DateTime> time) { return time && *time > since && *time <= now; };
    return std::ranges::any_of(_nextTimespanChanges, [&](const auto& entry) { return isDue(entry.second); }) ||
           std::ranges::any_of(_activeShopOffers,
                               [&](const auto& entry) { return isDue(GetNotifyTime(*entry.second)); });
}

Task<> StoreService::KeepUpToDate()
{
    for (DateTime last = TimeService::UTCNow();;)
    {
        co_await GameDelay(60);
        co_await IBattle::AwaitEnd();
        const DateTime now = TimeService::UTCNow();
        if (HasAnythingChanged(std::exchange(last, now), now))
        {
            CacheAllOfferTimespanTimes();
            RefreshActiveOfferIds().Forget();
        }
    }
}

// --- dots

void StoreService::RefreshBadgedAislesOffers()
{
    _badgedAisles.clear();
    _badgedOffers.clear();
    for (const auto& [id, info] : _activeShopOffers)
    {
        const auto* offer = GetOffer(id);
        if (!offer || !offer->Badge || offer->Aisle.Str().empty() ||
            GetOfferState(offer) != StoreOfferState::Purchasable)
            continue;
        if (const auto time = GetNotifyTime(*info); !time || *time > TimeService::UTCNow()) continue;
        _badgedOffers.insert(id);
        _badgedAisles.insert(offer->Aisle);
    }
    UpdatedNotifiedStoreBadges::Fire();
}

void StoreService::UpdateNotifiedStoreBadges(const std::vector<Text>& offerIds, const Text& nextNotifyTime)
{
    std::int64_t fileTime = 0;
    if (!StandardParser::ParseLong(nextNotifyTime, fileTime)) return;
    for (const Text& id : offerIds)
    {
        const auto offer = _activeShopOffers.find(id);
        if (offer == _activeShopOffers.end()) continue;
        auto info = std::make_shared<StoreOfferPurchaseInfoT>(*offer->second);
        info->NextNotifyTime = nextNotifyTime;
        offer->second = std::move(info);
    }
    RefreshBadgedAislesOffers();
}

static const PlayerMemory seenAisles{"shop_aisle_red_dots"};

std::set<std::string> StoreService::GetSeenShopAisles() const
{
    const auto stored = seenAisles.Text();
    std::vector<std::string> aisles;
    std::vector<std::string> problems;
    if (stored && !ReadJson(*stored, aisles, &problems))
    {
        Logger::Warning("Was not able to retrieve shop aisles that were seen today. Resetting them.", Owner::Default,
                        {{"exception", problems.empty() ? "no JSON" : problems[0]}}, ReportingMethod::LocalOnly);
        SetSeenShopAisles({});
        aisles.clear();
    }
    return {aisles.begin(), aisles.end()};
}

void StoreService::SetSeenShopAisles(const std::set<std::string>& aisles)
{
    seenAisles.Set(WriteJson(std::vector<std::string>(aisles.begin(), aisles.end())));
}

bool StoreService::HasAisleBeenSeenToday(const std::string& aisleId) const
{
    return GetSeenShopAisles().contains(aisleId);
}

void StoreService::SetAisleAsSeenToday(const std::string& aisleId)
{
    auto aisles = GetSeenShopAisles();
    aisles.insert(aisleId);
    SetSeenShopAisles(aisles);
}

bool StoreService::HaveAnyBadgedAislesNotBeenSeenToday() const
{
    const auto& checker = The<ConditionsChecker>();
    const auto seen = GetSeenShopAisles();
    return std::ranges::any_of(_badgedAisles, [&](const std::string& id) {
        const auto* aisle = seen.contains(id) ? nullptr : Row<SO_StoreAislesData>(id);
        return aisle && checker.IsShown(*aisle);
    });
}

// --- conditions

static std::optional<bool> HasPurchased(const Condition::Arguments& arguments)
{
    return The<StoreService>().HasPurchasedStoreOfferId(arguments[0]);
}

static std::optional<bool> HasNotPurchased(const Condition::Arguments& arguments)
{
    return !The<StoreService>().HasPurchasedStoreOfferId(arguments[0]);
}

static const Condition conditions[] = {{"has_purchased", 1, &HasPurchased}, {"has_not_purchased", 1, &HasNotPurchased}};
