#pragma once
// Logs what happens on the connection of one match between players. If the match ends because the connection was lost,
// the log is uploaded.
//
//     log->StartLog(sessionId);
//     const auto logger = std::make_shared<RemoteSimSocketLogger>(log->Lines(), std::to_string(connectionNumber));
//     ...
//     log->UploadLog("Failed to maintain connection.");
//
// Main thread only; other threads write to Lines(), which they may keep.
#include "ZorvikCore/NetLogger.h"
#include "ZorvikCore/Services.h"

class NetworkLogService : public Service, public INetLogger
{
  public:
    void StartLog(std::string sessionId); // drops an earlier log
    bool IsEnabled() const { return _lines != nullptr; }
    void UploadLog(const std::string& sourceCondition); // and ends the log; doesn't wait

    LogVerbosity Verbosity() const override { return LogVerbosity::LOW; }
    void Log(std::string_view s, const LogFields& data = {}) override;
    void LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data = {}) override;

    std::shared_ptr<INetLogger> Lines() const { return _lines; } // null while there is no log

  private:
    std::shared_ptr<NetLogger> _lines;
    std::string _sessionId;
};

// Prefixes each line with the number of its connection.
class RemoteSimSocketLogger : public INetLogger
{
  public:
    RemoteSimSocketLogger(std::shared_ptr<INetLogger> targetLogger, std::string connectionId,
                          LogVerbosity verbosity = LogVerbosity::HIGH)
        : _targetLogger(std::move(targetLogger)), _connectionId(std::move(connectionId)), _verbosity(verbosity)
    {
    }

    LogVerbosity Verbosity() const override { return _verbosity; }
    void Log(std::string_view s, const LogFields& data = {}) override;
    void LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data = {}) override;

  private:
    const std::shared_ptr<INetLogger> _targetLogger; // may be null
    const std::string _connectionId;
    const LogVerbosity _verbosity;
};
