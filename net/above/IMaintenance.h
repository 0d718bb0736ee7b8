#pragma once

namespace net
{
// What this layer needs from the maintenance mode service.
class IMaintenance
{
  public:
    virtual ~IMaintenance() = default;

    virtual bool IsMaintenanceActive() const = 0;
    virtual void ShowMaintenanceActive(bool didInterruptGame) = 0;
};
} // namespace net
