#include "engine/draw/Painter.h"
#include "engine/draw/SideBySide.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <span>

namespace engine
{
namespace
{
// The four channels of a pixel side by side, with room to multiply.
using Channels = std::uint16_t __attribute__((ext_vector_type(4)));
using Bytes = std::uint8_t __attribute__((ext_vector_type(4)));
using Wide = std::int32_t __attribute__((ext_vector_type(4)));

Channels Load(Pixel pixel)
{
    return __builtin_convertvector(__builtin_bit_cast(Bytes, pixel), Channels);
}

Pixel Store(Channels channels)
{
    return __builtin_bit_cast(Pixel, __builtin_convertvector(channels, Bytes));
}

// By 0 to 255, where 255 changes nothing.
Channels Scale(Channels channels, Channels by)
{
    return (channels * (by + (by >> 7)) + static_cast<std::uint16_t>(128)) >> 8;
}

template <class Vector>
Vector Mix(Vector from, Vector to, std::uint16_t share) // of 256
{
    return (from * static_cast<std::uint16_t>(256 - share) + to * share) >> 8;
}

template <class Source>
void PaintSpan(Pixel* to, int count, Blend blend, Source source)
{
    if (blend == Blend::Normal)
        for (; count > 0; count--, to++)
        {
            const Channels color = source();
            const std::uint16_t opacity = color.w;
            if (opacity == 255)
                *to = Store(color);
            else if (opacity > 0)
                *to = Store(Scale(Load(*to), static_cast<std::uint16_t>(255 - opacity)) + color);
        }
    else if (blend == Blend::Add)
        for (; count > 0; count--, to++) *to = Store(__builtin_elementwise_min(Load(*to) + source(), Channels(255)));
    else
        for (; count > 0; count--, to++)
        {
            const Channels color = source();
            *to = Store(Scale(Load(*to), color + static_cast<std::uint16_t>(255 - color.w)));
        }
}

// What changes evenly over a triangle: red, green, blue, opacity, u, v.
using Values = std::array<float, 6>;

struct Corner
{
    float x, y; // from the upper left
    Values values;
};

class Triangle
{
  public:
    Triangle(const Corner& a, const Corner& b, const Corner& c) : _corners{&a, &b, &c}, _from(a)
    {
        std::sort(std::begin(_corners), std::end(_corners),
                  [](const Corner* p, const Corner* q) { return p->y < q->y || (p->y == q->y && p->x < q->x); });
        const float abx = b.x - a.x, aby = b.y - a.y, acx = c.x - a.x, acy = c.y - a.y;
        const float area = abx * acy - acx * aby;
        if (area == 0) return;
        for (std::size_t i = 0; i < _from.values.size(); i++)
        {
            const float ab = b.values[i] - a.values[i], ac = c.values[i] - a.values[i];
            _acrossStep[i] = (ab * acy - ac * aby) / area;
            _downStep[i] = (ac * abx - ab * acx) / area;
        }
        _isFlat = false;
    }

    // Pixels belong to it whose middle lies inside, so neighbours neither overlap nor leave gaps.
    template <class Line>
    void ForEachLine(const Rect& clip, Line&& line) const
    {
        if (_isFlat) return;
        const auto& [top, middle, bottom] = _corners;
        const int first = FirstInside(std::max(top->y, clip.y)), end = FirstInside(std::min(bottom->y, clip.Top()));
        for (int y = first; y < end; y++)
        {
            const float at = static_cast<float>(y) + 0.5f;
            const float one = EdgeAt(*top, *bottom, at);
            const float other = at < middle->y ? EdgeAt(*top, *middle, at) : EdgeAt(*middle, *bottom, at);
            const int left = FirstInside(std::max(std::min(one, other), clip.x));
            const int right = FirstInside(std::min(std::max(one, other), clip.Right()));
            if (left < right) line(left, y, right - left);
        }
    }

    Values At(int x, int y) const
    {
        const float across = static_cast<float>(x) + 0.5f - _from.x, down = static_cast<float>(y) + 0.5f - _from.y;
        Values values;
        for (std::size_t i = 0; i < values.size(); i++)
            values[i] = _from.values[i] + across * _acrossStep[i] + down * _downStep[i];
        return values;
    }

    const Values& AcrossStep() const { return _acrossStep; }

  private:
    static int FirstInside(float edge)
    {
        const int whole = static_cast<int>(edge - 0.5f); // std::ceil is a call into a library
        return whole + (static_cast<float>(whole) < edge - 0.5f);
    }

    static float EdgeAt(const Corner& from, const Corner& to, float y)
    {
        return from.x + (to.x - from.x) * ((y - from.y) / (to.y - from.y));
    }

