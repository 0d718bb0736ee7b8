#pragma once
// Lets flows wait for a state without asking for it in each frame:
//
//     while (_isLoading) co_await _change.Next();     // who waits
//
//     _isLoading = false;                             // who knows
//     _change.Tell();
//
// They go on in the next frame, in the order in which they came: whoever told has finished by then. What they wait for
// may be over again, so they ask in a loop. If this object dies, they end.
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
