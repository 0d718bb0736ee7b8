#include "engine/draw/Bitmap.h"
#include <algorithm>
#include <cmath>
#include <png.h>
#include <stdexcept>

namespace engine
{
Pixel ToPixel(const Color& color)
{
    const auto byte = [](float share) { return static_cast<Pixel>(std::clamp(share, 0.0f, 1.0f) * 255 + 0.5f); };
    const float a = std::clamp(color.a, 0.0f, 1.0f);
    return byte(a) << 24 | byte(color.r * a) << 16 | byte(color.g * a) << 8 | byte(color.b * a);
}

Pixel Over(Pixel above, Pixel below, float opacity)
{
    if (above == 0) return below;
    if (above >> 24 == 0xff && opacity == 1) return above;
    const float kept = 1 - static_cast<float>(above >> 24) / 255 * opacity;
    Pixel sum = 0;
    for (int shift = 0; shift < 32; shift += 8)
        sum |= static_cast<Pixel>(static_cast<float>(above >> shift & 0xff) * opacity +
                                  static_cast<float>(below >> shift & 0xff) * kept + 0.5f)
               << shift;
    return sum;
}

void PutOver(Bitmap& to, const Bitmap& from, int left, int top, float opacity)
{
    for (int y = std::max(0, -top); y < std::min(from.Height(), to.Height() - top); y++)
        for (int x = std::max(0, -left); x < std::min(from.Width(), to.Width() - left); x++)
        {
            Pixel& below = to.Row(top + y)[left + x];
            below = Over(from.Row(y)[x], below, opacity);
        }
}

Color Bitmap::ColorAt(int x, int y) const
{
    const Pixel pixel = Row(y)[x];
    const auto share = [pixel](int shift) { return static_cast<float>(pixel >> shift & 0xff); };
    const float a = share(24);
    return a == 0 ? Color{0, 0, 0, 0} : Color{share(16) / a, share(8) / a, share(0) / a, a / 255};
}

void Bitmap::SavePng(const std::string& path) const
{
    const bool isOpaque = std::ranges::all_of(_pixels, [](Pixel pixel) { return pixel >> 24 == 0xff; });
    std::vector<std::uint8_t> bytes;
    bytes.reserve(_pixels.size() * 4);
    for (int y = 0; y < _height; y++)
        for (int x = 0; x < _width; x++)
        {
            const Pixel pixel = Row(y)[x];
            if (pixel >> 24 == 0xff)
            {
                for (const int shift : {16, 8, 0}) bytes.push_back(static_cast<std::uint8_t>(pixel >> shift));
                if (!isOpaque) bytes.push_back(0xff);
                continue;
            }
            const Color color = ColorAt(x, y);
            for (const float share : {color.r, color.g, color.b, color.a})
                bytes.push_back(static_cast<std::uint8_t>(std::min(share, 1.0f) * 255 + 0.5f));
        }
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(_width);
    image.height = static_cast<png_uint_32>(_height);
    image.format = isOpaque ? PNG_FORMAT_RGB : PNG_FORMAT_RGBA;
    if (!png_image_write_to_file(&image, path.c_str(), 0, bytes.data(), 0, nullptr))
        throw std::runtime_error("\"" + path + "\" can't be written: " + image.message);
}

static void SharpenEdge(Bitmap& picture, float scale)
{
    for (int y = 0; y < picture.Height(); y++)
        for (Pixel* pixel = picture.Row(y); pixel < picture.Row(y) + picture.Width(); pixel++)
        {
            const float opacity = static_cast<float>(*pixel >> 24) / 255;
            if (opacity == 0 || opacity == 1) continue;
            const float sharp = std::clamp((opacity - 0.5f) * scale + 0.5f, 0.0f, 1.0f) / opacity;
            Pixel changed = 0;
            for (int shift = 0; shift < 32; shift += 8)
                changed |= static_cast<Pixel>(std::min(255.0f, static_cast<float>(*pixel >> shift & 0xff) * sharp))
                           << shift;
            *pixel = changed;
        }
}

namespace
{
using Sum = float __attribute__((ext_vector_type(4))); // sums of the four channels, over several pixels

// The old pixels of a row or column that one new pixel covers.
struct Covered
{
    int first = 0;
    std::vector<float> shares; // of each covered pixel, from the first on
};

std::vector<Covered> CoverLine(int count, int size)
{
    std::vector<Covered> line(static_cast<std::size_t>(size));
    const float step = static_cast<float>(count) / static_cast<float>(size);
    for (std::size_t i = 0; i < line.size(); i++)
    {
        // When enlarging, a pixel still covers the width of an old one, and so mixes two neighbours.
        const float middle = (static_cast<float>(i) + 0.5f) * step, half = std::max(step, 1.0f) / 2;
        const float start = std::clamp(middle - half, 0.0f, static_cast<float>(count) - 1);
        const float end = std::clamp(middle + half, start + 0.001f, static_cast<float>(count));
        line[i].first = static_cast<int>(start);
        for (int at = line[i].first; static_cast<float>(at) < end; at++)
            line[i].shares.push_back(
                (std::min(end, static_cast<float>(at + 1)) - std::max(start, static_cast<float>(at))) / (end - start));
    }
    return line;
}
} // namespace

Bitmap Resized(const Bitmap& from, int width, int height)
{
    using Bytes = std::uint8_t __attribute__((ext_vector_type(4)));
    const auto columns = CoverLine(from.Width(), width), rows = CoverLine(from.Height(), height);
    const auto wide = static_cast<std::size_t>(width);

    std::vector<Sum> narrow;
    narrow.reserve(wide * static_cast<std::size_t>(from.Height()));
    for (int y = 0; y < from.Height(); y++)
        for (const Covered& column : columns)
        {
            const Pixel* pixel = from.Row(y) + column.first;
            Sum sum = 0;
            for (const float share : column.shares)
                sum += __builtin_convertvector(__builtin_bit_cast(Bytes, *pixel++), Sum) * share;
            narrow.push_back(sum);
        }

    Bitmap resized(width, height);
    std::vector<Sum> line(wide);
    for (int y = 0; y < height; y++)
    {
        const Covered& row = rows[static_cast<std::size_t>(y)];
        std::fill(line.begin(), line.end(), Sum(0.5f)); // so that the conversion below rounds
        const Sum* above = &narrow[static_cast<std::size_t>(row.first) * wide];
        for (const float share : row.shares)
            for (Sum& sum : line) sum += *above++ * share;
        for (std::size_t x = 0; x < wide; x++)
            resized.Row(y)[x] = __builtin_bit_cast(Pixel, __builtin_convertvector(line[x], Bytes));
    }
    const float scale = static_cast<float>(width) / static_cast<float>(from.Width());
    if (scale > 1.2f) SharpenEdge(resized, scale);
    return resized;
}
} // namespace engine
