#pragma once

namespace Loading
{
// What a loading bar shows in the next frame: it hurries after a far target, and creeps up to a near one.
float LerpLoadPercent(float cur, float target);
} // namespace Loading
