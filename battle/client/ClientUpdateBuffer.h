#pragma once
// Frames of the simulation come at its pace, in bursts or late; the screen shows them at its own.
//
//     buffer.PushUpdateData(batch);
//     buffer.Tick(frameTime);
//     while (buffer.TryGetNextInterpolatedFrame(shown)) Show(shown);
//
// The buffer hurries while frames pile up, jumps when there are many, and holds still when there is none. On the way it
// skips no frame: each brings its events. Once a frame is missing, it refuses the later ones until that frame comes.
#include "SimUpdateDataTypes/Frames.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Event.h"
#include "battle/client/SimUpdateInterpolator.h"

namespace battle
{
// A frame as it came, even if the buffer refuses it.
struct ReceivedClientUpdateState : Event<ReceivedClientUpdateState, const frames::SimUpdateFrameT&>
{
};

class ClientUpdateBuffer
{
  public:
    enum class State
    {
        WaitingForStart, // for the first two frames
        ProcessingUpdates,
        Done
    };

    explicit ClientUpdateBuffer(bool isRemoteHosted);

    void SetView(MapOfPlayer view) { _interpolator.SetView(std::move(view)); }

    // Throws std::invalid_argument for bytes that are no frames.
    void PushUpdateData(frames::Bytes batch);
    void Tick(float dt); // seconds
    bool TryGetNextInterpolatedFrame(UpdateState& next);
    std::size_t StepsLeft() const { return _steps.size() - _nextStep; } // which the next calls will give
    void Reset();                                                       // the simulation begins anew

    State GetState() const { return _state; }
    double MsSinceLastSimFrameReceived() const; // -1 before the first
    bool FirstSimFrameReceived() const { return _lastFrameTime.has_value(); }
    std::uint32_t GetLastFrameReceived() const { return _latestFrame; }

  private:
    using Frame = std::unique_ptr<frames::SimUpdateFrameT>;

    struct Step
    {
        bool advances; // to the next frame, before it is shown
        float lerp;
    };

    Frame TakeFree();
    void Accept(Frame frame);
    void DropFirst();
    void Advance();

    SimUpdateInterpolator _interpolator;
    frames::SimUpdateFramesT _batch;
    std::vector<Frame> _frames, _free; // waiting for the interpolator; to be used again
    std::vector<Step> _steps;          // the moments to show next
    std::size_t _nextStep = 0;

    const float _tickSeconds;
    State _state = State::WaitingForStart;
    float _lerp = 0; // from the interpolator's earlier frame to the later one
    std::uint32_t _latestFrame = 0, _latestShown = 0;
    std::optional<std::uint32_t> _finalFrame; // the frame that ends the game
    std::optional<DateTime> _lastFrameTime;
};
} // namespace battle
