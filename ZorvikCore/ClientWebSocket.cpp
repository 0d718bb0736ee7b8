#include "ZorvikCore/ClientWebSocket.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Reflect.h"
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/connect.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/asio/use_future.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <regex>
#include <thread>

REFLECT_ENUM(WebSocketErrorKind, NotAWebSocket, ConnectionClosedPrematurely, MessageTooBig, Faulted, NativeError)

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::use_awaitable;
using asio::ip::tcp;
using boost::system::error_code;
using boost::system::system_error;

namespace
{
// One thread does the input and output of all sockets.
class Network
{
  public:
    asio::io_context context{1};

    Network() { OPENSSL_init_ssl(0, nullptr); } // OpenSSL starts before the network, so it is cleaned up after it

    ~Network()
    {
        context.stop();
        _thread.join();
    }

  private:
    asio::executor_work_guard<asio::io_context::executor_type> _stays{context.get_executor()};
    std::thread _thread{[this] { context.run(); }};
};

asio::io_context& TheNetwork()
{
    static Network network;
    return network.context;
}

struct Address
{
    bool secure;
    std::string host, port, authority, target;
};

Address ParseAddress(const std::string& url)
{
    static const std::regex form(R"((wss?)://((\[[0-9a-f:.]+\]|[^\s:/?#@\[\]]+)(?::(\d+))?)(/[^\s?#]*)?(\?[^\s#]*)?)",
                                 std::regex::icase);
    std::smatch part;
    if (url.size() > 2000 || !std::regex_match(url, part, form))
        throw WebSocketError(WebSocketErrorKind::NotAWebSocket, 0, "Not a WebSocket address: " + url);
    const bool secure = part[1].length() == 3;
    std::string host = part[3];
    if (host.starts_with('[')) host = host.substr(1, host.size() - 2);
    return {secure, host,
            part[4].matched ? part[4].str()
            : secure        ? "443"
                            : "80",
            part[2], (part[5].matched ? part[5].str() : "/") + part[6].str()};
}

WebSocketError AsWebSocketError(error_code error)
{
    auto kind = WebSocketErrorKind::NativeError;
    if (error == websocket::condition::handshake_failed)
        kind = WebSocketErrorKind::NotAWebSocket;
    else if (error == websocket::error::message_too_big)
        kind = WebSocketErrorKind::MessageTooBig;
    else if (error == websocket::condition::protocol_violation)
        kind = WebSocketErrorKind::Faulted;
    else if (error == asio::error::eof || error == asio::error::connection_reset ||
             error == asio::ssl::error::stream_truncated)
        kind = WebSocketErrorKind::ConnectionClosedPrematurely;
    return {kind, error.value(), error.message()};
}

asio::ssl::context& TrustedAuthorities()
{
    static asio::ssl::context context = [] {
        asio::ssl::context fresh(asio::ssl::context::tls_client);
        fresh.set_default_verify_paths();
        fresh.set_verify_mode(asio::ssl::verify_peer);
        return fresh;
    }();
    return context;
}

// The stream below the WebSocket: the bare connection, or TLS over it.
class Layer
{
  public:
    using executor_type = tcp::socket::executor_type;

    executor_type get_executor() { return _socket.get_executor(); }
    tcp::socket& next_layer() { return _socket; }

    asio::awaitable<void> Secure(std::string host)
    {
        _tls.emplace(_socket, TrustedAuthorities());
        SSL_set_tlsext_host_name(_tls->native_handle(), host.c_str());
        _tls->set_verify_callback(asio::ssl::host_name_verification(host));
        co_await _tls->async_handshake(asio::ssl::stream_base::client, use_awaitable);
    }

    template <class Buffers, class Handler>
    void async_read_some(const Buffers& buffers, Handler&& handler)
    {
        _tls ? _tls->async_read_some(buffers, std::forward<Handler>(handler))
             : _socket.async_read_some(buffers, std::forward<Handler>(handler));
    }

    template <class Buffers, class Handler>
    void async_write_some(const Buffers& buffers, Handler&& handler)
    {
        _tls ? _tls->async_write_some(buffers, std::forward<Handler>(handler))
             : _socket.async_write_some(buffers, std::forward<Handler>(handler));
    }

