#include "ZorvikCore/Vectors.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Numbers.h"
#include "ZorvikCore/StandardParser.h"
#include <cstddef>

namespace
{
// Reads exactly `count` numbers, joined by commas.
bool ReadNumbers(const std::string& text, float* numbers, int count)
{
    std::size_t start = 0;
    for (int i = 0; i < count; i++)
    {
        const std::size_t end = text.find(',', start);
        if ((end == text.npos) != (i == count - 1)) return false;
        if (!StandardParser::ParseFloat(text.substr(start, end - start), numbers[i])) return false;
        start = end + 1;
    }
    return true;
}

Quat Unit(const Quat& q)
{
    const float length = std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
    return {q.x / length, q.y / length, q.z / length, q.w / length};
}

// Returns the weighted sum, component by component.
Quat Blend(const Quat& a, float weightA, const Quat& b, float weightB)
{
    return {a.x * weightA + b.x * weightB, a.y * weightA + b.y * weightB, a.z * weightA + b.z * weightB,
            a.w * weightA + b.w * weightB};
}
} // namespace

std::string Int2::ToText() const
{
    return Format("{0}, {1}", x, y);
}

bool Int2::FromText(const std::string& text, Int2& place)
{
    float numbers[2];
    if (!ReadNumbers(text, numbers, 2) || !(std::abs(numbers[0]) < 1e9f && std::abs(numbers[1]) < 1e9f)) return false;
    const Int2 whole{static_cast<int>(numbers[0]), static_cast<int>(numbers[1])};
    if (static_cast<float>(whole.x) != numbers[0] || static_cast<float>(whole.y) != numbers[1]) return false;
    place = whole;
    return true;
}

std::string Vec2::ToText() const
{
    return Format("{0}, {1}", x, y);
}

bool Vec2::FromText(const std::string& text, Vec2& vector)
{
    float numbers[2];
    if (!ReadNumbers(text, numbers, 2)) return false;
    vector = {numbers[0], numbers[1]};
    return true;
}

std::string Vec3::ToText() const
{
    return Format("{0}, {1}, {2}", x, y, z);
}

bool Vec3::FromText(const std::string& text, Vec3& vector)
{
    float numbers[3];
    if (!ReadNumbers(text, numbers, 3)) return false;
    vector = {numbers[0], numbers[1], numbers[2]};
    return true;
}

Quat Quat::FromAxisDegrees(Vec3 axis, float degrees)
{
    const float half = ToRadians(degrees) / 2;
    const Vec3 part = Normalized(axis) * std::sin(half);
    return {part.x, part.y, part.z, std::cos(half)};
}

Quat Quat::FromEulerDegrees(Vec3 degrees)
{
    return FromAxisDegrees({0, 1, 0}, degrees.y) * FromAxisDegrees({1, 0, 0}, degrees.x) *
           FromAxisDegrees({0, 0, 1}, degrees.z);
}

Quat Quat::LookRotation(Vec3 direction)
{
    if (LengthSquared(direction) < 0x1p-23f) return {};
    const Vec3 forward = Normalized(direction);
    Vec3 right = Normalized(Cross({0, 1, 0}, forward));
    if (right == Vec3{}) right = {1, 0, 0}; // straight up or down
    const Vec3 up = Cross(forward, right);

    // Each case is a multiple of the same quaternion; the one with the largest component is the most precise.
    const float trace = right.x + up.y + forward.z;
    if (trace > 0) return Unit({up.z - forward.y, forward.x - right.z, right.y - up.x, 1 + trace});
    if (right.x >= up.y && right.x >= forward.z)
        return Unit({1 + right.x - up.y - forward.z, right.y + up.x, forward.x + right.z, up.z - forward.y});
    if (up.y >= forward.z)
        return Unit({right.y + up.x, 1 + up.y - right.x - forward.z, up.z + forward.y, forward.x - right.z});
    return Unit({forward.x + right.z, up.z + forward.y, 1 + forward.z - right.x - up.y, right.y - up.x});
}

Quat Slerp(const Quat& from, const Quat& to, float share)
{
    float nearness = from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w;
    const float side = nearness < 0 ? -1.0f : 1.0f; // both signs are the same rotation
    nearness *= side;
    if (nearness >= 0.9995f) return Unit(Blend(from, 1 - share, to, side * share));
    const float angle = Acos(nearness);
    const float sine = std::sin(angle);
    return Blend(from, std::sin((1 - share) * angle) / sine, to, side * std::sin(share * angle) / sine);
}
