#pragma once
// A match between players that is still running although this player closed the program in the middle of it.
#include "ZorvikCore/Flow.h"

class IRunningMatch
{
  public:
    virtual ~IRunningMatch() = default;

    virtual bool Exists() const = 0;
    virtual Task<> Resume() = 0; // ends when the player is on the way back to it, or knows that it is over
};
