#pragma once
// Rows of pixels for the painter, processed in pairs: a SIMD vector holds the four channels of both.
//
//     PaintSpan(to, count, Blend::Normal, [color](bool) { return color; });
#include "engine/draw/Bitmap.h"
#include "engine/draw/Textures.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

namespace engine::spans
{
// The four channels of a pixel, with room to multiply; and those of two neighbouring pixels.
using Channels = std::uint16_t __attribute__((ext_vector_type(4)));
using Pixels = std::uint16_t __attribute__((ext_vector_type(8)));
using Bytes = std::uint8_t __attribute__((ext_vector_type(8)));
using Wide = std::int32_t __attribute__((ext_vector_type(4)));

inline Pixels Load(const Pixel* pair)
{
    Bytes bytes;
    std::memcpy(&bytes, pair, sizeof bytes);
    return __builtin_convertvector(bytes, Pixels);
}

inline void Store(Pixel* pair, Pixels pixels)
{
    const Bytes bytes = __builtin_convertvector(pixels, Bytes);
    std::memcpy(pair, &bytes, sizeof bytes);
}

inline Pixels Join(Channels one, Channels other)
{
    return __builtin_shufflevector(one, other, 0, 1, 2, 3, 4, 5, 6, 7);
}

// Multiplies the channels by a factor from 0 to 255, where 255 changes nothing.
inline Pixels Scale(Pixels pixels, Pixels by)
{
    return (pixels * (by + (by >> 7)) + static_cast<std::uint16_t>(128)) >> 8;
}

inline Pixels Transparency(Pixels pixels)
{
    return static_cast<std::uint16_t>(255) - __builtin_shufflevector(pixels, pixels, 3, 3, 3, 3, 7, 7, 7, 7);
}

// The weights of two neighbouring pixels in a mix. They add up to 256.
struct alignas(16) Shares
{
    std::uint16_t first[4], second[4];
};
inline constexpr auto sharesOf = [] {
    std::array<Shares, 256> all{};
    for (std::uint16_t i = 0; i < 256; i++)
        for (int k = 0; k < 4; k++)
        {
            all[i].first[k] = static_cast<std::uint16_t>(256 - i);
            all[i].second[k] = i;
        }
    return all;
}();

// Mixes the two pixels of each pair into one. The two results lie side by side.
inline Pixels Mix(Pixels one, int oneShare, Pixels other, int otherShare)
{
    const auto weigh = [](Pixels pair, int share) {
        return pair * __builtin_bit_cast(Pixels, sharesOf[static_cast<std::size_t>(share)]);
    };
    one = weigh(one, oneShare);
    other = weigh(other, otherShare);
    return (__builtin_shufflevector(one, other, 0, 1, 2, 3, 8, 9, 10, 11) +
            __builtin_shufflevector(one, other, 4, 5, 6, 7, 12, 13, 14, 15)) >>
           8;
}

// Changes a row of pixels, two at a time. An odd one at the end is changed alone.
template <class Change>
void ChangeSpan(Pixel* to, int count, Change change)
{
    for (; count > 1; count -= 2, to += 2) Store(to, change(Load(to), true));
    if (count == 0) return;
    Pixel alone[2]{*to, *to};
    Store(alone, change(Load(alone), false));
    *to = alone[0];
}

// Paints a row of pixels. `source` returns the next two, or the last one twice.
template <class Source>
void PaintSpan(Pixel* to, int count, Blend blend, Source source)
{
    if (blend == Blend::Normal)
        ChangeSpan(to, count, [&source](Pixels below, bool isPair) {
            const Pixels above = source(isPair);
            return Scale(below, Transparency(above)) + above;
        });
    else if (blend == Blend::Add)
        ChangeSpan(to, count, [&source](Pixels below, bool isPair) {
            return __builtin_elementwise_min(below + source(isPair), Pixels(255));
        });
    else
        ChangeSpan(to, count, [&source](Pixels below, bool isPair) {
            const Pixels color = source(isPair);
            return Scale(below, color + Transparency(color));
        });
}

inline void PaintEvenly(Pixel* to, int count, Blend blend, Pixels color)
{
    Pixel pair[2];
    Store(pair, color);
    if (blend == Blend::Normal && color.w == 255)
        std::fill_n(to, count, pair[0]);
    else
        PaintSpan(to, count, blend, [color](bool) { return color; });
}

// What is interpolated over a triangle: red, green, blue, opacity, u, v.
using Values = std::array<float, 6>;

inline constexpr float fraction = 65536; // fixed point with 16 fractional bits

inline int InSteps(float value)
{
    return static_cast<int>(value * fraction);
}
inline Wide InSteps(const Values& v)
{
    return {InSteps(v[0]), InSteps(v[1]), InSteps(v[2]), InSteps(v[3])};
}

class Row;

// Reads pixels from a sheet, step by step, with bilinear filtering.
class Texel
{
  public:
    Texel(const Pixel* texels, const Values& start, const Values& step)
        : _texels(texels), _u(InSteps(start[4] - 0.5f)), _v(InSteps(start[5] - 0.5f)), _uStep(InSteps(step[4])),
          _vStep(InSteps(step[5]))
    {
    }

