#include "engine/scene/Layers.h"
#include <algorithm>
#include <array>

namespace engine::Layers
{
constexpr std::array<std::string_view, 7> names{
    "Default",  "Targetable", "PlacementArea", "PlacementAreaSecondary", "AbilityTarget", "VFX No Bloom Optional",
    "VFX Bloom"};

int Number(std::string_view name)
{
    const auto found = std::find(names.begin(), names.end(), name);
    return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

std::string_view Name(int layer)
{
    return layer >= 0 && layer < static_cast<int>(names.size()) ? names[static_cast<std::size_t>(layer)]
                                                                : std::string_view();
}
} // namespace engine::Layers
