#pragma once
// Overlays for the game server's maintenance: during it, and before.
#include "ZorvikCore/DateTime.h"
#include "engine/scene/Component.h"

class ThemedZorvikTextButton;
class ZorvikText;

class MaintenanceActiveOverlay : public engine::Component
{
    REFLECTED(MaintenanceActiveOverlay)
  public:
    void Init(bool didInterruptGame);

  private:
    Task<> OnRetry();

    Ref<ZorvikText> _bodyText;
    Ref<ThemedZorvikTextButton> _retryButton;
};

// Counts down to the maintenance, and closes by itself when that begins.
class MaintenanceWarningToast : public engine::Component
{
    REFLECTED(MaintenanceWarningToast)
  public:
    void Init(DateTime maintenanceStart);

  private:
    Task<> CountDown();
    void Hide();

    Ref<ZorvikText> _timerText;
    DateTime _maintenanceStart;
    Task<> _countdown = DoneTask();
};
