#pragma once
// The game's telemetry: one event per call, kept on disk until it has been sent.
//
//     if (auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>()) telemetry->Send_uiclick(screen, "", "help");
//
// Calls never fail and never wait. A table in the .cpp lists the fields of each event. Only the program itself has the
// service (app/Telemetry.cpp): tests and tools report nothing.
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Logger.h"

class TelemetrySender;

// Provides what is known about the player, the device and the build; implemented in a layer above all services.
class IZorvikTelemetryDataSource
{
  public:
    virtual ~IZorvikTelemetryDataSource() = default;
    virtual std::string Get_account_id() = 0;
    virtual std::string Get_account_disc() = 0;
    virtual int Get_account_level() = 0;
    virtual std::string Get_account_name() = 0;
    virtual DateTime Get_registration_ts() = 0;
    virtual int Get_att_status() = 0;
    virtual std::string Get_build_id() = 0;
    virtual std::string Get_build_number() = 0;
    virtual std::string Get_country_code() = 0;
    virtual std::string Get_device_class() = 0;
    virtual std::string Get_device_id() = 0;
    virtual std::string Get_device_type() = 0;
    virtual std::string Get_device_performance_mode() = 0;
    virtual std::string Get_game_id() = 0;
    virtual int Get_gem_balance() = 0;
    virtual int Get_gold_balance() = 0;
    virtual int Get_energy_balance() = 0;
    virtual int Get_xp_balance() = 0;
    virtual int Get_account_xp_balance() = 0;
    virtual int Get_exp2_balance() = 0;
    virtual int Get_summoning_scroll_balance() = 0;
    virtual std::string Get_idfv_id() = 0;
    virtual std::string Get_idfa_id() = 0;
    virtual std::string Get_advertising_id() = 0;
    virtual std::string Get_ab_test_group_id() = 0;
    virtual int Get_test_player() = 0;
    virtual std::string Get_install_id() = 0;
    virtual bool Get_is_robo() = 0;
    virtual std::string Get_loading_session_id() = 0;
    virtual std::string Get_network_address_ipv4() = 0;
    virtual std::string Get_network_address_ipv6() = 0;
    virtual std::string Get_os() = 0;
    virtual std::string Get_quality_setting() = 0;
    virtual bool Get_quality_setting_60FPS() = 0;
    virtual int Get_secs_since_startup() = 0;
    virtual std::string Get_session_id() = 0;
    virtual DateTime Get_ts() = 0;
    virtual DateTime Get_utc_date() = 0;
    virtual int Get_total_managed_memory_reserved() = 0;
    virtual int Get_total_memory() = 0;
};

class ZorvikTelemetryService : public Service
{
  public:
    // Without an address nothing is sent, and no file written.
    ZorvikTelemetryService(std::unique_ptr<IZorvikTelemetryDataSource> dataSource, std::string telemetryUrl,
                           std::string telemetryStreamPrefix, std::string dataFolder);
    ~ZorvikTelemetryService() override;
    void OnDestroy() override;

    void PauseSending(bool pause); // while a battle needs the performance; events are kept

    // Logs the error, and sends the event "error".
    void SendCriticalError(const std::string& error, ReportingMethod method = ReportingMethod::LocalAndRemote);

    void Send_herobattleactivity(const std::string& battle_id, const std::string& hero_name,
                                 const std::string& activity_type, const std::string& grid_location);
    void Send_installattribution(const std::string& install_attribution_network,
                                 const std::string& install_campaign_id);
    void Send_launchedfromnotif(const std::string& notif_id);
    void Send_loading(const std::string& loading_step, bool first_load, bool first_load_after_update);

    struct LoginPerformance
    {
        bool success = false, first_load = false, first_load_after_update = false, was_backgrounded = false;
        int total_startup_ms = 0, load_player_save_ms = 0, load_game_data_ms = 0, load_screen_director_ms = 0,
            load_tutorial_canvas_ms = 0, systems_startup_ms = 0, preload_screens_ms = 0, hero_preload_ms = 0,
            shader_warmup_ms = 0, shared_telemetry_ms = 0;
    };
    void Send_loginperformance(const LoginPerformance& performance);

    void Send_lowmemorywarning(int low_memory_warnings, int background_secs);

    struct MapPerformance
    {
        std::string map_id;
        int load_time_ms = 0, download_time_ms = 0, min_intro_fps = 0, max_intro_fps = 0, avg_intro_fps = 0,
            min_gameplay_fps = 0, max_gameplay_fps = 0, avg_gameplay_fps = 0;
    };
    void Send_mapperformance(const MapPerformance& performance);

    void Send_preload(bool first_level, const std::string& preload_id, const std::string& preload_status);
    void Send_screenshown(const std::string& screen_id, int load_time_ms, bool was_preloaded);
    void Send_startup(bool first_level, const std::string& startup_id, const std::string& startup_status);
    void Send_uiclick(const std::string& screen_id, const std::string& dialog_id, const std::string& category);
    void Send_clientpvpconnect(const std::string& opponent_id, int reconnect_attempts,
                               const std::string& pvp_session_id, const std::string& trigger_condition,
                               const std::string& connection_state, int background_secs);

  private:
    template <class... T>
    void Send(std::string_view event, const T&... parameters);
    void SendRow(std::string_view event, std::vector<std::string> parameters);

    const std::unique_ptr<IZorvikTelemetryDataSource> _dataSource;
    const std::string _streamPrefix;
    std::unique_ptr<TelemetrySender> _sender; // null without a secure address
};
