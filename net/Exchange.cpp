// Sends a request until it is answered, and reads the answer.
#include "KeltoNetworking/Gzip.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/WebRequestSender.h"
#include "net/ConnectionEvents.h"
#include "net/QueuedRequest.h"
#include "net/ServerCommunicator.h"
#include "net/StateUpdates.h"
#include <algorithm>

using namespace gamemsg;

namespace net
{
namespace
{
constexpr int mostRetries = 3;

double SecondsBeforeRetry(int failedAttempt)
{
    return std::min(0.6 * (1 << std::min(failedAttempt, 4)), 5.0);
}

struct Attempt
{
    double sentAt = Clock::Seconds();
    DateTime sentOn = DateTime::UtcNow();
    std::shared_ptr<const HttpResponse> response; // null without a reply
    std::string exception = "none";
    bool isSslIssue = false;
};

// Sends a request. The idempotency key lets the server recognize a repeated one that it has already answered.
Task<Attempt> Post(std::string url, std::vector<std::uint8_t> bytes, std::string key)
{
    HttpRequest request{
        "POST", std::move(url), {{"Content-Type", "application/octet-stream"}, {"Idempotency-Key", std::move(key)}}};
    request.body.assign(bytes.begin(), bytes.end());
    request.sizeLimit = maxMessageSize;
    Attempt attempt;
    try
    {
        attempt.response = co_await WebRequestSender::SendHttpRequest(std::move(request));
        if (!attempt.response) attempt.exception = "there is no HTTP client";
    }
    catch (const HttpFailure& failure)
    {
        attempt.exception = failure.what();
        attempt.isSslIssue = failure.reason == HttpFailure::Reason::NoSecureChannel;
    }
    co_return attempt;
}

std::shared_ptr<ResponseT> ReadEnvelope(const std::string& body)
{
    const std::span bytes(reinterpret_cast<const std::uint8_t*>(body.data()), body.size());
    const auto unpacked = Gunzip(bytes);
    return ParseMessage<ResponseT>(unpacked ? std::span(*unpacked) : bytes);
}

// Returns the seconds that an exchange took, and logs a slow one.
double MeasureExchange(const QueuedRequest& request, double start)
{
    const double seconds = Clock::Seconds() - start;
    if (seconds > 1)
        Logger::Info("Slow network message", Owner::Default,
                     {{"seconds", Format("{0}", seconds)}, {"requestType", request.TypeNumber()}},
                     ReportingMethod::LocalOnly);
    return seconds;
}
} // namespace

Task<SendResult> ServerCommunicator::SendHttpMessage(RequestPtr request)
{
    const RequestT& message = request->RequestMessage;
    const std::string& address = _settings.gameServerAddress;
    const double firstSendTime = Clock::Seconds();
    const SendResult unanswered{.hadConnectionIssue = true};
    int lastStatus = 300; // stands for no reply
    for (int retry = 0;; retry++)
    {
        if (!KeepsSecrets(address))
        {
            Logger::Error("The game server has no address, or none that keeps secrets", Owner::Default,
                          {{"url", address}});
            co_return unanswered;
        }
        if (!request->IsOutOfOrder()) NetworkSendRequest::Fire(message);
        const Attempt attempt = co_await GoOnAfter{Post(address + "msg", PackMessage(message), request->Key)};
        if (request->IsForgotten()) co_return unanswered;
        const HttpResponse* response = attempt.response.get();
        if (response) lastStatus = response->status;

        LogFields fields{{"requestId", std::to_string(message.RequestId)},
                         {"messageType", request->TypeName()},
                         {"type", request->TypeName()},
                         {"totalSeconds", Format("{0}", Clock::Seconds() - firstSendTime)},
                         {"exception", attempt.exception},
                         {"isSslIssue", attempt.isSslIssue ? "true" : "false"},
                         {"responseCode", std::to_string(lastStatus)}};
        if (response && response->IsSuccess())
        {
            ChangeDelayedMessageStatus(false);
            fields.emplace_back("retry", std::to_string(retry));
            if (retry > 0) Logger::Info("server request recovered", Owner::Default, fields);
            co_return co_await GoOnAfter{
                ProcessResponse(request, attempt.response, firstSendTime, attempt.sentAt, attempt.sentOn)};
        }

        if (IsBeingReplaced() && !request->IsOutOfOrder()) co_return unanswered; // the next communicator repeats it
        if (retry == 0 && response)
        {
            fields.insert(fields.end(), {{"reason", response->reason}, {"url", address}});
            Logger::Error("server request failed", Owner::Default, fields);
        }
        if (retry == mostRetries) ChangeDelayedMessageStatus(true);
        if (retry >= mostRetries && !(_retryNetworkErrorsInfinitely && Alive()))
        {
            fields.emplace_back("retries", std::to_string(retry));
            fields.emplace_back("isInfiniteRetry", Format("{0}", _retryNetworkErrorsInfinitely));
            Logger::Info("server request failed after retries", Owner::Default, fields);
            RememberNetworkIssue(NetworkIssueStatus::Disconnected);
            MeasureExchange(*request, firstSendTime);
            _numRequestsWithoutResponses++;
            co_return unanswered;
        }
        co_await GoOnAfter{Delay(SecondsBeforeRetry(retry))};
    }
}

Task<SendResult> ServerCommunicator::ProcessResponse(RequestPtr request, std::shared_ptr<const HttpResponse> response,
                                                     double start, double sentAt, DateTime sentOn)
{
    const double seconds = MeasureExchange(*request, start);
    SendResult result;
    const std::string bytes = std::to_string(response->body.size());
    LogFields fields{{"requestId", std::to_string(request->RequestMessage.RequestId)},
                     {"responseCode", std::to_string(response->status)},
                     {"noResponseTotal", std::to_string(_numRequestsWithoutResponses)},
                     {"avgResponseMS", CalcAverageResponseDelayMSLogString()}};
    _numRequestsWithResponses++;
    _requestResponseDelayTotalSeconds += static_cast<float>(seconds);

    const auto envelope = ReadEnvelope(response->body);
    if (!envelope)
    {
        fields.emplace_back("requestType", request->TypeNumber());
        fields.emplace_back("responseBytes", bytes);
        Logger::Error(response->body.empty() ? "Zero byte response" : "Failed to parse response", Owner::Default,
                      fields);
        co_return result;
    }
    NetworkReceiveResponse::Fire(*envelope);
    co_await GoOnAfter{ProcessResponseUpdates(envelope->Updates, request)};
    if (request->IsForgotten()) co_return result;

    if (envelope->MessageType == request->ExpectedResponseType->id)
    {
        result.response = request->ExpectedResponseType->parse(envelope->MessageData);
        if (!result.response)
        {
            fields.emplace_back("location", "2");
            Logger::Error("Failed to parse protobuf message", Owner::Default, fields);
        }
        CheckForTransactionRewards(*request->ExpectedResponseType, result.response.get());
        if (request->ExpectedResponseType == &MessageTypeOf<PingResponseT>() && result.response)
            UpdateTimeSkew(sentAt, sentOn, response->arrivedAt,
                           static_cast<const PingResponseT*>(result.response.get())->TimeStamp);
        co_return result;
    }

    if (envelope->MessageType == MessageTypeOf<FailedResponseT>().id)
        if (const auto failed = ParseMessage<FailedResponseT>(envelope->MessageData)) result.failure = failed->Reason;
    fields.emplace_back("bytes", bytes);
    fields.emplace_back("expectedRequestType", request->ExpectedResponseType->name);
    fields.emplace_back("requestType", Messages().GetMessageName(envelope->MessageType));
    fields.emplace_back("reason", result.failure ? EnumNameFailureReason(*result.failure) : "");
    if (result.failure == FailureReason::ErrorNotLoggedIn)
        Logger::Info("user wasn't logged in for request", Owner::Default, fields);
    else
        Logger::Error("unexpected server response", Owner::Default, fields);
    co_return result;
}

// Compares the device's clock with the server's. The measured time excludes earlier attempts, and the time that the
// main thread was busy after the reply arrived.
void ServerCommunicator::UpdateTimeSkew(double sentAt, DateTime sentOn, double arrivedAt, const Text& serverTimestamp)
{
    // While a phone sleeps, only its calendar advances, so the age of a reply that is read afterwards isn't known.
    const double since = Clock::Seconds() - sentAt, bySleep = (DateTime::UtcNow() - sentOn).TotalSeconds() - since;
    if (arrivedAt - sentAt > 10 || std::abs(bySleep) > 1) return;
    const auto totalRequestTimeMs = static_cast<std::int64_t>((arrivedAt - sentAt) * 1000);
    const DateTime deviceTime = DateTime::UtcNow() - TimeSpan::FromSeconds(Clock::Seconds() - arrivedAt);
    std::int64_t fileTime = 0;
    if (!StandardParser::ParseLong(serverTimestamp, fileTime)) return;
    const DateTime serverTime =
        DateTime::FromFileTime(fileTime) + TimeSpan::FromMilliseconds(static_cast<double>(totalRequestTimeMs / 2));
    const TimeSpan skew = deviceTime - serverTime;
    if (std::exchange(_timeSkew, skew) == skew) return;
    if (const auto* time = ServicesManager::Get<TimeService>()) TimeOffsetChangedEvent::Fire(time->GetTimeOffset());
}

void ServerCommunicator::ChangeDelayedMessageStatus(bool isDelayed)
{
    if (std::exchange(_hasDelayedMessage, isDelayed) != isDelayed) NetworkMessageDelayedStatusChanged::Fire(isDelayed);
}

std::string ServerCommunicator::CalcAverageResponseDelayMSLogString() const
{
    const float count = static_cast<float>(std::max(_numRequestsWithResponses, 1));
    return Format("{0:N0}", _requestResponseDelayTotalSeconds / count * 1000);
}
} // namespace net
