#pragma once
// Telling work to stop, from any thread and to any thread.
//
//     CancellationSource source;                  // or source{30.0}: cancels itself after 30 s
//     auto loop = std::thread([token = source.Token()] { while (!token.WaitFor(0.5)) Work(); });
//     source.Cancel();
//
// Flows end with their objects by themselves; a token is for work that a caller may give up earlier.
#include "ZorvikCore/Flow.h"
#include <functional>
#include <memory>

class CancellationToken
{
  public:
    // Keeps a callback registered; destroyed, it waits for a call that is running on another thread.
    class [[nodiscard]] Registration
    {
      public:
        Registration() = default;
        Registration(Registration&&) noexcept = default;
        Registration& operator=(Registration&& other) noexcept;
        ~Registration();

      private:
        friend class CancellationToken;
        std::shared_ptr<struct CancellationState> _state;
        unsigned long _number = 0;
    };

    CancellationToken() = default; // never cancelled

    bool IsCancelled() const;

    // For threads: sleeps by the clock, which a test may hold, and answers true as soon as the token is cancelled.
    bool WaitFor(double seconds) const;

    // The callback runs once, on the thread that cancels; at once if the token is cancelled already. It must not throw.
    Registration OnCancel(std::function<void()> callback) const;

  private:
    friend class CancellationSource;
    std::shared_ptr<CancellationState> _state;
};

class CancellationSource
{
  public:
    CancellationSource();
    explicit CancellationSource(double seconds);

    CancellationToken Token() const;
    bool IsCancelled() const { return Token().IsCancelled(); }
    void Cancel() const;
    void CancelAfter(double seconds) const;

  private:
    std::shared_ptr<CancellationState> _state;
};

// Runs functions on a thread of its own when their time has come.
struct Timers
{
    static void RunAfter(double seconds, std::function<void()> function);
    static void ClockMoved();
};

// Brings a cancellation, from whatever thread, to a flow.
class CancelNotice
{
  public:
    explicit CancelNotice(const CancellationToken& token);
    Task<> Get() const { return _done->Get(); }

  private:
    std::shared_ptr<Completion<>> _done;
    CancellationToken::Registration _registration;
};

// Waits for a task until the token is cancelled. Then the waiters are told so, and the task itself goes on.
template <class T>
Task<T> Unless(CancellationToken token, Task<T> task)
{
    if (task.IsRunning())
    {
        const CancelNotice notice(token);
        co_await WhenAny(task, notice.Get());
    }
    if (token.IsCancelled()) throw FlowCancelled{};
    co_return co_await task;
}
