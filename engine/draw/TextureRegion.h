#pragma once
// A picture on a sheet of textures, and one that is still to be drawn there: engine/draw/Textures.h
#include "engine/draw/Bitmap.h"
#include "engine/draw/DrawList.h"
#include <functional>

namespace engine
{
// Shares of a sheet, from its lower left.
struct TextureRegion
{
    TextureId texture = 0;
    Rect uv;
};

struct NotedPicture
{
    std::string name;
    std::function<Bitmap()> draw; // on any thread
    Bitmap picture = {};
};
} // namespace engine
