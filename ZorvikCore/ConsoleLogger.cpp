#include "ZorvikCore/ConsoleLogger.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Exceptions.h"
#include <algorithm>
#include <system_error>

ConsoleLogger::ConsoleLogger(const std::filesystem::path& file) : _out(std::fopen(file.c_str(), "we"))
{
    if (!_out) throw std::system_error(errno, std::generic_category(), file);
    std::setvbuf(_out, nullptr, _IOLBF, BUFSIZ); // writes each line at once, so none is lost in a crash
}

ConsoleLogger::~ConsoleLogger()
{
    if (_out != stderr) std::fclose(_out);
}

// Writes in one piece, since several threads log. Replaces control characters, as from a damaged file: they would make
// grep skip the log.
void ConsoleLogger::Write(std::string text)
{
    std::ranges::replace_if(text, [](unsigned char c) { return c < ' ' && c != '\n' && c != '\t'; }, '.');
    text += '\n';
    std::fwrite(text.data(), 1, text.size(), _out);
}

static std::string Line(const char* severity, std::string_view message, Owner owner, const LogFields& data)
{
    std::string line = DateTime::Now().ToText().substr(11, 12) + " " + severity + " ";
    line.append(OwnerName(owner)).append(" ").append(message);
    for (const auto& [key, value] : data) line += " " + key + "=\"" + value + "\"";
    return line;
}

void ConsoleLogger::LogConsole(std::string_view message)
{
    Write(std::string(message));
}

void ConsoleLogger::LogInfo(std::string_view info, Owner owner, ReportingMethod, const LogFields& data)
{
    Write(Line("INFO", info, owner, data));
}

void ConsoleLogger::LogWarning(std::string_view warning, Owner owner, ReportingMethod, const LogFields& data)
{
    Write(Line("WARN", warning, owner, data));
}

void ConsoleLogger::LogError(std::string_view error, Owner owner, ReportingMethod, const LogFields& data)
{
    Write(Line("ERROR", error, owner, data));
}

void ConsoleLogger::LogException(const std::exception_ptr& exception, std::string_view error, Owner owner,
                                 ReportingMethod, const LogFields& data)
{
    Write(Line("ERROR", error, owner, data) + "\n" + Describe(exception).Whole());
}

void ComplaintLogger::LogWarning(std::string_view warning, Owner, ReportingMethod, const LogFields& data)
{
    std::string line(warning);
    for (const auto& [key, value] : data) line += "  " + key + ": " + value;
    const std::lock_guard guard(_lock);
    if (_shown.insert(line).second) std::fprintf(stderr, "%s\n", line.c_str());
}

void ComplaintLogger::LogError(std::string_view error, Owner owner, ReportingMethod method, const LogFields& data)
{
    LogWarning(error, owner, method, data);
}

void ComplaintLogger::LogException(const std::exception_ptr& exception, std::string_view error, Owner owner,
                                   ReportingMethod method, const LogFields& data)
{
    LogFields all = data;
    all.emplace_back("exception", Describe(exception).message);
    LogWarning(error, owner, method, all);
}
