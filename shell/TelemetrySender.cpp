#include "shell/TelemetrySender.h"
#include "ZorvikCore/Logger.h"
#include <algorithm>
#include <nlohmann/json.hpp>

namespace
{
struct QueuedEvent : ReliableRequestProcessor::QueuedRequestInfo
{
    std::string json;
    explicit QueuedEvent(std::string text) : json(std::move(text)) {}
    std::string ToRequestData() override { return std::move(json); }
};

struct OneByOne : ReliableRequestProcessor::BatchBuilder
{
    std::string data;
    void Clear() override {}
    void AddRequest(const ReliableRequestProcessor::RequestInfo& request) override { data = request.data; }
    std::string BuildData() override { return data; }
    std::size_t MaxBatchSize() override { return 1; }
    double BatchingDelayInSecs() override { return 0.5; }
};
} // namespace

std::unique_ptr<TelemetrySender> TelemetrySender::Make(Options options)
{
    if (options.url.empty()) return nullptr;
    if (!KeepsSecrets(options.url))
    {
        Logger::Error("The address doesn't keep secrets and isn't used", Owner::Tag10, {{"source", options.source}});
        return nullptr;
    }
    auto sender = std::make_unique<LiveQueue<TelemetrySender>>(std::move(options));
    sender->Start();
    return sender;
}

TelemetrySender::TelemetrySender(Options options)
    : ReliableRequestProcessor(std::make_unique<OneByOne>()), _options(std::move(options))
{
    if (_options.retriesServerErrors) AddCommonHttpCodesToRetry();
}

void TelemetrySender::TrackEvent(std::string json)
{
    if (EnableSending) ProcessRequest(std::make_unique<QueuedEvent>(std::move(json)));
}

HttpRequest TelemetrySender::MakeWebRequest(const Request& req)
{
    HttpRequest request{"POST", _options.url, {{"Content-Type", "application/json"}}, req.data};
    if (!_options.accessToken.empty()) request.headers.emplace_back("Authorization", "Bearer " + _options.accessToken);
    if (LogSending)
        Logger::Info("Zorvik Telemetry Request", Owner::Tag10, {{"url", _options.url}, {"requestData", req.data}},
                     ReportingMethod::LocalOnly);
    return request;
}

void TelemetrySender::RequestComplete(const std::string&, const std::string& requestData, const std::string&,
                                      bool success, float seconds)
{
    if (LogSuccess)
        Logger::Info("telemetry success", Owner::Tag10,
                     {{"success", success ? "True" : "False"},
                      {"request_data", requestData},
                      {"duration", std::to_string(seconds)}});
}

void TelemetrySender::OnLogFailedRequest(const Request& req, const HttpResponse* response,
                                         const std::string& headersInfo, bool willRetry, float seconds)
{
    if (!response) return; // the server wasn't reached: not worth a warning
    Logger::Warning(willRetry ? "Failed to send request" : "Failed to send request, will retry later.", Owner::Tag10,
                    {{"ids", BuildRequestIdsString(req.requestIDs)},
                     {"eurl", _options.url},
                     {"headers", headersInfo},
                     {"httpStatusCode", HttpStatusName(response->status)},
                     {"requestData", req.data},
                     {"duration", std::to_string(seconds)},
                     {"source", _options.source}});
}

std::string JsonText(std::string text)
{
    std::ranges::replace(text, '\n', ' ');
    return nlohmann::json(text).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}
