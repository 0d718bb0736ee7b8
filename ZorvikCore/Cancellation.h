#pragma once
// Tells work to stop. Any thread may cancel, and work on any thread may look at the token.
//
//     CancellationSource source;                  // or source{30.0}: cancels itself after 30 s
//     auto loop = std::thread([token = source.Token()] { while (!token.WaitFor(0.5)) Work(); });
//     source.Cancel();
//
// A flow ends with its object anyway; a token is for work that the caller may give up earlier.
#include "ZorvikCore/Flow.h"
#include <functional>
#include <memory>

class CancellationToken
{
  public:
    // Keeps a callback registered. If another thread is running the callback, the destructor waits for it.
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

    // Blocks the calling thread, by `Clock`, which tests can stop. Returns true as soon as the token is cancelled.
    bool WaitFor(double seconds) const;

    // Runs the callback once, on the thread that cancels, or immediately if already cancelled. It must not throw.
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

// Runs functions after a delay, on a thread of its own.
struct Timers
{
    static void RunAfter(double seconds, std::function<void()> function);
    static void ClockMoved();
};

// Lets a flow wait for a cancellation that may come from any thread.
class CancelNotice
{
  public:
    explicit CancelNotice(const CancellationToken& token);
    Task<> Get() const { return _done->Get(); }

  private:
    std::shared_ptr<Completion<>> _done;
    CancellationToken::Registration _registration;
};

// Waits for a task. If the token is cancelled first, the waiters see a cancellation, while the task itself goes on.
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
