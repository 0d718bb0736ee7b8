#pragma once
// Continuations on the main thread.
//
//     TaskUtil::ContinueWithOnMainThread([count] { ... });      // from any thread; runs after the call returns
//     TaskUtil::ContinueWithOnMainThread(Delegate<void()>::To<&Panel::Refresh>(this));    // unless it is dead by then
//     TaskUtil::ContinueWithOnMainThread(load, [](Task<Heroes> loaded) { ... });
//
// A flow that just wants to go on when something is done awaits it instead.
#include "ZorvikCore/Cancellation.h"
#include "ZorvikCore/MainLoop.h"

namespace TaskUtil
{
template <class F>
void ContinueWithOnMainThread(F continuation)
{
    MainLoop::Post(std::move(continuation));
}

// Runs however the task ended, with the ended task; a cancelled token drops it.
template <class T, class F>
Task<std::invoke_result_t<F, Task<T>>> ContinueWithOnMainThread(Task<T> task, F continuation,
                                                                CancellationToken token = {})
{
    co_await WhenAny(task); // doesn't throw what the task threw
    co_await NextFrame();
    if (token.IsCancelled()) throw FlowCancelled{};
    co_return continuation(task);
}
} // namespace TaskUtil
