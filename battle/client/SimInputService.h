#pragma once
// The way of the player's commands to the simulation, wherever it runs:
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
        Unacknowledged // to send them again, should the connection break
    };

    // The commands of the battle that runs, or nothing.
    static ClientInputBuffer* Commands();
    ClientInputBuffer* GetInputBuffer() const { return _commands.get(); }

    // A later receiver takes the earlier one's place; the numbers of frames and requests go on.
    void RegisterInputReceiver(sim::PlayerHandle localPlayer, Receiver receiver, Keep keep = Keep::Nothing);
    void SetupCoordinateMirror(CoordinateMirror mirror);

    void Update(); // in each frame while the simulation runs, by the battle's session

    // A match server tells the last frame that it has.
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
