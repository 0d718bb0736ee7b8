#include "ZorvikCore/Change.h"
#include "ZorvikCore/MainLoop.h"

Task<> Change::Next()
{
    if (!_next || _next->IsSet()) _next = std::make_shared<Completion<>>();
    return _next->Get();
}

void Change::Tell() const
{
    if (!_next || _next->IsSet()) return;
    MainLoop::Post([told = std::weak_ptr(_next)] {
        if (const auto next = told.lock()) next->Set();
    });
}
