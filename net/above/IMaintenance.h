#pragma once

namespace net
{
// The maintenance mode service.
class IMaintenance
{
  public:
    virtual ~IMaintenance() = default;

    virtual bool IsMaintenanceActive() const = 0;
    virtual void ShowMaintenanceActive(bool didInterruptGame) = 0;
};
} // namespace net
