#pragma once
// The sides of a battle. Each player has a side, and so do the enemies that attack the player; runes and the level are
// neutral.
//
//     if (IsAggressiveTowards(unit.GetTeam(), other.GetTeam())) ...
#include <cstdint>

namespace sim
{
enum class HostilityGroup : std::int32_t
{
    Neutral = 0,
    PlayerGroupA = 1,
    EnemyGroupA = 2,
    PlayerGroupB = 4,
    EnemyGroupB = 8
};

constexpr bool IsFriendlyTowards(HostilityGroup group, HostilityGroup other)
{
    return group == other && group != HostilityGroup::Neutral;
}

constexpr bool IsAggressiveTowards(HostilityGroup group, HostilityGroup other)
{
    switch (group)
    {
    case HostilityGroup::Neutral: return other != HostilityGroup::Neutral;
    case HostilityGroup::PlayerGroupA: return other == HostilityGroup::EnemyGroupA;
    case HostilityGroup::EnemyGroupA: return other == HostilityGroup::PlayerGroupA;
    case HostilityGroup::PlayerGroupB: return other == HostilityGroup::EnemyGroupB;
    case HostilityGroup::EnemyGroupB: return other == HostilityGroup::PlayerGroupB;
    }
    return false;
}
} // namespace sim
