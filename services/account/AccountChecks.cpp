// Notices when energy has regenerated or a new day has begun, and asks the server to process it.
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/account_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "net/ServerCommunicator.h"
#include "services/Mark.h"
#include "services/account/AccountEvents.h"
#include "services/account/AccountService.h"
#include "services/quests/QuestService.h"
#include "services/wallet/WalletService.h"
#include <cmath>
#include <optional>

using namespace gamemsg;

struct AccountService::Energy
{
    const char* currency;
    Text Details::* lastTime;
    float (Constants::*hours)() const; // hours until the next point
    std::optional<int> (*cap)(const AccountService&);
    Task<> (*ask)(Ref<net::ServerCommunicator>);
};

template <auto Request>
static Task<> Ask(Ref<net::ServerCommunicator> server)
{
    co_await (server.Get()->*Request)();
}

static std::optional<int> EnergyCap(const AccountService& account)
{
    const auto* level = account.GetAccountLevelData();
    return level ? std::optional(level->EnergyCap) : std::nullopt;
}

template <auto Cap>
static std::optional<int> ConstantCap(const AccountService&)
{
    return (Constants().*Cap)();
}

const AccountService::Energy AccountService::energies[3] = {
    {"energy", &Details::LastEnergyRegenTime, &Constants::GetEnergyRegenTimeInHours, &EnergyCap,
     &Ask<&ServerRequests::CheckEnergyRegen>},
    {"pvp_energy", &Details::LastPvpEnergyRegenTime, &Constants::GetPvpEnergyRegenTimeInHours,
     &ConstantCap<&Constants::PvPMaxEnergy>, &Ask<&ServerRequests::CheckPvpEnergyRegen>},
    {"equip_energy", &Details::LastEquipEnergyRegenTime, &Constants::GetEquipEnergyRegenTimeInHours,
     &ConstantCap<&Constants::MaxEquipEnergy>, &Ask<&ServerRequests::CheckEquipEnergyRegen>}};

// Reads a time as the game server writes it; empty if the text isn't one.
static std::optional<DateTime> ReadTime(const Text& text)
{
    std::int64_t fileTime = 0;
    if (!StandardParser::ParseLong(text, fileTime) || fileTime == 0) return {};
    return DateTime::FromFileTime(fileTime);
}

static TimeSpan Period(float hours)
{
    return TimeSpan::FromSeconds(std::ceil(hours * 60 * 60));
}

Task<> AccountService::KeepUpToDate()
{
    for (;; co_await Delay(0.1))
    {
        if (!_serverInit || !ServicesManager::Has<GameDataService>() ||
            !ServicesManager::Has<net::ServerCommunicator>())
            continue;
        for (std::size_t i = 0; i < std::size(energies); i++)
            if (!_isCheckingEnergy[i] && IsRegenerationDue(energies[i])) CheckEnergy(i).Forget();
        if (!_checkingCampaignResets && IsDailyResetDue()) CheckCampaignResets().Forget();
        if (!_checkingCampaignResets && TimeService::UTCNow().Date() > _lastCalendarRefresh.Date())
            UpdateCalendarRecords(false).Forget(); // the server has begun the day, with new gifts
    }
}

Task<> AccountService::CheckEnergy(std::size_t energy)
{
    const Mark checking(_isCheckingEnergy[energy]);
    co_await energies[energy].ask(&The<net::ServerCommunicator>());
    // If it is still due, the game's clock is ahead of the server's: the ping compares them again.
    if (_details && IsRegenerationDue(energies[energy])) co_await The<net::ServerCommunicator>().SendPing();
}

bool AccountService::IsRegenerationDue(const Energy& energy) const
{
    const auto last = ReadTime((*_details).*energy.lastTime);
    return !last || TimeService::UTCNow() >= *last + Period((Constants().*energy.hours)());
}

bool AccountService::GetNextRegeneration(const Energy& energy, TimeSpan& left) const
{
    left = {};
    if (!_details || !ServicesManager::Has<GameDataService>()) return false;
    const auto cap = energy.cap(*this);
    if (!cap || The<WalletService>().GetCurrency(energy.currency) >= *cap) return false;
    const DateTime now = TimeService::UTCNow();
    left = ReadTime((*_details).*energy.lastTime).value_or(now) + Period((Constants().*energy.hours)()) - now;
    return true;
}

bool AccountService::GetNextEnergyRegenTime(TimeSpan& left) const
{
    return GetNextRegeneration(energies[0], left);
}

bool AccountService::GetNextPvpEnergyRegenTime(TimeSpan& left) const
{
    return GetNextRegeneration(energies[1], left);
}

bool AccountService::GetNextEquipEnergyRegenTime(TimeSpan& left) const
{
    return GetNextRegeneration(energies[2], left);
}

// If the last reset lies slightly in the future, it still counts as today's: the clocks differ a little.
bool AccountService::IsDailyResetDue() const
{
    if (!The<QuestService>().IsInitialized()) return false;
    const auto last = ReadTime(_details->LastDailyResetTime);
    return !last || last->Date() != TimeService::UTCNow().Date();
}

Task<> AccountService::CheckCampaignResets()
{
    {
        const Mark checking(_checkingCampaignResets);
        _details->LastDailyResetTime = std::to_string(TimeService::UTCNow().FileTime());
        co_await The<net::ServerCommunicator>().CheckCampaignResets();
        if (_details && IsDailyResetDue()) // the server hasn't begun this day: as for energy, the clocks are compared
        {
            co_await The<net::ServerCommunicator>().SendPing();
            co_return;
        }
    }
    DailyReset::Fire();
}
