#include "services/account/AccountService.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/account_generated.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/UniqueId.h"
#include "ZorvikCore/Words.h"
#include "engine/device/CredentialStore.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Engine.h"
#include "net/ConnectionEvents.h"
#include "net/PlayerLaunch.h"
#include "net/PlayerStateEvents.h"
#include "net/ServerCommunicator.h"
#include "services/GameDefs.h"
#include "services/above/IDialogs.h"
#include "services/account/AccountEvents.h"
#include "services/account/PlayerMemory.h"
#include "services/rewards/LootReward.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalNotificationsService.h"
#include <algorithm>

using namespace gamemsg;

static const LoadsAtStart<&AccountService::StartupTaskInitAccount> loads{"AccountService-server", {.weight = 3}};

static constexpr const char* unknown = "unknown";
static constexpr const char* experience = "account_xp_currency";

AccountService::AccountService()
{
    ServicesManager::Share<IPlayerTimespans>(this);
    The<TimeService>().GetTimeOffset = TimeService::GetTimeOffsetDelegate::To<&AccountService::GetTimeOffset>(this);
    net::SessionExpired::RegisterListener<&AccountService::OnSessionExpired>(this);
    SessionRenewed::RegisterListener<&AccountService::OnNewSession>(this);
    NotificationEvents::RegistrationChanged::RegisterListener<&AccountService::OnLocalNotificationsChanged>(this);
    CurrencyChanged::RegisterListener<&AccountService::OnCheckAccountXP>(this);
    net::AccountDetailsUpdated::RegisterListener<&AccountService::OnAccountDetailsUpdated>(this);
    net::SeenEntitiesUpdated::RegisterListener<&AccountService::OnSeenEntitiesUpdated>(this);
    net::DynamicTimespansUpdated::RegisterListener<&AccountService::OnDynamicTimespansUpdated>(this);
    KeepUpToDate().Forget();
}

AccountService::~AccountService() = default;

Task<TaskResult> AccountService::StartupTaskInitAccount(Ref<net::ServerCommunicator> server)
{
    co_await AccountInit(server);
    co_return TaskResult::Success();
}

static constexpr const char* oldStreakKey = "three_day_calendar_data_key";

Task<> AccountService::AccountInit(Ref<net::ServerCommunicator> server)
{
    _seenEntities.Clear();
    int progress = 0;
    std::string startDate;
    const bool migrates = ShouldMigrate3Day(progress, startDate);
    const auto reply = co_await server->AccountInit(migrates, startDate, progress);
    if (migrates) engine::Engine::Current()->Part<engine::Preferences>().Set(oldStreakKey, ""); // now the server has it
    OnAccountInit(*reply);
}

void AccountService::OnAccountInit(const AccountInitResponseT& reply)
{
    if (reply.AccountDetails) OnAccountDetailsUpdated(reply.AccountDetails);
    for (const Text& id : reply.SeenEntities) _seenEntities.Add(id);
    if (std::int64_t time = 0; StandardParser::ParseLong(reply.LastCalendarLoginTime, time))
        _lastCalLoginTime = DateTime::FromFileTime(time);
    StoreCalendars(reply.CalendarRewards);
    _dynamicTimespans.clear();
    for (const auto& timespan : reply.ActiveDynamicTimespans)
        if (timespan) _dynamicTimespans[timespan->Id] = timespan->StartTime;

    _serverInit = _details != nullptr;
    if (!_serverInit) return;
    if (std::exchange(_id, _details->Id.Str()).empty())
    {
        PlayerMemory::BelongTo(GetId());
        AccountInitialized::Fire();
    }
    OnCheckAccountXP(experience, The<WalletService>().GetCurrency(experience));
    TimeOffsetChangedEvent::Fire(GetTimeOffset());
}

void AccountService::OnSessionExpired()
{
    _details = nullptr;
    _serverInit = false;
}

void AccountService::OnNewSession(net::ServerCommunicator& server)
{
    AccountInit(&server).Forget();
}

void AccountService::OnLocalNotificationsChanged(bool hasAuth)
{
    The<net::ServerCommunicator>().AccountAcceptsNotificationsChange(hasAuth).Forget();
}