    const Corner* _corners[3]; // from the top
    const Corner& _from;
    Values _acrossStep{}, _downStep{};
    bool _isFlat = true;
};

constexpr float fraction = 65536; // of whole numbers that count in small steps

class TilePainter
{
  public:
    TilePainter(const DrawList& list, const Textures& textures, const Rect& area, Bitmap& picture)
        : _list(list), _textures(textures), _area(area), _picture(picture)
    {
    }

    void Paint(std::span<const Changes::Drawn> drawn)
    {
        const DrawList::Batch* batch = nullptr;
        Rect clip;
        const Pixel* texels = nullptr;
        for (const Changes::Drawn& triangle : drawn)
        {
            if (const auto* its = &_list.Batches()[triangle.batch]; its != batch)
            {
                batch = its;
                clip = ClipOf(*batch);
                texels = batch->texture ? _textures.Get(batch->texture).pixels : nullptr;
            }
            Corner corners[3];
            for (std::uint32_t c = 0; c < 3; c++)
                corners[c] = ToCorner(_list.Vertices()[_list.Indices()[triangle.firstIndex + c]]);
            PaintTriangle(corners, texels, batch->blend, clip);
        }
    }

  private:
    Rect ClipOf(const DrawList::Batch& batch) const
    {
        if (!batch.clip) return _area;
        const auto height = static_cast<float>(_picture.Height());
        const float x = std::max(_area.x, std::round(batch.clip->x));
        const float y = std::max(_area.y, std::round(height - batch.clip->Top()));
        return {x, y, std::min(_area.Right(), std::round(batch.clip->Right())) - x,
                std::min(_area.Top(), std::round(height - batch.clip->y)) - y};
    }

    Corner ToCorner(const Vertex& vertex) const
    {
        const float a = std::clamp(vertex.color.a, 0.0f, 1.0f);
        const auto channel = [a](float share) { return std::clamp(share, 0.0f, 1.0f) * a * 255; };
        const auto texel = [](float share) { return std::clamp(share, 0.0f, 1.0f) * Textures::Sheet::Size; };
        return {vertex.position.x,
                static_cast<float>(_picture.Height()) - vertex.position.y,
                {channel(vertex.color.b), channel(vertex.color.g), channel(vertex.color.r), a * 255, texel(vertex.uv.x),
                 texel(vertex.uv.y)}};
    }

    void PaintTriangle(const Corner (&corners)[3], const Pixel* texels, Blend blend, const Rect& clip)
    {
        const Triangle triangle(corners[0], corners[1], corners[2]);
        const auto isSame = [&corners](std::size_t first, std::size_t end) {
            for (std::size_t i = first; i < end; i++)
                if (corners[0].values[i] != corners[1].values[i] || corners[0].values[i] != corners[2].values[i])
                    return false;
            return true;
        };
        const bool isPlain = !texels || (isSame(4, 6) && corners[0].values[4] == 0 && corners[0].values[5] == 0);
        const Channels color = Rounded(corners[0].values);
        const Values& step = triangle.AcrossStep();

        if (!isSame(0, 4))
            triangle.ForEachLine(clip, [&](int x, int y, int count) {
                const Values start = triangle.At(x, y);
                Wide tint = InSteps(start) + static_cast<int>(fraction / 2);
                const Wide tintStep = InSteps(step);
                const auto next = [&tint, tintStep] {
                    const Wide whole = __builtin_elementwise_max(tint >> 16, Wide(0));
                    tint += tintStep;
                    return __builtin_convertvector(__builtin_elementwise_min(whole, Wide(255)), Channels);
                };
                if (isPlain)
                    PaintSpan(At(x, y), count, blend, next);
                else
                    PaintSpan(At(x, y), count, blend,
                              [texel = Texel(texels, start, step), next]() mutable { return Scale(texel(), next()); });
            });
        else if (isPlain)
            triangle.ForEachLine(clip, [&](int x, int y, int count) {
                if (blend == Blend::Normal && color.w == 255)
                    std::fill_n(At(x, y), count, Store(color));
                else
                    PaintSpan(At(x, y), count, blend, [color] { return color; });
            });
        else
            triangle.ForEachLine(clip, [&](int x, int y, int count) {
                Texel texel(texels, triangle.At(x, y), step);
                const bool isWhite = Store(color) == 0xffffffff;
                if (texel.IsExact() && isWhite)
                    PaintSpan(At(x, y), count, blend, [from = texel.Exact()]() mutable { return Load(*from++); });
                else if (isWhite)
                    PaintSpan(At(x, y), count, blend, texel);
                else
                    PaintSpan(At(x, y), count, blend, [texel, color]() mutable { return Scale(texel(), color); });
            });
    }

