#pragma once
#include "ZorvikCore/Flow.h"

namespace net
{
// Starts the services that keep the player's state.
class IPlayerSystems
{
  public:
    virtual ~IPlayerSystems() = default;

    virtual bool HasFinished() const = 0;
    virtual void CancelAll() = 0;    // recreates the services
    virtual Task<> StartAgain() = 0; // with the registered communicator; also ends after a failure
};
} // namespace net
