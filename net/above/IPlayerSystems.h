#pragma once
#include "ZorvikCore/Flow.h"

namespace net
{
// The start-up of the services that keep the player's state.
class IPlayerSystems
{
  public:
    virtual ~IPlayerSystems() = default;

    virtual bool HasFinished() const = 0;
    virtual void CancelAll() = 0;    // makes the services anew
    virtual Task<> StartAgain() = 0; // with the registered communicator; ends also after a failure
};
} // namespace net
