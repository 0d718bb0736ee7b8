#include "ZorvikCore/WebRequestSender.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include <algorithm>
#include <arpa/inet.h>
#include <array>
#include <cmath>
#include <cstdio>
#include <curl/curl.h>
#include <map>
#include <mutex>
#include <thread>

namespace
{
using ResponsePtr = std::shared_ptr<const HttpResponse>;

// A request that is being sent. It belongs to the client's thread until the response is delivered.
struct Exchange
{
    HttpRequest request;
    CancellationToken token;
    CancellationToken::Registration wakeOnCancel;

    CURL* transfer = nullptr;
    curl_slist* headers = nullptr;
    std::array<char, CURL_ERROR_SIZE> errorText{};
    std::optional<CURLcode> result; // empty while it runs, and if it was cancelled
    std::shared_ptr<HttpResponse> response = std::make_shared<HttpResponse>();

    Exchange(HttpRequest what, CancellationToken until) : request(std::move(what)), token(std::move(until)) {}
    Exchange(const Exchange&) = delete;

    virtual ~Exchange()
    {
        curl_easy_cleanup(transfer);
        curl_slist_free_all(headers);
    }

    virtual void Deliver(std::unique_ptr<Exchange> self) = 0;

    HttpFailure Failure() const
    {
        using enum HttpFailure::Reason;
        const std::string text = errorText[0] ? errorText.data() : curl_easy_strerror(*result);
        switch (*result)
        {
        case CURLE_OPERATION_TIMEDOUT: return {TimedOut, text};
        case CURLE_SSL_CONNECT_ERROR:
        case CURLE_SSL_CERTPROBLEM:
        case CURLE_SSL_CIPHER:
        case CURLE_SSL_CACERT_BADFILE:
        case CURLE_SSL_ISSUER_ERROR:
        case CURLE_SSL_INVALIDCERTSTATUS:
        case CURLE_PEER_FAILED_VERIFICATION: return {NoSecureChannel, text};
        default: return {NoConnection, text};
        }
    }
};

struct ExchangeForThread : Exchange
{
    std::promise<ResponsePtr> promise;
    using Exchange::Exchange;

    void Deliver(std::unique_ptr<Exchange>) override
    {
        if (!result)
            promise.set_exception(std::make_exception_ptr(FlowCancelled{}));
        else if (*result != CURLE_OK)
            promise.set_exception(std::make_exception_ptr(Failure()));
        else
            promise.set_value(response);
    }
};

struct ExchangeForFlow : Exchange
{
    static inline int count = 0; // not atomic: these exchanges begin and end on the main thread
    Completion<ResponsePtr> done;

    ExchangeForFlow(HttpRequest what, CancellationToken until) : Exchange(std::move(what), std::move(until))
    {
        count++;
    }
    ~ExchangeForFlow() override { count--; }

