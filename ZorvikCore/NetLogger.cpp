#include "ZorvikCore/NetLogger.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Exceptions.h"

namespace
{
constexpr int ExceptionMaxChar = 200;

// Hour, minute, second and millisecond without leading zeros: 9.5.3.7
std::string GetLogTime()
{
    const std::int64_t ms = Clock::UtcTicks() / 10'000;
    const auto part = [](std::int64_t number) { return std::to_string(number); };
    return part(ms / 3'600'000 % 24) + '.' + part(ms / 60'000 % 60) + '.' + part(ms / 1000 % 60) + '.' +
           part(ms % 1000);
}

// Never ends inside a character.
std::string_view FirstCharacters(std::string_view text, int count)
{
    std::size_t end = 0;
    for (; end < text.size(); end++)
        if ((text[end] & 0xC0) != 0x80 && count-- == 0) break;
    return text.substr(0, end);
}
} // namespace

void NetLogger::Log(std::string_view s, const LogFields& data)
{
    Add(s, data, {});
}

void NetLogger::LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data)
{
    const std::string text = Describe(e).Whole();
    Add(s, data, "\n\nException: " + std::string(FirstCharacters(text, ExceptionMaxChar)) + "\n");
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
    std::string text = "\n"; // the header is empty
    for (const std::string& line : _logLines) text.append(line) += '\n';
    _logLines.clear();
    return text;
}
