#pragma once
// Flows: functions that wait. `Task<T>` is what such a function returns.
//
//     Task<> HeroPanel::Refresh()
//     {
//         auto spinner = _spinner.Show();             // guards run however the flow ends
//         _hero = co_await _service->LoadHero(_id);
//         Show(_hero);
//     }
//
// - A flow starts at once and runs to its first wait. Finishing it resumes its waiters at once, in order: change
//   your state first, finish last. Many may await one task; each gets a copy of the result.
// - A member function's flow belongs to its object and ends with it, at its current wait: guards run, the code after
//   the wait doesn't, and whatever awaits the flow sees a cancellation. A free function whose first argument is a
//   reference to an object belongs to that object; other flows end with the program's run.
// - A wait that may outlast the flow's own object says so: `co_await GoOnAfter{director.PopDialog(this)};`. From there
//   on the object is dead, but its memory stays until the flow ends.
// - FlowCancelled is not a std::exception. A `catch (...)` in a flow rethrows it.
// - Arguments are passed by value, and lambdas can't be flows: their captures would not live long enough. Arguments
//   live as long as somebody keeps the task, so make guards local variables.
//
// One allocation for each flow, none for its waits. Main thread only.
#include "ZorvikCore/Object.h"
#include <concepts>
#include <coroutine>
#include <exception>
#include <optional>
#include <string_view>

struct FlowCancelled
{
};

enum class FlowState : unsigned char
{
    Running,
    Done,
    Failed,
    Cancelled
};

// A node in a linked list of waiters. It leaves the list when it is destroyed.
struct WaitNode
{
    WaitNode* prev = this;
    WaitNode* next = this;
    void (*wake)(WaitNode&) = nullptr; // called after the node has left its list

    WaitNode() = default;
    WaitNode(const WaitNode&) = delete;
    ~WaitNode() { Unlink(); }

    bool Empty() const { return next == this; }

    void Unlink()
    {
        prev->next = next;
        next->prev = prev;
        prev = next = this;
    }

    void LinkBefore(WaitNode& place)
    {
        prev = place.prev;
        next = &place;
        prev->next = this;
        place.prev = this;
    }

    // For the head of a list: wakes all current waiters, in order. Nodes that join meanwhile wait for the next call.
    void WakeAll();
};

// Base class of flows, and of the results promised by a Completion.
struct FlowCore
{
    int refs = 1;
    FlowState state = FlowState::Running;
    bool goesOn = false;    // the flow's current wait may outlast its object
    bool ended = false;     // the run is over: every wait throws
    bool errorSeen = false; // somebody has read the error, so it needn't be logged
    Object* owner = nullptr;
    Object* firstOwner = nullptr; // the original owner, if the flow has moved
    FlowCore *prevOwned = nullptr, *nextOwned = nullptr;
    FlowCore *prevRunning = nullptr, *nextRunning = nullptr;
    std::coroutine_handle<> frame; // empty for a Completion
    WaitNode* waitsAt = nullptr;
    WaitNode waiters;
    std::exception_ptr error;

    FlowCore() = default;
    FlowCore(const FlowCore&) = delete;
    virtual ~FlowCore() = default;

    void Begin(Object* owner); // for flows only: a Completion doesn't count as running
    void Finish(FlowState result);
    void Release();

    bool EndsAt(bool mayOutlastOwner) const { return ended || (!mayOutlastOwner && owner && !owner->Alive()); }

    void MoveTo(Object& owner); // from now on the flow ends with this object
    void End();                 // ends the flow at its current wait, or at the next

    static void EndFlowsOf(Object& dead);
    static void EndAll(); // called when a run of the program is over
    static std::size_t RunningCount();

  private:
    void JoinOwner(Object* object);
    void LeaveOwner();
    void EndWait();
};

template <class T>
struct FlowResult : FlowCore
{
    std::optional<T> value;
};

template <>
struct FlowResult<void> : FlowCore
{
};

template <class T = void>
class [[nodiscard]] Task
{
  public:
    using Result = T;

    explicit Task(FlowResult<T>* core) : _core(core) { ++_core->refs; }
    Task(const Task& other) : _core(other._core) { ++_core->refs; }
    ~Task() { _core->Release(); }

    Task& operator=(Task other) noexcept
    {
        std::swap(_core, other._core);
        return *this;
    }

    FlowState State() const { return _core->state; }
    bool IsRunning() const { return _core->state == FlowState::Running; }
    bool IsDone() const { return _core->state == FlowState::Done; }

