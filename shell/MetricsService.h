#pragma once
// Reports how often this run was short of memory, and how long it was in the background.
#include "ZorvikCore/Services.h"

class MetricsService : public Service
{
  public:
    MetricsService();

  private:
    void OnLowMemory();
    void OnAppFocusChanged(bool isFocused);

    int _lowMemoryEvents = 0;
    double _secondsInBackground = 0;
    double _timeOfLostFocus = 0; // 0 while the game has the focus
};