void AccountService::OnAccountDetailsUpdated(const std::shared_ptr<Details>& details)
{
    if (_lastKnownLevel < 0) _lastKnownLevel = details->Level;
    const auto old = std::exchange(_details, std::make_shared<Details>(*details));
    const auto clock = [](const Details& of) {
        return std::tuple(of.TimeOffsetDays, of.TimeOffsetHours, of.TimeOffsetMinutes);
    };
    if (!old || old->AccountName != details->AccountName || old->AccountAvatar != details->AccountAvatar)
        AccountDetailsUpdatedEvent::Fire(_details);
    if (old && old->Level != details->Level) AccountLevelChanged::Fire();
    if (_serverInit && (!old || clock(*old) != clock(*details))) TimeOffsetChangedEvent::Fire(GetTimeOffset());
}

void AccountService::OnSeenEntitiesUpdated(std::vector<Text>& ids)
{
    for (const Text& id : ids) _seenEntities.Add(id);
}

void AccountService::OnDynamicTimespansUpdated(net::Records<DynamicTimespanInfoT>& timespans)
{
    for (const auto& timespan : timespans) _dynamicTimespans[timespan->Id] = timespan->StartTime;
}

// --- queries

std::string AccountService::GetId() const
{
    return _id.empty() ? unknown : _id;
}

std::string AccountService::GetAccountName() const
{
    return _details ? _details->AccountName.Str() : unknown;
}

std::string AccountService::GetLastEnergyRegenTime() const
{
    return _details ? _details->LastEnergyRegenTime.Str() : unknown;
}

std::string AccountService::GetAccountCreationDate() const
{
    return _details ? _details->AccountCreationDate.Str() : unknown;
}

bool AccountService::TryParseAccountCreationDateTime(DateTime& time) const
{
    std::int64_t fileTime = 0;
    const bool isKnown = StandardParser::ParseLong(GetAccountCreationDate(), fileTime);
    time = isKnown ? DateTime::FromFileTime(fileTime) : DateTime();
    return isKnown;
}

bool AccountService::TryGetAccountAvatar(std::string& heroId, bool& isFallback) const
{
    isFallback = !_details;
    heroId = _details ? _details->AccountAvatar.Str() : SO_GameDefs::Current().DefaultAvatarHeroID;
    if (_details || !heroId.empty()) return true;
    isFallback = false;
    heroId = unknown;
    return false;
}

int AccountService::GetLevel() const
{
    return _details ? _details->Level : -1;
}

const data::AccountLevelDataT* AccountService::GetAccountLevelData() const
{
    return _details ? Row<SO_AccountLevelData>(std::to_string(_details->Level)) : nullptr;
}

bool AccountService::HasDebugPermissions() const
{
    return _details && _details->HasDebugPermissions;
}

bool AccountService::HasPvpPreviewPermissions() const
{
    return _details && _details->HasPvpPreviewPermissions;
}

bool AccountService::HasLocalNotificationsAuth() const
{
    return _details && _details->HasLocalNotificationsAuth;
}

bool AccountService::UseExtraLogging() const
{
    return _details && _details->UseExtraLogging;
}

bool AccountService::HasFlag(std::string_view flag) const
{
    return _details && std::ranges::find(_details->Flags, Text(ToLower(flag))) != _details->Flags.end();
}

bool AccountService::UseActionCams() const
{
    return !_details || _details->UseActionCams;
}

void AccountService::SetUseActionCams(bool use)
{
    if (!_details || _details->UseActionCams == use) return;
    _details->UseActionCams = use;
    The<net::ServerCommunicator>().SetUseActionCams(use).Forget();
}

int AccountService::GetLastAcceptedTermsVersion() const
{
    return _details ? _details->LastAcceptedTermsVersion : -1;
}

void AccountService::AcceptLatestTermsVersion()
{
    const auto* vars = net::PlayerLaunch::GetClientVars();
    if (!_details || !vars) return;
    const int latestVersion = _details->LastAcceptedTermsVersion = vars->current_terms_version;
    The<net::ServerCommunicator>().SetLastAcceptedTermsVersion(latestVersion).Forget();
}

int AccountService::GetPrefferedPvpRegion() const
{
    return _details ? _details->PreferredPvpRegion : 0;
}

bool AccountService::PvpRegionInited() const
{
    return _details && _details->PvpRegionPrefInited;
}

