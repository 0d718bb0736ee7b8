#include "shell/ZorvikTelemetryService.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Utf8.h"
#include "ZorvikCore/Words.h"
#include "shell/TelemetrySender.h"
#include <algorithm>

using Source = IZorvikTelemetryDataSource;

namespace
{
std::string FieldText(const std::string& value)
{
    return value;
}
std::string FieldText(int value)
{
    return std::to_string(value);
}
std::string FieldText(bool value)
{
    return value ? "True" : "False";
}
std::string FieldText(DateTime value)
{
    // The date format only supports milliseconds, so this adds the microseconds.
    return Format("{0:yyyy-MM-dd HH:mm:ss}.{1:D6}", value, value.Ticks() / 10 % 1'000'000);
}

template <auto Get>
std::string Ask(Source& source)
{
    return FieldText((source.*Get)());
}

constexpr std::size_t whole = std::string::npos;

struct CommonField
{
    std::string_view name;
    std::string (*value)(Source&);
    std::size_t cap = whole; // longer texts are cut
};

#define COMMON(name, ...) {#name, &Ask<&Source::Get_##name> __VA_OPT__(, ) __VA_ARGS__}
const CommonField commonFields[] = {
    COMMON(ab_test_group_id, 512),
    COMMON(account_disc, 10),
    COMMON(account_id, 32),
    COMMON(account_level),
    COMMON(account_name, 32),
    COMMON(account_xp_balance),
    COMMON(advertising_id, 64),
    COMMON(att_status),
    COMMON(build_id, 64),
    COMMON(build_number, 16),
    COMMON(country_code, 8),
    COMMON(device_class, 64),
    COMMON(device_id, 32),
    COMMON(device_performance_mode, 16),
    COMMON(device_type, 32),
    COMMON(energy_balance),
    COMMON(exp2_balance),
    COMMON(game_id, 40),
    COMMON(gem_balance),
    COMMON(gold_balance),
    COMMON(idfa_id, 64),
    COMMON(idfv_id, 64),
    COMMON(install_id, 32),
    COMMON(is_robo),
    COMMON(loading_session_id, 32),
    COMMON(network_address_ipv4, 16),
    COMMON(network_address_ipv6, 64),
    COMMON(os, 64),
    COMMON(quality_setting, 16),
    COMMON(quality_setting_60FPS),
    COMMON(registration_ts),
    COMMON(secs_since_startup),
    COMMON(session_id, 32),
    COMMON(summoning_scroll_balance),
    COMMON(test_player),
    COMMON(total_managed_memory_reserved),
    COMMON(total_memory),
    COMMON(ts),
    {"utc_date", [](Source& source) { return Format("{0:yyyy-MM-dd}", source.Get_utc_date()); }},
    COMMON(xp_balance)};
#undef COMMON

// The fields of each event in their order. A colon marks the event's own fields; a number is their maximum length.
struct EventRow
{
    std::string_view name, fields;
};

const EventRow events[] = {
    {"error", "game_id build_number build_id session_id utc_date ts account_id device_id device_type device_class os "
              "gold_balance gem_balance energy_balance xp_balance account_xp_balance network_address_ipv4 "
              "network_address_ipv6 country_code quality_setting device_performance_mode exp2_balance account_name "
              "account_level registration_ts att_status idfv_id summoning_scroll_balance idfa_id advertising_id "
              "test_player ab_test_group_id install_id error_message:64"},
    {"herobattleactivity", "game_id build_number build_id battle_id:32 utc_date ts account_id hero_name:64 "
                           "activity_type:10 grid_location:10 registration_ts country_code"},
    {"installattribution", "game_id build_number build_id country_code session_id utc_date ts account_id "
                           "registration_ts install_attribution_network:32 install_campaign_id:32 account_name "
                           "account_disc device_id install_id"},
    {"launchedfromnotif", "game_id build_number build_id session_id utc_date ts account_id gold_balance gem_balance "
                          "energy_balance notif_id:128 account_name account_disc device_id install_id"},
    {"loading", "game_id build_number build_id country_code session_id utc_date ts account_id device_id device_type "
                "device_class device_performance_mode quality_setting os registration_ts loading_step:64 first_load: "
                "first_load_after_update: install_id loading_session_id ab_test_group_id is_robo account_name "
                "account_disc"},
    {"loginperformance", "game_id build_number build_id session_id utc_date ts account_id device_type device_class "
                         "device_performance_mode os total_memory country_code network_address_ipv4 "
                         "network_address_ipv6 success: first_load: first_load_after_update: was_backgrounded: "
                         "total_startup_ms: load_player_save_ms: load_game_data_ms: load_screen_director_ms: "
                         "load_tutorial_canvas_ms: systems_startup_ms: preload_screens_ms: hero_preload_ms: "
                         "shader_warmup_ms: shared_telemetry_ms: ab_test_group_id is_robo account_name account_disc "
                         "device_id install_id"},
    {"lowmemorywarning", "game_id build_number build_id session_id utc_date ts account_id device_type device_class "
                         "device_performance_mode quality_setting os total_memory total_managed_memory_reserved "
                         "secs_since_startup country_code low_memory_warnings: background_secs:"},
    {"mapperformance", "game_id build_number build_id session_id utc_date ts account_id device_type device_class "
                       "device_performance_mode quality_setting quality_setting_60FPS os country_code map_id:32 "
                       "load_time_ms: download_time_ms: min_intro_fps: max_intro_fps: avg_intro_fps: "
                       "min_gameplay_fps: max_gameplay_fps: avg_gameplay_fps: is_robo account_name account_disc "
                       "device_id install_id"},
    {"preload", "game_id build_number build_id country_code session_id utc_date ts account_id device_id device_type "
                "device_class device_performance_mode quality_setting os registration_ts first_level: preload_id:32 "
                "preload_status:32 install_id loading_session_id ab_test_group_id is_robo account_name account_disc"},
    {"screenshown", "game_id build_number build_id session_id utc_date ts account_id install_id device_id device_type "
                    "device_class os country_code quality_setting device_performance_mode account_name account_level "
                    "registration_ts test_player ab_test_group_id screen_id:32 load_time_ms: was_preloaded: "
                    "account_disc"},
    {"startup", "game_id build_number build_id country_code session_id utc_date ts account_id device_id device_type "
                "device_class device_performance_mode quality_setting os registration_ts first_level: startup_id:32 "
                "startup_status:32 install_id loading_session_id ab_test_group_id is_robo account_name account_disc"},
    {"uiclick", "game_id build_number build_id session_id utc_date ts account_id install_id device_id device_type "
                "device_class os country_code quality_setting device_performance_mode account_name account_level "
                "registration_ts test_player ab_test_group_id screen_id:32 dialog_id:32 category:32 account_disc"},
    {"clientpvpconnect", "game_id build_number build_id country_code session_id utc_date ts account_id device_id "
                         "device_type device_class device_performance_mode quality_setting os registration_ts "
                         "install_id account_name account_disc opponent_id:32 reconnect_attempts: pvp_session_id:32 "
                         "trigger_condition:32 connection_state:32 background_secs:"}};

std::string Cut(const std::string& value, std::size_t cap)
{
    return std::string(Utf16Prefix(value, cap));
}
} // namespace

