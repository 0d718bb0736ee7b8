#include "shell/MatchmakingLogService.h"
#include "shell/NetworkLogService.h"

NetworkLogService::NetworkLogService() = default;

void NetworkLogService::StartLog(std::string sessionId)
{
    _sessionId = std::move(sessionId);
    _lines = std::make_shared<NetLogger>(LogVerbosity::LOW, 20000);
}

bool NetworkLogService::IsEnabled() const
{
    return _lines != nullptr;
}

void NetworkLogService::UploadLog(const std::string&)
{
    _lines.reset();
}

LogVerbosity NetworkLogService::Verbosity() const
{
    return LogVerbosity::LOW;
}

void NetworkLogService::Log(std::string_view s, const LogFields& data)
{
    if (_lines) _lines->Log(s, data);
}

void NetworkLogService::LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data)
{
    if (_lines) _lines->LogException(e, s, data);
}

void RemoteSimSocketLogger::Log(std::string_view s, const LogFields& data)
{
    _targetLogger->Log("(" + _connectionId + "): " + std::string(s), data);
}

void RemoteSimSocketLogger::LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data)
{
    _targetLogger->LogException(e, "(" + _connectionId + "): " + std::string(s), data);
}

void MatchmakingLogService::StartLog(std::string lobbyId)
{
    _lobbyId = std::move(lobbyId);
}

void MatchmakingLogService::UploadLogIfNeeded()
{
    _lines.reset();
}

void MatchmakingLogService::Log(std::string_view s, const LogFields& data)
{
    if (_lines) _lines->Log(s, data);
}

void MatchmakingLogService::LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data)
{
    if (_lines) _lines->LogException(e, s, data);
}
