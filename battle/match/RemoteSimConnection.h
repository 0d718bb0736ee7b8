#pragma once
// The connection to a match server: logs in, keeps the connection alive, and carries frames both ways.
#include "battle/match/ServerConnection.h"
#include "shell/RunningAverager.h"
#include <map>

namespace matchmsg
{
struct BattleEndMessageT;
} // namespace matchmsg

namespace battle
{
class RemoteSimConnection : public ServerConnection, public IMatchConnection
{
  public:
    using State = IMatchConnection::State;

    RemoteSimConnection(std::shared_ptr<const ActiveMatchInfo> match, std::string playerId);

    void Run(RemoteSimConnectionCallbacks callbacks) override;
    State CurState() const override { return GetState(); }
    std::string GetId() const override { return std::to_string(_connectionId); }

    void SendInput(std::span<const std::uint8_t> frame, std::uint32_t frameNumber) override;
    void SendLoadedMessage() override;
    void SendInLevelMessage() override;
    void RequestDroppedFrames(std::uint32_t lastFrameReceived) override;
    void CancelConnection() override { Cancel(); }

  private:
    void OnConnected(bool success) override;
    void SendFirst() override;
    bool IsAnswered() const override { return _login != nullptr; }
    void OnFirstAnswered() override;
    void OnMessage(std::span<const std::uint8_t> message) override;
    void OnFrame() override;
    void OnSending(std::string_view message) override;
    void OnTerminated() override;

    std::shared_ptr<INetLogger> Lines() const override;
    std::shared_ptr<INetLogger> SocketLines() const override;
    LogFields AboutMe() const override;

    template <class Message>
    void SendIfConnected(const Message& message, std::string_view complaint, Text label = {});
    void WriteLine(const std::string& line) const; // to the match's own log
    void OnHeartbeat(int id);
    void OnBattleEnd(const matchmsg::BattleEndMessageT& end);

    const int _connectionId;
    const std::shared_ptr<const ActiveMatchInfo> _match;
    const std::string _playerId;
    RemoteSimConnectionCallbacks _callbacks;
    std::shared_ptr<const matchmsg::LoginResponseT> _login;

    // Points in time are those of Clock::Seconds().
    std::map<int, double> _heartbeats; // unanswered heartbeats: id and time of sending
    int _lastHeartbeat = 0, _lastRoundTrip = 0;
    double _nextHeartbeat = 0, _heartbeatTimeout = 0;
    RunningAverager _pingAverager{5};
};
} // namespace battle
