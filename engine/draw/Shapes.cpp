#include "engine/draw/Shapes.h"
#include <algorithm>
#include <cmath>

namespace engine
{
static constexpr float far = 1e10f; // a squared distance

template <class F>
void Field::Set(F&& distance)
{
    float* to = _distances.data();
    for (int y = 0; y < _height; y++)
        for (int x = 0; x < _width; x++)
            *to++ = distance(Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f});
}

float Field::At(int x, int y) const
{
    const int nearX = std::clamp(x, 0, _width - 1), nearY = std::clamp(y, 0, _height - 1);
    return _distances[static_cast<std::size_t>(nearY * _width + nearX)] +
           static_cast<float>(std::max(std::abs(x - nearX), std::abs(y - nearY)));
}

float Field::Cover(int x, int y, float width, float soft) const
{
    const float share = std::clamp(0.5f - (At(x, y) - width) / (1 + soft), 0.0f, 1.0f);
    return soft > 0 ? share * share * (3 - 2 * share) : share;
}

Field Field::OfBox(int width, int height, const Rect& box, float radius, float turn)
{
    const Vec2 middle = box.Center(), half = box.Size() / 2;
    const float round = std::min({radius, half.x, half.y}), angle = ToRadians(turn);
    const float cosine = std::cos(angle), sine = std::sin(angle);
    Field field(width, height);
    field.Set([=](Vec2 p) {
        p = p - middle;
        p = {p.x * cosine + p.y * sine, p.y * cosine - p.x * sine};
        const Vec2 beyond{std::abs(p.x) - half.x + round, std::abs(p.y) - half.y + round};
        return Length(Vec2{std::max(beyond.x, 0.0f), std::max(beyond.y, 0.0f)}) +
               std::min(std::max(beyond.x, beyond.y), 0.0f) - round;
    });
    return field;
}

// Returns the polygon with each side moved inwards.
static std::vector<Vec2> Inset(const std::vector<Vec2>& corners, float by)
{
    const std::size_t count = corners.size();
    float area = 0;
    for (std::size_t i = 0; i < count; i++)
    {
        const Vec2 a = corners[i], b = corners[(i + 1) % count];
        area += a.x * b.y - a.y * b.x;
    }
    const float side = area > 0 ? by : -by;
    std::vector<Vec2> inset;
    for (std::size_t i = 0; i < count; i++)
    {
        const Vec2 before = Normalized(corners[i] - corners[(i + count - 1) % count]);
        const Vec2 after = Normalized(corners[(i + 1) % count] - corners[i]);
        const Vec2 inwards = Vec2{-before.y - after.y, before.x + after.x};
        const float reach = std::max(0.1f, LengthSquared(inwards) / 2);
        inset.push_back(corners[i] + inwards * (side / reach));
    }
    return inset;
}

// Lowers the distances of pixels to those from this side, in the area where it may be the nearest one.
template <class F>
void Field::LowerNear(Vec2 a, Vec2 b, float reach, F&& distance)
{
    const auto range = [reach](float one, float other, int size) {
        return std::pair(std::clamp(static_cast<int>(std::min(one, other) - reach), 0, size),
                         std::clamp(static_cast<int>(std::max(one, other) + reach) + 1, 0, size));
    };
    const auto [left, right] = range(a.x, b.x, _width);
    const auto [top, bottom] = range(a.y, b.y, _height);
    const Vec2 side = b - a;
    const float perLength = 1 / std::max(LengthSquared(side), 1e-6f);
    for (int y = top; y < bottom; y++)
        for (int x = left; x < right; x++)
        {
            const Vec2 to = Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f} - a;
            const float share = std::clamp(Dot(to, side) * perLength, 0.0f, 1.0f);
            float& nearest = _distances[static_cast<std::size_t>(y * _width + x)];
            nearest = std::min(nearest, distance(LengthSquared(to - side * share), share));
        }
}

Field Field::OfPolygon(int width, int height, std::vector<Vec2> corners, float radius, float reach)
{
    if (radius > 0) corners = Inset(corners, radius);
    reach += radius;
    Field field(width, height);
    std::fill(field._distances.begin(), field._distances.end(), reach * reach);
    for (std::size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++)
        field.LowerNear(corners[i], corners[j], reach, [](float squared, float) { return squared; });

    // In a row of pixels, inside and outside alternate at each side that is crossed.
    std::vector<float> crossings;
    for (int y = 0; y < height; y++)
    {
        const float at = static_cast<float>(y) + 0.5f;
        crossings.clear();
        for (std::size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++)
            if (const Vec2 a = corners[i], b = corners[j]; (a.y > at) != (b.y > at))
                crossings.push_back(a.x + (b.x - a.x) * (at - a.y) / (b.y - a.y));
        std::sort(crossings.begin(), crossings.end());
        std::size_t crossed = 0;
        float* const row = &field._distances[static_cast<std::size_t>(y * width)];
        for (int x = 0; x < width; x++)
        {
            while (crossed < crossings.size() && crossings[crossed] < static_cast<float>(x) + 0.5f) crossed++;
            row[x] = (crossed % 2 ? -1.0f : 1.0f) * std::sqrt(row[x]) - radius;
        }
    }
    return field;
}

Field Field::OfLine(int width, int height, const std::vector<Vec2>& points, Vec2 widths, float reach)
{
    Field field(width, height);
    std::fill(field._distances.begin(), field._distances.end(), reach);
    float length = 0, until = 0;
    for (std::size_t i = 1; i < points.size(); i++) length += Length(points[i] - points[i - 1]);
    for (std::size_t i = 1; i < points.size(); i++)
    {
        const float from = std::lerp(widths.x, widths.y, until / std::max(length, 1e-6f)) / 2;
        until += Length(points[i] - points[i - 1]);
        const float to = std::lerp(widths.x, widths.y, until / std::max(length, 1e-6f)) / 2;
        field.LowerNear(points[i - 1], points[i], reach + std::max(from, to),
                        [=](float squared, float share) { return std::sqrt(squared) - std::lerp(from, to, share); });
    }
    return field;
}

