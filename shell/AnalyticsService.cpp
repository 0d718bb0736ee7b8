#include "shell/AnalyticsService.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/TimeService.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Engine.h"
#include "shell/EntryPoint.h"

namespace
{
struct LoggingClient : IAnalyticsClient
{
    Task<bool> Start() override { return DoneTask(true); }
    std::string SenderId() const override { return "log"; }
    void LogEvent(const std::string& name, const Parameters& parameters) override
    {
        Logger::Info("Analytics: " + name, Owner::Tag10, parameters, ReportingMethod::LocalOnly);
    }
};
} // namespace

AnalyticsService::AnalyticsService(std::unique_ptr<IAnalyticsClient> client)
    : _client(client ? std::move(client) : std::make_unique<LoggingClient>())
{
}

void AnalyticsService::Init()
{
    if (_status == Status::NotInited) Start().Forget();
}

Task<> AnalyticsService::Start()
{
    _status = Status::Initing;
    const bool hasStarted = co_await _client->Start();
    _status = hasStarted ? Status::Inited : Status::NotInited;
    if (hasStarted)
        SendOnFirstLoad("FirstOpen");
    else
        Logger::Warning("Analytics can't be started", Owner::Tag10);
}

std::string AnalyticsService::GetAnalyticsId() const
{
    return _status == Status::Inited ? _client->SenderId() : "n/a";
}

void AnalyticsService::SendOnFirstLoad(const char* name, const IAnalyticsClient::Parameters& parameters)
{
    if (_status == Status::Inited && EntryPoint::IsFirstLoad()) _client->LogEvent(name, parameters);
}

void AnalyticsService::SendDownloadBundle(const std::string& bundleName, std::int64_t size, double secondsElapsed)
{
    SendOnFirstLoad(
        "download_bundle",
        {{"bundle", bundleName}, {"size", std::to_string(size)}, {"secondsElapsed", std::to_string(secondsElapsed)}});
}

void AnalyticsService::SendLogin(bool isNewAccount)
{
    SendOnFirstLoad(isNewAccount ? "NewGame" : "ReLogin");
    if (isNewAccount) SendOnFirstLoad("Authenticate");
    SendOnFirstLoad("SignIn");
}

void AnalyticsService::SendBundlesLoaded()
{
    SendOnFirstLoad("BundlesLoaded");
}

void AnalyticsService::SendIntroStarted()
{
    SendOnFirstLoad("IntroStarted");
}

void AnalyticsService::SendAttributionInit()
{
    SendOnFirstLoad("MMP_Init");
}

void AnalyticsService::SendRetentionDayEvents(DateTime accountCreationDate)
{
    if (_status != Status::Inited) return;
    constexpr const char* key = "RETENTION_DAYS_SENT";
    auto& preferences = engine::Engine::Current()->Part<engine::Preferences>();
    const int sent = preferences.Integer(key).value_or(0);
    const double days = (TimeService::UTCNow() - accountCreationDate).TotalDays();
    for (const int day : {1, 2})
    {
        if (sent >= day || days < day) continue;
        _client->LogEvent("RD" + std::to_string(day), {});
        preferences.Set(key, day);
        preferences.Save();
    }
}

static Task<TaskResult> StartAnalytics()
{
    ServicesManager::Set<AnalyticsService>(Make<AnalyticsService>())->Init();
    return DoneTask(TaskResult::Success());
}

static const StartStep step{"Analytics", &StartAnalytics, {.after = {"login"}}};