ZorvikTelemetryService::ZorvikTelemetryService(std::unique_ptr<Source> dataSource, std::string telemetryUrl,
                                               std::string telemetryStreamPrefix, std::string dataFolder)
    : _dataSource(std::move(dataSource)), _streamPrefix(std::move(telemetryStreamPrefix)),
      _sender(TelemetrySender::Make({.url = std::move(telemetryUrl),
                                     .folder = dataFolder + "/telemetry",
                                     .source = "telemetry",
                                     .retriesServerErrors = true}))
{
}

ZorvikTelemetryService::~ZorvikTelemetryService() = default;

void ZorvikTelemetryService::OnDestroy()
{
    _sender.reset();
}

void ZorvikTelemetryService::PauseSending(bool pause)
{
    if (_sender) _sender->Pause(pause);
}

void ZorvikTelemetryService::SendCriticalError(const std::string& error, ReportingMethod method)
{
    Logger::Error("Critical Error Encountered", Owner::Tag10, {{"CriticalError", error}}, method);
    Send("error", error);
}

template <class... T>
void ZorvikTelemetryService::Send(std::string_view event, const T&... parameters)
{
    if (_sender) SendRow(event, {FieldText(parameters)...});
}

void ZorvikTelemetryService::SendRow(std::string_view event, std::vector<std::string> parameters)
{
    std::string field = "id";
    try
    {
        std::string json = Format(R"({{"stream" : {0}, "event" : {{"id" : "{1}")",
                                  JsonText(_streamPrefix + std::string(event)).c_str(), event);
        auto parameter = parameters.begin();
        for (const std::string& entry : Split(std::ranges::find(events, event, &EventRow::name)->fields, " "))
        {
            const auto colon = entry.find(':');
            field = entry.substr(0, colon);
            std::string value;
            if (colon != entry.npos)
                value = Cut(*parameter++, colon + 1 < entry.size() ? std::stoul(entry.substr(colon + 1)) : whole);
            else
            {
                const auto* common = std::ranges::find(commonFields, field, &CommonField::name);
                value = Cut(common->value(*_dataSource), common->cap);
            }
            json += ", \"" + field + "\" : " + JsonText(std::move(value));
        }
        _sender->TrackEvent(json + "}}");
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Exception sending telemetry", Owner::Tag10,
                          {{"event", std::string(event)}, {"location", field}});
    }
}

