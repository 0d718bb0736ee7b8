#include "sample/servers/WebSocketServer.h"
#include "ZorvikCore/Logger.h"
#include "sample/servers/Peers.h"
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <map>
#include <mutex>
#include <thread>

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::use_awaitable;
using asio::ip::tcp;
using boost::system::error_code;

namespace
{
struct Client
{
    using Message = std::optional<std::vector<std::uint8_t>>; // empty closes the connection

    websocket::stream<tcp::socket, false> stream;
    std::deque<Message> outgoing;

    explicit Client(tcp::socket socket) : stream(std::move(socket))
    {
        stream.binary(true);
        error_code gone;
        // Frames of a match are sent at once, not collected: this turns off Nagle's algorithm.
        beast::get_lowest_layer(stream).set_option(tcp::no_delay(true), gone);
    }
};
} // namespace

// Only `waiting` may be used by threads other than the server's.
struct WebSocketServer::Server
{
    Callbacks callbacks;
    asio::io_context context{1};
    tcp::acceptor acceptor{context, {asio::ip::address_v4::loopback(), 0}};
    std::map<int, std::weak_ptr<Client>> clients; // each lives while it is served
    std::mutex lock;
    std::vector<std::pair<int, Client::Message>> waiting; // to be sent
    std::thread thread;

    explicit Server(Callbacks functions) : callbacks(std::move(functions))
    {
        Start(Accept());
        thread = std::thread([this] { context.run(); });
    }

    ~Server()
    {
        context.stop();
        thread.join();
    }

    void Start(asio::awaitable<void> work)
    {
        asio::co_spawn(context, std::move(work), [](const std::exception_ptr& error) {
            if (error) Logger::Exception(error, "Exception in a local server", Owner::Default);
        });
    }

    asio::awaitable<void> Accept()
    {
        for (int number = 1;; number++)
        {
            error_code error;
            tcp::socket peer = co_await acceptor.async_accept(asio::redirect_error(use_awaitable, error));
            if (error) // too many connections: waits until some end
                co_await asio::steady_timer(context, std::chrono::milliseconds(50)).async_wait(use_awaitable);
            else if (IsOfThisUser(peer.native_handle()))
                Start(Serve(number, std::make_shared<Client>(std::move(peer))));
        }
    }

    asio::awaitable<void> Serve(int number, std::shared_ptr<Client> client)
    {
        error_code error;
        co_await client->stream.async_accept(asio::redirect_error(use_awaitable, error));
        if (error) co_return;
        clients[number] = client;
        if (callbacks.opened) callbacks.opened(number);
        for (;;)
        {
            std::vector<std::uint8_t> message;
            auto buffer = asio::dynamic_buffer(message);
            co_await client->stream.async_read(buffer, asio::redirect_error(use_awaitable, error));
            if (error) break;
            if (callbacks.message) callbacks.message(number, message);
        }
        clients.erase(number);
        if (callbacks.closed) callbacks.closed(number, client->stream.reason().reason.c_str());
    }

    // From any thread. `waiting` keeps the order: what the server's own thread posts could be overtaken by others.
    void Put(int number, Client::Message message)
    {
        {
            const std::scoped_lock guard(lock);
            waiting.emplace_back(number, std::move(message));
        }
        asio::post(context, [this] { HandOut(); });
    }

    void HandOut()
    {
        std::vector<std::pair<int, Client::Message>> messages;
        {
            const std::scoped_lock guard(lock);
            messages.swap(waiting);
        }
        for (auto& [number, message] : messages)
        {
            const auto found = clients.find(number);
            const auto client = found == clients.end() ? nullptr : found->second.lock();
            if (!client) continue;
            client->outgoing.push_back(std::move(message));
            if (client->outgoing.size() == 1) Start(Write(client));
        }
    }

    asio::awaitable<void> Write(std::shared_ptr<Client> client)
    {
        error_code error;
        for (; !error && !client->outgoing.empty(); client->outgoing.pop_front())
            if (const auto& message = client->outgoing.front())
                co_await client->stream.async_write(asio::buffer(*message), asio::redirect_error(use_awaitable, error));
            else
                co_await client->stream.async_close(websocket::close_code::normal,
                                                    asio::redirect_error(use_awaitable, error));
    }
};

WebSocketServer::WebSocketServer(Callbacks callbacks) : _server(std::make_unique<Server>(std::move(callbacks))) {}

WebSocketServer::~WebSocketServer() = default;

std::string WebSocketServer::Url() const
{
    return "ws://127.0.0.1:" + std::to_string(_server->acceptor.local_endpoint().port());
}

void WebSocketServer::Send(int client, std::span<const std::uint8_t> message)
{
    _server->Put(client, std::vector(message.begin(), message.end()));
}

void WebSocketServer::Close(int client)
{
    _server->Put(client, {});
}