    // Returns why the task failed; null if it didn't. Once read, the failure isn't logged as one that nobody awaited.
    std::exception_ptr Error() const
    {
        _core->errorSeen = true;
        return _core->error;
    }

    // Returns the task's result. Throws its error if it failed, FlowCancelled if it was cancelled or still runs.
    T Get() const
    {
        if (_core->error)
        {
            _core->errorSeen = true;
            std::rethrow_exception(_core->error);
        }
        if (_core->state != FlowState::Done) throw FlowCancelled{};
        if constexpr (std::is_void_v<T>)
            return;
        else if constexpr (std::is_copy_constructible_v<T>)
            return *_core->value;
        else
            return std::move(*_core->value);
    }

    // Says that the caller deliberately doesn't await the task. It goes on by itself; if it fails, that is logged.
    void Forget() const {}

    FlowResult<T>* Core() const { return _core; }

  private:
    FlowResult<T>* _core;
};

// Marks a wait that may outlast the flow's own object.
template <class W>
struct GoOnAfter
{
    W wait;
};

template <class W>
GoOnAfter(W) -> GoOnAfter<W>;

// Base class of the awaiters, which suspend and resume a flow at each `co_await`.
struct FlowWait : WaitNode
{
    FlowCore* me;
    bool mayOutlastOwner;

    FlowWait(FlowCore* flow, bool outlast) : me(flow), mayOutlastOwner(outlast) {}

    bool MustEnd() const { return me->EndsAt(mayOutlastOwner); }

    void SuspendBefore(WaitNode& place)
    {
        me->goesOn = mayOutlastOwner;
        me->waitsAt = this;
        wake = [](WaitNode& node) {
            FlowCore* flow = static_cast<FlowWait&>(node).me;
            flow->waitsAt = nullptr;
            flow->frame.resume();
        };
        LinkBefore(place);
    }

    void Resume() const
    {
        if (MustEnd()) throw FlowCancelled{};
        me->goesOn = false;
    }
};

template <class T>
struct TaskWait : FlowWait
{
    Task<T> task;

    TaskWait(Task<T> awaited, FlowCore* flow, bool outlast) : FlowWait(flow, outlast), task(std::move(awaited)) {}

    bool await_ready() const { return !task.IsRunning() || MustEnd(); }
    void await_suspend(std::coroutine_handle<>) { SuspendBefore(task.Core()->waiters); }

    T await_resume()
    {
        Resume();
        return task.Get();
    }
};

template <class T>
TaskWait<T> MakeWait(Task<T> task, FlowCore* flow, bool outlast)
{
    return {std::move(task), flow, outlast};
}

template <class T>
struct FlowPromise;

template <class T>
struct FlowPromiseBase : FlowResult<T>
{
    bool cancelled = false;

    Task<T> get_return_object()
    {
        this->frame = std::coroutine_handle<FlowPromise<T>>::from_promise(static_cast<FlowPromise<T>&>(*this));
        return Task<T>(this);
    }

    std::suspend_never initial_suspend() noexcept { return {}; }

    struct Final
    {
        bool await_ready() noexcept { return false; }
        void await_resume() noexcept {}

        void await_suspend(std::coroutine_handle<FlowPromise<T>> handle) noexcept
        {
            auto& flow = handle.promise();
            flow.Finish(flow.cancelled ? FlowState::Cancelled : flow.error ? FlowState::Failed : FlowState::Done);
            flow.Release();
        }
    };

    Final final_suspend() noexcept { return {}; }

    void unhandled_exception()
    {
        try
        {
            throw;
        }
        catch (const FlowCancelled&)
        {
            cancelled = true;
        }
        catch (...)
        {
            this->error = std::current_exception();
        }
    }

    template <class W>
    auto await_transform(W wait)
    {
        return MakeWait(std::move(wait), this, false);
    }

    template <class W>
    auto await_transform(GoOnAfter<W> wait)
    {
        return MakeWait(std::move(wait.wait), this, true);
    }
};

template <class A>
concept FlowOwner = requires { sizeof(A); } && std::derived_from<A, Object>;

template <class T>
struct FlowPromise : FlowPromiseBase<T>
{
    FlowPromise() { this->Begin(nullptr); }

    template <class S, class... A>
        requires FlowOwner<std::remove_cvref_t<S>>
    explicit FlowPromise(S& self, const A&...)
    {
        this->Begin(const_cast<std::remove_cvref_t<S>*>(&self));
    }

    template <class U>
    void return_value(U&& value)
    {
        this->value.emplace(std::forward<U>(value));
    }
};

