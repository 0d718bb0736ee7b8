#include "engine/draw/Painter.h"
#include "engine/draw/SideBySide.h"
#include "engine/draw/Spans.h"
#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <span>

namespace engine
{
using namespace spans;

namespace
{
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

    // Calls `line` for each row, with the pixels whose centres are inside: neighbours neither overlap nor leave gaps.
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
        const int whole = static_cast<int>(edge - 0.5f); // std::ceil would be a library call
        return whole + (static_cast<float>(whole) < edge - 0.5f);
    }

    static float EdgeAt(const Corner& from, const Corner& to, float y)
    {
        return from.x + (to.x - from.x) * ((y - from.y) / (to.y - from.y));
    }

    const Corner* _corners[3]; // sorted from top to bottom
    const Corner& _from;
    Values _acrossStep{}, _downStep{};
    bool _isFlat = true;
};

// Where the painted picture lies on the screen.
struct Place
{
    float left = 0, top = 0, height = 0; // height: of the whole screen
    float scale = 1;
};

class TilePainter
{
  public:
    TilePainter(const DrawList& list, const Textures& textures, const Rect& area, Bitmap& picture, const Place& place)
        : _list(list), _textures(textures), _area(area), _picture(picture), _place(place)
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

    // Returns the index of the last triangle that hides all below it: painting can begin there.
    std::size_t FirstSeen(std::span<const Changes::Drawn> drawn) const
    {
        for (std::size_t i = drawn.size(); i-- > 0;)
            if (Hides(drawn.subspan(i))) return i;
        return 0;
    }

  private:
    // Whether the first triangle hides everything below it, alone or as half of a parallelogram with the next one.
    bool Hides(std::span<const Changes::Drawn> drawn) const
    {
        const auto [sum, number, firstIndex] = drawn[0];
        const DrawList::Batch& batch = _list.Batches()[number];
        if (batch.blend != Blend::Normal || number < _list.CoarseBatches()) return false;
        const std::uint32_t* const indices = &_list.Indices()[firstIndex];
        const auto corner = [&](std::size_t i) -> const Vertex& { return _list.Vertices()[indices[i]]; };
        const Vertex &one = corner(0), &middle = corner(1), &other = corner(2);
        if (std::min({one.color.a, middle.color.a, other.color.a}) < 1) return false;

        bool isWhole = false;
        const bool goesOn = drawn.size() > 1 && drawn[1].batch == number && drawn[1].firstIndex == firstIndex + 3;
        const auto isInNext = [&](std::uint32_t index) {
            return std::find(indices + 3, indices + 6, index) != indices + 6;
        };
        if (goesOn && isInNext(indices[0]) && isInNext(indices[2]))
            for (std::size_t i = 3; i < 6; i++)
            {
                const Vertex& far = corner(i);
                const auto isOpposite = [&](Vec2 Vertex::* place, float rounding) {
                    return Length(far.*place + middle.*place - one.*place - other.*place) < rounding;
                };
                isWhole |= far.color.a >= 1 && isOpposite(&Vertex::position, 0.01f) &&
                           isOpposite(&Vertex::uv, 0.01f / Textures::Sheet::Size);
            }

        // Points are measured along the two edges that meet in the middle corner, as fractions of each edge.
        const auto place = [this](const Vertex& vertex) {
            return Vec2{Across(vertex.position.x), Down(vertex.position.y)};
        };
        const Vec2 toOne = place(one) - place(middle), toOther = place(other) - place(middle);
        const float size = toOne.x * toOther.y - toOne.y * toOther.x;
        if (size == 0) return false;
        constexpr float inside = 0.25f; // covers the centres of all pixels despite rounding errors
        Vec2 low{1, 1}, high;
        for (const float x : {_area.x + inside, _area.Right() - inside})
            for (const float y : {_area.y + inside, _area.Top() - inside})
            {
                const Vec2 way = Vec2{x, y} - place(middle);
                const float a = (way.x * toOther.y - way.y * toOther.x) / size;
                const float b = (toOne.x * way.y - toOne.y * way.x) / size;
                if (a < 0 || b < 0 || (isWhole ? std::max(a, b) : a + b) > 1) return false;
                const Vec2 uv = middle.uv + (one.uv - middle.uv) * a + (other.uv - middle.uv) * b;
                low = {std::min(low.x, uv.x), std::min(low.y, uv.y)};
                high = {std::max(high.x, uv.x), std::max(high.y, uv.y)};
            }
        return ClipOf(batch) == _area && (high == Vec2{} || IsOpaque(batch.texture, low, high));
    }

