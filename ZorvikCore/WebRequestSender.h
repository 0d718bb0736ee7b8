#pragma once
// Sends all HTTP requests of the client. They share one set of connections and one cookie store.
//
//     HttpRequest request{"POST", url, {{"Content-Type", "application/json"}}, body};
//     auto response = co_await WebRequestSender::SendHttpRequest(request);      // in flows
//     auto response = WebRequestSender::SendFromThread(request, token).get();   // threads wait for it
//
// The result is the response, whatever its status, or nullptr if there is no client. An exchange that fails throws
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

// Returns whether data sent there stays secret: it is encrypted, or doesn't leave this machine. Also for WebSockets.
bool KeepsSecrets(const std::string& url);
bool IsThisMachine(const std::string& url);

// Returns the status for logs: "InternalServerError", or the number if it has no name.
std::string HttpStatusName(int status);

struct HttpFailure : std::runtime_error
{
    enum class Reason
    {
        NoConnection,    // or the connection broke
        NoSecureChannel, // the server's certificate or the encryption was refused
        TimedOut
    } reason;

    HttpFailure(Reason why, const std::string& text) : std::runtime_error(text), reason(why) {}
};

class WebRequestSender
{
  public:
    // Call it on the main thread. Returns false if there is a client already, which then stays.
    static bool MakeHttpClient(std::string userAgent);
    static void DisposeHttpClient();

    static Task<std::shared_ptr<const HttpResponse>> SendHttpRequest(HttpRequest request, CancellationToken token = {});

    // Returns whether no flow waits for a response. Tests let time pass only then.
    static bool IsIdle();

    // May be called from any thread. The future's get() blocks until the response is there.
    static std::future<std::shared_ptr<const HttpResponse>> SendFromThread(HttpRequest request,
                                                                           CancellationToken token = {});
};
