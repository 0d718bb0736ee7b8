#pragma once
// The shared enums, and bit operators for those that are flags:
//
//     if ((enemy.AirGroundType & AirGroundTypes::Aerial) != AirGroundTypes::None) ...
//
// An enum may hold a number that has no name; it is kept as it is.
#include "KeltoGameDataTypes/schema/enums_generated.h"
#include "KeltoGameDataTypes/schema/scriptenums_generated.h"
#include <type_traits>

namespace data
{
template <class E, class... Sets>
inline constexpr bool isOneOf = (std::is_same_v<E, Sets> || ...);

template <class E>
concept FlagSet =
    isOneOf<E, DesktopButtonFlags, EntityPlacementFlags, PopupLocationFlags, StorePopupFlags, QuestObjectiveOption,
            StatusCombatEffects, AirGroundTypes, HeroRoleFilters, UnitElementFilters>;

template <FlagSet E>
constexpr E operator|(E a, E b)
{
    return static_cast<E>(static_cast<int>(a) | static_cast<int>(b));
}

template <FlagSet E>
constexpr E operator&(E a, E b)
{
    return static_cast<E>(static_cast<int>(a) & static_cast<int>(b));
}

template <FlagSet E>
constexpr E operator~(E a)
{
    return static_cast<E>(~static_cast<int>(a));
}

template <FlagSet E>
constexpr E& operator|=(E& a, E b)
{
    return a = a | b;
}

template <FlagSet E>
constexpr E& operator&=(E& a, E b)
{
    return a = a & b;
}
} // namespace data
