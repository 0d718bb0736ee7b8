#pragma once
// The main loop: frames, clocks, and the waits that depend on them.
//
//     co_await NextFrame();
//     co_await Delay(0.5);                  // seconds of real time
//     co_await GameDelay(0.5);              // seconds of game time: frame times, each at most a quarter second
//     int size = co_await RunOnPool([path] { return Measure(path); });
//     MainLoop::Post([] { ... });           // from any thread, also the main one: runs after the call returns
//
// The engine calls the parts of a frame between its own steps; programs and tests without one call Frame.
#include "ZorvikCore/Flow.h"
#include <functional>
#include <memory>

// A function to run once. Unlike std::function, it may hold values that can't be copied.
struct Work
{
    virtual ~Work() = default;
    virtual void Do() = 0;
};

template <class F>
std::unique_ptr<Work> MakeWork(F function)
{
    struct Holder : Work
    {
        F function;
        explicit Holder(F f) : function(std::move(f)) {}
        void Do() override { function(); }
    };

    return std::make_unique<Holder>(std::move(function));
}

class MainLoop
{
  public:
    static void AdvanceClocks();
    // Runs posted work, then resumes the waits that are due.
    static void Continue();
    // Resumes waits for the end of the frame, then frees dead objects.
    static void EndFrame();

    static void Frame()
    {
        AdvanceClocks();
        Continue();
        EndFrame();
    }

    // Drops every flow, wait and posted work of this run of the program, waits for what the pool is doing, and frees
    // dead objects. Only between frames, with nothing else on the stack.
    static void EndRun();

    static double GameTime();          // sum of the frame times
    static double FrameTime();         // duration of this frame, at most 0.25 s
    static double UnscaledFrameTime(); // duration of this frame
    static double SmoothFrameTime();   // FrameTime() smoothed over several frames
    static std::uint64_t FrameCount();

    static bool IsMainThread();

    // Objects may be dead when the function runs: post a Delegate to a member function, or a function that holds a Ref.
    template <class F>
    static void Post(F function)
    {
        PostWork(MakeWork(std::move(function)));
    }

    static void PostWork(std::unique_ptr<Work> work);

    // Sleeps until something is posted, at most this long. For programs without a screen to draw.
    static void Sleep(double seconds);
};

// A wait that ends at a certain point of a frame. Converts to a Task<> where one is needed.
struct FrameWait
{
    enum class Until
    {
        NextFrame,
        EndOfFrame,
        RealTime,
        GameTime
    } until;

    double seconds = 0;

    operator Task<>() const;
};

inline Task<> AsTask(FrameWait wait)
{
    return wait;
}

inline FrameWait NextFrame()
{
    return {FrameWait::Until::NextFrame};
}

inline FrameWait EndOfFrame()
{
    return {FrameWait::Until::EndOfFrame};
}

inline FrameWait Delay(double seconds)
{
    return {FrameWait::Until::RealTime, seconds};
}

inline FrameWait GameDelay(double seconds)
{
    return {FrameWait::Until::GameTime, seconds};
}

struct FrameWaiter : FlowWait
{
    FrameWait what;
    double due = 0;

    FrameWaiter(FrameWait wait, FlowCore* flow, bool outlast) : FlowWait(flow, outlast), what(wait) {}

    bool await_ready() const { return MustEnd(); }
    void await_suspend(std::coroutine_handle<>);
    void await_resume() const { Resume(); }
};

inline FrameWaiter MakeWait(FrameWait wait, FlowCore* flow, bool outlast)
{
    return {wait, flow, outlast};
}

// Threads for short pieces of work. Work that loops has a thread of its own.
class ThreadPool
{
  public:
    // Calls Do() on the pool, and then once more on the main thread.
    static void Run(std::unique_ptr<Work> work);

    // Drops work that hasn't begun and waits for the rest.
    static void Finish();
};

// Runs the function on the pool; what it returns or throws reaches the flow on the main thread. The flow and its object
// may end before the function does, so it captures what it needs by value, never `this`.
template <class F>
auto RunOnPool(F function) -> Task<std::invoke_result_t<F>>
{
    using T = std::invoke_result_t<F>;

    // Goes to the pool and back in one piece, since only the main thread may touch the completion.
    struct Job : Work
    {
        F function;
        Completion<T> done;
        std::exception_ptr error;
        std::conditional_t<std::is_void_v<T>, std::optional<bool>, std::optional<T>> result;

        explicit Job(F f) : function(std::move(f)) {}

        void Do() override
        {
            if (MainLoop::IsMainThread())
            {
                if (error)
                    done.Fail(error);
                else if constexpr (std::is_void_v<T>)
                    done.Set();
                else
                    done.Set(std::move(*result));
                return;
            }
            try
            {
                if constexpr (std::is_void_v<T>)
                    function();
                else
                    result.emplace(function());
            }
            catch (...)
            {
                error = std::current_exception();
            }
        }
    };

    auto job = std::make_unique<Job>(std::move(function));
    auto task = job->done.Get();
    ThreadPool::Run(std::move(job));
    return task;
}
