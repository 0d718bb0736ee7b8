#pragma once
// Warns of planned maintenance, and closes itself when that begins.
#include "ZorvikCore/DateTime.h"
#include "toolkit/screens/ScreenController.h"
#include <optional>

class ZorvikText;

class MaintenancePlannedDialog : public ScreenDialogController, public engine::IFrameStep
{
    REFLECTED(MaintenancePlannedDialog)
  public:
    static Task<> Ask(DateTime startTime, std::optional<DateTime> endTime = {}); // ends when the dialog has gone

    Task<> OnBeginScreen(Any userData) override;
    void OnFrame() override;

  private:
    Ref<ZorvikText> _bodyText;
    DateTime _startTime;
    double _lastUpdateTime = 0;
    bool _isClosing = false;
};
