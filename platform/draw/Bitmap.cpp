#include "platform/draw/Bitmap.h"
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
    std::vector<std::uint8_t> bytes;
    bytes.reserve(_pixels.size() * 4);
    for (int y = 0; y < _height; y++)
        for (int x = 0; x < _width; x++)
        {
            const Color color = ColorAt(x, y);
            for (const float share : {color.r, color.g, color.b, color.a})
                bytes.push_back(static_cast<std::uint8_t>(std::min(share, 1.0f) * 255 + 0.5f));
        }
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(_width);
    image.height = static_cast<png_uint_32>(_height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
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

Bitmap Resized(const Bitmap& from, int width, int height)
{
    // Across, then down, with sums of shares of pixels.
    struct Sum
    {
        float channels[4] = {};
    };
    const auto add = [](Sum& sum, const Sum& part, float share) {
        for (int c = 0; c < 4; c++) sum.channels[c] += part.channels[c] * share;
    };
    const auto average = [&add](int count, int size, auto&& read, auto&& write) {
        const float step = static_cast<float>(count) / static_cast<float>(size);
        for (int i = 0; i < size; i++)
        {
            // Enlarged, a pixel still covers one: then it mixes two neighbours.
            const float middle = (static_cast<float>(i) + 0.5f) * step, half = std::max(step, 1.0f) / 2;
            const float start = std::clamp(middle - half, 0.0f, static_cast<float>(count) - 1);
            const float end = std::clamp(middle + half, start + 0.001f, static_cast<float>(count));
            Sum sum;
            for (int at = static_cast<int>(start); static_cast<float>(at) < end; at++)
                add(sum, read(at),
                    (std::min(end, static_cast<float>(at + 1)) - std::max(start, static_cast<float>(at))) /
                        (end - start));
            write(i, sum);
        }
    };

    std::vector<Sum> narrow(static_cast<std::size_t>(width * from.Height()));
    for (int y = 0; y < from.Height(); y++)
        average(
            from.Width(), width,
            [row = from.Row(y)](int x) {
                Sum sum;
                for (int c = 0; c < 4; c++) sum.channels[c] = static_cast<float>(row[x] >> c * 8 & 0xff);
                return sum;
            },
            [&](int x, const Sum& sum) { narrow[static_cast<std::size_t>(y * width + x)] = sum; });

    Bitmap resized(width, height);
    for (int x = 0; x < width; x++)
        average(
            from.Height(), height, [&](int y) { return narrow[static_cast<std::size_t>(y * width + x)]; },
            [&](int y, const Sum& sum) {
                Pixel pixel = 0;
                for (int c = 0; c < 4; c++) pixel |= static_cast<Pixel>(sum.channels[c] + 0.5f) << c * 8;
                resized.Row(y)[x] = pixel;
            });
    const float scale = static_cast<float>(width) / static_cast<float>(from.Width());
    if (scale > 1.2f) SharpenEdge(resized, scale);
    return resized;
}
} // namespace engine
