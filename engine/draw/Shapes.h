#pragma once
// How far each pixel of a picture is from the edge of a shape, negative inside. Smooth edges, borders, outlines, glows
// and shadows all follow from it. In pixels from the upper left.
#include "engine/draw/Bitmap.h"
#include "engine/scene/Place.h"

namespace engine
{
class Field
{
  public:
    Field(int width, int height) : _width(width), _height(height), _distances(static_cast<std::size_t>(width * height))
    {
    }

    static Field OfBox(int width, int height, const Rect& box, float radius, float turn = 0);
    static Field OfOpacity(const Bitmap& picture);

    // Farther from the edge than `reach`, distances only tell the side.
    static Field OfPolygon(int width, int height, std::vector<Vec2> corners, float radius, float reach); // rounded
    static Field OfLine(int width, int height, const std::vector<Vec2>& points, Vec2 widths, float reach);

    // Also beyond the picture.
    float At(int x, int y) const;

    // How much of the pixel lies inside, with the shape grown by `width` and its edge softened over `soft` pixels.
    float Cover(int x, int y, float width = 0, float soft = 0) const;

  private:
    template <class F>
    void Set(F&& distance);
    template <class F>
    void LowerNear(Vec2 a, Vec2 b, float reach, F&& distance);

    int _width, _height;
    std::vector<float> _distances;
};

// A line through all points that turns evenly. A point that is there twice is a corner.
std::vector<Vec2> Smooth(const std::vector<Vec2>& points, bool isClosed);
} // namespace engine
