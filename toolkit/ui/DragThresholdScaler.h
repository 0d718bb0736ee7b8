#pragma once
// A drag begins after the same distance under the finger, however fine the screen is.
#include "engine/ui/Pointers.h"
#include <algorithm>
#include <cmath>

struct DragThresholdScaler
{
    static float GetThreshold(float dotsPerInch) { return std::max(10.0f, 10 * dotsPerInch / 160); } // in pixels

    static void UpdateEventSystem(engine::Pointers& pointers, float dotsPerInch)
    {
        pointers.SetDragThreshold(std::floor(GetThreshold(dotsPerInch)));
    }
};
