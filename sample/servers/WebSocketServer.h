#pragma once
// A small WebSocket server on the loopback address.
//
//     WebSocketServer server({.message = [&](int client, auto bytes) { server.Send(client, bytes); }});
//     co_await socket->Connect(server.Url(), ...);
//
// Clients are numbered in the order they come, from 1. The callbacks run one at a time on the server's own thread;
// Send and Close may be called from any thread, and do nothing for a client that has gone.
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

class WebSocketServer
{
  public:
    struct Callbacks
    {
        std::function<void(int client)> opened;
        std::function<void(int client, std::span<const std::uint8_t> message)> message;
        std::function<void(int client, std::string_view description)> closed; // `description` is the client's reason
    };

    explicit WebSocketServer(Callbacks callbacks);
    ~WebSocketServer(); // drops all connections

    std::string Url() const;
    void Send(int client, std::span<const std::uint8_t> message);
    void Close(int client); // once everything sent before has gone out

  private:
    struct Server;
    std::unique_ptr<Server> _server;
};
