#pragma once
#include "ZorvikCore/DateTime.h"

// Covers every screen while the servers are closed.
class IMaintenanceOverlay
{
  public:
    virtual ~IMaintenanceOverlay() = default;

    virtual void Show(bool didInterruptGame) = 0;
    virtual void Hide() = 0;
    virtual void Warn(DateTime begin) = 0;
    virtual void EndWarning() = 0;
};
