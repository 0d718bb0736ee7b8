#pragma once
// The only source of time in a battle. Everything that changes over time subscribes to a time stream, and advances when
// the stream calls it.
//
//     class Gadget : public ITimeStreamSubscriber { void ProcessTime(float dt) override; ... };
//     context.GetTimeSystem().Subscribe(*gadget);                     // to the main stream
//
// Each tick runs the streams in the order in which they were made, the main stream first, and the subscribers of each
// stream in their order. Streams and subscribers that are added meanwhile get their turn in the same tick. A subscriber
// that throws is logged and ends the turn of its stream.
//
// All streams run at the game's speed, in slow motion at speed 0.1. While a hero's ability is on camera, the streams of
// the hero and the ability run at speed 1, and the others in slow motion.
#include "KeltoRules/Events.h"
#include "KeltoSimulation/EnvSettings.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/HandleTable.h"
#include <memory>
#include <optional>

namespace sim
{
class ITimeStreamSubscriber
{
  public:
    ITimeStreamSubscriber() = default;
    ITimeStreamSubscriber(const ITimeStreamSubscriber&) = delete;

    virtual void ProcessTime(float dt) = 0; // seconds

  protected:
    ~ITimeStreamSubscriber(); // leaves its stream

  private:
    friend SimTimeSystem;
    SimTimeSystem* _timeSystem = nullptr; // null unless it is subscribed
    TimeStreamHandle _stream;
};

// A hero's ability that may go on camera.
struct IsolationTrigger
{
    SkillContextHandle Context; // the ability's execution
    SkillHandle Action;
    EntityHandle Hero;
    float Linger = 0; // seconds of slow motion after the cast
};

class SimTimeSystem : public HubListener
{
  public:
    explicit SimTimeSystem(ISimContext& context);
    ~SimTimeSystem();

    void Tick();

    std::uint32_t GetCurFrame() const { return _curFrame; } // ticks since the level started
    double GetTickStep() const;                             // seconds
    TickModePreferences GetActiveTickMode() const;

    // Scaled seconds since the battle was created, this tick's step included. Keep it a double: a player may go on
    // restarting the battle for hours.
    double ElapsedSimTime() const { return _elapsedTime; }

    // Returns the same for one stream, but this tick's step only counts after the stream's turn. When a stream ends,
    // its time is kept.
    float GetStreamTime(TimeStreamHandle stream) const;
    int GetMainTimeStreamElapsedMs() const;

    // The time in the main stream at which a lane's first step began, and how long ago that is.
    std::optional<float> TryGetElapsedSimTimeAtCombatStart() const { return _elapsedTimeAtCombatStart; }
    std::optional<float> GetTimeSinceCombatStart() const;

    TimeStreamHandle GenerateTimeStream();

    // Ends the stream on the next tick, and moves its subscribers to the main stream.
    void DestroyTimeStream(TimeStreamHandle stream);

    // An unset or ended stream means the main stream. A subscriber is in one stream at a time.
    void Subscribe(ITimeStreamSubscriber& subscriber, TimeStreamHandle stream = MAIN_SIM_HANDLE);
    void Unsubscribe(ITimeStreamSubscriber& subscriber);

    // The ability goes on camera if it finds its targets soon. Then the streams in `toIsolate` run at speed 1.
    void SetIsolationTrigger(const IsolationTrigger& trigger, std::initializer_list<TimeStreamHandle> toIsolate);
    bool InSlowMo() const { return _state == State::IsolateStream || _state == State::IsolationLinger; }
    const std::vector<TimeStreamHandle>& GetAlteredStreams() const { return _isolatedStreams; }

  private:
    enum class State
    {
        Default,
        AwaitingTrigger,
        IsolateStream,
        IsolationLinger
    };

    struct Stream
    {
        TimeStreamHandle handle;
        std::vector<ITimeStreamSubscriber*> subscribers;
        bool isEnding = false;
    };

    struct StreamInfo
    {
        Stream* stream = nullptr; // null once it has ended
        double elapsedTime = 0;
    };

    void SetNormalGameSpeed(float speed);
    float GetTimescale() const;
    void ProcessStreams(float dt);
    void ProcessStream(Stream& stream, float step);

    Stream* FindStream(TimeStreamHandle handle) const;
    void AddStream(TimeStreamHandle handle);
    void EndStreams();

    void SwitchState(State state);
    bool IsTrigger(SkillContextHandle context) const;
    void CheckStateTransitions();
    void LeaveCamera();

    void HandleActionTargetingComplete(SkillHandle action, SkillContextHandle context, const EntityHandles& targets);
    void HandleActionCast(SkillHandle action, SkillContextHandle context);
    void HandleActionInterrupt(SkillHandle action, SkillContextHandle context);
    void HandleCombatStepAdvanced(const data::LevelCombatControllerDataT& step, int remaining,
                                  const std::string& stepId, PlayerHandle player);
    void HandleRestart();

    ISimContext& _context;
    std::uint32_t _curFrame = 0;
    float _normalGameSpeed = 0; // this and the next are set by the first tick
    float _debugModifier = 0;
    double _elapsedTime = 0;
    std::optional<double> _elapsedTimeAtCombatStart;

    HandleIds<TimeStreamHandle> _ids{2};
    std::vector<std::unique_ptr<Stream>> _streams; // in the order in which they were made
    std::vector<std::unique_ptr<Stream>> _unusedStreams;
    HandleTable<TimeStreamHandle, StreamInfo> _streamInfos;
    std::vector<Stream*> _toDestroy;

    State _state = State::Default;
    float _elapsedStateTime = 0; // unscaled
    IsolationTrigger _isolationTrigger;
    std::vector<TimeStreamHandle> _isolatedStreams;
};
} // namespace sim
