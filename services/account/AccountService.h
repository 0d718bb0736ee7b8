#pragma once
// The player's account: name, level and settings, what the player has seen, and the progress of login calendars.
//
//     auto& account = The<AccountService>();
//     if (account.GetLevel() >= 5) ...
//     co_await account.ShowLevelUp();                    // ends when no new level is left to show
//
// All functions can be called at any time. The id is "unknown" until the account is first known; the level is -1 until
// then, and while a session is renewed. The service also keeps the game's clock, and asks the server for energy and for
// each new day when they are due.
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Places.h"
#include "net/Records.h"
#include "services/GameService.h"
#include "services/above/IShopDialogs.h"
#include "services/calendars/TimeSpanHelper.h"
#include <optional>
#include <unordered_map>

struct CalendarRewardRecord;
struct LootReward;
struct TimeOffset;

namespace data
{
struct AccountLevelDataT;
}

namespace gamemsg
{
struct AccountDetailsT;
struct AccountInitResponseT;
struct CalendarDayT;
struct CalendarRewardInfoT;
struct ClaimCalendarRewardResponseT;
struct DynamicTimespanInfoT;
} // namespace gamemsg

class AccountService : public GameService, public IPlayerTimespans
{
  public:
    AccountService();
    ~AccountService() override;

    Task<TaskResult> StartupTaskInitAccount(Ref<net::ServerCommunicator> server);

    bool IsInitied() const { return _serverInit; }
    std::string GetId() const; // stays known while the session is renewed
    std::string GetAccountName() const;
    std::string GetLastEnergyRegenTime() const;
    std::string GetAccountCreationDate() const;
    bool TryParseAccountCreationDateTime(DateTime& time) const;
    // The avatar is a hero's id. While the player's own isn't known, it is the default from SO_GameDefs.
    bool TryGetAccountAvatar(std::string& heroId, bool& isFallback) const;

    int GetLevel() const;
    const data::AccountLevelDataT* GetAccountLevelData() const;

    bool HasDebugPermissions() const;
    bool HasPvpPreviewPermissions() const;
    bool HasLocalNotificationsAuth() const;
    bool UseExtraLogging() const;
    bool HasFlag(std::string_view flag) const; // in any letter case

    bool UseActionCams() const;
    void SetUseActionCams(bool use);
    int GetLastAcceptedTermsVersion() const; // -1 while it isn't known
    void AcceptLatestTermsVersion();         // the version that the platform calls the latest
    int GetPrefferedPvpRegion() const;       // 1 US, 2 AP, 3 EU
    bool PvpRegionInited() const;

    // Entities are heroes, enemies and currencies.
    bool HasSeenEntity(const std::string& id) const { return _seenEntities.Contains(id); }
    void AddSeenEntities(const std::vector<std::string>& ids);

    // For time windows that begin at a different time for each player: returns when this one began, or nullptr.
    const std::string* GetDynamicTimespanData(const std::string& timespanId) const override;
    TimeOffset GetTimeOffset() const;

    // Return the time until the next point of energy in `left`; false if the energy is full, or nothing is known yet.
    bool GetNextEnergyRegenTime(TimeSpan& left) const;
    bool GetNextPvpEnergyRegenTime(TimeSpan& left) const;
    bool GetNextEquipEnergyRegenTime(TimeSpan& left) const;

    bool HasLeveledUp() const; // and the player hasn't been shown the new level
    int GetLastKnownLevel() const { return _lastKnownLevel; }
    void IncrementLastKnownLevel();
    Task<> ShowLevelUp();
    // If the reward isn't a hero, both tasks of the preview are already done.
    HeroPreview ShowHeroRewardPreview(const LootReward& reward, bool showScreenWipe);

    // Login calendars. CalendarReward.h has the rules for their records.
    std::shared_ptr<const CalendarRewardRecord> GetCalendarRewardData(const std::string& calendarId) const;
    const std::vector<std::string>& GetActiveCalendarIds() const { return _activeCalendarIds; }
    DateTime GetLastCalLoginTime() const { return _lastCalLoginTime; }
    Task<> UpdateCalendarRecords(bool force); // at most once a day, unless forced
    using CalendarClaim = std::shared_ptr<const gamemsg::ClaimCalendarRewardResponseT>;
    Task<CalendarClaim> ClaimCalendarRewardItem(std::string calendarId, int day);
    // While another claim is under way, all days are returned as failed.
    Task<CalendarClaim> ClaimCalendarRewardItems(net::Records<gamemsg::CalendarDayT> days);

    // Returns whether this device has a login streak from an older version, which must be migrated to the server.
    static bool ShouldMigrate3Day(int& progress, std::string& startDateUtc);

    // Returns the id with which a guest logs in: 32 digits, created on first use and kept with the device's secrets.
    static std::string GetInstallId();
    static void ResetInstallId();
    static void UseInstallId(std::string id); // for this run of the program; it isn't stored

  private:
    using Details = gamemsg::AccountDetailsT;

    Task<> AccountInit(Ref<net::ServerCommunicator> server);
    void OnAccountInit(const gamemsg::AccountInitResponseT& reply);
    void OnSessionExpired();
    void OnNewSession(net::ServerCommunicator& server);
    void OnLocalNotificationsChanged(bool hasAuth);
    void OnAccountDetailsUpdated(const std::shared_ptr<Details>& details);
    void OnCheckAccountXP(const std::string& currencyId, int amount);
    void OnSeenEntitiesUpdated(std::vector<Text>& ids);
    void OnDynamicTimespansUpdated(net::Records<gamemsg::DynamicTimespanInfoT>& timespans);

    struct Energy;
    static const Energy energies[3];
    Task<> KeepUpToDate();
    Task<> CheckEnergy(std::size_t energy);
    bool IsRegenerationDue(const Energy& energy) const;
    bool GetNextRegeneration(const Energy& energy, TimeSpan& left) const;
    bool IsDailyResetDue() const;
    Task<> CheckCampaignResets();

    void StoreCalendars(const net::Records<gamemsg::CalendarRewardInfoT>& calendars);
    void RememberClaimed(const net::Records<gamemsg::CalendarDayT>& days);
    Task<> FetchCalendars();

    std::shared_ptr<Details> _details; // null while the account isn't known
    std::string _id;                   // empty until the account is first known
    bool _serverInit = false;
    int _lastKnownLevel = -1;
    PlaceSet<std::string> _seenEntities;
    std::unordered_map<std::string, std::string> _dynamicTimespans; // start times, by timespan id

    bool _isCheckingEnergy[3] = {};
    bool _checkingCampaignResets = false;

    std::unordered_map<std::string, std::shared_ptr<const CalendarRewardRecord>> _calendars;
    std::vector<std::string> _activeCalendarIds;
    DateTime _lastCalLoginTime, _lastCalendarRefresh;
    bool _claimingCalendarReward = false;
};
