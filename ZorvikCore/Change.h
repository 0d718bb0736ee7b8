#pragma once
// Lets flows wait for a state without asking for it in each frame:
//
//     while (_isLoading) co_await _change.Next();     // who waits
//
//     _isLoading = false;                             // who knows
//     _change.Tell();
//
// Waiting flows go on in the next frame, in the order in which they came: whoever told has finished by then. The state
// may have changed back, so they ask in a loop. If the Change dies, they end.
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
