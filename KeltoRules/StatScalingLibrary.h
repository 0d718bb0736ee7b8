#pragma once
// Returns the stats of enemies, runes, gadgets and levels at each level, by the profile that their rows name.
//
//     BasicStats goblin = library.GetProfileStats("stats_goblin", 12);
//
// Between the levels of a profile, stats are interpolated. Above them, the highest level counts; below them, all stats
// are 0.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoRules/Stats.h"
#include <map>

namespace sim
{
class StatScalingLibrary
{
  public:
    explicit StatScalingLibrary(const IGameDataProvider& gameData);

    BasicStats GetProfileStats(std::string_view id, std::uint32_t level) const;

    float GetProfileStatValue(std::string_view id, StatTypes stat, std::uint32_t level) const
    {
        return GetProfileStats(id, level)[stat];
    }

  private:
    using StatsByLevel = std::map<std::uint32_t, BasicStats>;
    std::map<std::string, StatsByLevel, std::less<>> _profiles;
};
} // namespace sim
