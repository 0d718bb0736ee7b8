#pragma once
// Reports a new player's first steps to the publishing partner.
//
//     if (auto* partner = ServicesManager::Get<NqtTelemetryService>()) partner->Send_CONNECT("InGame", isFirstLoad);
//     nqtProgressEvents::SendEvent(ProgressType::IntroStarted);         // once per installation
//
// Calls never fail and never wait. Tests and tools have no such service.
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Services.h"
#include "ZorvikCore/Text.h"

class TelemetrySender;

enum class ProgressType : std::int32_t
{
    FirstOpen = 1,
    FB_Init = 2,
    MMP_Init = 3,
    GDPR = 4,
    Authenticate = 5,
    NewGame = 6,
    ReLogin = 7,
    SignIn = 8,
    BundlesLoaded = 9,
    IntroStarted = 10,
    IDFA_Popup = 11
};

namespace nqtProgressEvents
{
void SendEvent(ProgressType type);
void SendLogin(bool isNewAccount);
} // namespace nqtProgressEvents

// Provides what is known about the player and the device; implemented in a layer above all services.
class INqtTelemetryDataSource
{
  public:
    virtual ~INqtTelemetryDataSource() = default;
    virtual std::string Get_cluster_id() = 0;
    virtual std::string Get_player_id() = 0;
    virtual DateTime Get_event_ts() = 0;
    virtual std::string Get_idfa() = 0;
    virtual std::string Get_idfv() = 0;
    virtual std::string Get_session_id() = 0;
    virtual int Get_network_id() = 0;
    virtual int Get_main_level() = 0;
    virtual Text Get_event_attribute19_name() = 0;
    virtual std::string Get_device_advertising_id() = 0;
    virtual std::string Get_ipaddr() = 0;
    virtual std::string Get_event_attribute12_name() = 0;
    virtual int Get_ab_test_plan_id() = 0;
    virtual std::string Get_ab_test_group_id() = 0;
    virtual std::string Get_game_version() = 0;
    virtual DateTime Get_client_ts() = 0;
    virtual int Get_is_test_player() = 0;
};

class NqtTelemetryService : public Service
{
  public:
    // Without an address nothing is sent, and no file written.
    NqtTelemetryService(std::unique_ptr<INqtTelemetryDataSource> dataSource, std::string telemetryUrl,
                        std::string accessToken, std::string dataFolder);
    ~NqtTelemetryService() override;
    void OnDestroy() override;

    void PauseSending(bool pause);

    void Send_CONNECT(const std::string& attribute_name1, bool isFirstLoad);

    struct Progress
    {
        std::string progress_type, keyid, keyname, category_id, category_type, attribute_name1, attribute_name2;
    };
    bool Send_PROGRESS_FINISH(const Progress& progress); // returns whether the event is in the queue

  private:
    const std::unique_ptr<INqtTelemetryDataSource> _dataSource;
    std::unique_ptr<TelemetrySender> _sender; // null without a secure address
    int _eventOrder = 1;                      // number of the next event in this run
};
