#pragma once
// Logging: a message, the owner of the code area, and fields.
//
//     Logger::Error("Screen Load Failed", Owner::Tag10, {{"screen_address", address}});
//     try { ... } catch (const std::exception&)
//     { Logger::Exception(std::current_exception(), "Load failed", Owner::Tag3); }
//
// Thread-safe. Does nothing if no Logger is registered. Lines with LocalAndRemote also go to the log collection.
#include "ZorvikCore/Services.h"
#include <cstdint>
#include <exception>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Whose code area a line belongs to: take the tag of the code around yours, or Default.
enum class Owner : std::int32_t
{
    Default,
    Tag1,
    Tag2,
    Tag3,
    Tag4,
    Tag5,
    Tag6,
    Tag7,
    Tag8,
    Tag9,
    Tag10,
    Tag11
};

std::string_view OwnerName(Owner owner);

enum class ReportingMethod : std::int32_t
{
    LocalOnly,
    LocalAndRemote
};

enum class LogType : std::int32_t
{
    Info,
    Warning,
    Error
};

using LogFields = std::vector<std::pair<std::string, std::string>>;

// A sink for log lines. Several threads may call it at once.
class ILogger
{
  public:
    virtual ~ILogger() = default;
    virtual void OnDestroy() = 0;
    virtual void LogConsole(std::string_view message) = 0;
    virtual void LogInfo(std::string_view info, Owner owner, ReportingMethod method, const LogFields& data) = 0;
    virtual void LogWarning(std::string_view warning, Owner owner, ReportingMethod method, const LogFields& data) = 0;
    virtual void LogError(std::string_view error, Owner owner, ReportingMethod method, const LogFields& data) = 0;
    virtual void LogException(const std::exception_ptr& exception, std::string_view error, Owner owner,
                              ReportingMethod method, const LogFields& data) = 0;
};

class Logger : public Service
{
  public:
    Logger();
    ~Logger() override;

    static void Info(std::string_view info, Owner owner, const LogFields& data = {},
                     ReportingMethod method = ReportingMethod::LocalAndRemote);
    static void Warning(std::string_view warning, Owner owner, const LogFields& data = {},
                        ReportingMethod method = ReportingMethod::LocalAndRemote);
    static void Error(std::string_view error, Owner owner, const LogFields& data = {},
                      ReportingMethod method = ReportingMethod::LocalAndRemote);
    static void Exception(const std::exception_ptr& exception, std::string_view error, Owner owner,
                          const LogFields& data = {}, ReportingMethod method = ReportingMethod::LocalAndRemote);

    // An info line that never goes remote, and is dropped unless SetVerbose has switched such lines on.
    static void Verbose(std::string_view info, Owner owner, const LogFields& data = {});
    static void Console(std::string_view message);

    void AddLogger(std::shared_ptr<ILogger> sink);
    void SetVerbose(bool on, std::optional<Owner> onlyFrom = {});

    // Drops lines whose "tags" field has none of these, given in lower case. The empty tag keeps lines without tags.
    // An empty filter drops nothing.
    void SetTagFilter(std::set<std::string> tags);

    void OnDestroy() override;

  private:
    struct Setup;
    static std::shared_ptr<const Setup> Current();
    template <class Change>
    void Replace(Change change);

    // Never modified: a change replaces it, and threads that are logging keep using the old one.
    std::shared_ptr<const Setup> _setup;
};
