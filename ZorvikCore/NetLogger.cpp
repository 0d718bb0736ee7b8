#include "ZorvikCore/NetLogger.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Exceptions.h"
#include "ZorvikCore/Utf8.h"

namespace
{
constexpr std::size_t ExceptionMaxChar = 200;

// Returns the time of day in UTC, without leading zeros: 9.5.3.7
std::string GetLogTime()
{
    const DateTime now = DateTime::UtcNow();
    return std::to_string(now.Hour()) + '.' + std::to_string(now.Minute()) + '.' + std::to_string(now.Second()) + '.' +
           std::to_string(now.Millisecond());
}
} // namespace

void NetLogger::Log(std::string_view s, const LogFields& data)
{
    Add(s, data, {});
}

void NetLogger::LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data)
{
    const std::string text = Describe(e).Whole();
    Add(s, data, "\n\nException: " + std::string(Utf16Prefix(text, ExceptionMaxChar)) + "\n");
}

void NetLogger::Add(std::string_view s, const LogFields& data, const std::string& exception)
{
    std::lock_guard guard(_lock);
    std::string& line = _logLines.emplace_back(GetLogTime());
    line.append(": ").append(s);
    if (!data.empty()) line += ", data: ";
    for (const auto& [key, value] : data) line.append(key).append(": ").append(value).append(", ");
    line += exception;
    if (_logLines.size() > _logLength) _logLines.pop_front();
}

std::string NetLogger::GetLog()
{
    std::lock_guard guard(_lock);
    std::string text = "\n"; // an empty header line
    for (const std::string& line : _logLines) text.append(line) += '\n';
    _logLines.clear();
    return text;
}
