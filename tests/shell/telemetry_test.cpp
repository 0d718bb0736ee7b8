#include "ZorvikCore/Json.h"
#include "engine/device/Preferences.h"
#include "sample/servers/HttpServer.h"
#include "services/account/AccountService.h"
#include "shell/NetworkLogService.h"
#include "shell/NqtTelemetryService.h"
#include "shell/ZorvikTelemetryService.h"
#include "tests/shell/ShellTest.h"
#include <nlohmann/json.hpp>

using Json = nlohmann::ordered_json;

namespace
{
struct Player : IZorvikTelemetryDataSource
{
    std::string Get_account_id() override { return "7"; }
    std::string Get_account_disc() override { return "1234"; }
    int Get_account_level() override { return 3; }
    std::string Get_account_name() override { return "Rowan \"the\nquick\""; }
    DateTime Get_registration_ts() override { return DateTime::Min(); }
    int Get_att_status() override { return 3; }
    std::string Get_build_id() override { return "kelto"; }
    std::string Get_build_number() override { return "4355"; }
    std::string Get_country_code() override { return "FR"; }
    std::string Get_device_class() override { return "phone"; }
    std::string Get_device_id() override { return "d"; }
    std::string Get_device_type() override { return "android"; }
    std::string Get_device_performance_mode() override { return "high"; }
    std::string Get_game_id() override { return "g"; }
    int Get_gem_balance() override { return 1; }
    int Get_gold_balance() override { return 2; }
    int Get_energy_balance() override { return 3; }
    int Get_xp_balance() override { return 4; }
    int Get_account_xp_balance() override { return 5; }
    int Get_exp2_balance() override { return 6; }
    int Get_summoning_scroll_balance() override { return 7; }
    std::string Get_idfv_id() override { return ""; }
    std::string Get_idfa_id() override { return ""; }
    std::string Get_advertising_id() override { return ""; }
    std::string Get_ab_test_group_id() override { return ""; }
    int Get_test_player() override { return 0; }
    std::string Get_install_id() override { return "hash"; }
    bool Get_is_robo() override { return false; }
    std::string Get_loading_session_id() override { return "l"; }
    std::string Get_network_address_ipv4() override { return ""; }
    std::string Get_network_address_ipv6() override { return ""; }
    std::string Get_os() override { return "os"; }
    std::string Get_quality_setting() override { return "high"; }
    bool Get_quality_setting_60FPS() override { return true; }
    int Get_secs_since_startup() override { return 1; }
    std::string Get_session_id() override { return "s"; }
    DateTime Get_ts() override { return DateTime(2026, 1, 2, 3, 4, 5, TimeKind::Utc) + TimeSpan(1234560); }
    DateTime Get_utc_date() override { return Get_ts(); }
    int Get_total_managed_memory_reserved() override { return 1; }
    int Get_total_memory() override { return 1; }
};

struct Partner : INqtTelemetryDataSource
{
    std::string Get_cluster_id() override { return "c"; }
    std::string Get_player_id() override { return std::string(70, 'p'); }
    DateTime Get_event_ts() override { return DateTime::FromUnixSeconds(5); }
    std::string Get_idfa() override { return ""; }
    std::string Get_idfv() override { return ""; }
    std::string Get_session_id() override { return "s"; }
    int Get_network_id() override { return 8; }
    int Get_main_level() override { return 3; }
    Text Get_event_attribute19_name() override { return {}; }
    std::string Get_device_advertising_id() override { return ""; }
    std::string Get_ipaddr() override { return ""; }
    std::string Get_event_attribute12_name() override { return "hash"; }
    int Get_ab_test_plan_id() override { return 0; }
    std::string Get_ab_test_group_id() override { return ""; }
    std::string Get_game_version() override { return "4355"; }
    DateTime Get_client_ts() override { return DateTime::FromUnixSeconds(6); }
    int Get_is_test_player() override { return 0; }
};

class Telemetry : public ShellTest
{
  protected:
    std::mutex lock;
    std::vector<HttpRequest> requests;
    HttpServer server{[this](const HttpRequest& request) {
        std::lock_guard guard(lock);
        requests.push_back(request);
        return HttpResponse{};
    }};
    const std::string folder =
        (std::filesystem::temp_directory_path() / ("kelto-reports-" + std::to_string(getpid()))).string();

    ~Telemetry() override
    {
        std::error_code busy; // the queue removes what has just been answered
        do std::filesystem::remove_all(folder, busy);
        while (busy == std::errc::no_such_file_or_directory || busy == std::errc::directory_not_empty);
    }

