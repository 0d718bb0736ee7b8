#pragma once
// Sends log lines to the log collection. Each becomes a JSON record in a queue that survives restarts.
//
//     Loggly::Init({.url = bulkAddress, .dataFolder = folder, .deviceModel = model, .deviceId = id, .os = os});
//     Loggly::Instance()->SetThrottleActive(true);
//     Loggly::Instance()->SetExtraFields({{"version", version}, {"install_id", installId}});
//     logger->AddLogger(std::make_shared<LogglyLogger>());
//
// With throttling, repeats of a line are counted and sent as one record, when the line has been quiet for 5 s or was
// seen 100 times. Whatever is unsent at the end is stored and sent by the next run. The sink never logs about itself.
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/ReliableRequestProcessor.h"
#include <map>

class DateTime;

// Facts about the app and its device, for the records.
struct LogglySettings
{
    std::string url;        // the service's address for bulk uploads
    std::string dataFolder; // records wait in its folder "logs"
    std::string deviceModel, deviceId, os;
    // "NotReachable", "ReachableViaCarrierDataNetwork" or "ReachableViaLocalAreaNetwork"; called on other threads.
    std::function<std::string()> internetReachability;
};

class Loggly : public ReliableRequestProcessor
{
  public:
    // Starts the sender. If there is one already, it stays, and the new settings are ignored.
    static void Init(LogglySettings settings);
    static void Shutdown();
    static std::shared_ptr<Loggly> Instance(); // from any thread; null before Init and after Shutdown

    explicit Loggly(LogglySettings settings);
    ~Loggly() override;
    void Destroy() override;

    void SetThrottleActive(bool isActive) { _throttleActive = isActive; }

    // Every record from now on carries these fields, in this order.
    void SetExtraFields(LogFields fields);

    // May be called from any thread.
    void ReportClientMessage(std::string_view logString, LogType type, Owner owner, const std::exception_ptr& exception,
                             const LogFields& fields);

  private:
    struct LogInfo;
    struct LogglyBatchBuilder;

    // Queues the lines that were logged often, or not since `quietSince`.
    void Flush(DateTime quietSince);

    HttpRequest MakeWebRequest(const Request& req) override;
    int GetMaxRequestAgeInDays() override { return 3; }
    std::string GetRequestDirectoryPath() override { return _settings->dataFolder + "/logs"; }
    bool IsReadyForRequests() override { return !_settings->url.empty(); }

    const std::shared_ptr<const LogglySettings> _settings;
    std::atomic<bool> _throttleActive = false;

    std::mutex _lock;
    std::shared_ptr<const LogFields> _extraFields = std::make_shared<LogFields>();
    // Lines that wait for repeats, by message and, for exceptions, the beginning of the stack.
    std::map<std::pair<std::string, std::optional<std::string>>, std::unique_ptr<LogInfo>> _throttleQueue;

    const CancellationSource _flushing;
    std::thread _backgroundUpdater;
};

// Passes lines with LocalAndRemote, and every exception, to Loggly.
class LogglyLogger : public ILogger
{
  public:
    void OnDestroy() override { Loggly::Shutdown(); }
    void LogConsole(std::string_view) override {}
    void LogInfo(std::string_view info, Owner owner, ReportingMethod method, const LogFields& data) override;
    void LogWarning(std::string_view warning, Owner owner, ReportingMethod method, const LogFields& data) override;
    void LogError(std::string_view error, Owner owner, ReportingMethod method, const LogFields& data) override;
    void LogException(const std::exception_ptr& exception, std::string_view error, Owner owner, ReportingMethod method,
                      const LogFields& data) override;
};
