#pragma once
// Packs positions and headings of units into few bits. An unpacked value is the original or a little less, and never
// the end of the range: it is packed in steps of 1/65535, but unpacked in steps of 1/65536. Both sides rely on that.
//
//     const auto [x, z] = QuantizeXzPos({unit.x, unit.z});         // on the battlefield, from -25 to 25
//     const Vec2 position = UnquantizeXzPos(x, z);
//
// Values outside the range are clamped to it, NaN to its upper end. An empty range, or a heading that points straight
// up or nowhere, throws std::invalid_argument.
#include "ZorvikCore/Vectors.h"
#include <cstdint>
#include <utility>

namespace frames
{
// Returns the highest number, such as 65535 for 16 bits. Only the count's lowest five bits matter: 32 bits give 0.
constexpr std::uint32_t MaxValueForBits(int bitCount)
{
    return (1u << (bitCount & 31)) - 1;
}

std::uint16_t QuantizeToShort(float value, float start, float end);
float UnquantizeShort(std::uint16_t value, float start, float end);
std::uint8_t Quantize(float value, float start, float end);
float Unquantize(std::uint8_t value, float start, float end);

std::pair<std::uint16_t, std::uint16_t> QuantizeXzPos(Vec2 xz);
Vec2 UnquantizeXzPos(std::uint16_t x, std::uint16_t z);

// A rotation about the vertical axis: 0 is forward, 63 right, 127 back, 191 left.
std::uint8_t QuantizeHeadingToYAxisRot(::Vec3 heading);
::Vec3 UnquantizeHeadingToYAxisRot(std::uint8_t rotation);
} // namespace frames
