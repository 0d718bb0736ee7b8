#pragma once
// Layers decide which objects a camera draws and which can be picked. A set of layers is a bit mask.
//
//     const int targets = Layers::Bit(Layers::Number("Targetable"));
#include <string_view>

namespace engine::Layers
{
constexpr int All = -1;

constexpr int Bit(int layer)
{
    return layer < 0 ? 0 : static_cast<int>(1u << (layer & 31));
}

// Returns -1 if there is no layer of that name.
int Number(std::string_view name);
std::string_view Name(int layer);
} // namespace engine::Layers