    std::vector<HttpRequest> WaitFor(std::size_t count)
    {
        RunUntil([&] {
            Frame(0.2); // the queues' delays follow the clock
            std::lock_guard guard(lock);
            return requests.size() >= count;
        });
        std::lock_guard guard(lock);
        return requests;
    }
};
} // namespace

TEST_F(Telemetry, SendsEachEventWithItsFieldsInTheirOrder)
{
    const auto telemetry =
        Make<ZorvikTelemetryService>(std::make_unique<Player>(), server.Url("/telemetry/send"), "kelto_prod-", folder);
    telemetry->Send_uiclick(std::string(40, 'x'), "", "help");
    telemetry->SendCriticalError("it broke");
    const auto sent = WaitFor(2);
    ASSERT_EQ(sent.size(), 2u);
    const Json first = Json::parse(sent[0].body);
    EXPECT_EQ(first["stream"], "kelto_prod-uiclick");
    const Json& event = first["event"];
    std::string names;
    for (const auto& [name, value] : event.items()) names += name + " ";
    EXPECT_EQ(names,
              "id game_id build_number build_id session_id utc_date ts account_id install_id device_id device_type "
              "device_class os country_code quality_setting device_performance_mode account_name account_level "
              "registration_ts test_player ab_test_group_id screen_id dialog_id category account_disc ");
    EXPECT_EQ(event["ts"], "2026-01-02 03:04:05.123456");
    EXPECT_EQ(event["registration_ts"], "0001-01-01 00:00:00.000000");
    EXPECT_EQ(event["account_name"], "Rowan \"the quick\"");
    EXPECT_EQ(event["screen_id"], std::string(32, 'x'));
    EXPECT_EQ(Json::parse(sent[1].body)["event"]["error_message"], "it broke");
}

TEST_F(Telemetry, TellsThePartnerOfEachMilestoneOnce)
{
    nqtProgressEvents::SendEvent(ProgressType::SignIn); // without a service, it isn't marked as sent
    ServicesManager::Set<NqtTelemetryService>(
        Make<NqtTelemetryService>(std::make_unique<Partner>(), server.Url("/api_v2/postEvents"), "secret", folder));
    nqtProgressEvents::SendLogin(true);
    nqtProgressEvents::SendLogin(false);
    const auto sent = WaitFor(4);
    ASSERT_EQ(sent.size(), 4u);
    std::string names;
    for (const auto& request : sent) names += Json::parse(request.body)[0]["keyname"].get<std::string>() + " ";
    EXPECT_EQ(names, "NewGame Authenticate SignIn ReLogin ");
    const Json event = Json::parse(sent[1].body)[0];
    EXPECT_EQ(event["event_order"], 2);
    EXPECT_EQ(event["event_ts"], 5000);
    EXPECT_TRUE(event["event_attribute19_name"].is_null());
    EXPECT_EQ(event["player_id"].get<std::string>().size(), 64u);
    EXPECT_TRUE(
        std::ranges::count(sent[0].headers, std::pair<std::string, std::string>("Authorization", "Bearer secret")));
}

TEST_F(Telemetry, SendsNothingUnencryptedToOtherMachines)
{
    const auto telemetry =
        Make<ZorvikTelemetryService>(std::make_unique<Player>(), "http://example.com/telemetry", "x", folder);
    telemetry->Send_launchedfromnotif("a");
    EXPECT_FALSE(std::filesystem::exists(folder));
    EXPECT_EQ(EntryPoint::GetInstallIdForReports().size(), 32u);
    EXPECT_NE(EntryPoint::GetInstallIdForReports(), AccountService::GetInstallId());
}

TEST_F(Telemetry, TheLogOfALostMatchIsUploadedOnce)
{
    Settings settings = Settings::Current();
    settings.ObjectStoreAddress = server.Url("");
    Settings::Use(settings);
    const auto log = Make<NetworkLogService>();
    log->UploadLog("nothing to tell");
    log->StartLog("match/1");
    RemoteSimSocketLogger(log->Lines(), "3").Log("closed");
    log->UploadLog("Failed to maintain connection.");
    log->Log("too late");
    log->UploadLog("again");
    const auto sent = WaitFor(1);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(sent[0].method, "PUT");
    EXPECT_TRUE(sent[0].url.ends_with("_match%2F1.txt")) << sent[0].url;
    EXPECT_TRUE(sent[0].body.starts_with("Source Condition: Failed to maintain connection.\nSession Id: match/1\n"));
    EXPECT_NE(sent[0].body.find("(3): closed"), std::string::npos);
}