std::vector<Vec2> Smooth(const std::vector<Vec2>& points, bool isClosed)
{
    const std::size_t count = points.size();
    if (count < 3) return points;
    std::vector<Vec2> smooth;
    for (std::size_t i = 0; i + (isClosed ? 0 : 1) < count; i++)
    {
        const auto at = [&](std::size_t next) { // counted from the previous point
            const std::size_t place = i + next;
            if (isClosed) return points[(place + count - 1) % count];
            return points[std::clamp<std::size_t>(place, 1, count) - 1];
        };
        // A cubic curve, whose direction at each end depends on the neighbours, and less so the farther away they are.
        const Vec2 a = at(0), b = at(1), c = at(2), d = at(3);
        const float before = std::sqrt(Length(b - a)), along = std::sqrt(Length(c - b)),
                    after = std::sqrt(Length(d - c));
        if (along == 0) continue;
        const auto handle = [along](Vec2 from, Vec2 to, Vec2 beyond, float away) {
            if (away == 0) return from;
            const float reach = 3 * away * (away + along);
            return (to * (away * away) - beyond * (along * along) +
                    from * (2 * away * away + 3 * away * along + along * along)) *
                   (1 / reach);
        };
        const Vec2 leaving = handle(b, c, a, before), coming = handle(c, b, d, after);
        const int steps = std::clamp(static_cast<int>(along * 1.5f), 2, 24);
        for (int step = 0; step < steps; step++)
        {
            const float t = static_cast<float>(step) / static_cast<float>(steps), rest = 1 - t;
            smooth.push_back(b * (rest * rest * rest) + leaving * (3 * rest * rest * t) + coming * (3 * rest * t * t) +
                             c * (t * t * t));
        }
    }
    if (!isClosed) smooth.push_back(points.back());
    return smooth;
}

// Computes squared distances to the nearest start in the same column. A start is a pixel with a value of at most 0.25.
static void SpreadDown(std::vector<float>& grid, std::size_t width, bool upwards)
{
    std::vector<float> starts(width, far), distances(width, 0.0f);
    const std::size_t rows = grid.size() / width;
    for (std::size_t y = 0; y < rows; y++)
    {
        float* const row = &grid[(upwards ? rows - 1 - y : y) * width];
        for (std::size_t x = 0; x < width; x++)
        {
            const bool isStart = row[x] <= 0.25f;
            starts[x] = isStart ? row[x] : starts[x];
            distances[x] = isStart ? 0 : distances[x] + 1;
            row[x] = std::min(row[x], starts[x] + distances[x] * distances[x]);
        }
    }
}

// Extends the squared distances in a row to the nearest start in any column, by the lower envelope of parabolas.
static void SpreadAcross(float* row, std::size_t count, std::vector<float>& values, std::vector<float>& bounds,
                         std::vector<int>& places)
{
    if (std::all_of(row, row + count, [row](float value) { return value == *row; })) return;
    const auto at = [](int i) { return static_cast<std::size_t>(i); };
    values.assign(row, row + count);
    int last = 0;
    places[0] = 0;
    bounds[0] = -1e20f;
    bounds[1] = 1e20f;
    for (int i = 1; i < static_cast<int>(count); i++)
    {
        float cross;
        do {
            const int place = places[at(last)];
            const auto rise = static_cast<float>(i * i - place * place);
            cross = (values[at(i)] - values[at(place)] + rise) / static_cast<float>(2 * (i - place));
        } while (cross <= bounds[at(last)] && --last > -1);
        last++;
        places[at(last)] = i;
        bounds[at(last)] = cross;
        bounds[at(last + 1)] = 1e20f;
    }
    for (int i = 0, k = 0; i < static_cast<int>(count); i++)
    {
        while (bounds[at(k + 1)] < static_cast<float>(i)) k++;
        const auto away = static_cast<float>(i - places[at(k)]);
        row[i] = values[at(places[at(k)])] + away * away;
    }
}

Field Field::OfOpacity(const Bitmap& picture)
{
    const int width = picture.Width(), height = picture.Height();
    std::vector<float> outside, inside; // squared; partly covered pixels start between 0 and half a pixel away
    outside.reserve(static_cast<std::size_t>(width * height));
    inside.reserve(static_cast<std::size_t>(width * height));
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
        {
            const float opacity = static_cast<float>(picture.Row(y)[x] >> 24) / 255;
            const float out = std::max(0.0f, 0.5f - opacity), in = std::max(0.0f, opacity - 0.5f);
            outside.push_back(opacity == 0 ? far : out * out);
            inside.push_back(opacity == 1 ? far : in * in);
        }

    const auto wide = static_cast<std::size_t>(width);
    std::vector<float> values, bounds(wide + 1);
    std::vector<int> places(wide);
    for (std::vector<float>* grid : {&outside, &inside})
    {
        SpreadDown(*grid, wide, false);
        SpreadDown(*grid, wide, true);
        for (std::size_t start = 0; start < grid->size(); start += wide)
            SpreadAcross(&(*grid)[start], wide, values, bounds, places);
    }

    Field field(width, height);
    for (std::size_t i = 0; i < outside.size(); i++) field._distances[i] = std::sqrt(outside[i]) - std::sqrt(inside[i]);
    return field;
}
} // namespace engine
