#include "shell/StartReports.h"
#include "net/ConnectionEvents.h"
#include "net/PlayerLaunch.h"
#include "services/account/AccountService.h"
#include "shell/AnalyticsService.h"
#include "shell/ContentDownloadService.h"
#include "shell/EntryPoint.h"
#include "shell/NqtTelemetryService.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/screens/ScreenController.h"
#include <algorithm>

StartReports::StartReports()
{
    StartupEvents::TaskStarted::RegisterListener<&StartReports::OnTaskStarted>(this);
    StartupEvents::TaskFinished::RegisterListener<&StartReports::OnTaskFinished>(this);
    net::StartupStep::RegisterListener<&StartReports::OnStartupStep>(this);
    net::LoadingStep::RegisterListener<&StartReports::OnLoadingStep>(this);
    net::LoggedIn::RegisterListener<&StartReports::OnLoggedIn>(this);
    ScreenDirectorEvents::ScreenPushed::RegisterListener<&StartReports::OnScreenPushed>(this);
    SystemsStarted::RegisterListener<&StartReports::OnSystemsStarted>(this);
}

static void SendStartup(std::string_view step, std::string_view status)
{
    if (auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>())
        telemetry->Send_startup(EntryPoint::IsFirstLoad(), std::string(step), std::string(status));
}

void StartReports::SendLoadingStep(const std::string& step)
{
    if (auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>())
        telemetry->Send_loading(step, EntryPoint::IsFirstLoad(), EntryPoint::IsFirstLoadSinceUpdate());
    if (auto* partner = ServicesManager::Get<NqtTelemetryService>())
        partner->Send_CONNECT(step, EntryPoint::IsFirstLoad());
}

// Reports a startup step. Those of the player's services are reported separately from those of the boot and login.
static void Report(const std::string& name, const char* what, std::string_view status)
{
    const auto step = std::ranges::find(StartStep::All(), name, &StartStep::name);
    const std::string phase = step == StartStep::All().end() ? "" : (*step)->Phase();
    if (phase == "systems")
        SendStartup(name, status);
    else
        StartReports::SendLoadingStep((phase == "boot" ? "entryTask" : "loginTask") + std::string(what) + "_" + name +
                                      "StartupTask");
}

void StartReports::OnTaskStarted(const std::string& name)
{
    Report(name, "Started", "start");
}

void StartReports::OnTaskFinished(const std::string& name, bool success)
{
    Report(name, "Finished", success ? "finish" : "error");
}

void StartReports::OnStartupStep(std::string_view step, std::string_view status)
{
    SendStartup(step, status);
}

void StartReports::OnLoadingStep(std::string_view step)
{
    if (auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>())
        telemetry->Send_loading(std::string(step), EntryPoint::IsFirstLoad(), EntryPoint::IsFirstLoadSinceUpdate());
}

void StartReports::OnLoggedIn(bool isNewAccount)
{
    nqtProgressEvents::SendLogin(isNewAccount);
    if (auto* analytics = ServicesManager::Get<AnalyticsService>()) analytics->SendLogin(isNewAccount);
}

void StartReports::OnScreenPushed(const std::string& key, bool wasPreloaded, std::int64_t loadTimeMs)
{
    const auto* vars = net::PlayerLaunch::GetClientVars();
    auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>();
    if (telemetry && vars && vars->enable_screen_loading_telemetry)
        telemetry->Send_screenshown(key, static_cast<int>(loadTimeMs), wasPreloaded);
}

void StartReports::OnSystemsStarted()
{
    EntryPoint::DescribeLog();
    DateTime created;
    auto* analytics = ServicesManager::Get<AnalyticsService>();
    if (analytics && The<AccountService>().TryParseAccountCreationDateTime(created))
        analytics->SendRetentionDayEvents(created);
    The<ContentDownloadService>().BackgroundDownloadDependencies();
}
