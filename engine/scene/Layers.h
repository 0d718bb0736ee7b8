#pragma once
// What cameras draw and what is picked is chosen by layers: sets of them are numbers with a bit for each.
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

// -1 if there is none of that name.
int Number(std::string_view name);
std::string_view Name(int layer);
} // namespace engine::Layers
