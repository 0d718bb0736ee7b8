#include "sample/servers/HttpServer.h"
#include "tests/support/Support.h"

namespace
{
std::string HeaderOf(const HttpHeaders& headers, std::string_view name)
{
    std::string found;
    for (const auto& [key, value] : headers)
        if (key == name) found += value + "|";
    return found;
}

// Runs a server whose answers depend on the path.
class WebRequests : public testing::Test
{
  protected:
    std::promise<void> arrived, released;
    std::vector<HttpRequest> requests;
    HttpServer server{[this](const HttpRequest& request) { return Answer(request); }};

    WebRequests() { WebRequestSender::MakeHttpClient("Test-Client"); }
    ~WebRequests() override { WebRequestSender::DisposeHttpClient(); }

    HttpResponse Answer(const HttpRequest& request)
    {
        requests.push_back(request);
        if (request.url == "/login") return {302, {{"Location", "/home"}, {"Set-Cookie", "session=7"}}, "moved"};
        if (request.url == "/busy") return {503, {{"Retry-After", "1"}, {"Retry-After", "2"}}, "later"};
        if (request.url == "/leave") return {302, {{"Location", "file:///etc/hostname"}}};
        if (request.url == "/slow")
        {
            arrived.set_value();
            released.get_future().wait();
        }
        return {200, {}, request.method + " " + request.body};
    }

    Task<std::shared_ptr<const HttpResponse>> Get(const std::string& path)
    {
        return WebRequestSender::SendHttpRequest({"GET", server.Url(path)});
    }

    static HttpFailure::Reason FailureOf(const HttpRequest& request)
    {
        try
        {
            WebRequestSender::SendFromThread(request).get();
        }
        catch (const HttpFailure& failure)
        {
            return failure.reason;
        }
        throw std::logic_error("no failure");
    }
};
} // namespace

TEST_F(WebRequests, ShareCookiesAndFollowRedirects)
{
    EXPECT_EQ(RunFlow(Get("/login"))->body, "GET ");
    const auto busy = WebRequestSender::SendFromThread({"GET", server.Url("/busy")}).get();
    EXPECT_EQ(HttpStatusName(busy->status), "ServiceUnavailable");
    EXPECT_EQ(busy->reason, "Service Unavailable");
    EXPECT_EQ(busy->body, "later");
    EXPECT_EQ(HeaderOf(busy->headers, "Retry-After"), "1|2|");
    ASSERT_EQ(requests.size(), 3u);
    EXPECT_EQ(HeaderOf(requests[0].headers, "Cookie"), "");
    EXPECT_EQ(HeaderOf(requests[1].headers, "Cookie"), "session=7|");
    EXPECT_EQ(HeaderOf(requests[2].headers, "Cookie"), "session=7|");

    // A new client begins without cookies.
    WebRequestSender::DisposeHttpClient();
    EXPECT_TRUE(WebRequestSender::MakeHttpClient("Other-Client"));
    RunFlow(Get("/"));
    EXPECT_EQ(HeaderOf(requests[3].headers, "Cookie"), "");
    EXPECT_EQ(HeaderOf(requests[3].headers, "User-Agent"), "Other-Client|");
}

TEST_F(WebRequests, SendMethodsHeadersAndBodiesAsGiven)
{
    const std::string body = std::string("a\0b", 3) + std::string(2'000'000, 'x');
    for (const std::string method : {"POST", "PUT", "PATCH", "DELETE"})
    {
        const HttpRequest request{method, server.Url("/"), {{"X-Token", "t"}, {"X-Empty", ""}}, body};
        EXPECT_EQ(RunFlow(WebRequestSender::SendHttpRequest(request))->body, method + " " + body);
    }
    EXPECT_EQ(HeaderOf(requests[0].headers, "X-Token"), "t|");
    EXPECT_EQ(HeaderOf(requests[0].headers, "X-Empty"), "|");
    EXPECT_EQ(HeaderOf(requests[0].headers, "Content-Type"), "");
    RunFlow(WebRequestSender::SendHttpRequest({"POST", server.Url("/"), {{"content-type", "text/plain"}}}));
    EXPECT_EQ(HeaderOf(requests[4].headers, "content-type"), "text/plain|");
}

