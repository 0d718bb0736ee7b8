#pragma once
// Paints a draw list into a picture, for when there is no graphics card: in tests, on servers, for `--shot`.
#include "engine/draw/Textures.h"

namespace engine
{
void Paint(const DrawList& list, const Textures& textures, Bitmap& picture);

// Only these areas, in whole pixels from the upper left, anew from the background.
void PaintAreas(const DrawList& list, const Textures& textures, Bitmap& picture, const std::vector<Rect>& areas,
                Pixel background);
} // namespace engine
