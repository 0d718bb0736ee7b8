#include "battle/client/ClientUpdateBuffer.h"
#include "ZorvikCore/Format.h"
#include "shell/NetworkLogService.h"
#include <stdexcept>

namespace battle
{
static constexpr std::size_t manyFrames = 11; // with this many waiting, the buffer jumps instead of speeding up
static constexpr float hurry = 1.5f;

ClientUpdateBuffer::ClientUpdateBuffer(bool isRemoteHosted) : _tickSeconds(isRemoteHosted ? 0.1f : 0.05f) {}

ClientUpdateBuffer::Frame ClientUpdateBuffer::TakeFree()
{
    if (_free.empty()) return std::make_unique<frames::SimUpdateFrameT>();
    Frame frame = std::move(_free.back());
    _free.pop_back();
    return frame;
}

// Writes to the network log, which only matches have.
template <class... A>
static void Note(std::string_view text, const A&... values)
{
    auto& log = The<NetworkLogService>();
    if (log.IsEnabled()) log.Log(Format(text, values...));
}

void ClientUpdateBuffer::PushUpdateData(frames::Bytes batch)
{
    if (!frames::ReadFrame(batch, _batch)) throw std::invalid_argument("A batch of frames can't be read");
    for (const auto& update : _batch.Updates)
    {
        Frame frame = TakeFree();
        if (!frames::ReadFrame(update.SerializedData, *frame))
        {
            _free.push_back(std::move(frame));
            throw std::invalid_argument("A frame can't be read");
        }
        ReceivedClientUpdateState::Fire(*frame);
        if (frame->FrameNumber == _latestFrame + 1)
            Accept(std::move(frame));
        else
        {
            Note("Discarding frame {0}, it didn't match expected frame number {1}", frame->FrameNumber,
                 _latestFrame + 1);
            _free.push_back(std::move(frame));
        }
    }
}

void ClientUpdateBuffer::Accept(Frame frame)
{
    const bool isLast = frame->GameInfoItem.SimState == frames::GameSimState::GameOver;
    _latestFrame = frame->FrameNumber;
    _lastFrameTime = DateTime::UtcNow();
    _frames.push_back(std::move(frame));
    Note("Raw: {0}", _latestFrame);
    if (_state == State::ProcessingUpdates && isLast) _finalFrame = _latestFrame;
    if (_state != State::WaitingForStart || isLast || _frames.size() < 2) return;

    _interpolator.Init(*_frames[0], *_frames[1]);
    DropFirst();
    DropFirst();
    _lerp = 0;
    _steps.push_back({false, 0});
    _state = State::ProcessingUpdates;
}

void ClientUpdateBuffer::DropFirst()
{
    _free.push_back(std::move(_frames.front()));
    _frames.erase(_frames.begin());
}

void ClientUpdateBuffer::Tick(float dt)
{
    if (_state != State::ProcessingUpdates) return;
    std::size_t waiting = _frames.size();
    for (std::size_t i = _nextStep; i < _steps.size(); i++) waiting -= _steps[i].advances; // already queued to be shown
    if (waiting >= manyFrames)
    {
        _lerp = 0;
        for (; waiting >= 2; waiting--) _steps.push_back({true, 0});
        return;
    }
    _lerp += (waiting >= 2 ? hurry : 1) * dt / _tickSeconds;
    if (_lerp < 1) _steps.push_back({false, _lerp});
    while (_lerp >= 1)
    {
        if (waiting == 0)
        {
            _lerp = 1;
            _steps.push_back({false, _lerp});
            return;
        }
        _lerp -= 1;
        waiting--;
        _steps.push_back({true, _lerp});
    }
}

bool ClientUpdateBuffer::TryGetNextInterpolatedFrame(UpdateState& next)
{
    if (_nextStep == _steps.size())
    {
        _steps.clear();
        _nextStep = 0;
        return false;
    }
    const Step step = _steps[_nextStep++];
    if (step.advances) Advance();
    if (_finalFrame && _latestShown == *_finalFrame - 1 && step.lerp >= 1)
        _interpolator.PopulateFromTargetFrame(next);
    else
        _interpolator.PopulateLerpFrame(step.lerp, next);
    _latestShown = next.BaseFrame.FrameNumber;
    if (_latestShown == _finalFrame) _state = State::Done;
    return true;
}

// Drops the frame before processing it: if that throws, the same frame mustn't be tried again.
void ClientUpdateBuffer::Advance()
{
    DropFirst();
    _interpolator.AdvanceUpdateData(*_free.back());
}

void ClientUpdateBuffer::Reset()
{
    while (!_frames.empty()) DropFirst();
    _steps.clear();
    _nextStep = 0;
    _interpolator.Reset();
    _state = State::WaitingForStart;
    _lerp = 0;
    _latestFrame = _latestShown = 0;
    _finalFrame = {};
}

double ClientUpdateBuffer::MsSinceLastSimFrameReceived() const
{
    return _lastFrameTime ? (DateTime::UtcNow() - *_lastFrameTime).TotalMilliseconds() : -1;
}
} // namespace battle
