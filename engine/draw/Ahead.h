#pragma once
// Pictures are made when they are first drawn, and large ones take longer than a frame. Whoever loads a sprite or a
// template can have its pictures made while frames go on:
//
//     co_await DrawAhead(loaded.result);          // a sprite, or all that a template has, asleep or not
//
// Without a window DrawAhead ends at once: there only what somebody looks at is drawn.
#include "ZorvikCore/MainLoop.h"
#include "engine/assets/Assets.h"

namespace engine
{
Task<> DrawAhead(Share<Asset> asset);
} // namespace engine
