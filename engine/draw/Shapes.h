#pragma once
// A signed distance field: how far each pixel is from the edge of a shape, negative inside. Smooth edges, borders,
// outlines, glows and shadows are derived from it. In pixels from the upper left.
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

    // For these two, distances are only exact up to `reach` from the edge. Beyond, they only tell inside from outside.
    static Field OfPolygon(int width, int height, std::vector<Vec2> corners, float radius, float reach); // rounded
    static Field OfLine(int width, int height, const std::vector<Vec2>& points, Vec2 widths, float reach);

    // Returns the distance at a pixel, which may lie outside the picture.
    float At(int x, int y) const;

    // Returns how much of a pixel is covered, with the shape grown by `width` and its edge softened over `soft` pixels.
    float Cover(int x, int y, float width = 0, float soft = 0) const;

  private:
    template <class F>
    void Set(F&& distance);
    template <class F>
    void LowerNear(Vec2 a, Vec2 b, float reach, F&& distance);

    int _width, _height;
    std::vector<float> _distances;
};

// Returns a smooth curve through all points. A point given twice is a corner.
std::vector<Vec2> Smooth(const std::vector<Vec2>& points, bool isClosed);
} // namespace engine
