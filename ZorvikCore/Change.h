#pragma once
// Lets flows wait for a state without polling it in each frame:
//
//     while (_isLoading) co_await _change.Next();     // the waiting flow
//
//     _isLoading = false;                             // whatever changes the state
//     _change.Tell();
//
// Waiting flows resume in the next frame, after the caller of Tell has finished, in the order in which they came. The
// state may have changed back by then, so they check it in a loop. If the Change dies, they end.
#include "ZorvikCore/Flow.h"
#include <memory>

class Change
{
  public:
    Task<> Next();
    void Tell() const;

  private:
    std::shared_ptr<Completion<>> _next; // empty until somebody waits
};
