#include "ZorvikCore/Loggly.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Exceptions.h"
#include "ZorvikCore/Utf8.h"
#include "ZorvikCore/Words.h"
#include <nlohmann/json.hpp>
#include <strings.h>

namespace
{
constexpr double FlushPeriodInSecs = 0.5;
constexpr TimeSpan QuietTime(5 * TimeSpan::TicksPerSecond);
constexpr int MaxLogCount = 100;
constexpr std::size_t MiniStackLength = 64;

struct
{
    std::mutex lock;
    std::shared_ptr<Loggly> sender;
} instance;

// Returns a text as a JSON string. The service's web pages show <br> as a line break.
std::string Quoted(std::string_view text)
{
    std::string shown;
    for (const char c : text)
        if (c == '\n')
            shown += " <br> ";
        else
            shown += c;
    return nlohmann::json(std::move(shown)).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

std::string Member(std::string_view key, std::string_view value)
{
    return Quoted(key) + ":" + Quoted(value);
}

// Returns `"tags": ["ui", "net"]`, or an empty text if there are no tags.
std::string TagsMember(std::string_view tags)
{
    std::string list;
    while (!tags.empty())
    {
        const auto comma = std::min(tags.find(','), tags.size());
        if (comma > 0) list += (list.empty() ? "" : ", ") + Quoted(Trim(tags.substr(0, comma)));
        tags.remove_prefix(std::min(comma + 1, tags.size()));
    }
    return list.empty() ? "" : "\"tags\": [" + list + "]";
}

std::string DataObject(const LogFields& fields)
{
    std::string members;
    for (const auto& [key, value] : fields)
    {
        if (key.empty()) continue;
        const std::string member = strcasecmp(key.c_str(), "tags") == 0 ? TagsMember(value) : Member(key, value);
        if (!member.empty()) members += (members.empty() ? "" : ",") + member;
    }
    return "{" + members + "}";
}
} // namespace

// A log line that waits to be sent.
struct Loggly::LogInfo : QueuedRequestInfo
{
    std::string logString;
    LogType type = LogType::Info;
    Owner owner = Owner::Default;
    std::optional<ExceptionText> exception;
    LogFields fields;
    std::shared_ptr<const LogFields> topLevelFields;
    std::shared_ptr<const LogglySettings> settings;
    int logCount = 1;
    DateTime logTime = DateTime::UtcNow();

    std::string ToRequestData() override
    {
        static constexpr const char* severities[] = {"INFO", "WARN", "ERROR"};
        std::string text = "{" + Member("severity", severities[static_cast<int>(type)]);
        const auto Add = [&text](std::string_view key, std::string_view value) { text += "," + Member(key, value); };
        Add("message", logString);
        Add("timestamp", logTime.ToText());
        Add("clientType", "android");
        Add("deviceType", settings->deviceModel);
        Add("deviceId", settings->deviceId);
        Add("InternetReachability", settings->internetReachability ? settings->internetReachability() : "");
        Add("owner", OwnerName(owner));
        Add("logCount", std::to_string(logCount));
        Add("log_source", "kelto-client");
        Add("os", settings->os);
        if (exception)
        {
            Add("exceptionMessage", exception->message);
            Add("exceptionType", exception->type);
        }
        for (const auto& [key, value] : *topLevelFields) Add(key, value);
        if (!fields.empty()) text += ",\"data\":" + DataObject(fields);
        return text + "}";
    }
};

// Joins the records of a batch: one on each line.
struct Loggly::LogglyBatchBuilder : BatchBuilder
{
    std::string lines;

    void Clear() override { lines.clear(); }
    void AddRequest(const RequestInfo& request) override { lines += (lines.empty() ? "" : "\n") + request.data; }

