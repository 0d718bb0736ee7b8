#pragma once
// All HTTP of the client: one set of connections and one cookie store, shared by everybody.
//
//     HttpRequest request{"POST", url, {{"Content-Type", "application/json"}}, body};
//     auto response = co_await WebRequestSender::SendHttpRequest(request);      // in flows
//     auto response = WebRequestSender::SendFromThread(request, token).get();   // threads wait for it
//
// A response is given whatever its status, and nothing where there is no client. An exchange that fails throws
// HttpFailure; one that is cancelled, by its token or because the client is disposed, throws FlowCancelled.
#include "ZorvikCore/Cancellation.h"
#include <future>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

using HttpHeaders = std::vector<std::pair<std::string, std::string>>;

struct HttpRequest
{
    std::string method = "GET";
    std::string url; // http or https
    HttpHeaders headers;
    std::string body;
    double timeLimit = 60;                     // seconds until the whole response is there
    std::size_t sizeLimit = std::string::npos; // bytes; an exchange with a longer body fails
};

struct HttpResponse
{
    int status = 200;
    HttpHeaders headers;
    std::string body;
    std::string reason;   // as the server words the status; often empty
    double arrivedAt = 0; // by Clock::Seconds(), however long the main thread takes to look at it

    bool IsSuccess() const { return status >= 200 && status < 300; }
};

// Whether what is sent there stays secret: it goes encrypted, or doesn't leave this machine. Also for sockets.
bool KeepsSecrets(const std::string& url);
bool IsThisMachine(const std::string& url);

// For logs: "InternalServerError", or the number where the status has no name.
std::string HttpStatusName(int status);

struct HttpFailure : std::runtime_error
{
    enum class Reason
    {
        NoConnection,    // or it broke
        NoSecureChannel, // the server's certificate or the encryption was refused
        TimedOut
    } reason;

    HttpFailure(Reason why, const std::string& text) : std::runtime_error(text), reason(why) {}
};

class WebRequestSender
{
  public:
    // From the main thread. A second client is refused: the first stays.
    static bool MakeHttpClient(std::string userAgent);
    static void DisposeHttpClient();

    static Task<std::shared_ptr<const HttpResponse>> SendHttpRequest(HttpRequest request, CancellationToken token = {});

    // Whether no flow waits for a response. Tests let time pass only then.
    static bool IsIdle();

    // From any thread; a future's get() waits.
    static std::future<std::shared_ptr<const HttpResponse>> SendFromThread(HttpRequest request,
                                                                           CancellationToken token = {});
};
