#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/EngineLogBridge.h"
#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace
{
const std::thread::id mainThread = std::this_thread::get_id(); // static variables are initialised on it

std::mutex postedLock;
std::condition_variable postedSomething;
std::vector<std::unique_ptr<Work>> posted;

WaitNode forNextFrame, forEndOfFrame, forRealTime, forGameTime; // the last two sorted by time, ties by arrival
double lastFrameAt = 0, gameTime = 0, unscaledFrameTime = 0, frameTime = 0, smoothFrameTime = 0;
std::uint64_t frameCount = 0;

void RunPosted()
{
    std::vector<std::unique_ptr<Work>> now;
    {
        std::lock_guard guard(postedLock);
        now.swap(posted);
    }
    for (auto& work : now)
    {
        try
        {
            work->Do();
        }
        catch (...)
        {
            EngineLogBridge::OnException(std::current_exception(), "posted work");
        }
        work.reset();
    }
}

// Discards posted work. Returns false if there was none.
bool DropPosted()
{
    std::vector<std::unique_ptr<Work>> dropped; // destroyed after the lock is released
    std::lock_guard guard(postedLock);
    dropped.swap(posted);
    return !dropped.empty();
}

void TakeDue(WaitNode& waiting, double now, WaitNode& due)
{
    while (!waiting.Empty() && static_cast<FrameWaiter*>(waiting.next)->due <= now)
    {
        WaitNode* first = waiting.next;
        first->Unlink();
        first->LinkBefore(due);
    }
}

void LinkByTime(FrameWaiter& waiter, WaitNode& waiting)
{
    WaitNode* place = &waiting;
    while (place->prev != &waiting && static_cast<FrameWaiter*>(place->prev)->due > waiter.due) place = place->prev;
    waiter.SuspendBefore(*place);
}

Task<> WaitFor(FrameWait wait)
{
    co_await wait;
}
} // namespace

void MainLoop::AdvanceClocks()
{
    const double now = Clock::Seconds();
    unscaledFrameTime = std::max(0.0, now - lastFrameAt);
    frameTime = std::min(unscaledFrameTime, 0.25);
    smoothFrameTime += (frameTime - smoothFrameTime) * (smoothFrameTime == 0 ? 1 : 0.2);
    lastFrameAt = now;
    gameTime += frameTime;
    ++frameCount;
}

void MainLoop::Continue()
{
    // Flows that have waited until now go on; those that start to wait in this frame go on in a later one.
    WaitNode due;
    TakeDue(forNextFrame, 0, due);
    TakeDue(forRealTime, Clock::Seconds(), due);
    TakeDue(forGameTime, gameTime, due);
    RunPosted();
    due.WakeAll();
}

void MainLoop::EndFrame()
{
    forEndOfFrame.WakeAll();
    TheBin().Empty();
}

void MainLoop::EndRun()
{
    // Dropped flows and work may hold guards that post or start something anew.
    do {
        FlowCore::EndAll();
        ThreadPool::Finish();
        TheBin().Empty();
    } while (DropPosted());
}

double MainLoop::GameTime()
{
    return gameTime;
}

double MainLoop::FrameTime()
{
    return frameTime;
}

double MainLoop::UnscaledFrameTime()
{
    return unscaledFrameTime;
}

double MainLoop::SmoothFrameTime()
{
    return smoothFrameTime;
}

std::uint64_t MainLoop::FrameCount()
{
    return frameCount;
}

bool MainLoop::IsMainThread()
{
    return std::this_thread::get_id() == mainThread;
}

void MainLoop::PostWork(std::unique_ptr<Work> work)
{
    {
        std::lock_guard guard(postedLock);
        posted.push_back(std::move(work));
    }
    postedSomething.notify_one();
}

void MainLoop::Sleep(double seconds)
{
    std::unique_lock guard(postedLock);
    postedSomething.wait_for(guard, std::chrono::duration<double>(seconds), [] { return !posted.empty(); });
}

FrameWait::operator Task<>() const
{
    return WaitFor(*this);
}

void FrameWaiter::await_suspend(std::coroutine_handle<>)
{
    switch (what.until)
    {
    case FrameWait::Until::NextFrame: SuspendBefore(forNextFrame); break;
    case FrameWait::Until::EndOfFrame: SuspendBefore(forEndOfFrame); break;
    case FrameWait::Until::RealTime:
        due = Clock::Seconds() + what.seconds;
        LinkByTime(*this, forRealTime);
        break;
    case FrameWait::Until::GameTime:
        due = gameTime + what.seconds;
        LinkByTime(*this, forGameTime);
        break;
    }
}

namespace
{
class Pool
{
  public:
    ~Pool()
    {
        {
            std::lock_guard guard(_lock);
            _ended = true;
        }
        _changed.notify_all();
        for (auto& thread : _threads) thread.join();
    }

    void Add(std::unique_ptr<Work> work)
    {
        std::lock_guard guard(_lock);
        _waiting.push_back(std::move(work));
        if (_waiting.size() > _idle && _threads.size() < std::clamp(std::thread::hardware_concurrency(), 2u, 8u))
            _threads.emplace_back([this] { Loop(); });
        else
            _changed.notify_one();
    }

    void Finish()
    {
        std::deque<std::unique_ptr<Work>> dropped; // destroyed after the lock is released
        std::unique_lock guard(_lock);
        dropped.swap(_waiting);
        _allIdle.wait(guard, [this] { return _idle == _threads.size(); });
    }

  private:
    void Loop()
    {
        std::unique_lock guard(_lock);
        for (;;)
        {
            if (++_idle == _threads.size()) _allIdle.notify_all();
            _changed.wait(guard, [this] { return _ended || !_waiting.empty(); });
            --_idle;
            if (_ended) return;
            auto work = std::move(_waiting.front());
            _waiting.pop_front();
            guard.unlock();
            work->Do();
            MainLoop::PostWork(std::move(work));
            guard.lock();
        }
    }

    std::mutex _lock;
    std::condition_variable _changed, _allIdle;
    std::deque<std::unique_ptr<Work>> _waiting;
    std::vector<std::thread> _threads;
    std::size_t _idle = 0;
    bool _ended = false;
};

Pool& ThePool()
{
    static Pool pool;
    return pool;
}
} // namespace

void ThreadPool::Run(std::unique_ptr<Work> work)
{
    ThePool().Add(std::move(work));
}

void ThreadPool::Finish()
{
    ThePool().Finish();
}
