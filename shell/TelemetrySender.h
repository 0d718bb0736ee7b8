#pragma once
// Sends events to a server, one per request. They are kept in files until it has received them, for at most two weeks.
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

    // Returns null without an address, or with one that isn't secure.
    static std::unique_ptr<TelemetrySender> Make(Options options);

    explicit TelemetrySender(Options options);

    void TrackEvent(std::string json);

    // For debugging.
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

// Returns the text as a JSON string, with its quotes. Line breaks become spaces.
std::string JsonText(std::string text);
