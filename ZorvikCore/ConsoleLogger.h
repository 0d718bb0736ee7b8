#pragma once
// Writes the log to standard error, for developers:
//
//     18:04:31.250 ERROR Tag10 Screen Load Failed screen_address="ui-screen-home"
//
// An exception is followed by its class, message and stack.
#include "ZorvikCore/Logger.h"

class ConsoleLogger : public ILogger
{
  public:
    void OnDestroy() override {}
    void LogConsole(std::string_view message) override;
    void LogInfo(std::string_view info, Owner owner, ReportingMethod method, const LogFields& data) override;
    void LogWarning(std::string_view warning, Owner owner, ReportingMethod method, const LogFields& data) override;
    void LogError(std::string_view error, Owner owner, ReportingMethod method, const LogFields& data) override;
    void LogException(const std::exception_ptr& exception, std::string_view error, Owner owner, ReportingMethod method,
                      const LogFields& data) override;
};