TEST_F(WebRequests, TellFailuresFromCancellation)
{
    using enum HttpFailure::Reason;
    EXPECT_EQ(FailureOf({"GET", "http://127.0.0.1:1/"}), NoConnection);
    EXPECT_EQ(FailureOf({"GET", "file:///etc/hostname"}), NoConnection);
    EXPECT_EQ(FailureOf({"GET", server.Url("/leave")}), NoConnection);
    EXPECT_EQ(FailureOf({"GET", server.Url("/"), {{"X-Name", "a\r\nX-Role: admin"}}}), NoConnection);
    EXPECT_EQ(FailureOf({.url = server.Url("/"), .sizeLimit = 3}), NoConnection); // the reply is "GET "
    EXPECT_EQ(FailureOf({"GET", "https" + server.Url("/").substr(4)}), NoSecureChannel);
    EXPECT_EQ(FailureOf({"GET", server.Url("/slow"), {}, {}, 0.05}), TimedOut);

    // The server is still busy with the slow request.
    const CancellationSource source;
    const auto late = WebRequestSender::SendHttpRequest({"GET", server.Url("/")}, source.Token());
    source.Cancel();
    EXPECT_THROW(RunFlow(late), FlowCancelled);
    EXPECT_THROW(WebRequestSender::SendFromThread({"GET", server.Url("/")}, source.Token()).get(), FlowCancelled);
    released.set_value();
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(WebRequests, EndWithTheClient)
{
    EXPECT_FALSE(WebRequestSender::MakeHttpClient("Second-Client"));
    EXPECT_EQ(TestLog::Lines("Trying to set http client multiple times.").size(), 1u);

    const auto slow = Get("/slow");
    arrived.get_future().wait();
    auto waiting = WebRequestSender::SendFromThread({"GET", server.Url("/")});
    EXPECT_EQ(HeaderOf(requests[0].headers, "User-Agent"), "Test-Client|");
    WebRequestSender::DisposeHttpClient();
    released.set_value();
    EXPECT_THROW(waiting.get(), FlowCancelled);
    EXPECT_THROW(RunFlow(slow), FlowCancelled);
    EXPECT_EQ(RunFlow(Get("/")), nullptr);
    EXPECT_EQ(WebRequestSender::SendFromThread({"GET", server.Url("/")}).get(), nullptr);
}

TEST_F(WebRequests, ReachThisMachineWithoutAProxy)
{
    setenv("http_proxy", "http://127.0.0.1:1", 1);
    const auto response = RunFlow(Get("/"));
    unsetenv("http_proxy");
    EXPECT_EQ(response->body, "GET ");
}

TEST_F(WebRequests, AreRefusedIfAForeignPageMakesThem)
{
    for (const auto& header : HttpHeaders{
             {"Sec-Fetch-Site", "cross-site"}, {"Host", "leads-here.example.com"}, {"Origin", "http://example.com"}})
        EXPECT_EQ(RunFlow(WebRequestSender::SendHttpRequest({"GET", server.Url("/"), {header}}))->status, 403);
}

TEST(Urls, KeepSecretsWhenEncryptedOrOnThisMachine)
{
    for (const char* safe :
         {"https://game.example.com/", "http://127.0.0.1:80/", "http://localhost/", "http://[::1]:9/"})
        EXPECT_TRUE(KeepsSecrets(safe)) << safe;
    for (const char* open : {"", "game.example.com", "http://game.example.com/", "http://127.0.0.1.example.com/",
                             "http://127.0.0.1@example.com/", "http://localhost.example.com/", "ftp://example.com/"})
        EXPECT_FALSE(KeepsSecrets(open)) << open;
}
