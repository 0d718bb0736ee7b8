#pragma once
// Buffers the simulation's frames, which may arrive in bursts or late: the screen shows them at its own pace.
//
//     buffer.PushUpdateData(batch);
//     buffer.Tick(frameTime);
//     while (buffer.TryGetNextInterpolatedFrame(shown)) Show(shown);
//
// The buffer speeds up while frames pile up, jumps ahead when there are many, and stands still when there are none. It
// never skips a frame, as each has its own events. If a frame is missing, later ones are refused until it arrives.
#include "SimUpdateDataTypes/Frames.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Event.h"
#include "battle/client/SimUpdateInterpolator.h"

namespace battle
{
// Fired for each frame that arrives, even if the buffer refuses it.
struct ReceivedClientUpdateState : Event<ReceivedClientUpdateState, const frames::SimUpdateFrameT&>
{
};

class ClientUpdateBuffer
{
  public:
    enum class State
    {
        WaitingForStart, // until two frames have arrived
        ProcessingUpdates,
        Done
    };

    explicit ClientUpdateBuffer(bool isRemoteHosted);

    void SetView(MapOfPlayer view) { _interpolator.SetView(std::move(view)); }

    // Throws std::invalid_argument for bytes that aren't frames.
    void PushUpdateData(frames::Bytes batch);
    void Tick(float dt); // seconds
    bool TryGetNextInterpolatedFrame(UpdateState& next);
    std::size_t StepsLeft() const { return _steps.size() - _nextStep; } // frames that are ready to be shown
    void Reset();                                                       // call this when the simulation restarts

    State GetState() const { return _state; }
    double MsSinceLastSimFrameReceived() const; // -1 before the first frame
    bool FirstSimFrameReceived() const { return _lastFrameTime.has_value(); }
    std::uint32_t GetLastFrameReceived() const { return _latestFrame; }

  private:
    using Frame = std::unique_ptr<frames::SimUpdateFrameT>;

    struct Step
    {
        bool advances; // whether to go on to the next frame first
        float lerp;
    };

    Frame TakeFree();
    void Accept(Frame frame);
    void DropFirst();
    void Advance();

    SimUpdateInterpolator _interpolator;
    frames::SimUpdateFramesT _batch;
    std::vector<Frame> _frames, _free; // frames waiting for the interpolator; frames for reuse
    std::vector<Step> _steps;          // the moments to show next
    std::size_t _nextStep = 0;

    const float _tickSeconds;
    State _state = State::WaitingForStart;
    float _lerp = 0; // position between the interpolator's two frames, from 0 to 1
    std::uint32_t _latestFrame = 0, _latestShown = 0;
    std::optional<std::uint32_t> _finalFrame; // the frame that ends the game
    std::optional<DateTime> _lastFrameTime;
};
} // namespace battle
