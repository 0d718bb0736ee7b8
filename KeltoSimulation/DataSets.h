#pragma once
// Access to data sets that a battle can't do without: `Needed` throws if the set isn't loaded.
//
//     const float distance = Needed<SO_SimDefs>(_context.GetGameDataProvider()).STALL_DISTANCE;
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include <stdexcept>

namespace sim
{
template <class Set>
const Set& Needed(const IGameDataProvider& gameData)
{
    if (const Set* set = gameData.GetResource<Set>()) return *set;
    throw std::runtime_error("A battle needs " + std::string(NameOf<Set>().brief));
}
} // namespace sim
