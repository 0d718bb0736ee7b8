#pragma once
// Pictures are drawn when first needed, and large ones take longer than a frame. DrawAhead draws the pictures of a
// sprite or a template in the background:
//
//     co_await DrawAhead(loaded.result);          // a sprite, or those of a template's components
//
// Without a window DrawAhead returns at once: there, pictures are only drawn when needed, such as by TakePicture.
#include "ZorvikCore/MainLoop.h"
#include "engine/assets/Assets.h"

namespace engine
{
Task<> DrawAhead(Share<Asset> asset);
} // namespace engine
