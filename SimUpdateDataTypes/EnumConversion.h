#pragma once
// The enums of frames have counterparts in the simulation and the game data, with the same values. All conversions
// between them go through here, in both directions:
//
//     spawned.SpawnFacing = frames::Convert(hero.facing);              // a data::Facing
//     const data::Facing facing = frames::Convert(input.Facing);
//
// A value that the frame's enum doesn't define throws std::bad_cast: values from a peer are checked here, not when they
// are read.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/BattleEnums.h"
#include "SimUpdateDataTypes/schema/enums_generated.h"
#include <typeinfo>

namespace frames
{
template <class Twin, class OfFrames>
struct Pair
{
    static OfFrames Other(Twin);
    static Twin Other(OfFrames);
};

template <class... Pairs>
struct PairList : Pairs...
{
    using Pairs::Other...;
};

using Twins =
    PairList<Pair<data::ActionSlots, ActionSlotId>, Pair<data::DeploymentPointSource, DeploymentPointSource>,
             Pair<data::EntityMarkers, EntityMarkers>, Pair<data::Facing, FbFacing>, Pair<data::PathEnum, PathEnum>,
             Pair<data::StatTypes, FbStatTypes>, Pair<data::StatusCombatEffects, FbStatusCombatEffects>,
             Pair<sim::ActionPhases, ActionPhases>, Pair<sim::AutoState, AutoState>,
             Pair<sim::DestroyType, DestroyType>, Pair<sim::GadgetViewActionState, GadgetViewActionState>,
             Pair<sim::HeroAbilState, AbilState>, Pair<sim::Orientation, Orientation>,
             Pair<sim::SimControllerState, GameSimState>, Pair<sim::TickModePreferences, TickModePreferences>,
             Pair<sim::UnitViewActivityState, UnitViewActivityState>>;

template <class OfFrames>
constexpr bool IsDefined(int number)
{
    return number >= static_cast<int>(OfFrames::MIN) && number <= static_cast<int>(OfFrames::MAX);
}

template <>
constexpr bool IsDefined<PathEnum>(int number)
{
    const int path = number < 0 ? -number : number; // flying paths are negative
    return path <= 10 || path == 100 || path == 110;
}

// Any combination of these flags is valid.
template <>
constexpr bool IsDefined<FbStatusCombatEffects>(int number)
{
    return number == static_cast<std::int8_t>(number);
}

template <class From>
constexpr auto Convert(From value)
{
    using To = decltype(Twins::Other(value));
    using OfFrames = std::conditional_t<sizeof(From) == 1, From, To>;
    if (!IsDefined<OfFrames>(static_cast<int>(value))) throw std::bad_cast();
    return static_cast<To>(value);
}
} // namespace frames