void ZorvikTelemetryService::Send_herobattleactivity(const std::string& battle_id, const std::string& hero_name,
                                                     const std::string& activity_type, const std::string& grid_location)
{
    Send("herobattleactivity", battle_id, hero_name, activity_type, grid_location);
}

void ZorvikTelemetryService::Send_installattribution(const std::string& install_attribution_network,
                                                     const std::string& install_campaign_id)
{
    Send("installattribution", install_attribution_network, install_campaign_id);
}

void ZorvikTelemetryService::Send_launchedfromnotif(const std::string& notif_id)
{
    Send("launchedfromnotif", notif_id);
}

void ZorvikTelemetryService::Send_loading(const std::string& loading_step, bool first_load,
                                          bool first_load_after_update)
{
    Send("loading", loading_step, first_load, first_load_after_update);
}

void ZorvikTelemetryService::Send_loginperformance(const LoginPerformance& p)
{
    Send("loginperformance", p.success, p.first_load, p.first_load_after_update, p.was_backgrounded, p.total_startup_ms,
         p.load_player_save_ms, p.load_game_data_ms, p.load_screen_director_ms, p.load_tutorial_canvas_ms,
         p.systems_startup_ms, p.preload_screens_ms, p.hero_preload_ms, p.shader_warmup_ms, p.shared_telemetry_ms);
}

void ZorvikTelemetryService::Send_lowmemorywarning(int low_memory_warnings, int background_secs)
{
    Send("lowmemorywarning", low_memory_warnings, background_secs);
}

void ZorvikTelemetryService::Send_mapperformance(const MapPerformance& p)
{
    Send("mapperformance", p.map_id, p.load_time_ms, p.download_time_ms, p.min_intro_fps, p.max_intro_fps,
         p.avg_intro_fps, p.min_gameplay_fps, p.max_gameplay_fps, p.avg_gameplay_fps);
}

void ZorvikTelemetryService::Send_preload(bool first_level, const std::string& preload_id,
                                          const std::string& preload_status)
{
    Send("preload", first_level, preload_id, preload_status);
}

void ZorvikTelemetryService::Send_screenshown(const std::string& screen_id, int load_time_ms, bool was_preloaded)
{
    Send("screenshown", screen_id, load_time_ms, was_preloaded);
}

void ZorvikTelemetryService::Send_startup(bool first_level, const std::string& startup_id,
                                          const std::string& startup_status)
{
    Send("startup", first_level, startup_id, startup_status);
}

void ZorvikTelemetryService::Send_uiclick(const std::string& screen_id, const std::string& dialog_id,
                                          const std::string& category)
{
    Send("uiclick", screen_id, dialog_id, category);
}

void ZorvikTelemetryService::Send_clientpvpconnect(const std::string& opponent_id, int reconnect_attempts,
                                                   const std::string& pvp_session_id,
                                                   const std::string& trigger_condition,
                                                   const std::string& connection_state, int background_secs)
{
    Send("clientpvpconnect", opponent_id, reconnect_attempts, pvp_session_id, trigger_condition, connection_state,
         background_secs);
}
