#pragma once
// Keeps the log of network traffic in memory, to be taken out as one text when something went wrong.
//
//     NetLogger log(LogVerbosity::LOW, 1000);            // keeps the latest 1000 lines
//     log.Log("Connected to lobby", {{"server", address}});
//     Upload(log.GetLog());                              // the log is empty afterwards
//
// Thread-safe.
#include "ZorvikCore/Logger.h"
#include <deque>
#include <mutex>

enum class LogVerbosity : std::int32_t
{
    LOW,
    HIGH
};

class INetLogger
{
  public:
    virtual ~INetLogger() = default;
    virtual LogVerbosity Verbosity() const = 0;
    virtual void Log(std::string_view s, const LogFields& data = {}) = 0;
    virtual void LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data = {}) = 0;
};

class NetLogger : public INetLogger
{
  public:
    NetLogger(LogVerbosity verbosity, std::size_t maxLines) : _verbosity(verbosity), _logLength(maxLines) {}

    LogVerbosity Verbosity() const override { return _verbosity; }
    void Log(std::string_view s, const LogFields& data = {}) override;
    void LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data = {}) override;

    std::string GetLog();

  private:
    void Add(std::string_view s, const LogFields& data, const std::string& exception);

    const LogVerbosity _verbosity;
    const std::size_t _logLength;
    std::mutex _lock;
    std::deque<std::string> _logLines;
};
