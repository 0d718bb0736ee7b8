#include "ZorvikCore/Cancellation.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/MainLoop.h"
#include <algorithm>
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

struct CancellationState
{
    std::mutex lock;
    std::condition_variable changed;
    bool cancelled = false;
    unsigned long lastNumber = 0;
    std::map<unsigned long, std::function<void()>> callbacks;
    unsigned long callingNow = 0;
    std::thread::id callingThread;

    void Cancel()
    {
        std::unique_lock guard(lock);
        if (std::exchange(cancelled, true)) return;
        changed.notify_all();
        callingThread = std::this_thread::get_id();
        while (!callbacks.empty())
        {
            auto first = callbacks.extract(callbacks.begin());
            callingNow = first.key();
            guard.unlock();
            first.mapped()();
            first.mapped() = nullptr;
            guard.lock();
            callingNow = 0;
            changed.notify_all();
        }
    }
};

CancellationToken::Registration& CancellationToken::Registration::operator=(Registration&& other) noexcept
{
    std::swap(_state, other._state);
    std::swap(_number, other._number);
    return *this;
}

CancellationToken::Registration::~Registration()
{
    if (!_state) return;
    std::unique_lock guard(_state->lock);
    auto callback = _state->callbacks.extract(_number);
    if (_state->callingThread != std::this_thread::get_id())
        _state->changed.wait(guard, [this] { return _state->callingNow != _number; });
    guard.unlock(); // before the callback is destroyed
}

bool CancellationToken::IsCancelled() const
{
    if (!_state) return false;
    std::lock_guard guard(_state->lock);
    return _state->cancelled;
}

bool CancellationToken::WaitFor(double seconds) const
{
    if (!_state) return CancellationSource().Token().WaitFor(seconds);
    if (IsCancelled()) return true; // without the timers, which are gone when the program ends
    const double due = Clock::Seconds() + seconds;
    Timers::RunAfter(seconds, [state = std::weak_ptr(_state)] {
        const auto waiting = state.lock();
        if (!waiting) return;
        std::lock_guard guard(waiting->lock);
        waiting->changed.notify_all();
    });
    std::unique_lock guard(_state->lock);
    _state->changed.wait(guard, [&] { return _state->cancelled || Clock::Seconds() >= due; });
    return _state->cancelled;
}

CancellationToken::Registration CancellationToken::OnCancel(std::function<void()> callback) const
{
    Registration registration;
    if (!_state) return registration;
    {
        std::lock_guard guard(_state->lock);
        if (!_state->cancelled)
        {
            registration._state = _state;
            registration._number = ++_state->lastNumber;
            _state->callbacks.emplace(registration._number, std::move(callback));
            return registration;
        }
    }
    callback();
    return registration;
}

CancellationSource::CancellationSource() : _state(std::make_shared<CancellationState>()) {}

CancellationSource::CancellationSource(double seconds) : CancellationSource()
{
    CancelAfter(seconds);
}

CancellationToken CancellationSource::Token() const
{
    CancellationToken token;
    token._state = _state;
    return token;
}

void CancellationSource::Cancel() const
{
    const auto state = _state; // a callback may replace or destroy this source
    state->Cancel();
}

void CancellationSource::CancelAfter(double seconds) const
{
    Timers::RunAfter(seconds, [state = std::weak_ptr(_state)] {
        if (const auto alive = state.lock()) alive->Cancel();
    });
}

CancelNotice::CancelNotice(const CancellationToken& token) : _done(std::make_shared<Completion<>>())
{
    // The callback may run and be destroyed on any thread, so it only has a weak pointer to the completion.
    _registration = token.OnCancel([known = std::weak_ptr(_done)] {
        const auto set = [known] {
            if (const auto waiting = known.lock()) waiting->Set();
        };
        if (MainLoop::IsMainThread())
            set();
        else
            MainLoop::Post(set);
    });
}

namespace
{
class TimerThread
{
  public:
    ~TimerThread()
    {
        {
            std::lock_guard guard(_lock);
            _ended = true;
        }
        _changed.notify_all();
        if (_thread.joinable()) _thread.join();
    }

    void Add(double due, std::function<void()> function)
    {
        std::lock_guard guard(_lock);
        _waiting.emplace(due, std::move(function));
        if (!_thread.joinable()) _thread = std::thread([this] { Loop(); });
        _changed.notify_all();
    }

    void Look()
    {
        std::lock_guard guard(_lock);
        _changed.notify_all();
    }

  private:
    void Loop()
    {
        std::unique_lock guard(_lock);
        while (!_ended)
        {
            if (_waiting.empty())
            {
                _changed.wait(guard);
                continue;
            }
            const double left = _waiting.begin()->first - Clock::Seconds();
            if (left > 0)
            {
                _changed.wait_for(guard, std::chrono::duration<double>(std::min(left, 3600.0)));
                continue;
            }
            auto first = _waiting.extract(_waiting.begin());
            guard.unlock();
            first.mapped()();
            first.mapped() = nullptr;
            guard.lock();
        }
    }

    std::mutex _lock;
    std::condition_variable _changed;
    std::multimap<double, std::function<void()>> _waiting;
    bool _ended = false;
    std::thread _thread;
};

TimerThread& TheTimers()
{
    static TimerThread timers;
    return timers;
}
} // namespace

void Timers::RunAfter(double seconds, std::function<void()> function)
{
    TheTimers().Add(Clock::Seconds() + seconds, std::move(function));
}

void Timers::ClockMoved()
{
    TheTimers().Look();
}
