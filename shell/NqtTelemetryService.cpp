#include "shell/NqtTelemetryService.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/Utf8.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Engine.h"
#include "shell/EntryPoint.h"
#include "shell/TelemetrySender.h"

REFLECT_ENUM(ProgressType, FirstOpen, FB_Init, MMP_Init, GDPR, Authenticate, NewGame, ReLogin, SignIn, BundlesLoaded,
             IntroStarted, IDFA_Popup)

namespace
{
// Builds the JSON of one event, with the fields in the order in which they are added.
class PartnerEvent
{
  public:
    explicit PartnerEvent(const char* name) { Text("event_name", name); }

    PartnerEvent& Text(const char* name, const ::Text& value, std::size_t cap = 64)
    {
        return Add(name, value ? JsonText(std::string(Utf16Prefix(value.Str(), cap))) : "null");
    }
    PartnerEvent& Number(const char* name, std::int64_t value) { return Add(name, std::to_string(value)); }
    PartnerEvent& Time(const char* name, DateTime value)
    {
        return Number(name, (value - TimeService::GetEpoch()).Ticks() / 10'000); // in milliseconds
    }

    std::string ToJson() const { return "[{" + _fields + "}]"; }

  private:
    PartnerEvent& Add(const char* name, const std::string& value)
    {
        _fields += (_fields.empty() ? "\"" : ", \"") + std::string(name) + "\" : " + value;
        return *this;
    }

    std::string _fields;
};
} // namespace

NqtTelemetryService::NqtTelemetryService(std::unique_ptr<INqtTelemetryDataSource> dataSource, std::string telemetryUrl,
                                         std::string accessToken, std::string dataFolder)
    : _dataSource(std::move(dataSource)), _sender(TelemetrySender::Make({.url = std::move(telemetryUrl),
                                                                         .folder = dataFolder + "/nqt",
                                                                         .source = "nqt",
                                                                         .accessToken = std::move(accessToken)}))
{
}

NqtTelemetryService::~NqtTelemetryService() = default;

void NqtTelemetryService::OnDestroy()
{
    _sender.reset();
}

void NqtTelemetryService::PauseSending(bool pause)
{
    if (_sender) _sender->Pause(pause);
}

// Returns whether the event is in the queue. Callers never fail because of an event.
template <class Describe>
static bool Track(TelemetrySender* sender, const char* name, const Describe& describe)
{
    if (!sender || !sender->EnableSending) return false;
    try
    {
        PartnerEvent event(name);
        describe(event);
        sender->TrackEvent(event.ToJson());
        return true;
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Exception sending telemetry", Owner::Tag10, {{"event", name}});
        return false;
    }
}

void NqtTelemetryService::Send_CONNECT(const std::string& attribute_name1, bool isFirstLoad)
{
    auto& about = *_dataSource;
    Track(_sender.get(), "CONNECT", [&](PartnerEvent& event) {
        event.Text("cluster_id", about.Get_cluster_id()).Text("player_id", about.Get_player_id());
        event.Time("event_ts", about.Get_event_ts()).Text("session_id", about.Get_session_id(), 32);
        event.Number("network_id", about.Get_network_id()).Number("main_level", about.Get_main_level());
        event.Text("attribute_name1", attribute_name1).Number("attribute_value2", isFirstLoad);
        event.Text("event_attribute12_name", about.Get_event_attribute12_name());
        event.Text("event_attribute19_name", about.Get_event_attribute19_name());
        event.Text("device_advertising_id", about.Get_device_advertising_id()).Text("idfa", about.Get_idfa());
        event.Text("idfv", about.Get_idfv()).Text("ipaddr", about.Get_ipaddr());
        _eventOrder++;
    });
}

bool NqtTelemetryService::Send_PROGRESS_FINISH(const Progress& progress)
{
    auto& about = *_dataSource;
    return Track(_sender.get(), "PROGRESS_FINISH", [&](PartnerEvent& event) {
        event.Text("progress_type", progress.progress_type).Text("keyid", progress.keyid);
        event.Text("keyname", progress.keyname).Text("category_id", progress.category_id);
        event.Text("category_type", progress.category_type).Text("attribute_name1", progress.attribute_name1);
        event.Text("attribute_name2", progress.attribute_name2).Text("cluster_id", about.Get_cluster_id());
        event.Text("player_id", about.Get_player_id()).Time("event_ts", about.Get_event_ts());
        event.Number("event_order", _eventOrder++).Text("session_id", about.Get_session_id(), 32);
        event.Number("network_id", about.Get_network_id()).Text("ipaddr", about.Get_ipaddr());
        event.Text("device_advertising_id", about.Get_device_advertising_id()).Text("idfa", about.Get_idfa());
        event.Text("idfv", about.Get_idfv()).Text("game_version", about.Get_game_version());
        event.Number("main_level", about.Get_main_level()).Number("is_test_player", about.Get_is_test_player());
        event.Time("client_ts", about.Get_client_ts()).Number("ab_test_plan_id", about.Get_ab_test_plan_id());
        event.Text("ab_test_group_id", about.Get_ab_test_group_id(), 512);
        event.Text("event_attribute19_name", about.Get_event_attribute19_name());
    });
}

// Sends a step, once per installation. It counts as sent when its event is in the queue, which doesn't lose events.
void nqtProgressEvents::SendEvent(ProgressType type)
{
    auto& preferences = engine::Engine::Current()->Part<engine::Preferences>();
    const std::string key = Format("NQT_PROGRESS_{0}_SENT", type);
    auto* service = ServicesManager::Get<NqtTelemetryService>();
    if (!service || preferences.Has(key)) return;
    const bool isQueued = service->Send_PROGRESS_FINISH({.progress_type = "4",
                                                         .keyid = std::to_string(static_cast<int>(type)),
                                                         .keyname = Format("{0}", type),
                                                         .category_id = "1001",
                                                         .category_type = "Install to Reg",
                                                         .attribute_name1 = EntryPoint::GetInstallIdForReports(),
                                                         .attribute_name2 = EntryPoint::GetLoadingSessionId()});
    if (!isQueued) return;
    preferences.Set(key, 1);
    preferences.Save();
}

void nqtProgressEvents::SendLogin(bool isNewAccount)
{
    if (isNewAccount)
    {
        SendEvent(ProgressType::NewGame);
        SendEvent(ProgressType::Authenticate);
    }
    else
        SendEvent(ProgressType::ReLogin);
    SendEvent(ProgressType::SignIn);
}
