#pragma once
// Runs callbacks on the main thread:
//
//     TaskUtil::ContinueWithOnMainThread([count] { ... });      // from any thread; runs after the call returns
//     TaskUtil::ContinueWithOnMainThread(Delegate<void()>::To<&Panel::Refresh>(this));    // skipped if it has died
//     TaskUtil::ContinueWithOnMainThread(load, [](Task<Heroes> loaded) { ... });
//
// Inside a flow, simply `co_await` the task instead.
#include "ZorvikCore/Cancellation.h"
#include "ZorvikCore/MainLoop.h"

namespace TaskUtil
{
template <class F>
void ContinueWithOnMainThread(F continuation)
{
    MainLoop::Post(std::move(continuation));
}

// Runs the continuation with the task once that has ended, however it ended, unless the token is cancelled.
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
