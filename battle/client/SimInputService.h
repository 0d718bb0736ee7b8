#pragma once
// Sends the player's commands to the simulation, on this device or on a match server.
//
//     if (auto* commands = SimInputService::Commands()) commands->UseHeroAbil(hero->State().Progress.HeroUniqueId);
#include "battle/client/ClientInputBuffer.h"

namespace battle
{
class SimInputService : public Service
{
  public:
    using Receiver = Delegate<void(frames::Bytes frame, std::uint32_t frameNumber)>;

    enum class Keep
    {
        Nothing,
        Unacknowledged // keeps them until the server has received them, to send them again if the connection breaks
    };

    // Returns the command buffer of the running battle, or null.
    static ClientInputBuffer* Commands();
    ClientInputBuffer* GetInputBuffer() const { return _commands.get(); }

    // A new receiver replaces the previous one. Frames and requests are still numbered consecutively.
    void RegisterInputReceiver(sim::PlayerHandle localPlayer, Receiver receiver, Keep keep = Keep::Nothing);
    void SetupCoordinateMirror(CoordinateMirror mirror);

    void Update(); // called each frame by the battle's session while the simulation runs

    // Called when a match server reports the last frame that it has received: frames up to that one aren't sent again.
    void AckInputFrame(std::uint32_t latestReceived);
    void SendUnacknowledgedFrames();

  private:
    struct Sent
    {
        std::uint32_t number;
        std::vector<std::uint8_t> bytes;
    };

    Owned<ClientInputBuffer> _commands;
    CoordinateMirror _mirror;
    Receiver _receiver;
    Keep _keep = Keep::Nothing;
    frames::FrameWriter _writer;
    std::vector<Sent> _unacknowledged; // oldest first
    std::uint32_t _latestFrame = 0;
};
} // namespace battle
