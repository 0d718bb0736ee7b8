#pragma once
// Makes the picture that a sprite's layers describe.
#include "engine/draw/Sprite.h"

namespace engine
{
class Glyphs;

// Can be called on any thread.
Bitmap DrawSprite(const SpriteDescription& description, Glyphs& glyphs, Sprite::Look look, float scale);
} // namespace engine