    // Steps through a sheet, mixing the four pixels around each place.
    class Texel
    {
      public:
        Texel(const Pixel* texels, const Values& start, const Values& step)
            : _texels(texels), _u(InSteps(start[4] - 0.5f)), _v(InSteps(start[5] - 0.5f)), _uStep(InSteps(step[4])),
              _vStep(InSteps(step[5]))
        {
        }

        // One pixel of the sheet for each on the screen.
        bool IsExact() const
        {
            const auto isWhole = [](int steps) { return ((steps + 512) & 0xffff) < 1024; };
            return _vStep == 0 && std::abs(_uStep - 0x10000) < 8 && isWhole(_u) && isWhole(_v);
        }
        const Pixel* Exact() const { return Place(_u + 512, _v + 512); }

        Channels operator()()
        {
            const Pixel* at = Place(_u, _v);
            const std::uint64_t below = PairAt(at), above = PairAt(at + Textures::Sheet::Size);
            const auto across = static_cast<std::uint16_t>(_u >> 8 & 0xff);
            const auto up = static_cast<std::uint16_t>(_v >> 8 & 0xff);
            _u += _uStep;
            _v += _vStep;
            if ((below | above) == 0) return 0; // around most sprites lies much that is empty
            const TwoPixels low = Load(below), high = Load(above);
            const TwoPixels column = Mix(__builtin_shufflevector(low, high, 0, 1, 2, 3, 8, 9, 10, 11),
                                         __builtin_shufflevector(low, high, 4, 5, 6, 7, 12, 13, 14, 15), across);
            return Mix(column.lo, column.hi, up);
        }

      private:
        using TwoPixels = std::uint16_t __attribute__((ext_vector_type(8)));
        using TwoPixelsBytes = std::uint8_t __attribute__((ext_vector_type(8)));

        static std::uint64_t PairAt(const Pixel* at)
        {
            std::uint64_t pair;
            std::memcpy(&pair, at, sizeof pair);
            return pair;
        }
        static TwoPixels Load(std::uint64_t pair)
        {
            return __builtin_convertvector(__builtin_bit_cast(TwoPixelsBytes, pair), TwoPixels);
        }

        const Pixel* Place(int u, int v) const { return _texels + (v >> 16) * Textures::Sheet::Size + (u >> 16); }

        const Pixel* _texels;
        int _u, _v, _uStep, _vStep;
    };

    static int InSteps(float value) { return static_cast<int>(value * fraction); }
    static Wide InSteps(const Values& v) { return {InSteps(v[0]), InSteps(v[1]), InSteps(v[2]), InSteps(v[3])}; }

    static Channels Rounded(const Values& values)
    {
        const auto channel = [&values](std::size_t i) { return static_cast<std::uint16_t>(values[i] + 0.5f); };
        return {channel(0), channel(1), channel(2), channel(3)};
    }

    Pixel* At(int x, int y) { return _picture.Row(y) + x; }

    const DrawList& _list;
    const Textures& _textures;
    const Rect& _area;
    Bitmap& _picture;
};
} // namespace

void Painter::Paint(const DrawList& list, const Textures& textures, const Changes& changes, Pixel background)
{
    const int width = static_cast<int>(changes.Size().x), height = static_cast<int>(changes.Size().y);
    if (_picture.Width() != width || _picture.Height() != height) _picture = Bitmap(width, height);
    _grounds.resize(changes.Tiles().size());
    SideBySide(changes.ChangedTiles().size(), [&](std::size_t i) {
        const std::size_t number = changes.ChangedTiles()[i];
        const auto& [area, drawn, resting] = changes.Tiles()[number];
        Ground& ground = _grounds[number];
        const int left = static_cast<int>(area.x), across = static_cast<int>(area.width);
        const auto eachRow = [&, top = static_cast<int>(area.y)](auto&& copy) {
            for (int y = 0; y < static_cast<int>(area.height); y++)
                copy(_picture.Row(top + y) + left, ground.pixels.data() + y * across);
        };

        std::size_t count = ground.count;
        if (count > 0 && count <= drawn.size() && drawn[count - 1].sum == ground.sum)
            eachRow([across](Pixel* to, const Pixel* from) { std::copy_n(from, across, to); });
        else
        {
            eachRow([&](Pixel* to, const Pixel*) { std::fill_n(to, across, background); });
            count = 0;
        }

        TilePainter painter(list, textures, area, _picture);
        const std::span all(drawn);
        if (resting > count)
        {
            painter.Paint(all.subspan(count, resting - count));
            ground.pixels.resize(static_cast<std::size_t>(across) * static_cast<std::size_t>(area.height));
            eachRow([across](const Pixel* from, Pixel* to) { std::copy_n(from, across, to); });
            ground.sum = drawn[resting - 1].sum;
            count = ground.count = resting;
        }
        painter.Paint(all.subspan(count));
    });
}
} // namespace engine
