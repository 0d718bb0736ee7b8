#include "SimUpdateDataTypes/Quantization.h"
#include "ZorvikCore/Numbers.h"
#include <algorithm>
#include <limits>
#include <stdexcept>

namespace frames
{
static constexpr float fieldEnd = 25;
static constexpr float fullTurn = 6.2831855f;

static void CheckRange(float start, float end)
{
    if (!(end - start > 0)) throw std::invalid_argument("End must be greater than start.");
}

template <class T>
static constexpr auto most = static_cast<float>(MaxValueForBits(std::numeric_limits<T>::digits));

template <class T>
static T Pack(float value, float start, float end)
{
    CheckRange(start, end);
    const float step = (end - start) / most<T>;
    const float held = value <= end ? std::max(value, start) : end;
    return static_cast<T>((held - start) / step);
}

template <class T>
static float Unpack(T value, float start, float end)
{
    CheckRange(start, end);
    constexpr float share = 1 / (most<T> + 1);
    return (end - start) * share * value + start;
}

std::uint16_t QuantizeToShort(float value, float start, float end)
{
    return Pack<std::uint16_t>(value, start, end);
}

float UnquantizeShort(std::uint16_t value, float start, float end)
{
    return Unpack(value, start, end);
}

std::uint8_t Quantize(float value, float start, float end)
{
    return Pack<std::uint8_t>(value, start, end);
}

float Unquantize(std::uint8_t value, float start, float end)
{
    return Unpack(value, start, end);
}

std::pair<std::uint16_t, std::uint16_t> QuantizeXzPos(Vec2 xz)
{
    return {QuantizeToShort(xz.x, -fieldEnd, fieldEnd), QuantizeToShort(xz.y, -fieldEnd, fieldEnd)};
}

Vec2 UnquantizeXzPos(std::uint16_t x, std::uint16_t z)
{
    return {UnquantizeShort(x, -fieldEnd, fieldEnd), UnquantizeShort(z, -fieldEnd, fieldEnd)};
}

std::uint8_t QuantizeHeadingToYAxisRot(::Vec3 heading)
{
    const float lengthSquared = heading.x * heading.x + heading.z * heading.z;
    if (lengthSquared == 0) throw std::invalid_argument("Heading must point along x-z plane.");
    const float perLength = 1 / std::sqrt(lengthSquared);
    const float angle = Acos(heading.z * perLength);
    return Quantize(heading.x * perLength < 0 ? fullTurn - angle : angle, 0, fullTurn);
}

::Vec3 UnquantizeHeadingToYAxisRot(std::uint8_t rotation)
{
    const double angle = Unquantize(rotation, 0, fullTurn);
    return {static_cast<float>(std::sin(angle)), 0, static_cast<float>(std::cos(angle))};
}
} // namespace frames
