#include "battle/client/SimInputService.h"
#include "ZorvikCore/Logger.h"
#include "battle/client/GameState.h"

namespace battle
{
ClientInputBuffer* SimInputService::Commands()
{
    const auto* service = ServicesManager::Get<SimInputService>();
    return service ? service->GetInputBuffer() : nullptr;
}

void SimInputService::RegisterInputReceiver(sim::PlayerHandle localPlayer, Receiver receiver, Keep keep)
{
    if (!_commands)
    {
        _commands = Make<ClientInputBuffer>(localPlayer);
        _commands->SetMirror(_mirror);
    }
    _receiver = std::move(receiver);
    _keep = keep;
}

void SimInputService::SetupCoordinateMirror(CoordinateMirror mirror)
{
    _mirror = mirror;
    if (_commands) _commands->SetMirror(mirror);
}

void SimInputService::Update()
{
    if (!_commands || !_commands->HasInput()) return;
    if (!The<IGame>().GameIsRunning()) return;

    const frames::SimInputFrameT& frame = _commands->TakeFrame();
    const frames::Bytes bytes = _writer.Write(frame);
    _latestFrame = frame.FrameNumber;
    if (_keep == Keep::Unacknowledged) _unacknowledged.push_back({_latestFrame, {bytes.begin(), bytes.end()}});
    _receiver(bytes, _latestFrame);
}

void SimInputService::AckInputFrame(std::uint32_t latestReceived)
{
    if (latestReceived > _latestFrame)
        Logger::Error("This frame was never added to the cache", Owner::Tag10,
                      {{"frame", std::to_string(latestReceived)}});
    else
        std::erase_if(_unacknowledged, [=](const Sent& sent) { return sent.number <= latestReceived; });
}

void SimInputService::SendUnacknowledgedFrames()
{
    for (const Sent& sent : _unacknowledged) _receiver(sent.bytes, sent.number);
}
} // namespace battle
