#pragma once
// Rules that the simulation applies, and that screens use to show their results in advance.
//
//     health -= sim::GetPlayerBaseDamage(enemy.EnemyTier);       // the enemy got through
//     if (sim::IsForPlacement(tile.PlacementType, hero.Placement)) Highlight(tile);
#include "KeltoGameDataTypes/schema/enums_generated.h"

namespace sim
{
constexpr int GetPlayerBaseDamage(data::EnemyTier tier)
{
    return tier == data::EnemyTier::Boss ? 5 : tier == data::EnemyTier::Elite ? 2 : 1;
}

constexpr bool IsForPlacement(data::TilePlacementTypes type, data::EntityPlacementFlags placement)
{
    using enum data::TilePlacementTypes;
    const auto own = type == LOW    ? data::EntityPlacementFlags::LOW
                     : type == HIGH ? data::EntityPlacementFlags::HIGH
                                    : data::EntityPlacementFlags::NONE;
    return (placement & own) != data::EntityPlacementFlags::NONE;
}
} // namespace sim
