#include "shell/NqtTelemetryService.h"

NqtTelemetryService::NqtTelemetryService(std::unique_ptr<INqtTelemetryDataSource> dataSource, std::string, std::string,
                                         std::string)
    : _dataSource(std::move(dataSource))
{
}

NqtTelemetryService::~NqtTelemetryService() = default;

void NqtTelemetryService::PauseSending(bool) {}

void NqtTelemetryService::Send_CONNECT(const std::string&, bool) {}

bool NqtTelemetryService::Send_PROGRESS_FINISH(const Progress&)
{
    return false;
}

void nqtProgressEvents::SendEvent(ProgressType) {}

void nqtProgressEvents::SendLogin(bool) {}
