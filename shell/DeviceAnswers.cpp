#include "shell/DeviceAnswers.h"
#include "KeltoNetworking/game/session_generated.h"
#include "ZorvikCore/ClientBuild.h"
#include "ZorvikCore/Format.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/draw/Screen.h"
#include "engine/world/Quality.h"
#include "services/account/AccountService.h"
#include "shell/AnalyticsService.h"
#include "shell/AttributionService.h"
#include "shell/QualitySettingsService.h"
#include "toolkit/DevicePerformanceCapabilities.h"

using engine::Engine, engine::Preferences;

DeviceAnswers::DeviceAnswers()
{
    ServicesManager::Share<net::IDevice>(this);
    ServicesManager::Share<net::IPreferences>(this);
}

void DeviceAnswers::Describe(gamemsg::LoginRequestT& request)
{
    auto& engine = *Engine::Current();
    const engine::DeviceFacts& facts = engine.Part<engine::Device>().facts;
    const Vec2 screen = engine.Part<engine::Screen>().Size();
    request.BuildId = facts.packageId;
    request.BuildVersion = ClientBuild::version;
    request.BuildNumber = ClientBuild::number;
    request.QualitySetting60Fps = engine.Part<engine::Quality>().targetFrameRate == 60;
    request.QualitySettings = The<QualitySettingsService>().GetGameplayQualityLevelPrefTelemetryValue();

    gamemsg::DeviceInfoT& device = *request.DeviceInfo;
    device.DeviceClass = facts.model;
    device.DeviceId = facts.uniqueId;
    device.Os = facts.system;
    device.TotalMemory = facts.memoryMegabytes;
    device.Resolution = Format("{0}x{1}", static_cast<int>(screen.x), static_cast<int>(screen.y));
    device.InstallId = AccountService::GetInstallId();
    device.DevicePerformanceMode = The<DevicePerformanceCapabilities>().GetDevicePerformanceModeTelemetryValue();

    gamemsg::TrackingInfoT& tracking = *request.TrackingInfo;
    tracking.AdvertisingId = facts.uniqueId;
    if (const auto* attribution = ServicesManager::Get<AttributionService>())
        tracking.Att = attribution->GetATTrackingValue();
    if (const auto* analytics = ServicesManager::Get<AnalyticsService>())
        tracking.AnalyticsAppId = analytics->GetAnalyticsId();
}

static Preferences& Stored()
{
    return Engine::Current()->Part<Preferences>();
}

int DeviceAnswers::GetInt(const std::string& key) const
{
    return Stored().Integer(key).value_or(0);
}

void DeviceAnswers::SetInt(const std::string& key, int value)
{
    Stored().Set(key, value);
    Stored().Save();
}

void DeviceAnswers::Delete(const std::string& key)
{
    Stored().Delete(key);
    Stored().Save();
}
