#include "KeltoRules/StatScalingLibrary.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "ZorvikCore/Vectors.h"

namespace sim
{
StatScalingLibrary::StatScalingLibrary(const IGameDataProvider& gameData)
{
    const auto* table = gameData.GetResource<SO_EnemyLevelData>();
    if (!table) return;
    for (const auto id : table->GetKeys())
    {
        StatsByLevel& profile = _profiles[std::string(id)];
        for (const auto& row : *table->GetItem(id)) // of several rows for a level, the first counts
            profile.emplace(static_cast<std::uint32_t>(row.Level),
                            BasicStats{{StatTypes::AttackDamage, row.Attack},
                                       {StatTypes::Armor, static_cast<float>(row.Armor)},
                                       {StatTypes::MoveSpeed, row.MoveSpeed},
                                       {StatTypes::MaxHealth, static_cast<float>(row.MaxHealth)},
                                       {StatTypes::CritChance, row.CritChance},
                                       {StatTypes::AttackSpeed, row.AttackSpeed},
                                       {StatTypes::PercentArmorPierce, row.PercentArmorPierce}});
    }
}

BasicStats StatScalingLibrary::GetProfileStats(std::string_view id, std::uint32_t level) const
{
    const auto profile = _profiles.find(id);
    if (profile == _profiles.end()) return {};
    const auto above = profile->second.upper_bound(level);
    if (above == profile->second.begin()) return {};
    const auto below = std::prev(above);
    if (above == profile->second.end() || below->first == level) return below->second;
    const float share = static_cast<float>(level - below->first) / static_cast<float>(above->first - below->first);
    BasicStats stats;
    for (const StatTypes stat : GetBasicStatTypes())
        stats[stat] = Lerp(below->second[stat], above->second[stat], share);
    return stats;
}
} // namespace sim
