#pragma once
// Writes the log to standard error or to a file, for developers:
//
//     18:04:31.250 ERROR Tag10 Screen Load Failed screen_address="ui-screen-home"
//
// An exception is followed by its class, message and stack.
#include "ZorvikCore/Logger.h"
#include <cstdio>
#include <filesystem>
#include <mutex>
#include <set>

class ConsoleLogger : public ILogger
{
  public:
    ConsoleLogger() = default;
    explicit ConsoleLogger(const std::filesystem::path& file); // overwrites it; throws if it can't be written
    ~ConsoleLogger() override;

    void OnDestroy() override {}
    void LogConsole(std::string_view message) override;
    void LogInfo(std::string_view info, Owner owner, ReportingMethod method, const LogFields& data) override;
    void LogWarning(std::string_view warning, Owner owner, ReportingMethod method, const LogFields& data) override;
    void LogError(std::string_view error, Owner owner, ReportingMethod method, const LogFields& data) override;
    void LogException(const std::exception_ptr& exception, std::string_view error, Owner owner, ReportingMethod method,
                      const LogFields& data) override;

  private:
    void Write(std::string text);

    std::FILE* _out = stderr;
};

// Shows only warnings and errors, each once, to a developer who tries out a change:
//
//     An asset has a mistake  address: row-mail  problem: Title/ZorvikText.Txt: unknown (did you mean Text?)
class ComplaintLogger : public ILogger
{
  public:
    void OnDestroy() override {}
    void LogConsole(std::string_view) override {}
    void LogInfo(std::string_view, Owner, ReportingMethod, const LogFields&) override {}
    void LogWarning(std::string_view warning, Owner owner, ReportingMethod method, const LogFields& data) override;
    void LogError(std::string_view error, Owner owner, ReportingMethod method, const LogFields& data) override;
    void LogException(const std::exception_ptr& exception, std::string_view error, Owner owner, ReportingMethod method,
                      const LogFields& data) override;

  private:
    std::mutex _lock;
    std::set<std::string> _shown;
};
