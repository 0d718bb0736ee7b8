#pragma once
// The vectors and rotations of simulation and engine. x points right, y up, z forward; a positive turn about y brings
// forward to the right.
//
//     Vec3 step = Normalized(target - position) * speed;
//     Quat turn = Quat::LookRotation(step);
//     Vec3 muzzle = position + turn * Vec3{0, 1, 0.5f};
//
// Sums run in the order in which they are written here: battles are replayed, and another order rounds differently.
#include <cmath>
#include <cstddef>
#include <functional>
#include <string>
#include <type_traits>

constexpr float ToRadians(float degrees)
{
    return degrees * 0.017453292f;
}

constexpr float ToDegrees(float radians)
{
    return radians * 57.29578f;
}

struct Vec2
{
    float x = 0;
    float y = 0;

    // Written as "1, 2.5".
    std::string ToText() const;
    static bool FromText(const std::string& text, Vec2& vector);

    friend constexpr bool operator==(Vec2, Vec2) = default;
    friend constexpr Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
    friend constexpr Vec2 operator-(Vec2 v) { return {-v.x, -v.y}; }
    friend constexpr Vec2 operator*(Vec2 v, float factor) { return {v.x * factor, v.y * factor}; }
    friend constexpr Vec2 operator*(float factor, Vec2 v) { return v * factor; }
    friend constexpr Vec2 operator/(Vec2 v, float divisor) { return {v.x / divisor, v.y / divisor}; }
    constexpr Vec2& operator+=(Vec2 v) { return *this = *this + v; }
    constexpr Vec2& operator-=(Vec2 v) { return *this = *this - v; }
    constexpr Vec2& operator*=(float factor) { return *this = *this * factor; }
};

struct Vec3
{
    float x = 0;
    float y = 0;
    float z = 0;

    // Written as "1, 2.5, 0".
    std::string ToText() const;
    static bool FromText(const std::string& text, Vec3& vector);

    friend constexpr bool operator==(Vec3, Vec3) = default;
    friend constexpr Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend constexpr Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend constexpr Vec3 operator-(Vec3 v) { return {-v.x, -v.y, -v.z}; }
    friend constexpr Vec3 operator*(Vec3 v, float factor) { return {v.x * factor, v.y * factor, v.z * factor}; }
    friend constexpr Vec3 operator*(float factor, Vec3 v) { return v * factor; }
    friend constexpr Vec3 operator/(Vec3 v, float divisor) { return {v.x / divisor, v.y / divisor, v.z / divisor}; }
    constexpr Vec3& operator+=(Vec3 v) { return *this = *this + v; }
    constexpr Vec3& operator-=(Vec3 v) { return *this = *this - v; }
    constexpr Vec3& operator*=(float factor) { return *this = *this * factor; }
};

// A tile, or an offset between tiles.
struct Int2
{
    int x = 0;
    int y = 0;

    // Written as "3, 4".
    std::string ToText() const;
    static bool FromText(const std::string& text, Int2& place);

    friend constexpr bool operator==(Int2, Int2) = default;
};

template <>
struct std::hash<Int2>
{
    std::size_t operator()(Int2 v) const { return static_cast<std::size_t>(v.x) * 31 + static_cast<std::size_t>(v.y); }
};

constexpr float Dot(Vec2 a, Vec2 b)
{
    return a.x * b.x + a.y * b.y;
}

constexpr float Dot(Vec3 a, Vec3 b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}

// Cross(up, forward) is right, Cross(forward, right) is up.
constexpr Vec3 Cross(Vec3 a, Vec3 b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

template <class V>
concept Vector = std::is_same_v<V, Vec2> || std::is_same_v<V, Vec3>;

template <Vector V>
constexpr float LengthSquared(V v)
{
    return Dot(v, v);
}

template <Vector V>
float Length(V v)
{
    return std::sqrt(Dot(v, v));
}

template <Vector V>
float Distance(V a, V b)
{
    return Length(b - a);
}

// Returns the vector with length 1; a zero vector stays zero.
template <Vector V>
V Normalized(V v)
{
    const float length = Length(v);
    return length > 0 ? v / length : v;
}

// Interpolates linearly; a share outside 0 to 1 extrapolates.
template <class T>
    requires(Vector<T> || std::is_floating_point_v<T>)
constexpr T Lerp(T from, T to, float share)
{
    return from + (to - from) * share;
}

// A rotation: a quaternion of length 1.
struct Quat
{
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 1;

    static Quat FromAxisDegrees(Vec3 axis, float degrees);

    // Turns about z, then x, then y.
    static Quat FromEulerDegrees(Vec3 degrees);

    // Turns forward into this direction and keeps up as vertical as possible; a zero vector gives no rotation.
    static Quat LookRotation(Vec3 forward);

    constexpr Quat Inverse() const { return {-x, -y, -z, w}; }

    friend constexpr bool operator==(const Quat&, const Quat&) = default;

    // Combines two rotations; the right one is applied first.
    friend constexpr Quat operator*(const Quat& a, const Quat& b)
    {
        return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
                a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
    }

    friend constexpr Vec3 operator*(const Quat& turn, Vec3 v)
    {
        const Vec3 axis{turn.x, turn.y, turn.z};
        const Vec3 across = Cross(axis, v) * 2;
        return v + across * turn.w + Cross(axis, across);
    }
};

// Interpolates along the shorter arc, at constant speed.
Quat Slerp(const Quat& from, const Quat& to, float share);
