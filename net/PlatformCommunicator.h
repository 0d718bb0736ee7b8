#pragma once
// Sends the platform requests that need the player's token. Retries them when the connection fails, but not after a
// timeout.
//
//     struct OTPResponse : net::PlatformCommunicatorResponse { RECORD(OTPResponse) std::string otp; };
//     const auto reply = co_await net::PlatformCommunicator::TrySendRequest<OTPResponse>("/dmz/otp/token");
//     if (reply.success) ...
//
// Neither the token nor the reply is logged.
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Json.h"

namespace net
{
struct PlatformCommunicatorResponse
{
    RECORD(PlatformCommunicatorResponse)
    bool success = false;
    bool retry = false; // the request should be sent again
};

class PlatformCommunicator
{
  public:
    // Sends the request at most four times.
    template <class Response>
    static Task<Response> TrySendRequest(std::string path, std::string body = "{}")
    {
        Response reply;
        for (int attempt = 0; attempt < 4; attempt++)
        {
            reply = {};
            const Answer answer = co_await SendRequest(path, body);
            reply.retry = answer.retry;
            if (!answer.body.empty() && !ReadJson(answer.body, reply))
                throw std::runtime_error("The platform's reply can't be read");
            if (reply.success || !reply.retry) co_return reply;
            if (attempt < 3) co_await PauseBeforeRetry();
        }
        ReportGivingUp();
        co_return reply;
    }

  private:
    struct Answer
    {
        std::string body; // empty if there is nothing to read
        bool retry = false;
    };

    static Task<Answer> SendRequest(std::string path, std::string body);
    static Task<> PauseBeforeRetry();
    static void ReportGivingUp();
};
} // namespace net
