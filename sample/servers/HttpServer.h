#pragma once
// A small HTTP server on this machine's loopback address.
//
//     HttpServer server([](const HttpRequest& request) {
//         return request.url == "/hello" ? HttpResponse{200, {}, "hi"} : HttpResponse{404};
//     });
//     auto response = co_await WebRequestSender::SendHttpRequest({"GET", server.Url("/hello")});
//
// The handler runs on the server's thread, one request at a time; if it throws, the answer is 500. The destructor waits
// for a running handler and closes all connections. Other users of this machine and web pages of other servers are
// refused: they could act for the player.
#include "ZorvikCore/WebRequestSender.h"

class HttpServer
{
  public:
    // In requests, `url` is what follows the port: "/hello?name=x".
    using Handler = std::function<HttpResponse(const HttpRequest&)>;

    // Statuses of a response that isn't sent: the client waits until it times out, or the connection breaks.
    static constexpr int noAnswer = 0, brokenOff = 1;

    // `afterwards` runs after each answer: only the next request waits for it. If the port is taken, the server uses a
    // free one.
    explicit HttpServer(Handler handler, std::function<void()> afterwards = {}, std::uint16_t port = 0);
    ~HttpServer();

    std::string Url(const std::string& path) const;
    void AnswerAfter(double seconds); // delays each answer; other requests don't wait for it

  private:
    struct Loop;
    std::unique_ptr<Loop> _loop;
};
