#pragma once
// Adapts the drag threshold to the pixel density: a drag begins after the same physical distance on any display, but
// not before 10 pixels.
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