    template <class Handler>
    friend void async_teardown(beast::role_type role, Layer& layer, Handler&& handler)
    {
        using websocket::async_teardown;
        layer._tls ? async_teardown(role, *layer._tls, std::forward<Handler>(handler))
                   : async_teardown(role, layer._socket, std::forward<Handler>(handler));
    }

  private:
    tcp::socket _socket{TheNetwork()};
    std::optional<asio::ssl::stream<tcp::socket&>> _tls;
};

// Carries the result of a connection attempt to the main thread: an error, or null.
struct Attempt : Work
{
    Completion<std::exception_ptr> ended;
    std::exception_ptr error;
    void Do() override { ended.Set(error); }
};

// Returns false if `giveUp` is cancelled. A token can't wake a thread that waits for a future, so this polls both.
template <class T>
bool Wait(const std::future<T>& result, const CancellationToken& giveUp)
{
    while (result.wait_for(std::chrono::milliseconds(10)) != std::future_status::ready)
        if (giveUp.IsCancelled()) return false;
    return !giveUp.IsCancelled();
}
} // namespace

// Lives until its last operation has ended. The operations run on the network's thread.
class ClientWebSocket::Connection : public std::enable_shared_from_this<Connection>
{
  public:
    std::atomic<WebSocketState> state = WebSocketState::None;
    std::future<void> sending;
    std::future<WebSocketMessage> receiving;

    explicit Connection(WebSocketOptions options)
    {
        _stream.binary(true);
        _stream.read_message_max(options.largestMessage);
        // The timeout is for a peer that begins to close but then keeps the connection open.
        _stream.set_option(
            websocket::stream_base::timeout{std::chrono::seconds(15), websocket::stream_base::none(), false});
        _stream.set_option(
            websocket::stream_base::decorator([headers = std::move(options.headers)](websocket::request_type& request) {
                for (const auto& [name, value] : headers) request.set(name, value);
            }));
        _stream.control_callback([this](websocket::frame_type frame, beast::string_view) {
            if (frame == websocket::frame_type::close) Step(WebSocketState::Open, WebSocketState::CloseReceived);
        });
    }

    // Runs an operation, keeps the connection alive meanwhile, and turns its errors into WebSocketErrors.
    template <class T, class... A>
    static asio::awaitable<T> Do(std::shared_ptr<Connection> self, asio::awaitable<T> (Connection::*operation)(A...),
                                 A... arguments)
    {
        try
        {
            co_return co_await (self.get()->*operation)(std::move(arguments)...);
        }
        catch (const system_error& error)
        {
            throw AsWebSocketError(error.code());
        }
    }

    // On the main thread: waits for the attempt to open the connection.
    static Task<> Opened(std::shared_ptr<Connection> self, Task<std::exception_ptr> attempt, CancellationToken giveUp)
    {
        const CancelNotice givenUp(giveUp);
        co_await WhenAny(attempt, givenUp.Get());
        if (self->state == WebSocketState::Aborted) throw FlowCancelled{}; // the ClientWebSocket is gone
        if (attempt.IsRunning())
        {
            self->Abort();
            throw WebSocketError(WebSocketErrorKind::NativeError, ETIMEDOUT, "Connecting was given up");
        }
        if (const auto error = attempt.Get())
        {
            self->state = WebSocketState::Closed;
            std::rethrow_exception(error);
        }
    }

    asio::awaitable<void> Open(std::string url)
    {
        const Address address = ParseAddress(url);
        tcp::resolver resolver(TheNetwork());
        const auto places = co_await resolver.async_resolve(address.host, address.port, use_awaitable);
        if (state == WebSocketState::Aborted) throw system_error(asio::error::operation_aborted);
        tcp::socket& socket = beast::get_lowest_layer(_stream);
        co_await asio::async_connect(socket, places, use_awaitable);
        socket.set_option(tcp::no_delay(true));
        if (address.secure) co_await _stream.next_layer().Secure(address.host);
        co_await _stream.async_handshake(address.authority, address.target, use_awaitable);
        Step(WebSocketState::Connecting, WebSocketState::Open);
    }

