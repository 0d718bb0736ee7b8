#pragma once
// A picture in memory, in rows from the top. Colours are premultiplied: red, green and blue are already multiplied by
// the opacity, so that soft edges blend correctly. A pixel is 0xAARRGGBB.
#include "engine/draw/Color.h"
#include <cstdint>
#include <vector>

namespace engine
{
using Pixel = std::uint32_t;

class Bitmap
{
  public:
    Bitmap() = default;
    Bitmap(int width, int height) : _width(width), _height(height), _pixels(static_cast<std::size_t>(width * height)) {}

    int Width() const { return _width; }
    int Height() const { return _height; }
    Pixel* Row(int y) { return _pixels.data() + static_cast<std::ptrdiff_t>(y) * _width; }
    const Pixel* Row(int y) const { return _pixels.data() + static_cast<std::ptrdiff_t>(y) * _width; }
    Color ColorAt(int x, int y) const;

    void Fill(Pixel pixel) { _pixels.assign(_pixels.size(), pixel); }
    void SavePng(const std::string& path) const; // throws if it fails

  private:
    int _width = 0, _height = 0;
    std::vector<Pixel> _pixels;
};

Pixel ToPixel(const Color& color);

// Blends one pixel over another. Both are premultiplied.
Pixel Over(Pixel above, Pixel below, float opacity = 1);
void PutOver(Bitmap& to, const Bitmap& from, int left, int top, float opacity = 1);

// Scales a picture: each new pixel is the average of the old ones that it covers. Enlarged, its outer edge stays sharp.
Bitmap Resized(const Bitmap& from, int width, int height);
} // namespace engine