    // Whether screen pixels and texels match one to one.
    bool IsExact() const
    {
        const auto isWhole = [](int steps) { return ((steps + 512) & 0xffff) < 1024; };
        return _vStep == 0 && std::abs(_uStep - 0x10000) < 8 && isWhole(_u) && isWhole(_v);
    }
    const Pixel* Exact() const { return Place(_u + 512, _v + 512); }

    // Whether the next pixels are all transparent, as they are around most sprites.
    bool IsEmpty(int count) const
    {
        const auto [left, right] = std::minmax({_u, _u + _uStep * (count - 1)});
        const auto [bottom, top] = std::minmax({_v, _v + _vStep * (count - 1)});
        const int across = (right >> 16) - (left >> 16) + 2, up = (top >> 16) - (bottom >> 16) + 2;
        if (across * up > 16 * count) return false; // checking would take longer than painting
        const Pixel* at = Place(left, bottom);
        for (int y = 0; y < up; y++, at += Textures::Sheet::Size)
        {
            Pixel any = 0;
            for (int x = 0; x < across; x++) any |= at[x];
            if (any != 0) return false;
        }
        return true;
    }

    void Skip(int count)
    {
        _u += _uStep * count;
        _v += _vStep * count;
    }

    Pixels operator()(bool isPair)
    {
        const Pixels one = Columns();
        const int up = _v;
        if (isPair) Skip(1);
        const Pixels both = Mix(one, up >> 8 & 0xff, Columns(), _v >> 8 & 0xff);
        Skip(1);
        return both;
    }

  private:
    friend Row;

    // Returns the lower and the upper pixel at this place, each mixed from its two columns.
    Pixels Columns() const
    {
        const Pixel* at = Place(_u, _v);
        return Mix(Load(at), _u >> 8 & 0xff, Load(at + Textures::Sheet::Size), _u >> 8 & 0xff);
    }

    const Pixel* Place(int u, int v) const { return _texels + (v >> 16) * Textures::Sheet::Size + (u >> 16); }

    const Pixel* _texels;
    int _u, _v, _uStep, _vStep;
};

// Speeds up upright pictures: all pixels of a span sample the same two rows of the sheet, so these are mixed first.
class Row
{
  public:
    // Mixes the rows. False where this isn't worth it: for a picture that is turned, mirrored or much smaller.
    bool Take(const Texel& from, int count)
    {
        const int length = (((from._u & 0xffff) + from._uStep * (count - 1)) >> 16) + 2;
        if (from._vStep != 0 || from._uStep < 0 || from._uStep > 0x20000 || length > longest) return false;
        const Pixel* at = from.Place(from._u, from._v);
        const auto up = static_cast<std::uint16_t>(from._v >> 8 & 0xff);
        std::uint64_t all = ~std::uint64_t{0}, any = 0, different = 0;
        const std::uint64_t firstLow = at[0] * pairOf, firstHigh = at[Textures::Sheet::Size] * pairOf;
        for (int i = 0; i < length; i += 2)
        {
            std::uint64_t low, high;
            std::memcpy(&low, at + i, sizeof low);
            std::memcpy(&high, at + i + Textures::Sheet::Size, sizeof high);
            all &= low & high;
            any |= low | high;
            different |= (low ^ firstLow) | (high ^ firstHigh);
            const Pixels mixed =
                (Load(at + i) * static_cast<std::uint16_t>(256 - up) + Load(at + i + Textures::Sheet::Size) * up) >> 8;
            std::memcpy(&_pixels[i], &mixed, sizeof mixed);
        }
        _isOpaque = (all & 0xff000000ff000000) == 0xff000000ff000000;
        _isEmpty = any == 0;
        _isEven = different == 0;
        _start = from._u & 0xffff;
        _step = from._uStep;
        return true;
    }

    bool IsEmpty() const { return _isEmpty; }
    bool IsOpaque() const { return _isOpaque; }
    bool IsEven() const { return _isEven; } // all of the same colour
    Pixels First() const { return Join(_pixels[0], _pixels[0]); }

    auto Next() const
    {
        return [pixels = _pixels, u = _start, step = _step](bool) mutable {
            const auto pair = [pixels](int u) {
                Pixels two;
                std::memcpy(&two, pixels + (u >> 16), sizeof two);
                return two;
            };
            const int next = u + step;
            const Pixels both = Mix(pair(u), u >> 8 & 0xff, pair(next), next >> 8 & 0xff);
            u = next + step;
            return both;
        };
    }

  private:
    static constexpr int longest = 132;
    static constexpr std::uint64_t pairOf = 0x100000001;
    Channels _pixels[longest + 4]{};
    int _start = 0, _step = 0;
    bool _isOpaque = false, _isEmpty = false, _isEven = false;
};
} // namespace engine::spans
