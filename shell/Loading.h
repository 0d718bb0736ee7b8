#pragma once

namespace Loading
{
// Returns what a loading bar shows in the next frame: it moves fast to a distant target, and slowly to a near one.
float LerpLoadPercent(float cur, float target);
} // namespace Loading