    void Deliver(std::unique_ptr<Exchange> self) override
    {
        response->arrivedAt = Clock::Seconds();
        // The completion belongs to the main thread, so the whole exchange moves there, and is destroyed there.
        MainLoop::Post([this, self = std::move(self)] {
            if (!result)
                done.Cancel();
            else if (*result != CURLE_OK)
                done.Fail(std::make_exception_ptr(Failure()));
            else
                done.Set(response);
        });
    }
};

// Callbacks for curl, which receive the parts of a response.
std::size_t OnBody(char* data, std::size_t, std::size_t size, void* target)
{
    auto& exchange = *static_cast<Exchange*>(target);
    std::string& body = exchange.response->body;
    if (size > exchange.request.sizeLimit - body.size()) return 0; // ends the transfer
    body.append(data, size);
    return size;
}

std::size_t OnHeader(char* data, std::size_t, std::size_t size, void* exchange)
{
    HttpResponse& response = *static_cast<Exchange*>(exchange)->response;
    std::string_view line(data, size);
    while (!line.empty() && (line.back() == '\r' || line.back() == '\n')) line.remove_suffix(1);
    if (line.starts_with("HTTP/"))
    {
        // A new response begins. The earlier ones were redirects or interim responses: only the last one counts.
        response = {};
        const auto reason = line.find(' ', line.find(' ') + 1);
        if (reason != line.npos) response.reason = line.substr(reason + 1);
        return size;
    }
    const auto colon = line.find(':');
    if (colon == line.npos) return size;
    const auto value = std::min(line.find_first_not_of(" \t", colon + 1), line.size());
    response.headers.emplace_back(line.substr(0, colon), line.substr(value));
    return size;
}

class HttpClient
{
  public:
    explicit HttpClient(std::string userAgent) : _userAgent(std::move(userAgent))
    {
        curl_share_setopt(_cookies, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
        _thread = std::thread([this] { Loop(); });
    }

    ~HttpClient()
    {
        {
            std::lock_guard guard(_lock);
            _ended = true;
        }
        curl_multi_wakeup(_transfers);
        _thread.join();
        curl_multi_cleanup(_transfers);
        curl_share_cleanup(_cookies);
    }

    void Add(std::unique_ptr<Exchange> exchange)
    {
        exchange->wakeOnCancel = exchange->token.OnCancel([this] { curl_multi_wakeup(_transfers); });
        {
            std::lock_guard guard(_lock);
            _added.push_back(std::move(exchange));
        }
        curl_multi_wakeup(_transfers);
    }

  private:
    void Loop()
    {
        while (TakeAdded())
        {
            int count = 0;
            curl_multi_perform(_transfers, &count);
            while (const CURLMsg* message = curl_multi_info_read(_transfers, &count))
            {
                Exchange* exchange = nullptr;
                curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &exchange);
                exchange->result = message->data.result;
            }
            std::erase_if(_running, [this](std::unique_ptr<Exchange>& exchange) {
                if (!exchange->result && !exchange->token.IsCancelled()) return false;
                End(std::move(exchange));
                return true;
            });
            curl_multi_poll(_transfers, nullptr, 0, 60'000, nullptr);
        }
        for (auto& exchange : _running) End(std::move(exchange));
    }

    // Starts newly added requests. Returns false if the client is being disposed.
    bool TakeAdded()
    {
        std::vector<std::unique_ptr<Exchange>> added;
        std::unique_lock guard(_lock);
        const bool goesOn = !_ended;
        added.swap(_added);
        guard.unlock();
        for (auto& exchange : added)
        {
            if (goesOn && !exchange->token.IsCancelled()) Begin(*exchange);
            _running.push_back(std::move(exchange));
        }
        return goesOn;
    }

    void Begin(Exchange& exchange)
    {
        const HttpRequest& request = exchange.request;
        const auto AddHeader = [&exchange](const std::string& line) {
            exchange.headers = curl_slist_append(exchange.headers, line.c_str());
        };
        // Removes headers that curl would add by itself, unless a later line gives them a value.
        AddHeader("Expect:");
        AddHeader("Content-Type:");
        for (const auto& [name, value] : request.headers)
        {
            const std::string line = value.empty() ? name + ";" : name + ": " + value;
            if (line.find_first_of(std::string_view("\r\n\0", 3)) != line.npos)
            {
                std::snprintf(exchange.errorText.data(), CURL_ERROR_SIZE, "A header has a line break in it");
                exchange.result = CURLE_BAD_FUNCTION_ARGUMENT;
                return;
            }
            AddHeader(line);
        }

        CURL* const transfer = exchange.transfer = curl_easy_init();
        curl_easy_setopt(transfer, CURLOPT_PRIVATE, &exchange);
        curl_easy_setopt(transfer, CURLOPT_ERRORBUFFER, exchange.errorText.data());
        curl_easy_setopt(transfer, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(transfer, CURLOPT_QUICK_EXIT, 1L); // giving up doesn't wait for the name lookup
        curl_easy_setopt(transfer, CURLOPT_SHARE, _cookies);
        curl_easy_setopt(transfer, CURLOPT_COOKIEFILE, ""); // cookies are kept, in memory
        curl_easy_setopt(transfer, CURLOPT_USERAGENT, _userAgent.c_str());
        curl_easy_setopt(transfer, CURLOPT_TIMEOUT_MS, std::max(1L, std::lround(request.timeLimit * 1000)));

        // A request that was sent encrypted is never redirected to an unencrypted address.
        const bool secure = curl_strnequal(request.url.c_str(), "https:", 6) != 0;
        curl_easy_setopt(transfer, CURLOPT_URL, request.url.c_str());
        // The proxy of the environment can't reach this machine's own servers, and would read what is secret.
        if (IsThisMachine(request.url)) curl_easy_setopt(transfer, CURLOPT_PROXY, "");
        curl_easy_setopt(transfer, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(transfer, CURLOPT_REDIR_PROTOCOLS_STR, secure ? "https" : "http,https");
        curl_easy_setopt(transfer, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(transfer, CURLOPT_MAXREDIRS, 50L);

        const bool hasBody = request.method == "POST" || !request.body.empty();
        if (hasBody)
        {
            curl_easy_setopt(transfer, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
            curl_easy_setopt(transfer, CURLOPT_POSTFIELDS, request.body.data());
        }
        if (request.method == "HEAD")
            curl_easy_setopt(transfer, CURLOPT_NOBODY, 1L);
        else if (request.method != (hasBody ? "POST" : "GET"))
            curl_easy_setopt(transfer, CURLOPT_CUSTOMREQUEST, request.method.c_str());

        curl_easy_setopt(transfer, CURLOPT_HTTPHEADER, exchange.headers);
        curl_easy_setopt(transfer, CURLOPT_HEADERFUNCTION, OnHeader);
        curl_easy_setopt(transfer, CURLOPT_HEADERDATA, &exchange);
        curl_easy_setopt(transfer, CURLOPT_WRITEFUNCTION, OnBody);
        curl_easy_setopt(transfer, CURLOPT_WRITEDATA, &exchange);
        curl_multi_add_handle(_transfers, transfer);
    }

    void End(std::unique_ptr<Exchange> exchange)
    {
        if (exchange->transfer)
        {
            long status = 0;
            curl_easy_getinfo(exchange->transfer, CURLINFO_RESPONSE_CODE, &status);
            exchange->response->status = static_cast<int>(status);
            curl_multi_remove_handle(_transfers, exchange->transfer);
            curl_easy_cleanup(std::exchange(exchange->transfer, nullptr)); // it must end before _cookies, which it uses
        }
        exchange->wakeOnCancel = {};
        exchange->Deliver(std::move(exchange));
    }

    const std::string _userAgent;
    CURLM* const _transfers = curl_multi_init();
    CURLSH* const _cookies = curl_share_init();
    std::vector<std::unique_ptr<Exchange>> _running; // used by the client's thread only

    std::mutex _lock;
    std::vector<std::unique_ptr<Exchange>> _added;
    bool _ended = false;
    std::thread _thread;
};

struct SharedClient
{
    std::mutex lock;
    std::unique_ptr<HttpClient> client;
};

SharedClient& Shared()
{
    static SharedClient shared;
    return shared;
}

// Returns false if there is no client; the exchange then stays where it is.
template <class E>
bool Send(std::unique_ptr<E>& exchange)
{
    std::lock_guard guard(Shared().lock);
    if (!Shared().client) return false;
    Shared().client->Add(std::move(exchange));
    return true;
}
} // namespace

bool WebRequestSender::MakeHttpClient(std::string userAgent)
{
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (Shared().client)
    {
        Logger::Warning("Trying to set http client multiple times.", Owner::Tag10);
        return false;
    }
    if (ready != CURLE_OK) throw std::runtime_error(curl_easy_strerror(ready));
    auto client = std::make_unique<HttpClient>(std::move(userAgent));
    std::lock_guard guard(Shared().lock);
    Shared().client = std::move(client);
    return true;
}

void WebRequestSender::DisposeHttpClient()
{
    std::unique_ptr<HttpClient> client; // destroyed after the lock is released
    std::lock_guard guard(Shared().lock);
    client.swap(Shared().client);
}

Task<ResponsePtr> WebRequestSender::SendHttpRequest(HttpRequest request, CancellationToken token)
{
    auto exchange = std::make_unique<ExchangeForFlow>(std::move(request), std::move(token));
    const auto response = exchange->done.Get();
    if (!Send(exchange)) exchange->done.Set(nullptr);
    return response;
}

bool WebRequestSender::IsIdle()
{
    return ExchangeForFlow::count == 0;
}

std::future<ResponsePtr> WebRequestSender::SendFromThread(HttpRequest request, CancellationToken token)
{
    auto exchange = std::make_unique<ExchangeForThread>(std::move(request), std::move(token));
    auto response = exchange->promise.get_future();
    if (!Send(exchange)) exchange->promise.set_value(nullptr);
    return response;
}

namespace
{
struct Address
{
    std::string scheme, host; // empty if the URL can't be parsed

    explicit Address(const std::string& url)
    {
        const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
        if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), CURLU_NON_SUPPORT_SCHEME) != CURLUE_OK) return;
        const auto part = [&](CURLUPart which) {
            char* text = nullptr;
            curl_url_get(parts.get(), which, &text, 0);
            const std::string copy = text ? text : "";
            curl_free(text);
            return copy;
        };
        scheme = part(CURLUPART_SCHEME);
        host = part(CURLUPART_HOST);
    }

    bool IsLocal() const
    {
        in_addr address{};
        return host == "localhost" || host == "[::1]" ||
               (inet_pton(AF_INET, host.c_str(), &address) == 1 && ntohl(address.s_addr) >> 24 == 127);
    }
};
} // namespace

bool KeepsSecrets(const std::string& url)
{
    const Address address(url);
    if (address.scheme == "https" || address.scheme == "wss") return !address.host.empty();
    return (address.scheme == "http" || address.scheme == "ws") && address.IsLocal();
}

bool IsThisMachine(const std::string& url)
{
    return Address(url).IsLocal();
}

std::string HttpStatusName(int status)
{
    static const std::map<int, const char*> names = {{100, "Continue"},
                                                     {101, "SwitchingProtocols"},
                                                     {200, "OK"},
                                                     {201, "Created"},
                                                     {202, "Accepted"},
                                                     {203, "NonAuthoritativeInformation"},
                                                     {204, "NoContent"},
                                                     {205, "ResetContent"},
                                                     {206, "PartialContent"},
                                                     {300, "MultipleChoices"},
                                                     {301, "MovedPermanently"},
                                                     {302, "Found"},
                                                     {303, "SeeOther"},
                                                     {304, "NotModified"},
                                                     {307, "TemporaryRedirect"},
                                                     {308, "PermanentRedirect"},
                                                     {400, "BadRequest"},
                                                     {401, "Unauthorized"},
                                                     {402, "PaymentRequired"},
                                                     {403, "Forbidden"},
                                                     {404, "NotFound"},
                                                     {405, "MethodNotAllowed"},
                                                     {406, "NotAcceptable"},
                                                     {407, "ProxyAuthenticationRequired"},
                                                     {408, "RequestTimeout"},
                                                     {409, "Conflict"},
                                                     {410, "Gone"},
                                                     {411, "LengthRequired"},
                                                     {412, "PreconditionFailed"},
                                                     {413, "RequestEntityTooLarge"},
                                                     {414, "RequestUriTooLong"},
                                                     {415, "UnsupportedMediaType"},
                                                     {416, "RequestedRangeNotSatisfiable"},
                                                     {417, "ExpectationFailed"},
                                                     {422, "UnprocessableEntity"},
                                                     {426, "UpgradeRequired"},
                                                     {429, "TooManyRequests"},
                                                     {451, "UnavailableForLegalReasons"},
                                                     {500, "InternalServerError"},
                                                     {501, "NotImplemented"},
                                                     {502, "BadGateway"},
                                                     {503, "ServiceUnavailable"},
                                                     {504, "GatewayTimeout"},
                                                     {505, "HttpVersionNotSupported"}};
    const auto name = names.find(status);
    return name == names.end() ? std::to_string(status) : name->second;
}
