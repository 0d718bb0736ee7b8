#pragma once
// Events on their way to a server, one in each request. They wait in files until it has them, at most two weeks.
#include "ZorvikCore/ReliableRequestProcessor.h"
#include <atomic>

class TelemetrySender : public ReliableRequestProcessor
{
  public:
    struct Options
    {
        std::string url, folder;
        std::string source; // "telemetry"; for the log
        std::string accessToken;
        bool retriesServerErrors = false;
    };

    // Nothing where there is no address, or none that keeps secrets.
    static std::unique_ptr<TelemetrySender> Make(Options options);

    explicit TelemetrySender(Options options);

    void TrackEvent(std::string json);

    // For developers who look for a fault.
    std::atomic<bool> EnableSending = true, LogSending = false, LogSuccess = false;

  private:
    HttpRequest MakeWebRequest(const Request& req) override;
    int GetMaxRequestAgeInDays() override { return 14; }
    std::string GetRequestDirectoryPath() override { return _options.folder; }
    void RequestComplete(const std::string& id, const std::string& requestData, const std::string& responseData,
                         bool success, float seconds) override;
    void OnLogFailedRequest(const Request& req, const HttpResponse* response, const std::string& headersInfo,
                            bool willRetry, float seconds) override;

    const Options _options;
};

// As JSON has it, with its quotes. Lines are joined.
std::string JsonText(std::string text);
