#include "shell/ZorvikTelemetryService.h"

ZorvikTelemetryService::ZorvikTelemetryService(std::unique_ptr<IZorvikTelemetryDataSource> dataSource, std::string,
                                               std::string, std::string)
    : _dataSource(std::move(dataSource))
{
}

ZorvikTelemetryService::~ZorvikTelemetryService() = default;

void ZorvikTelemetryService::PauseSending(bool) {}

void ZorvikTelemetryService::SendCriticalError(const std::string& error, ReportingMethod method)
{
    Logger::Error("Critical Error Encountered", Owner::Tag10, {{"CriticalError", error}}, method);
}

void ZorvikTelemetryService::Send_herobattleactivity(const std::string&, const std::string&, const std::string&,
                                                     const std::string&)
{
}

void ZorvikTelemetryService::Send_installattribution(const std::string&, const std::string&) {}

void ZorvikTelemetryService::Send_launchedfromnotif(const std::string&) {}

void ZorvikTelemetryService::Send_loading(const std::string&, bool, bool) {}

void ZorvikTelemetryService::Send_loginperformance(const LoginPerformance&) {}

void ZorvikTelemetryService::Send_lowmemorywarning(int, int) {}

void ZorvikTelemetryService::Send_mapperformance(const MapPerformance&) {}

void ZorvikTelemetryService::Send_preload(bool, const std::string&, const std::string&) {}

void ZorvikTelemetryService::Send_screenshown(const std::string&, int, bool) {}

void ZorvikTelemetryService::Send_startup(bool, const std::string&, const std::string&) {}

void ZorvikTelemetryService::Send_uiclick(const std::string&, const std::string&, const std::string&) {}

void ZorvikTelemetryService::Send_clientpvpconnect(const std::string&, int, const std::string&, const std::string&,
                                                   const std::string&, int)
{
}