    asio::awaitable<void> Write(std::vector<std::uint8_t> message)
    {
        error_code error;
        co_await _stream.async_write(asio::buffer(message), asio::redirect_error(use_awaitable, error));
        if (error && Step(WebSocketState::Open, WebSocketState::Closed)) throw system_error(error);
    }

    asio::awaitable<WebSocketMessage> Read()
    {
        WebSocketMessage message;
        error_code error;
        do {
            const std::size_t size = message.bytes.size();
            message.bytes.resize(size + 4096);
            const std::size_t more = co_await _stream.async_read_some(asio::buffer(message.bytes.data() + size, 4096),
                                                                      asio::redirect_error(use_awaitable, error));
            message.bytes.resize(size + more);
        } while (!error && !_stream.is_message_done());
        if (!error) co_return message;
        if (Step(WebSocketState::Open, WebSocketState::Closed)) throw system_error(error);
        Step(WebSocketState::CloseReceived, WebSocketState::Closed); // the peer has been answered by now
        co_return WebSocketMessage{.isClose = true};
    }

    asio::awaitable<void> Close(std::string description)
    {
        if (!Step(WebSocketState::Open, WebSocketState::CloseSent)) co_return;
        error_code error;
        co_await _stream.async_close({websocket::close_code::normal, description},
                                     asio::redirect_error(use_awaitable, error));
        Step(WebSocketState::CloseSent, WebSocketState::Closed);
        if (error && !_stream.reason()) throw system_error(error); // after the peer's answer, errors no longer matter
    }

    void Abort()
    {
        state = WebSocketState::Aborted;
        asio::post(TheNetwork(), [self = shared_from_this()] {
            error_code ignored;
            beast::get_lowest_layer(self->_stream).close(ignored);
        });
    }

    // Changes the state, and returns true, only if it was `from`.
    bool Step(WebSocketState from, WebSocketState to) { return state.compare_exchange_strong(from, to); }

  private:
    websocket::stream<Layer, false> _stream;
};

ClientWebSocket::ClientWebSocket(WebSocketOptions options)
    : _connection(std::make_shared<Connection>(std::move(options)))
{
}

ClientWebSocket::~ClientWebSocket()
{
    _connection->Abort();
}

Task<> ClientWebSocket::Connect(std::string url, CancellationToken giveUp)
{
    auto attempt = std::make_unique<Attempt>();
    const auto ended = attempt->ended.Get();
    _connection->state = WebSocketState::Connecting;
    asio::co_spawn(TheNetwork(), Connection::Do(_connection, &Connection::Open, std::move(url)),
                   [attempt = std::move(attempt)](std::exception_ptr error) mutable {
                       attempt->error = error;
                       MainLoop::PostWork(std::move(attempt));
                   });
    return Connection::Opened(_connection, ended, std::move(giveUp));
}

WebSocketState ClientWebSocket::State() const
{
    return _connection->state;
}

void ClientWebSocket::Send(std::span<const std::uint8_t> message, const CancellationToken& giveUp)
{
    auto& sending = _connection->sending; // a message that was given up may still be on its way
    if (sending.valid())
    {
        if (!Wait(sending, giveUp)) return;
        sending.get();
    }
    std::vector<std::uint8_t> copy(message.begin(), message.end());
    sending = asio::co_spawn(TheNetwork(), Connection::Do(_connection, &Connection::Write, std::move(copy)),
                             asio::use_future);
    if (Wait(sending, giveUp)) sending.get();
}

std::optional<WebSocketMessage> ClientWebSocket::Receive(const CancellationToken& giveUp)
{
    auto& receiving = _connection->receiving;
    if (!receiving.valid())
        receiving = asio::co_spawn(TheNetwork(), Connection::Do(_connection, &Connection::Read), asio::use_future);
    if (!Wait(receiving, giveUp)) return {};
    return receiving.get();
}

void ClientWebSocket::Close(const std::string& description, const CancellationToken& giveUp)
{
    auto closed =
        asio::co_spawn(TheNetwork(), Connection::Do(_connection, &Connection::Close, description), asio::use_future);
    if (Wait(closed, giveUp)) return closed.get();
    _connection->Abort();
}
