#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Words.h"
#include <algorithm>
#include <array>
#include <mutex>
#include <strings.h>

struct Logger::Setup
{
    std::vector<std::shared_ptr<ILogger>> sinks;
    bool verbose = false;
    std::optional<Owner> verboseOnlyFrom;
    std::set<std::string> tags;

    bool Passes(const LogFields& data) const;
};

namespace
{
std::mutex currentLock;
const Logger* currentLogger = nullptr;
} // namespace

std::string_view OwnerName(Owner owner)
{
    static constexpr std::array<std::string_view, 12> names = {"Default", "Tag1", "Tag2", "Tag3", "Tag4",  "Tag5",
                                                               "Tag6",    "Tag7", "Tag8", "Tag9", "Tag10", "Tag11"};
    const auto number = static_cast<std::size_t>(owner);
    return number < names.size() ? names[number] : "Default";
}

bool Logger::Setup::Passes(const LogFields& data) const
{
    if (tags.empty()) return true;
    const auto field = std::find_if(data.begin(), data.end(),
                                    [](const auto& pair) { return strcasecmp(pair.first.c_str(), "tags") == 0; });
    if (field == data.end()) return tags.contains("");
    std::string_view rest = field->second;
    while (!rest.empty())
    {
        const auto comma = std::min(rest.find(','), rest.size());
        if (comma > 0 && tags.contains(ToLower(Trim(rest.substr(0, comma))))) return true;
        rest.remove_prefix(std::min(comma + 1, rest.size()));
    }
    return false;
}

Logger::Logger() : _setup(std::make_shared<Setup>())
{
    std::lock_guard lock(currentLock);
    currentLogger = this;
}

Logger::~Logger()
{
    std::lock_guard lock(currentLock);
    if (currentLogger == this) currentLogger = nullptr;
}

std::shared_ptr<const Logger::Setup> Logger::Current()
{
    std::lock_guard lock(currentLock);
    return currentLogger ? currentLogger->_setup : nullptr;
}

template <class Change>
void Logger::Replace(Change change)
{
    std::lock_guard lock(currentLock);
    auto setup = std::make_shared<Setup>(*_setup);
    change(*setup);
    _setup = std::move(setup);
}

void Logger::Info(std::string_view info, Owner owner, const LogFields& data, ReportingMethod method)
{
    const auto setup = Current();
    if (!setup || !setup->Passes(data)) return;
    for (const auto& sink : setup->sinks) sink->LogInfo(info, owner, method, data);
}

void Logger::Warning(std::string_view warning, Owner owner, const LogFields& data, ReportingMethod method)
{
    const auto setup = Current();
    if (!setup || !setup->Passes(data)) return;
    for (const auto& sink : setup->sinks) sink->LogWarning(warning, owner, method, data);
}

void Logger::Error(std::string_view error, Owner owner, const LogFields& data, ReportingMethod method)
{
    const auto setup = Current();
    if (!setup || !setup->Passes(data)) return;
    for (const auto& sink : setup->sinks) sink->LogError(error, owner, method, data);
}

void Logger::Exception(const std::exception_ptr& exception, std::string_view error, Owner owner, const LogFields& data,
                       ReportingMethod method)
{
    const auto setup = Current();
    if (!setup || !setup->Passes(data)) return;
    for (const auto& sink : setup->sinks) sink->LogException(exception, error, owner, method, data);
}

void Logger::Verbose(std::string_view info, Owner owner, const LogFields& data)
{
    const auto setup = Current();
    if (!setup || !setup->verbose || owner != setup->verboseOnlyFrom.value_or(owner) || !setup->Passes(data)) return;
    for (const auto& sink : setup->sinks) sink->LogInfo(info, owner, ReportingMethod::LocalOnly, data);
}

void Logger::Console(std::string_view message)
{
    if (const auto setup = Current())
        for (const auto& sink : setup->sinks) sink->LogConsole(message);
}

void Logger::AddLogger(std::shared_ptr<ILogger> sink)
{
    Replace([&](Setup& setup) { setup.sinks.push_back(std::move(sink)); });
}

void Logger::SetVerbose(bool on, std::optional<Owner> onlyFrom)
{
    Replace([&](Setup& setup) {
        setup.verbose = on;
        setup.verboseOnlyFrom = onlyFrom;
    });
}

void Logger::SetTagFilter(std::set<std::string> tags)
{
    Replace([&](Setup& setup) { setup.tags = std::move(tags); });
}

void Logger::OnDestroy()
{
    const auto setup = [this] {
        std::lock_guard lock(currentLock);
        if (currentLogger == this) currentLogger = nullptr;
        return std::exchange(_setup, std::make_shared<Setup>());
    }();
    for (const auto& sink : setup->sinks) sink->OnDestroy();
}
