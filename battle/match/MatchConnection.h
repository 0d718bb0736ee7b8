#pragma once
// Interface of the connection to a match server. Make a new connection for each attempt.
//
//     Owned<IMatchConnection> connection = ServicesManager::Get<IMatchConnections>()->Make(match, playerId);
//     connection->Run({.onLoginResult = Delegate<...>::To<&RemoteSimService::OnLoginResult>(this)});
//
// Callbacks run on the main thread, and may delete the connection: it is an Object, whose memory stays until the frame
// is over.
#include "ZorvikCore/Delegate.h"
#include "battle/match/ActiveMatchInfo.h"
#include <cstdint>
#include <span>

namespace matchmsg
{
struct LoginResponseT;
}

namespace battle
{
struct RemoteSimConnectionCallbacks
{
    Delegate<void(bool connected)> onConnectionResult;
    Delegate<void(std::shared_ptr<const matchmsg::LoginResponseT>)> onLoginResult;
    Delegate<void()> onAllPlayersLoaded;
    Delegate<void(matchmsg::MatchCancelledReason)> onMatchCancelled;
    Delegate<void()> onConnectionTerminated; // called once, even if there never was a connection
    Delegate<void(std::span<const std::uint8_t> frames)> onSimUpdateReceived;
};

class IMatchConnection
{
  public:
    enum class State
    {
        PreConnect,
        Connecting,
        Connected,
        Cancelled,
        Disposed
    };

    virtual ~IMatchConnection() = default;

    virtual void Run(RemoteSimConnectionCallbacks callbacks) = 0; // connects and logs in
    virtual State CurState() const = 0;
    virtual std::string GetId() const = 0; // for the log

    virtual void SendInput(std::span<const std::uint8_t> frame, std::uint32_t frameNumber) = 0;
    virtual void SendLoadedMessage() = 0;
    virtual void SendInLevelMessage() = 0;
    virtual void RequestDroppedFrames(std::uint32_t lastFrameReceived) = 0;
    virtual void CancelConnection() = 0;
};

// Implemented by a service that can connect to matches. Without such a service, no match can be loaded.
class IMatchConnections
{
  public:
    virtual ~IMatchConnections() = default;
    virtual Owned<IMatchConnection> Make(std::shared_ptr<ActiveMatchInfo> match, std::string playerId) = 0;
    virtual void LeaveLobby() = 0; // the one in which the match was found
};

// How an attempt to connect ended.
struct ConnectToMatchResult
{
    bool Connected = false;
    std::shared_ptr<const matchmsg::LoginResponseT> LoginResponse;
};
} // namespace battle
