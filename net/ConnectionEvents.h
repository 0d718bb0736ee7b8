#pragma once
// Events of the connection to the game server.
//
// An expired session is renewed by a second communicator. SessionExpired tells services to drop what the server will
// send again, StartingNewSession to request it through the communicator that it passes. After SessionResumed, the
// second communicator is the registered one, and has answered the requests that the expired session had left.
#include "ZorvikCore/Event.h"

namespace gamemsg
{
struct RequestT;
struct ResponseT;
} // namespace gamemsg

namespace net
{
class ServerCommunicator;

// Fired each time a request is sent, including retries, but not for requests that are sent out of order.
struct NetworkSendRequest : Event<NetworkSendRequest, const gamemsg::RequestT&>
{
};

struct NetworkReceiveResponse : Event<NetworkReceiveResponse, const gamemsg::ResponseT&>
{
};

// Whether the current request has failed several times.
struct NetworkMessageDelayedStatusChanged : Event<NetworkMessageDelayedStatusChanged, bool>
{
};

struct NetworkPingTime : Event<NetworkPingTime, float> // milliseconds
{
};

// A request has failed for good, and the player is about to be told.
struct NetworkErrorOccurred : Event<NetworkErrorOccurred>
{
};

struct SessionExpired : Event<SessionExpired>
{
};

struct StartingNewSession : Event<StartingNewSession, ServerCommunicator&>
{
};

struct SessionResumed : Event<SessionResumed>
{
};

// The token that identifies the player to all services; empty after signing out.
struct AccessTokenUpdated : Event<AccessTokenUpdated, const std::string&>
{
};

// For telemetry: steps of the startup ("login_ping", "start"), steps of loading, and who has logged in.
struct StartupStep : Event<StartupStep, std::string_view, std::string_view>
{
};

struct LoadingStep : Event<LoadingStep, std::string_view>
{
};

struct LoggedIn : Event<LoggedIn, bool> // whether the account is new
{
};
} // namespace net
