#pragma once
// A match between players that goes on without the player here: the program was closed in the middle of it.
#include "ZorvikCore/Flow.h"

class IRunningMatch
{
  public:
    virtual ~IRunningMatch() = default;

    virtual bool Exists() const = 0;
    virtual Task<> Resume() = 0; // ends when he is on his way, or knows that the match is over
};