template <>
struct FlowPromise<void> : FlowPromiseBase<void>
{
    FlowPromise() { this->Begin(nullptr); }

    template <class S, class... A>
        requires FlowOwner<std::remove_cvref_t<S>>
    explicit FlowPromise(S& self, const A&...)
    {
        this->Begin(const_cast<std::remove_cvref_t<S>*>(&self));
    }

    void return_void() {}
};

template <class A>
inline constexpr bool FlowMayKeep = !std::is_reference_v<A> && !std::is_same_v<std::remove_cv_t<A>, std::string_view>;
template <class... A>
inline constexpr bool FlowArguments = true;
template <class F, class... A>
inline constexpr bool FlowArguments<F, A...> =
    (FlowMayKeep<F> || FlowOwner<std::remove_cvref_t<F>>) && (FlowMayKeep<A> && ...);

template <class T, class... A>
struct std::coroutine_traits<Task<T>, A...>
{
    static_assert(FlowArguments<A...>, "a flow is a free function or a member of an Object, takes its arguments by "
                                       "value, and is no lambda");
    using promise_type = FlowPromise<T>;
};

// A result that somebody will set later: the end of an animation, the answer to a dialog.
// If it is destroyed before that, its waiters are cancelled.
template <class T = void>
class Completion
{
  public:
    Completion() = default;
    Completion(const Completion&) = delete;

    ~Completion()
    {
        Cancel();
        _core->Release();
    }

    Task<T> Get() const { return Task<T>(_core); }
    bool IsSet() const { return _core->state != FlowState::Running; }

    // The first call counts; later ones change nothing.
    template <class... V>
    void Set(V&&... value)
    {
        if (IsSet()) return;
        if constexpr (!std::is_void_v<T>) _core->value.emplace(std::forward<V>(value)...);
        _core->Finish(FlowState::Done);
    }

    void Fail(std::exception_ptr error)
    {
        if (IsSet()) return;
        _core->error = std::move(error);
        _core->Finish(FlowState::Failed);
    }

    void Cancel()
    {
        if (!IsSet()) _core->Finish(FlowState::Cancelled);
    }

  private:
    FlowResult<T>* _core = new FlowResult<T>;
};

// Returns a task that is already done.
template <class T>
Task<std::decay_t<T>> DoneTask(T&& value)
{
    Completion<std::decay_t<T>> done;
    done.Set(std::forward<T>(value));
    return done.Get();
}

Task<> DoneTask();

// Waits until all tasks have ended. If any failed, throws the error of the first of them.
template <class T>
Task<> WhenAll(std::vector<Task<T>> tasks)
{
    std::exception_ptr error;
    bool cancelled = false;
    for (auto& task : tasks)
    {
        try
        {
            co_await task;
        }
        catch (const FlowCancelled&)
        {
            if (task.IsRunning()) throw; // this flow itself is ending
            cancelled = true;
        }
        catch (...)
        {
            if (!error) error = std::current_exception();
        }
    }
    if (error) std::rethrow_exception(error);
    if (cancelled) throw FlowCancelled{};
}

// Returns the index of the first task to end, whether it succeeded or not. The others go on.
//
//     if (co_await WhenAny(answer, Delay(5)) == 1) ...       // no answer within five seconds
Task<std::size_t> WhenAnyOf(std::vector<FlowCore*> tasks);

template <class T>
Task<std::size_t> WhenAny(const std::vector<Task<T>>& tasks)
{
    std::vector<FlowCore*> cores;
    for (const auto& task : tasks) cores.push_back(task.Core());
    return WhenAnyOf(std::move(cores));
}

template <class T>
const Task<T>& AsTask(const Task<T>& task)
{
    return task;
}

template <class... W>
Task<std::size_t> WhenAny(const W&... waits)
{
    return WhenAnyOf({AsTask(waits).Core()...});
}

// For overlapping refreshes: the one started last wins.
//
//     const auto turn = _refreshes.Next();
//     auto heroes = co_await LoadHeroes();
//     if (!turn.IsLatest()) co_return;
class Turns
{
  public:
    class Turn
    {
      public:
        bool IsLatest() const { return _turns->_latest == _number; }

      private:
        friend class Turns;
        Turn(const Turns* turns, unsigned long number) : _turns(turns), _number(number) {}
        const Turns* _turns;
        unsigned long _number;
    };

    Turn Next() { return Turn(this, ++_latest); }

  private:
    unsigned long _latest = 0;
};
