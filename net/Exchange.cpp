// One request, sent until it is answered, and what the answer says.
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
#include "net/SessionResume.h"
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

std::shared_ptr<ResponseT> ReadEnvelope(const std::string& body)
{
    const std::span bytes(reinterpret_cast<const std::uint8_t*>(body.data()), body.size());
    const auto unpacked = Gunzip(bytes);
    return ParseMessage<ResponseT>(unpacked ? std::span(*unpacked) : bytes);
}
} // namespace

Task<SendResult> ServerCommunicator::SendHttpMessage(RequestPtr request)
{
    const RequestT& message = request->RequestMessage;
    const double firstSendTime = Clock::Seconds();
    SendResult result{.hadConnectionIssue = true};
    for (int attempt = 0;; attempt++)
    {
        if (!KeepsSecrets(_settings.gameServerAddress))
        {
            Logger::Error("The game server has no address, or none that keeps secrets", Owner::Default,
                          {{"url", _settings.gameServerAddress}});
            result.statusCode = 303;
            co_return result;
        }
        if (!request->IsOutOfOrder()) NetworkSendRequest::Fire(message);

        const auto bytes = PackMessage(message);
        std::shared_ptr<const HttpResponse> response;
        std::string exception = "none";
        try
        {
            response = co_await GoOnAfter{
                WebRequestSender::SendHttpRequest({.method = "POST",
                                                   .url = _settings.gameServerAddress + "msg",
                                                   .headers = {{"Content-Type", "application/octet-stream"}},
                                                   .body = {bytes.begin(), bytes.end()},
                                                   .sizeLimit = maxMessageSize})};
        }
        catch (const HttpFailure& failure)
        {
            exception = failure.what();
        }
        if (response) result.statusCode = response->status;

        LogFields fields{{"requestId", std::to_string(message.RequestId)},
                         {"type", request->TypeName()},
                         {"totalSeconds", Format("{0}", Clock::Seconds() - firstSendTime)}};
        if (response && response->IsSuccess())
        {
            ChangeDelayedMessageStatus(false);
            if (attempt > 0)
            {
                fields.emplace_back("retry", std::to_string(attempt));
                Logger::Info("server request recovered", Owner::Default, fields);
            }
            co_return co_await GoOnAfter{ProcessResponse(request, response)};
        }

        fields.emplace_back("responseCode", std::to_string(result.statusCode));
        if (attempt == 0 && response)
        {
            fields.emplace_back("reason", response->reason);
            fields.emplace_back("url", _settings.gameServerAddress);
            Logger::Error("server request failed", Owner::Default, fields);
        }
        if (attempt == mostRetries) ChangeDelayedMessageStatus(true);
        if (IsBeingReplaced() && !request->IsOutOfOrder()) co_return result; // the next one sends it
        if (attempt >= mostRetries && !_retryNetworkErrorsInfinitely)
        {
            fields.emplace_back("exception", exception);
            fields.emplace_back("retries", std::to_string(attempt));
            Logger::Info("server request failed after retries", Owner::Default, fields);
            RememberNetworkIssue(NetworkIssueStatus::Disconnected);
            _numRequestsWithoutResponses++;
            co_return result;
        }
        co_await GoOnAfter{Delay(SecondsBeforeRetry(attempt))};
    }
}

Task<SendResult> ServerCommunicator::ProcessResponse(RequestPtr request, std::shared_ptr<const HttpResponse> response)
{
    const double seconds = Clock::Seconds() - _lastRequestStartTime;
    if (seconds > 1)
        Logger::Info("Slow network message", Owner::Default,
                     {{"seconds", Format("{0}", seconds)}, {"requestType", request->TypeNumber()}},
                     ReportingMethod::LocalOnly);

    SendResult result{.statusCode = response->status};
    LogFields fields{{"requestId", std::to_string(request->RequestMessage.RequestId)},
                     {"expectedRequestType", std::string(request->ExpectedResponseType->name)},
                     {"responseCode", std::to_string(response->status)},
                     {"bytes", std::to_string(response->body.size())},
                     {"noResponseTotal", std::to_string(_numRequestsWithoutResponses)},
                     {"avgResponseMS", CalcAverageResponseDelayMSLogString()}};
    _numRequestsWithResponses++;
    _requestResponseDelayTotalSeconds += static_cast<float>(seconds);

    const auto envelope = ReadEnvelope(response->body);
    if (!envelope)
    {
        Logger::Error(response->body.empty() ? "Zero byte response" : "Failed to parse response", Owner::Default,
                      fields);
        co_return result;
    }
    NetworkReceiveResponse::Fire(*envelope);
    co_await GoOnAfter{ProcessResponseUpdates(envelope->Updates)};

    if (envelope->MessageType == request->ExpectedResponseType->id)
    {
        result.response = request->ExpectedResponseType->parse(envelope->MessageData);
        if (!result.response) Logger::Error("Failed to parse protobuf message", Owner::Default, fields);
        CheckForTransactionRewards(*request->ExpectedResponseType, result.response.get());
        if (request->ExpectedResponseType == &MessageTypeOf<PingResponseT>() && result.response)
            UpdateTimeSkew(static_cast<std::int64_t>(seconds * 1000),
                           static_cast<const PingResponseT*>(result.response.get())->TimeStamp);
        co_return result;
    }

    if (envelope->MessageType == MessageTypeOf<FailedResponseT>().id)
        if (const auto failed = ParseMessage<FailedResponseT>(envelope->MessageData)) result.failure = failed->Reason;
    fields.emplace_back("requestType", Messages().GetMessageName(envelope->MessageType));
    fields.emplace_back("reason", result.failure ? EnumNameFailureReason(*result.failure) : "");
    if (result.failure == FailureReason::ErrorNotLoggedIn)
        Logger::Info("user wasn't logged in for request", Owner::Default, fields);
    else
        Logger::Error("unexpected server response", Owner::Default, fields);
    co_return result;
}

void ServerCommunicator::UpdateTimeSkew(std::int64_t totalRequestTimeMs, const Text& serverTimestamp)
{
    const DateTime deviceTime = DateTime::UtcNow();
    std::int64_t fileTime = 0;
    if (!StandardParser::ParseLong(serverTimestamp, fileTime)) return;
    const DateTime serverTime =
        DateTime::FromFileTime(fileTime) + TimeSpan::FromMilliseconds(static_cast<double>(totalRequestTimeMs / 2));
    if (std::exchange(_timeSkew, deviceTime - serverTime) == _timeSkew) return;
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
