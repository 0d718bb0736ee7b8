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

WebSocketError Describe(error_code error)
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

asio::ssl::context TrustedAuthorities()
{
    asio::ssl::context context(asio::ssl::context::tls_client);
    context.set_default_verify_paths();
    context.set_verify_mode(asio::ssl::verify_peer);
    return context;
}

// What lies below the WebSocket: TLS, or the bare connection.
class Layer
{
  public:
    using executor_type = tcp::socket::executor_type;

    Layer() : _tls(TheNetwork(), _authorities) {}

    executor_type get_executor() { return _tls.get_executor(); }
    tcp::socket& next_layer() { return _tls.next_layer(); }

    asio::awaitable<void> Secure(std::string host)
    {
        _secure = true;
        SSL_set_tlsext_host_name(_tls.native_handle(), host.c_str());
        _tls.set_verify_callback(asio::ssl::host_name_verification(host));
        co_await _tls.async_handshake(asio::ssl::stream_base::client, use_awaitable);
    }

    template <class Buffers, class Handler>
    void async_read_some(const Buffers& buffers, Handler&& handler)
    {
        if (_secure)
            _tls.async_read_some(buffers, std::forward<Handler>(handler));
        else
            next_layer().async_read_some(buffers, std::forward<Handler>(handler));
    }

    template <class Buffers, class Handler>
    void async_write_some(const Buffers& buffers, Handler&& handler)
    {
        if (_secure)
            _tls.async_write_some(buffers, std::forward<Handler>(handler));
        else
            next_layer().async_write_some(buffers, std::forward<Handler>(handler));
    }

    template <class Handler>
    friend void async_teardown(beast::role_type role, Layer& layer, Handler&& handler)
    {
        using websocket::async_teardown;
        if (layer._secure)
            async_teardown(role, layer._tls, std::forward<Handler>(handler));
        else
            async_teardown(role, layer.next_layer(), std::forward<Handler>(handler));
    }

  private:
    asio::ssl::context _authorities = TrustedAuthorities();
    asio::ssl::stream<tcp::socket> _tls;
    bool _secure = false;
};

// Carries the end of a connection attempt to the main thread.
struct Attempt : Work
{
    Completion<std::exception_ptr> ended;
    std::exception_ptr error;
    void Do() override { ended.Set(error); }
};

// False when given up. A token can't wake who waits for a future, so this looks for both.
template <class T>
bool Wait(const std::future<T>& result, const CancellationToken& giveUp)
{
    while (!giveUp.IsCancelled() && result.wait_for(std::chrono::milliseconds(10)) != std::future_status::ready);
    return !giveUp.IsCancelled();
}
} // namespace

// Lives until its last operation has ended. Its coroutines run on the network's thread.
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
        // Also ends a closing handshake that the peer began and doesn't complete.
        _stream.set_option(
            websocket::stream_base::timeout{std::chrono::seconds(10), websocket::stream_base::none(), false});
        _stream.set_option(
            websocket::stream_base::decorator([headers = std::move(options.headers)](websocket::request_type& request) {
                for (const auto& [name, value] : headers) request.set(name, value);
            }));
        _stream.control_callback([this](websocket::frame_type frame, beast::string_view) {
            if (frame == websocket::frame_type::close) AnswerClose();
        });
    }

    template <class T, class... A>
    asio::awaitable<T> Do(asio::awaitable<T> (Connection::*operation)(A...), A... arguments)
    {
        const auto self = shared_from_this();
        try
        {
            co_return co_await (this->*operation)(std::move(arguments)...);
        }
        catch (const system_error& error)
        {
            throw Describe(error.code());
        }
    }

    // On the main thread: waits for the attempt to open it.
    static Task<> Opened(std::shared_ptr<Connection> self, Task<std::exception_ptr> attempt, CancellationToken giveUp)
    {
        const CancelNotice givenUp(giveUp);
        co_await WhenAny(attempt, givenUp.Get());
        if (attempt.IsRunning())
        {
            self->Abort();
            throw WebSocketError(WebSocketErrorKind::NativeError, ETIMEDOUT, "Connecting was given up");
        }
        if (self->state == WebSocketState::Aborted) throw FlowCancelled{}; // the socket is gone
        if (const auto error = attempt.Get()) std::rethrow_exception(error);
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
        auto buffer = asio::dynamic_buffer(message.bytes);
        error_code error;
        co_await _stream.async_read(buffer, asio::redirect_error(use_awaitable, error));
        if (!error) co_return message;
        if (Step(WebSocketState::Open, WebSocketState::Closed)) throw system_error(error);
        co_return WebSocketMessage{.isClose = true};
    }

    asio::awaitable<void> Close(std::string description)
    {
        if (!Step(WebSocketState::Open, WebSocketState::CloseSent)) co_return;
        error_code error;
        co_await _stream.async_close({websocket::close_code::normal, description},
                                     asio::redirect_error(use_awaitable, error));
        Step(WebSocketState::CloseSent, WebSocketState::Closed);
        const bool answered = _stream.reason(); // what follows the answer doesn't matter
        if (error && !answered) throw system_error(error);
    }

    void Abort()
    {
        state = WebSocketState::Aborted;
        asio::post(TheNetwork(), [self = shared_from_this()] {
            error_code ignored;
            beast::get_lowest_layer(self->_stream).close(ignored);
        });
    }

    // True if the connection was in the first state and is now in the second.
    bool Step(WebSocketState from, WebSocketState to) { return state.compare_exchange_strong(from, to); }

  private:
    void AnswerClose()
    {
        if (!Step(WebSocketState::Open, WebSocketState::CloseReceived)) return;
        _stream.async_close({websocket::close_code::normal, "close ack"}, [self = shared_from_this()](error_code) {
            self->Step(WebSocketState::CloseReceived, WebSocketState::Closed);
        });
    }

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
    asio::co_spawn(TheNetwork(), _connection->Do(&Connection::Open, std::move(url)),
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
    auto& sending = _connection->sending; // one that was given up may still be on its way
    if (sending.valid() && !Wait(sending, giveUp)) return;
    std::vector<std::uint8_t> copy(message.begin(), message.end());
    sending = asio::co_spawn(TheNetwork(), _connection->Do(&Connection::Write, std::move(copy)), asio::use_future);
    if (Wait(sending, giveUp)) sending.get();
}

std::optional<WebSocketMessage> ClientWebSocket::Receive(const CancellationToken& giveUp)
{
    auto& receiving = _connection->receiving;
    if (!receiving.valid())
        receiving = asio::co_spawn(TheNetwork(), _connection->Do(&Connection::Read), asio::use_future);
    if (!Wait(receiving, giveUp)) return {};
    return receiving.get();
}

void ClientWebSocket::Close(const std::string& description, const CancellationToken& giveUp)
{
    auto closed = asio::co_spawn(TheNetwork(), _connection->Do(&Connection::Close, description), asio::use_future);
    if (Wait(closed, giveUp)) return closed.get();
    _connection->Abort();
}
