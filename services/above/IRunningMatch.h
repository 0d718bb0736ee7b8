#pragma once
// A match between players that goes on without the player here: the program was closed in the middle of it.
#include "ZorvikCore/Flow.h"

class IRunningMatch
{
  public:
    virtual ~IRunningMatch() = default;

    virtual bool Exists() const = 0;
    virtual bool HasEnded() const = 0; // since the program was closed, and the player doesn't know it yet
    virtual Task<bool> GoesOn() = 0;   // asks the server whether it still exists
    virtual Task<> Prepare() = 0;      // loads what covers the screen as soon as he goes back
    virtual Task<> Resume() = 0;       // ends when he is on his way, or knows that the match is over
    virtual Task<> GiveUp() = 0;       // the opponent needn't wait
};
