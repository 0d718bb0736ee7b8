#include "shell/AnalyticsService.h"

AnalyticsService::AnalyticsService(std::unique_ptr<IAnalyticsClient> client) : _client(std::move(client)) {}

void AnalyticsService::Init() {}

std::string AnalyticsService::GetAnalyticsId() const
{
    return "n/a";
}

void AnalyticsService::SendDownloadBundle(const std::string&, std::int64_t, double) {}

void AnalyticsService::SendLogin(bool) {}

void AnalyticsService::SendBundlesLoaded() {}

void AnalyticsService::SendIntroStarted() {}

void AnalyticsService::SendAttributionInit() {}

void AnalyticsService::SendRetentionDayEvents(DateTime) {}
