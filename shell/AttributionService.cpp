#include "shell/AttributionService.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Words.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Engine.h"
#include "services/account/AccountEvents.h"
#include "services/account/AccountService.h"
#include "shell/AnalyticsService.h"
#include "shell/NqtTelemetryService.h"
#include "shell/ZorvikTelemetryService.h"
#include <nlohmann/json.hpp>

namespace
{
struct LoggingClient : IAttributionClient
{
    void Start(Delegate<void(const std::string&)>, Delegate<void(const std::string&)>) override
    {
        Logger::Info("Attribution: started", Owner::Tag10, {}, ReportingMethod::LocalOnly);
    }
    void SetCustomerUserId(const std::string&) override {}
};

constexpr const char* networkKey = "AF_LAST_NET";
constexpr const char* campaignKey = "AF_LAST_CAMP";

std::string TextOf(const nlohmann::json& data, const char* key, const char* otherwise)
{
    const auto found = data.find(key);
    if (found == data.end() || found->is_null()) return otherwise;
    return found->is_string() ? found->get<std::string>() : found->dump();
}
} // namespace

AttributionService::AttributionService(std::unique_ptr<IAttributionClient> client)
    : _client(client ? std::move(client) : std::make_unique<LoggingClient>())
{
}

void AttributionService::Start()
{
    using Told = Delegate<void(const std::string&)>;
    _client->Start(Told::To<&AttributionService::OnConversionData>(this),
                   Told::To<&AttributionService::OnConversionFailed>(this));
    if (auto* analytics = ServicesManager::Get<AnalyticsService>()) analytics->SendAttributionInit();
    nqtProgressEvents::SendEvent(ProgressType::MMP_Init);
}

void AttributionService::OnConversionData(const std::string& conversionData)
{
    const auto data = nlohmann::json::parse(conversionData, nullptr, false);
    if (!data.is_object())
    {
        Logger::Warning("The attribution data can't be read", Owner::Tag10);
        return OnConversion("", "Organic");
    }
    OnConversion(TextOf(data, "campaign", ""), TextOf(data, "media_source", "Organic"));
}

void AttributionService::OnConversionFailed(const std::string& error)
{
    Logger::Warning("There are no attribution data", Owner::Tag10, {{"error", error}});
}

void AttributionService::OnConversion(std::string campaign, std::string network)
{
    _lastCampaign = std::move(campaign);
    _lastNetwork = std::move(network);
    const auto* account = ServicesManager::Get<AccountService>();
    if (account && account->IsInitied())
        FinishConversion();
    else if (!std::exchange(_isWaiting, true))
        AccountInitialized::RegisterListener<&AttributionService::OnAccountInited>(this);
}

void AttributionService::OnAccountInited()
{
    AccountInitialized::UnregisterListener<&AttributionService::OnAccountInited>(this);
    _isWaiting = false;
    FinishConversion();
}

void AttributionService::FinishConversion()
{
    auto& preferences = engine::Engine::Current()->Part<engine::Preferences>();
    const auto isStored = [&](const char* key, const std::string& value) {
        return ToLower(preferences.Text(key).value_or("")) == ToLower(value);
    };
    if (isStored(networkKey, _lastNetwork) && isStored(campaignKey, _lastCampaign)) return;
    auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>();
    const auto* account = ServicesManager::Get<AccountService>();
    if (!telemetry || !account) return;
    _client->SetCustomerUserId("00000000" + account->GetId());
    telemetry->Send_installattribution(_lastNetwork, _lastCampaign);
    preferences.Set(networkKey, _lastNetwork);
    preferences.Set(campaignKey, _lastCampaign);
    preferences.Save();
}

static Task<TaskResult> StartAttribution()
{
    ServicesManager::Set<AttributionService>(Make<AttributionService>())->Start();
    return DoneTask(TaskResult::Success());
}

static const StartStep step{"Attribution", &StartAttribution, {.after = {"Analytics"}}};