void AccountService::AddSeenEntities(const std::vector<std::string>& ids)
{
    std::vector<Text> fresh;
    for (const std::string& id : ids)
        if (!id.starts_with("equipment_") && _seenEntities.Add(id)) fresh.push_back(id);
    The<net::ServerCommunicator>().AddAccountSeenEntities(fresh).Forget();
}

const std::string* AccountService::GetDynamicTimespanData(const std::string& timespanId) const
{
    const auto found = _dynamicTimespans.find(timespanId);
    return found == _dynamicTimespans.end() ? nullptr : &found->second;
}

TimeOffset AccountService::GetTimeOffset() const
{
    TimeOffset offset;
    if (_serverInit)
        offset = {_details->TimeOffsetDays, _details->TimeOffsetHours, _details->TimeOffsetMinutes, TimeSpan()};
    if (const auto* server = ServicesManager::Get<net::ServerCommunicator>()) offset.skew = server->GetTimeSkew();
    return offset;
}

// --- levels

// Asks for the next level if there is enough experience. The reply's updates bring the new level, then the remaining
// experience, which may be enough for another one.
void AccountService::OnCheckAccountXP(const std::string& currencyId, int amount)
{
    if (!_details || currencyId != experience) return;
    const auto* next = Row<SO_AccountLevelData>(std::to_string(std::int64_t{_details->Level} + 1));
    if (next && amount >= next->AccountXP) The<net::ServerCommunicator>().LevelUpAccount().Forget();
}

bool AccountService::HasLeveledUp() const
{
    return _serverInit && _lastKnownLevel < _details->Level;
}

void AccountService::IncrementLastKnownLevel()
{
    if (_serverInit) _lastKnownLevel = std::max(_lastKnownLevel + 1, _details->Level);
}

Task<> AccountService::ShowLevelUp()
{
    while (HasLeveledUp())
    {
        IncrementLastKnownLevel();
        if (auto* dialogs = ServicesManager::Get<IDialogs>()) co_await dialogs->ShowLevelUp(_lastKnownLevel);
    }
}

HeroPreview AccountService::ShowHeroRewardPreview(const LootReward& reward, bool showScreenWipe)
{
    auto* dialogs = ServicesManager::Get<IShopDialogs>();
    if (!dialogs || reward.Type != LootReward::LootType::Hero) return {DoneTask(), DoneTask()};
    return dialogs->ShowHeroPreview(
        reward.Id, {.wipe = showScreenWipe, .collect = true, .isNew = true, .uniqueId = reward.uniqueId});
}

// --- this device

namespace
{
// The format in which an older version stored the three-day login streak.
struct LocalCalendarDataModel
{
    RECORD(LocalCalendarDataModel)

    int DaysInStreak = 0;
    std::int64_t FirstDayInStreakTimestamp = 0;
};
} // namespace

REFLECT(LocalCalendarDataModel, void, Field(DaysInStreak), Field(FirstDayInStreakTimestamp))

bool AccountService::ShouldMigrate3Day(int& progress, std::string& startDateUtc)
{
    progress = 0;
    startDateUtc.clear();
    auto* engine = engine::Engine::Current();
    if (!engine) return false;
    const std::string stored = engine->Part<engine::Preferences>().Text(oldStreakKey).value_or("");
    LocalCalendarDataModel model;
    if (stored.empty() || !ReadJson(stored, model)) return false;
    progress = model.DaysInStreak;
    startDateUtc = std::to_string(DateTime::FromBinary(model.FirstDayInStreakTimestamp).Date().FileTime());
    return true;
}

static constexpr const char* installIdKey = "INSTALL_ID";

static std::string installIdOfThisRun;

void AccountService::UseInstallId(std::string id)
{
    installIdOfThisRun = std::move(id);
}

std::string AccountService::GetInstallId()
{
    if (!installIdOfThisRun.empty()) return installIdOfThisRun;
    auto* engine = engine::Engine::Current();
    if (!engine) return "";
    auto& secrets = engine->Part<engine::CredentialStore>();
    if (const auto id = secrets.Get(installIdKey); id && !id->empty()) return *id;
    const std::string id = UniqueId::NewRandom();
    secrets.Set(installIdKey, id);
    return id;
}

void AccountService::ResetInstallId()
{
    installIdOfThisRun.clear();
    if (auto* engine = engine::Engine::Current()) engine->Part<engine::CredentialStore>().Delete(installIdKey);
}
