#include "app/Telemetry.h"
#include "KeltoNetworking/game/players_generated.h"
#include "ZorvikCore/ClientBuild.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/IPManager.h"
#include "ZorvikCore/TimeService.h"
#include "engine/device/Device.h"
#include "engine/world/Quality.h"
#include "net/PlayerLaunch.h"
#include "net/ServerCommunicator.h"
#include "net/above/ILogin.h"
#include "services/account/AbTestService.h"
#include "services/account/AccountService.h"
#include "services/players/PlayerService.h"
#include "services/wallet/WalletService.h"
#include "shell/AttributionService.h"
#include "shell/EntryPoint.h"
#include "shell/MetricsService.h"
#include "shell/NqtTelemetryService.h"
#include "shell/QualitySettingsService.h"
#include "shell/Settings.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/DevicePerformanceCapabilities.h"
#include <cmath>
#include <fstream>
#include <unistd.h>

using engine::Engine;

namespace
{
constexpr const char* gameId = "6b1f0c7ae52d4938a0d9e3f45c8172be";
constexpr const char* unknown = "unknown";
constexpr int unknownNumber = -999;

// Returns a service's answer, or `otherwise` if there is no such service.
template <class S, class F, class T>
T Ask(F&& question, T otherwise)
{
    const auto* service = ServicesManager::Get<S>();
    return service ? T(question(*service)) : otherwise;
}

const engine::DeviceFacts& Facts()
{
    return Engine::Current()->Part<engine::Device>().facts;
}

std::string PlaceOfPlayer(Text net::PlatformLogin::* what, const char* otherwise)
{
    const auto* login = ServicesManager::Get<net::ILogin>();
    const auto answer = login ? login->LastLoginResponse() : nullptr;
    return answer && (*answer).*what ? ((*answer).*what).Str() : otherwise;
}

int Balance(const char* currency)
{
    return Ask<WalletService>([&](const auto& wallet) { return wallet.GetCurrency(currency); }, unknownNumber);
}

std::string PlayerId()
{
    return Ask<AccountService>([](const auto& account) { return account.GetId(); }, std::string(unknown));
}

int PlayerLevel()
{
    return Ask<AccountService>([](const auto& account) { return account.GetLevel(); }, unknownNumber);
}

int IsTestPlayer()
{
    return Ask<AccountService>([](const auto& account) { return account.HasDebugPermissions() ? 1 : 0; }, 0);
}

std::string SessionId()
{
    return Ask<net::ServerCommunicator>([](const auto& server) { return server.GetSessionId().Str(); },
                                        std::string(unknown));
}

// Returns the memory that this program uses, in bytes.
int MemoryInUse()
{
    long pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return static_cast<int>(std::min(resident * sysconf(_SC_PAGESIZE), 2147483647L));
}

class ZorvikTelemetryDataSource : public IZorvikTelemetryDataSource
{
    std::string Get_account_id() override { return PlayerId(); }
    std::string Get_account_disc() override
    {
        auto* players = ServicesManager::Get<PlayerService>();
        const auto player = players ? players->GetPlayerInfo(PlayerId()) : nullptr;
        return player ? player->Discriminator.Str() : unknown;
    }
    int Get_account_level() override { return PlayerLevel(); }
    std::string Get_account_name() override
    {
        return Ask<AccountService>([](const auto& account) { return account.GetAccountName(); }, std::string(unknown));
    }
    DateTime Get_registration_ts() override
    {
        DateTime created;
        const auto* account = ServicesManager::Get<AccountService>();
        return account && account->TryParseAccountCreationDateTime(created) ? created : DateTime::Min();
    }
    int Get_att_status() override
    {
        return Ask<AttributionService>([](const auto& service) { return service.GetATTrackingValue(); }, 0);
    }
    std::string Get_build_id() override { return Facts().packageId; }
    std::string Get_build_number() override { return ClientBuild::number; }
    std::string Get_country_code() override { return PlaceOfPlayer(&net::PlatformLogin::countryCode, unknown); }
    std::string Get_device_class() override { return Facts().model; }
    std::string Get_device_id() override { return Facts().uniqueId; }
    std::string Get_device_type() override { return "android"; }
    std::string Get_device_performance_mode() override
    {
        return Ask<DevicePerformanceCapabilities>(
            [](const auto& device) { return device.GetDevicePerformanceModeTelemetryValue(); }, std::string(unknown));
    }
    std::string Get_game_id() override { return gameId; }
    int Get_gem_balance() override { return Balance("hard_currency"); }
    int Get_gold_balance() override { return Balance("soft_currency"); }
    int Get_energy_balance() override { return Balance("energy"); }
    int Get_xp_balance() override { return Balance("xp_currency"); }
    int Get_account_xp_balance() override { return Balance("account_xp_currency"); }
    int Get_exp2_balance() override { return Balance("exp2_currency"); }
    int Get_summoning_scroll_balance() override { return Balance("summoning_scroll"); }
    std::string Get_idfv_id() override { return ""; }
    std::string Get_idfa_id() override { return Facts().uniqueId; }
    std::string Get_advertising_id() override { return Facts().uniqueId; }
    std::string Get_ab_test_group_id() override { return AbTestService::GetGroupString(); }
    int Get_test_player() override { return IsTestPlayer(); }
    std::string Get_install_id() override { return EntryPoint::GetInstallIdForReports(); }
    bool Get_is_robo() override { return false; }
    std::string Get_loading_session_id() override { return EntryPoint::GetLoadingSessionId(); }
    std::string Get_network_address_ipv4() override { return PlaceOfPlayer(&net::PlatformLogin::ipAddress, "n/a"); }
    std::string Get_network_address_ipv6() override { return IPManager::GetIP(AddressFamily::IPv6); }
    std::string Get_os() override { return Facts().system; }
    std::string Get_quality_setting() override
    {
        return Ask<QualitySettingsService>(
            [](const auto& quality) { return quality.GetGameplayQualityLevelPrefTelemetryValue(); },
            std::string(unknown));
    }
    bool Get_quality_setting_60FPS() override
    {
        return Engine::Current()->Part<engine::Quality>().targetFrameRate == 60;
    }
    int Get_secs_since_startup() override { return static_cast<int>(std::lrint(Clock::Seconds())); }
    std::string Get_session_id() override { return SessionId(); }
    DateTime Get_ts() override { return DateTime::UtcNow(); }
    DateTime Get_utc_date() override { return DateTime::UtcNow(); }
    int Get_total_managed_memory_reserved() override { return MemoryInUse(); }
    int Get_total_memory() override { return Facts().memoryMegabytes; }
};

class NqtTelemetryDataSource : public INqtTelemetryDataSource
{
    std::string Get_cluster_id() override { return "0807_02_10_0_0"; }
    std::string Get_player_id() override { return PlayerId(); }
    DateTime Get_event_ts() override { return DateTime::UtcNow(); }
    std::string Get_idfa() override { return Facts().uniqueId; }
    std::string Get_idfv() override { return Facts().uniqueId; }
    std::string Get_session_id() override { return SessionId(); }
    int Get_network_id() override { return 8; }
    int Get_main_level() override { return PlayerLevel(); }
    Text Get_event_attribute19_name() override { return {}; }
    std::string Get_device_advertising_id() override { return Facts().uniqueId; }
    std::string Get_ipaddr() override { return PlaceOfPlayer(&net::PlatformLogin::ipAddress, "n/a"); }
    std::string Get_event_attribute12_name() override { return EntryPoint::GetInstallIdForReports(); }
    int Get_ab_test_plan_id() override { return 0; }
    std::string Get_ab_test_group_id() override { return AbTestService::GetGroupString(); }
    std::string Get_game_version() override { return ClientBuild::number; }
    DateTime Get_client_ts() override { return TimeService::UTCNow(); }
    int Get_is_test_player() override { return IsTestPlayer(); }
};
} // namespace

void Telemetry::Install()
{
    const Settings& settings = Settings::Current();
    const std::string& platform = net::PlayerLaunch::Address();
    const bool isRead = !settings.PlatformAddress.empty() && !platform.empty(); // this program's servers ignore it
    ServicesManager::Set<ZorvikTelemetryService>(
        Make<ZorvikTelemetryService>(std::make_unique<ZorvikTelemetryDataSource>(),
                                     isRead ? platform + "/telemetry/send" : "", "kelto_prod-", settings.DataFolder));
    ServicesManager::Set<NqtTelemetryService>(
        Make<NqtTelemetryService>(std::make_unique<NqtTelemetryDataSource>(), settings.PartnerEventsAddress,
                                  settings.PartnerEventsToken, settings.DataFolder));
    ServicesManager::Set<MetricsService>(Make<MetricsService>());
}
