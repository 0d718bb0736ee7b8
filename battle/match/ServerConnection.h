#pragma once
// Base class of the connections to lobbies and match servers: connects, repeats the first message until it is answered,
// and delivers incoming messages each frame. Make a new connection for each attempt; deleting one closes its socket.
#include "KeltoNetworking/Messages.h"
#include "ZorvikCore/Cancellation.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/SocketDataQueue.h"
#include "battle/match/MatchConnection.h"

class ClientWebSocket;
class INetLogger;

namespace battle
{
class ServerConnection : public Object
{
  public:
    using State = IMatchConnection::State;

    State GetState() const { return _state; }
    void Cancel();

  protected:
    struct Limits
    {
        double connecting, attempt; // seconds in all, and for each attempt; the last one may outlast `connecting`
    };

    // The server's name, such as "lobby", appears in the log.
    ServerConnection(std::string server, std::string address, Limits limits)
        : _server(std::move(server)), _address(std::move(address)), _limits(limits)
    {
    }

    Task<> Run();
    void Queue(std::span<const std::uint8_t> message, Text label = {});

    template <class Envelope, class Message>
    void Send(const Message& message, Text label = {})
    {
        Envelope envelope;
        envelope.MessageId = MessageTypeOf<Message>().id;
        envelope.MessageData = PackMessage(message);
        OnSending(MessageTypeOf<Message>().name);
        Queue(PackMessage(envelope), std::move(label));
    }

    // Calls `act` if the envelope holds a message of this type.
    template <class Message, class Envelope, class F>
    bool If(const Envelope& envelope, F act)
    {
        if (envelope.MessageId != MessageTypeOf<Message>().id) return false;
        if (const auto message = ParseMessage<Message>(envelope.MessageData))
            act(*message);
        else
            LogError("Failed to parse message", {{"message_id", std::to_string(envelope.MessageId)}});
        return true;
    }

    // The connection may be deleted during any of these calls.
    virtual void OnConnected(bool success) = 0;
    virtual void SendFirst() = 0; // called again until there is an answer
    virtual bool IsAnswered() const = 0;
    virtual void OnFirstAnswered() = 0; // also called if no answer came
    virtual void OnMessage(std::span<const std::uint8_t> message) = 0;
    virtual void OnFrame() {}
    virtual void OnSending(std::string_view /*message*/) {}
    virtual void OnTerminated() = 0; // called once

    // Return an additional log for the connection's lines, or null, and the fields with which each line begins.
    virtual std::shared_ptr<INetLogger> Lines() const = 0;
    virtual LogFields AboutMe() const = 0;
    virtual std::shared_ptr<INetLogger> SocketLines() const { return nullptr; }

    // Reaches the main log only with extra logging.
    void Log(std::string_view message, const LogFields& fields = {}) const;
    void LogError(std::string_view message, const LogFields& fields = {}) const;
    void LogException(std::string_view message) const; // only in a catch block

    template <class F>
    void Guard(std::string_view complaint, F function) const
    {
        try
        {
            function();
        }
        catch (const std::exception&)
        {
            LogException(complaint);
        }
    }

  private:
    struct CancelledWithMe : CancellationSource
    {
        ~CancelledWithMe() { Cancel(); }
    };

    Task<std::shared_ptr<ClientWebSocket>> Connect();
    Task<> Pump(std::shared_ptr<ClientWebSocket> socket);
    void Receive();
    void Dispose();
    LogFields WithMe(const LogFields& fields) const;

    const std::string _server, _address;
    const Limits _limits;
    State _state = State::PreConnect;
    CancelledWithMe _cancel;
    const std::shared_ptr<SocketDataQueue> _toSend = std::make_shared<SocketDataQueue>();
    const std::shared_ptr<SocketDataQueue> _received = std::make_shared<SocketDataQueue>();
    SocketMessage _message{.dataArray = ByteArray(1024)};
};
} // namespace battle
