#include "KeltoSimulation/time/SimTimeSystem.h"
#include "KeltoGameDataTypes/SimDefs.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "ZorvikCore/Logger.h"
#include <algorithm>

namespace sim
{
// How long an ability may search for targets before the camera gives up, in seconds.
static constexpr float triggerTimeout = 0.15f;

static const EntityHandles noTargets;

ITimeStreamSubscriber::~ITimeStreamSubscriber()
{
    if (_timeSystem) _timeSystem->Unsubscribe(*this);
}

SimTimeSystem::SimTimeSystem(ISimContext& context) : _context(context)
{
    AddStream(MAIN_SIM_HANDLE);
    EventHub& hub = context.GetEventHub();
    ActionTargetingCompleteEvent::RegisterListener<&SimTimeSystem::HandleActionTargetingComplete>(hub, this);
    ActionCastEvent::RegisterListener<&SimTimeSystem::HandleActionCast>(hub, this);
    ActionInterruptedEvent::RegisterListener<&SimTimeSystem::HandleActionInterrupt>(hub, this);
    CombatStepAdvancedEvent::RegisterListener<&SimTimeSystem::HandleCombatStepAdvanced>(hub, this);
    LevelRestartedEvent::RegisterListener<&SimTimeSystem::HandleRestart>(hub, this);
}

SimTimeSystem::~SimTimeSystem()
{
    for (const auto& stream : _streams)
        for (ITimeStreamSubscriber* subscriber : stream->subscribers) subscriber->_timeSystem = nullptr;
}

double SimTimeSystem::GetTickStep() const
{
    return _context.GetEnvSettings().SimTickStep;
}

void SimTimeSystem::Tick()
{
    struct NextFrame
    {
        std::uint32_t& frame;
        ~NextFrame() { ++frame; }
    } nextFrame{_curFrame};

    const IMasterClientTimeSettings& settings = _context.GetEnvSettings().TimeSettings;
    SetNormalGameSpeed(settings.GetMasterClientGameTimeScale());
    if (const float modifier = settings.GetMasterClientDebugModifier(); modifier > 0) _debugModifier = modifier;

    EndStreams();
    ProcessStreams(static_cast<float>(GetTickStep()));
    CheckStateTransitions();
}

void SimTimeSystem::SetNormalGameSpeed(float speed)
{
    if (!(speed > 0)) return;
    const float previous = std::exchange(_normalGameSpeed, speed);
    if (!ApproxEqual(speed, previous)) GameSimPlaySpeedChangedEvent::Fire(_context.GetEventHub(), speed);
}

TickModePreferences SimTimeSystem::GetActiveTickMode() const
{
    const auto preference = _context.GetEnvSettings().TimeSettings.GetMasterClientTickPref();
    if (preference != TickModePreferences::NoPreference) return preference;
    return InSlowMo() ? TickModePreferences::SlowMo : TickModePreferences::Normal;
}

float SimTimeSystem::GetTimescale() const
{
    switch (GetActiveTickMode())
    {
    case TickModePreferences::Paused: return 0;
    case TickModePreferences::SlowMo: return 0.1f * _debugModifier;
    case TickModePreferences::Normal: return _normalGameSpeed * _debugModifier;
    case TickModePreferences::NoPreference: break;
    }
    return _debugModifier;
}

void SimTimeSystem::ProcessStreams(float dt)
{
    const float scale = GetTimescale();
    if (ApproxEqual(scale, 0)) return;
    const float step = scale * dt;
    _elapsedStateTime += dt;
    _elapsedTime += step;
    for (std::size_t i = 0; i < _streams.size(); i++)
    {
        Stream& stream = *_streams[i];
        const bool isIsolated =
            InSlowMo() && std::ranges::find(_isolatedStreams, stream.handle) != _isolatedStreams.end();
        ProcessStream(stream, isIsolated ? dt : step);
    }
}

void SimTimeSystem::ProcessStream(Stream& stream, float step)
{
    try
    {
        for (std::size_t i = 0; i < stream.subscribers.size(); i++) stream.subscribers[i]->ProcessTime(step);
        _streamInfos[stream.handle].elapsedTime += step;
    }
    catch (...)
    {
        Logger::Exception(std::current_exception(), "Exception in SimTimeSystems.ProcessStreams", Owner::Tag10);
    }
}

// Streams

float SimTimeSystem::GetStreamTime(TimeStreamHandle stream) const
{
    const StreamInfo* info = _streamInfos.Find(stream);
    return info ? static_cast<float>(info->elapsedTime) : 0;
}

int SimTimeSystem::GetMainTimeStreamElapsedMs() const
{
    return ToInteger(GetStreamTime(MAIN_SIM_HANDLE) * 1000);
}

SimTimeSystem::Stream* SimTimeSystem::FindStream(TimeStreamHandle handle) const
{
    const StreamInfo* info = _streamInfos.Find(handle);
    return info ? info->stream : nullptr;
}

void SimTimeSystem::AddStream(TimeStreamHandle handle)
{
    if (_unusedStreams.empty()) _unusedStreams.push_back(std::make_unique<Stream>());
    _streams.push_back(std::move(_unusedStreams.back()));
    _unusedStreams.pop_back();
    _streams.back()->handle = handle;
    _streamInfos[handle] = {_streams.back().get()};
}

TimeStreamHandle SimTimeSystem::GenerateTimeStream()
{
    const TimeStreamHandle handle = _ids.Next([this](TimeStreamHandle h) { return FindStream(h); });
    AddStream(handle);
    return handle;
}

void SimTimeSystem::DestroyTimeStream(TimeStreamHandle handle)
{
    Stream* stream = handle == MAIN_SIM_HANDLE ? nullptr : FindStream(handle);
    if (stream && !std::exchange(stream->isEnding, true)) _toDestroy.push_back(stream);
}

void SimTimeSystem::EndStreams()
{
    if (_toDestroy.empty()) return;
    auto& mainSubscribers = _streams.front()->subscribers;
    for (Stream* stream : _toDestroy)
    {
        for (ITimeStreamSubscriber* subscriber : stream->subscribers) subscriber->_stream = MAIN_SIM_HANDLE;
        mainSubscribers.insert(mainSubscribers.end(), stream->subscribers.begin(), stream->subscribers.end());
        stream->subscribers.clear();
        std::erase(_isolatedStreams, stream->handle);
        _streamInfos[stream->handle].stream = nullptr;
    }
    _toDestroy.clear();

    std::size_t kept = 0;
    for (auto& stream : _streams)
        if (std::exchange(stream->isEnding, false))
            _unusedStreams.push_back(std::move(stream));
        else
            std::swap(_streams[kept++], stream);
    _streams.resize(kept);
}

void SimTimeSystem::Subscribe(ITimeStreamSubscriber& subscriber, TimeStreamHandle handle)
{
    if (subscriber._timeSystem)
        return Logger::Warning("You cannot subscribe to more than one time stream", Owner::Tag10, {},
                               ReportingMethod::LocalOnly);
    Stream* stream = FindStream(handle);
    if (!stream) stream = _streams.front().get();
    stream->subscribers.push_back(&subscriber);
    subscriber._timeSystem = this;
    subscriber._stream = stream->handle;
}

void SimTimeSystem::Unsubscribe(ITimeStreamSubscriber& subscriber)
{
    if (!subscriber._timeSystem) return;
    std::erase(FindStream(subscriber._stream)->subscribers, &subscriber);
    subscriber._timeSystem = nullptr;
}

// The action camera

void SimTimeSystem::SwitchState(State state)
{
    _state = state;
    _elapsedStateTime = 0;
}

void SimTimeSystem::SetIsolationTrigger(const IsolationTrigger& trigger,
                                        std::initializer_list<TimeStreamHandle> toIsolate)
{
    _isolationTrigger = trigger;
    if (const auto* defs = _context.GetGameDataProvider().GetResource<SO_SimDefs>())
        _isolationTrigger.Linger = Max(trigger.Linger, defs->ACTION_CAM_MIN_SLO_DURATION);
    _isolatedStreams = toIsolate;
    SwitchState(State::AwaitingTrigger);
}

bool SimTimeSystem::IsTrigger(SkillContextHandle context) const
{
    return context.IsValid() && context == _isolationTrigger.Context;
}

void SimTimeSystem::HandleActionTargetingComplete(SkillHandle action, SkillContextHandle context,
                                                  const EntityHandles& targets)
{
    if (_state != State::AwaitingTrigger || !IsTrigger(context)) return;
    if (!_context.GetEntitySystem().IsInPlay(_isolationTrigger.Hero)) return;
    SwitchState(State::IsolateStream);
    ActionCamEvent::Fire(_context.GetEventHub(), action, true, targets);
}

void SimTimeSystem::HandleActionCast(SkillHandle, SkillContextHandle context)
{
    if (_state != State::IsolateStream || !IsTrigger(context)) return;
    SwitchState(_isolationTrigger.Linger > 0 ? State::IsolationLinger : State::Default);
}

void SimTimeSystem::HandleActionInterrupt(SkillHandle, SkillContextHandle context)
{
    if (_state == State::Default || !IsTrigger(context)) return;
    _isolatedStreams.clear();
    LeaveCamera();
}

void SimTimeSystem::CheckStateTransitions()
{
    if (_state == State::IsolationLinger && _elapsedStateTime > _isolationTrigger.Linger) SwitchState(State::Default);
    if (_state == State::AwaitingTrigger && _elapsedStateTime > triggerTimeout) LeaveCamera();
}

void SimTimeSystem::LeaveCamera()
{
    SwitchState(State::Default);
    ActionCamEvent::Fire(_context.GetEventHub(), _isolationTrigger.Action, false, noTargets);
}

// The level

void SimTimeSystem::HandleCombatStepAdvanced(const data::LevelCombatControllerDataT&, int, const std::string& stepId,
                                             PlayerHandle)
{
    if (!_elapsedTimeAtCombatStart && std::stoi(stepId) <= 1)
        _elapsedTimeAtCombatStart = _streamInfos[MAIN_SIM_HANDLE].elapsedTime;
}

std::optional<float> SimTimeSystem::GetTimeSinceCombatStart() const
{
    if (!_elapsedTimeAtCombatStart) return {};
    return static_cast<float>(_streamInfos.Find(MAIN_SIM_HANDLE)->elapsedTime - *_elapsedTimeAtCombatStart);
}

void SimTimeSystem::HandleRestart()
{
    _curFrame = 0;
    _elapsedTimeAtCombatStart.reset();
    _isolatedStreams.clear();
    SwitchState(State::Default);
}
} // namespace sim
