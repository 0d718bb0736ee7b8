#pragma once
// The client's end of one WebSocket connection, ws:// or wss:// (certificate and host name are checked).
//
//     const WebSocketOptions options{.headers = {{"User-Agent", "Kelto-Game-Client"}}};
//     auto socket = std::make_shared<ClientWebSocket>(options);
//     co_await socket->Connect(address, CancellationSource(2.0).Token());
//
// Connect is for flows. The other functions block and are for threads: one that sends and closes, one that receives.
// They return early when their token is cancelled. Except after Close, the connection then stays intact: a message
// already begun is still sent, and one that arrives waits for the next Receive. Failures are thrown as WebSocketError.
// The destructor drops the connection.
#include "ZorvikCore/Cancellation.h"
#include <cstdint>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

enum class WebSocketState
{
    None,
    Connecting,
    Open,
    CloseSent,
    CloseReceived,
    Closed,
    Aborted
};

enum class WebSocketErrorKind
{
    NotAWebSocket, // no such address, or the server declined
    ConnectionClosedPrematurely,
    MessageTooBig,
    Faulted, // the peer broke the protocol
    NativeError
};

struct WebSocketError : std::runtime_error
{
    WebSocketErrorKind kind;
    int code; // the error number of the system or library

    WebSocketError(WebSocketErrorKind errorKind, int errorCode, const std::string& message)
        : std::runtime_error(message), kind(errorKind), code(errorCode)
    {
    }
};

struct WebSocketOptions
{
    std::vector<std::pair<std::string, std::string>> headers; // of the request that opens the connection
    std::size_t largestMessage = 4 << 20;                     // bytes; a longer one ends the connection
};

struct WebSocketMessage
{
    std::vector<std::uint8_t> bytes;
    bool isClose = false; // the peer has closed the connection, and was answered
};

class ClientWebSocket
{
  public:
    explicit ClientWebSocket(WebSocketOptions options = {});
    ClientWebSocket(const ClientWebSocket&) = delete;
    ~ClientWebSocket();

    // May be called only once for each socket.
    Task<> Connect(std::string url, CancellationToken giveUp);

    WebSocketState State() const;

    // Sends a binary message. If the connection is ending, the message is dropped; the receiving thread learns why.
    void Send(std::span<const std::uint8_t> message, const CancellationToken& giveUp);

    // Returns the next complete message; empty if `giveUp` is cancelled first.
    std::optional<WebSocketMessage> Receive(const CancellationToken& giveUp);

    // Performs the closing handshake; drops the connection if `giveUp` is cancelled first.
    void Close(const std::string& description, const CancellationToken& giveUp);

  private:
    class Connection;
    std::shared_ptr<Connection> _connection;
};
