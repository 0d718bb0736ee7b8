#pragma once
// Pictures are made when they are first drawn, and large ones take longer than a frame. Whoever loads something can have
// them made while frames go on:
//
//     co_await DrawAhead(loaded.result);          // a sprite, or all that a template has, asleep or not
//
// Without a window it ends at once: there only what somebody looks at is drawn.
#include "ZorvikCore/MainLoop.h"
#include "engine/assets/Assets.h"

namespace engine
{
Task<> DrawAhead(Share<Asset> asset);
} // namespace engine
