#include "sample/servers/HttpServer.h"
#include "ZorvikCore/Logger.h"
#include "sample/servers/Peers.h"
#include <boost/asio.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>

namespace asio = boost::asio;
namespace http = boost::beast::http;
using asio::ip::tcp;

// Whether another server's page makes the browser ask. That server may have given this machine a name of its own.
static bool IsForForeignPage(const http::request<http::string_body>& message)
{
    const std::string host(message[http::field::host]), page(message["Sec-Fetch-Site"]);
    const std::string origin(message[http::field::origin]); // with a WebSocket, some browsers send only this
    return !IsThisMachine("http://" + host) || page == "cross-site" || page == "same-site" ||
           (!origin.empty() && origin != "http://" + host);
}

struct HttpServer::Loop
{
    Handler handler;
    std::function<void()> afterwards;
    asio::io_context context;
    tcp::acceptor acceptor;
    std::atomic<double> delay = 0;
    std::thread thread;

    Loop(Handler function, std::function<void()> then, std::uint16_t port)
        : handler(std::move(function)), afterwards(std::move(then)), acceptor(Listen(port))
    {
        asio::co_spawn(context, Accept(), asio::detached);
        thread = std::thread([this] { context.run(); });
    }

    ~Loop()
    {
        context.stop();
        thread.join();
    }

    tcp::acceptor Listen(std::uint16_t port)
    {
        try
        {
            return {context, {asio::ip::address_v4::loopback(), port}};
        }
        catch (const boost::system::system_error&)
        {
            if (port == 0) throw;
            return Listen(0);
        }
    }

    asio::awaitable<void> Accept()
    {
        for (;;)
        {
            boost::system::error_code error;
            tcp::socket peer = co_await acceptor.async_accept(asio::redirect_error(asio::use_awaitable, error));
            if (error) // too many connections: waits until some end
                co_await asio::steady_timer(context, std::chrono::milliseconds(50)).async_wait(asio::use_awaitable);
            else if (IsOfThisUser(peer.native_handle()))
                asio::co_spawn(context, Serve(std::move(peer)), asio::detached);
        }
    }

    // Ends with an exception when the peer closes the connection.
    asio::awaitable<void> Serve(tcp::socket connection)
    {
        boost::beast::flat_buffer unread;
        for (bool goesOn = true; goesOn;)
        {
            http::request_parser<http::string_body> parser;
            parser.body_limit(64 << 20);
            co_await http::async_read(connection, unread, parser, asio::use_awaitable);
            goesOn = parser.keep_alive();
            http::response<http::string_body> response = Answer(parser.release());
            if (response.result_int() == noAnswer)
            {
                goesOn = true;
                continue;
            }
            const auto wait =
                std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::duration<double>(delay));
            if (wait.count() > 0) co_await asio::steady_timer(context, wait).async_wait(asio::use_awaitable);
            if (response.result_int() == brokenOff) co_return;
            response.keep_alive(goesOn);
            response.prepare_payload();
            boost::system::error_code error;
            co_await http::async_write(connection, response, asio::redirect_error(asio::use_awaitable, error));
            if (afterwards) afterwards();
            if (error) co_return;
        }
    }

    http::response<http::string_body> Answer(http::request<http::string_body> message)
    {
        if (IsForForeignPage(message)) return {http::status::forbidden, message.version()};
        HttpRequest request{
            std::string(message.method_string()), std::string(message.target()), {}, std::move(message.body())};
        for (const auto& field : message) request.headers.emplace_back(field.name_string(), field.value());
        HttpResponse answer{500};
        try
        {
            answer = handler(request);
        }
        catch (...)
        {
            Logger::Exception(std::current_exception(), "A local server's handler failed", Owner::Tag10,
                              {{"url", request.url}});
        }
        http::response<http::string_body> response(static_cast<http::status>(answer.status), message.version());
        response.reason(answer.reason);
        for (const auto& [name, value] : answer.headers) response.insert(name, value);
        response.body() = std::move(answer.body);
        return response;
    }
};

HttpServer::HttpServer(Handler handler, std::function<void()> afterwards, std::uint16_t port)
    : _loop(std::make_unique<Loop>(std::move(handler), std::move(afterwards), port))
{
}

HttpServer::~HttpServer() = default;

void HttpServer::AnswerAfter(double seconds)
{
    _loop->delay = seconds;
}

std::string HttpServer::Url(const std::string& path) const
{
    return "http://127.0.0.1:" + std::to_string(_loop->acceptor.local_endpoint().port()) + path;
}