    // Whether all texels that may be sampled in this part of a sheet are opaque. Coordinates are shares of the sheet.
    bool IsOpaque(TextureId texture, Vec2 low, Vec2 high) const
    {
        constexpr int size = Textures::Sheet::Size;
        const auto texel = [](float share) { return static_cast<int>(share * size + 0.5f); };
        const int left = std::max(texel(low.x) - 2, 0), right = std::min(texel(high.x) + 2, size);
        const int bottom = std::max(texel(low.y) - 2, 0), top = std::min(texel(high.y) + 2, size);
        if (static_cast<float>((right - left) * (top - bottom)) > 4 * _area.width * _area.height) return false;
        const Pixel* sheet = _textures.Get(texture).pixels;
        for (int y = bottom; y < top; y++)
        {
            Pixel all = 0xff000000;
            for (int x = left; x < right; x++) all &= sheet[y * size + x];
            if (all != 0xff000000) return false;
        }
        return true;
    }

    Rect ClipOf(const DrawList::Batch& batch) const
    {
        if (!batch.clip) return _area;
        const float x = std::max(_area.x, std::round(Across(batch.clip->x)));
        const float y = std::max(_area.y, std::round(Down(batch.clip->Top())));
        return {x, y, std::min(_area.Right(), std::round(Across(batch.clip->Right()))) - x,
                std::min(_area.Top(), std::round(Down(batch.clip->y))) - y};
    }

    float Across(float x) const { return (x - _place.left) * _place.scale; }
    float Down(float y) const { return (_place.height - y - _place.top) * _place.scale; }

    Corner ToCorner(const Vertex& vertex) const
    {
        const float a = std::clamp(vertex.color.a, 0.0f, 1.0f);
        const auto channel = [a](float share) { return std::clamp(share, 0.0f, 1.0f) * a * 255; };
        const auto texel = [](float share) { return std::clamp(share, 0.0f, 1.0f) * Textures::Sheet::Size; };
        return {Across(vertex.position.x),
                Down(vertex.position.y),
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
        const Pixels color = Rounded(corners[0].values);
        const bool isWhite = __builtin_reduce_min(color) == 255;
        const Values& step = triangle.AcrossStep();

        if (!isSame(0, 4))
            triangle.ForEachLine(clip, [&](int x, int y, int count) {
                const Values start = triangle.At(x, y);
                Wide tint = InSteps(start) + static_cast<int>(fraction / 2);
                const Wide tintStep = InSteps(step);
                const auto one = [&tint, tintStep] {
                    const Wide whole = __builtin_elementwise_max(tint >> 16, Wide(0));
                    tint += tintStep;
                    return __builtin_convertvector(__builtin_elementwise_min(whole, Wide(255)), Channels);
                };
                const auto next = [&one](bool) {
                    const Channels first = one();
                    return Join(first, one());
                };
                if (isPlain)
                    PaintSpan(At(x, y), count, blend, next);
                else
                    PaintSpan(At(x, y), count, blend, [texel = Texel(texels, start, step), next](bool isPair) mutable {
                        return Scale(texel(isPair), next(isPair));
                    });
            });
        else if (isPlain)
            triangle.ForEachLine(clip, [&](int x, int y, int count) { PaintEvenly(At(x, y), count, blend, color); });
        else
            triangle.ForEachLine(clip, [&](int x, int y, int count) {
                Pixel* to = At(x, y);
                Texel texel(texels, triangle.At(x, y), step);
                const auto paint = [&](int part, auto source) {
                    if (isWhite)
                        PaintSpan(to, part, blend, source);
                    else
                        PaintSpan(to, part, blend,
                                  [source, color](bool isPair) mutable { return Scale(source(isPair), color); });
                };
                thread_local Row row;
                if (texel.IsExact())
                    paint(count, [from = texel.Exact()](bool) mutable { return Load(std::exchange(from, from + 2)); });
                else if (!row.Take(texel, count))
                    for (int part; count > 0; count -= part, to += part, texel.Skip(part))
                    {
                        part = std::min(count, 16);
                        if (!texel.IsEmpty(part)) paint(part, texel);
                    }
                else if (row.IsEmpty())
                    return;
                else if (row.IsEven())
                    PaintEvenly(to, count, blend, Scale(row.First(), color));
                else if (row.IsOpaque() && isWhite && blend == Blend::Normal)
                    ChangeSpan(to, count, [next = row.Next()](Pixels, bool) mutable { return next(true); });
                else
                    paint(count, row.Next());
            });
    }

    static Pixels Rounded(const Values& values)
    {
        const auto channel = [&values](std::size_t i) { return static_cast<std::uint16_t>(values[i] + 0.5f); };
        const Channels one{channel(0), channel(1), channel(2), channel(3)};
        return Join(one, one);
    }

    Pixel* At(int x, int y) { return _picture.Row(y) + x; }

    const DrawList& _list;
    const Textures& _textures;
    const Rect& _area;
    Bitmap& _picture;
    const Place _place;
};

// Paints one pixel for every four, with the colour at their centre. `picture` must have been painted in the same way.
void PaintCoarsely(const DrawList& list, const Textures& textures, const Rect& area, Bitmap& picture,
                   std::span<const Changes::Drawn> drawn)
{
    const int left = static_cast<int>(area.x), top = static_cast<int>(area.y);
    const int width = static_cast<int>(area.width), height = static_cast<int>(area.height);
    const Rect half{0, 0, static_cast<float>((width + 1) / 2), static_cast<float>((height + 1) / 2)};
    thread_local Bitmap coarse;
    if (coarse.Width() < half.width || coarse.Height() < half.height)
        coarse = Bitmap(static_cast<int>(half.width), static_cast<int>(half.height));
    for (int y = 0; y < height; y += 2)
        for (int x = 0; x < width; x += 2) coarse.Row(y / 2)[x / 2] = picture.Row(top + y)[left + x];
    TilePainter(list, textures, half, coarse, {area.x, area.y, static_cast<float>(picture.Height()), 0.5f})
        .Paint(drawn);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) picture.Row(top + y)[left + x] = coarse.Row(y / 2)[x / 2];
}
} // namespace

