#include "services/account/AccountService.h"
#include "shell/MatchmakingLogService.h"
#include "shell/NetworkLogService.h"
#include "shell/ObjectStore.h"

void NetworkLogService::StartLog(std::string sessionId)
{
    _sessionId = std::move(sessionId);
    _lines = std::make_shared<NetLogger>(LogVerbosity::LOW, 20000);
}

void NetworkLogService::UploadLog(const std::string& sourceCondition)
{
    const auto lines = std::exchange(_lines, nullptr);
    const std::string session = std::exchange(_sessionId, {});
    if (!lines || session.empty()) return;
    ObjectStore::Upload("client_" + The<AccountService>().GetId() + "_" + session + ".txt",
                        "Source Condition: " + sourceCondition + "\nSession Id: " + session + "\n" + lines->GetLog())
        .Forget();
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
    if (_targetLogger) _targetLogger->Log("(" + _connectionId + "): " + std::string(s), data);
}

void RemoteSimSocketLogger::LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data)
{
    if (_targetLogger) _targetLogger->LogException(e, "(" + _connectionId + "): " + std::string(s), data);
}

void MatchmakingLogService::StartLog(std::string lobbyId)
{
    if (!_enabled) _enabled = The<AccountService>().UseExtraLogging();
    if (!*_enabled) return;
    _lobbyId = std::move(lobbyId);
    _lines = std::make_shared<NetLogger>(LogVerbosity::LOW, 1000);
}

void MatchmakingLogService::UploadLogIfNeeded()
{
    const auto lines = std::exchange(_lines, nullptr);
    const std::string lobby = std::exchange(_lobbyId, {});
    if (!lines || lobby.empty()) return;
    ObjectStore::Upload("matchmaking_" + The<AccountService>().GetId() + "_" + lobby + ".txt",
                        "Lobby Id: " + lobby + "\n" + lines->GetLog())
        .Forget();
}

void MatchmakingLogService::Log(std::string_view s, const LogFields& data)
{
    if (_lines) _lines->Log(s, data);
}

void MatchmakingLogService::LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data)
{
    if (_lines) _lines->LogException(e, s, data);
}