    std::string BuildData() override { return lines; }
    std::size_t MaxBatchSize() override { return 10; }
    double BatchingDelayInSecs() override { return 3; }
};

void Loggly::Init(LogglySettings settings)
{
    std::lock_guard guard(instance.lock);
    if (instance.sender) return;
    instance.sender = std::make_shared<LiveQueue<Loggly>>(std::move(settings));
    instance.sender->Start();
}

void Loggly::Shutdown()
{
    const auto sender = [] {
        std::lock_guard guard(instance.lock);
        return std::exchange(instance.sender, nullptr);
    }();
    if (sender) sender->Destroy();
}

std::shared_ptr<Loggly> Loggly::Instance()
{
    std::lock_guard guard(instance.lock);
    return instance.sender;
}

Loggly::Loggly(LogglySettings settings)
    : ReliableRequestProcessor(std::make_unique<LogglyBatchBuilder>()),
      _settings(std::make_shared<LogglySettings>(std::move(settings)))
{
    ShouldLog = false;
    _backgroundUpdater = std::thread([this] {
        while (!_flushing.Token().WaitFor(FlushPeriodInSecs)) Flush(DateTime::UtcNow() - QuietTime);
    });
}

Loggly::~Loggly() = default;

void Loggly::Destroy()
{
    _flushing.Cancel();
    if (_backgroundUpdater.joinable()) _backgroundUpdater.join();
    Flush(DateTime::Max());
    ReliableRequestProcessor::Destroy();
}

void Loggly::SetExtraFields(LogFields fields)
{
    auto published = std::make_shared<const LogFields>(std::move(fields));
    std::lock_guard guard(_lock);
    _extraFields = std::move(published);
}

void Loggly::ReportClientMessage(std::string_view logString, LogType type, Owner owner,
                                 const std::exception_ptr& exception, const LogFields& fields)
{
    std::optional<ExceptionText> text;
    std::optional<std::string> miniStack;
    if (exception)
    {
        text = Describe(exception);
        miniStack = Utf16Prefix(text->stack, MiniStackLength);
    }

    std::lock_guard guard(_lock);
    std::unique_ptr<LogInfo> unthrottled;
    auto& info = _throttleActive ? _throttleQueue[{std::string(logString), miniStack}] : unthrottled;
    if (info)
    {
        ++info->logCount;
        info->logTime = DateTime::UtcNow();
        return;
    }
    info = std::make_unique<LogInfo>();
    info->logString = logString;
    info->type = type;
    info->owner = owner;
    info->exception = text;
    info->fields = fields;
    info->topLevelFields = _extraFields;
    info->settings = _settings;
    if (unthrottled) ProcessRequest(std::move(unthrottled));
}

void Loggly::Flush(DateTime quietSince)
{
    std::lock_guard guard(_lock);
    for (auto entry = _throttleQueue.begin(); entry != _throttleQueue.end();)
    {
        auto& info = entry->second;
        const bool due = info->logCount >= MaxLogCount || info->logTime <= quietSince;
        if (due) ProcessRequest(std::move(info));
        entry = due ? _throttleQueue.erase(entry) : std::next(entry);
    }
}

HttpRequest Loggly::MakeWebRequest(const Request& req)
{
    return {"POST", _settings->url, {{"Content-Type", "text/plain"}}, req.data};
}

static void Report(std::string_view text, LogType type, Owner owner, ReportingMethod method, const LogFields& data)
{
    if (method != ReportingMethod::LocalAndRemote) return;
    if (const auto sender = Loggly::Instance()) sender->ReportClientMessage(text, type, owner, nullptr, data);
}

void LogglyLogger::LogInfo(std::string_view info, Owner owner, ReportingMethod method, const LogFields& data)
{
    Report(info, LogType::Info, owner, method, data);
}

void LogglyLogger::LogWarning(std::string_view warning, Owner owner, ReportingMethod method, const LogFields& data)
{
    Report(warning, LogType::Warning, owner, method, data);
}

void LogglyLogger::LogError(std::string_view error, Owner owner, ReportingMethod method, const LogFields& data)
{
    Report(error, LogType::Error, owner, method, data);
}

void LogglyLogger::LogException(const std::exception_ptr& exception, std::string_view error, Owner owner,
                                ReportingMethod, const LogFields& data)
{
    if (const auto sender = Loggly::Instance())
        sender->ReportClientMessage(error, LogType::Error, owner, exception, data);
}