bool Painter::Paint(const DrawList& list, const Textures& textures, const Changes& changes, Pixel background,
                    Moment until)
{
    const int width = static_cast<int>(changes.Size().x), height = static_cast<int>(changes.Size().y);
    if (_picture.Width() != width || _picture.Height() != height) _picture = Bitmap(width, height);
    _grounds.resize(changes.Tiles().size());
    const auto& changed = changes.ChangedTiles();
    const std::size_t first = _painted;
    std::atomic<std::size_t> end = changed.size(); // where the next call continues, even if later tiles are done
    SideBySide(changed.size() - first, [&](std::size_t i) {
        const std::size_t number = first + i;
        if (i == 0 || std::chrono::steady_clock::now() < until)
            return PaintTile(list, textures, changes, changed[number], background);
        for (std::size_t known = end; number < known && !end.compare_exchange_weak(known, number);) {}
    });
    const bool isWhole = end == changed.size();
    _painted = isWhole ? 0 : end.load();
    return isWhole;
}

void Painter::PaintTile(const DrawList& list, const Textures& textures, const Changes& changes, std::size_t number,
                        Pixel background)
{
    const auto& [area, drawn, resting] = changes.Tiles()[number];
    Ground& ground = _grounds[number];
    const int left = static_cast<int>(area.x), across = static_cast<int>(area.width);
    const auto eachRow = [&, top = static_cast<int>(area.y)](auto&& copy) {
        for (int y = 0; y < static_cast<int>(area.height); y++) copy(_picture.Row(top + y) + left, y * across);
    };

    TilePainter painter(list, textures, area, _picture, {.height = changes.Size().y});
    const std::size_t firstSeen = painter.FirstSeen(drawn);
    std::size_t count = ground.count;
    if (count > firstSeen && count <= drawn.size() && drawn[count - 1].sum == ground.sum)
        eachRow([&](Pixel* to, int kept) { std::copy_n(ground.pixels.data() + kept, across, to); });
    else
    {
        if (firstSeen == 0) eachRow([&](Pixel* to, int) { std::fill_n(to, across, background); });
        count = firstSeen;
    }

    const auto paint = [&](std::span<const Changes::Drawn> part) {
        const auto fine = std::ranges::find_if(
            part, [&list](const Changes::Drawn& one) { return one.batch >= list.CoarseBatches(); });
        const auto count = static_cast<std::size_t>(fine - part.begin());
        if (count > 0) PaintCoarsely(list, textures, area, _picture, part.first(count));
        painter.Paint(part.subspan(count));
    };
    const std::span all(drawn);
    if (resting > count)
    {
        paint(all.subspan(count, resting - count));
        ground.pixels.resize(static_cast<std::size_t>(across) * static_cast<std::size_t>(area.height));
        eachRow([&](const Pixel* from, int kept) { std::copy_n(from, across, ground.pixels.data() + kept); });
        ground.sum = drawn[resting - 1].sum;
        count = ground.count = resting;
    }
    paint(all.subspan(count));
}
} // namespace engine
