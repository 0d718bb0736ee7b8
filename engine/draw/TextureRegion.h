#pragma once
// A picture on a sheet of textures, and a picture that is still to be drawn there (engine/draw/Textures.h).
#include "engine/draw/Bitmap.h"
#include "engine/draw/DrawList.h"
#include <functional>

namespace engine
{
// Where a picture is: the sheet, and an area in shares of the sheet's size, from its lower left.
struct TextureRegion
{
    TextureId texture = 0;
    Rect uv;
};

struct NotedPicture
{
    std::string name;
    std::function<Bitmap()> draw; // called on any thread
    Bitmap picture = {};
};
} // namespace engine
