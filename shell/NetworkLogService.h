#pragma once
// What happened on the connection of one match between players. When the match ends because the connection was lost,
// the makers get it.
//
//     const auto logger = std::make_shared<RemoteSimSocketLogger>(log, std::to_string(connectionNumber));
//
// Logging is for any thread, the rest for the main one.
#include "ZorvikCore/NetLogger.h"
#include "ZorvikCore/Services.h"

class NetworkLogService : public Service, public INetLogger
{
  public:
    NetworkLogService();

    void StartLog(std::string sessionId); // drops what an earlier one had
    bool IsEnabled() const;
    void UploadLog(const std::string& sourceCondition); // nobody waits for it

    LogVerbosity Verbosity() const override;
    void Log(std::string_view s, const LogFields& data = {}) override;
    void LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data = {}) override;

    // The lines themselves: for threads, which may outlive the service.
    std::shared_ptr<INetLogger> Lines() const { return _lines; }

  private:
    std::shared_ptr<NetLogger> _lines;
    std::string _sessionId;
};

// Begins each line with the number of its connection.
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
    const std::shared_ptr<INetLogger> _targetLogger;
    const std::string _connectionId;
    const LogVerbosity _verbosity;
};
