#include "KeltoRules/Equipment.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include <algorithm>

namespace sim
{
static float PrimaryStatValue(const EquipmentInfo& piece, const IGameDataProvider& gameData)
{
    const auto* rows = gameData.GetItem<SO_EquipmentLevels>(std::to_string(piece.star));
    if (!rows) return 0;
    const auto row = std::find_if(rows->begin(), rows->end(), [&](const auto& r) { return r.Level == piece.level; });
    if (row == rows->end()) return 0;
    switch (piece.primaryStat)
    {
    case StatTypes::CritChance: return row->CritChance;
    case StatTypes::PercentArmorPierce: return row->ArmorPiercePercent;
    case StatTypes::PercentAttackDamageIncrease: return row->AttackDamageIncreasePercent;
    case StatTypes::PercentMaxHealthIncrease: return row->MaxHealthIncreasePercent;
    case StatTypes::PercentArmorIncrease: return row->ArmorIncreasePercent;
    case StatTypes::CritDamageMult: return row->CritDamageMultiplier;
    case StatTypes::ManaRegenMult: return row->ManaRegenMultiplier;
    case StatTypes::PercentEvasion: return row->EvasionPercent;
    default: return 0;
    }
}

EquippedStats::EquippedStats(const std::vector<EquipmentInfo>& pieces, const IGameDataProvider& gameData)
{
    for (const StatTypes stat : GetBasicStatTypes()) _sums.emplace_back(stat);
    const auto* subStats = gameData.GetResource<SO_EquipmentSubStats>();
    for (const EquipmentInfo& piece : pieces)
    {
        Add(piece.primaryStat, PrimaryStatValue(piece, gameData));
        for (const SubStatInfo& info : piece.subStats)
        {
            const auto* rows = subStats ? subStats->GetItem(data::EnumNameStatTypes(info.statType)) : nullptr;
            if (!rows || info.statLevel < 0) continue;
            const auto level = static_cast<std::size_t>(info.statLevel);
            for (const auto& row : *rows)
                if (row.Star == piece.star && level < row.SubstatValues.size())
                    Add(info.statType, row.SubstatValues[level]);
        }
    }
    for (const SetTypeResult& set : EquipmentUtility::GetSetBonusDataList(pieces, gameData, true))
        Add(set.setBonusStatType, set.setBonusStatValuePerThreshold, set.setThresholdsMet);
}

void EquippedStats::Add(StatTypes stat, float value, int times)
{
    const auto place = static_cast<std::size_t>(stat) - 1;
    if (place < _sums.size()) _sums[place].Add(value, times); // None and unknown stats aren't in the list
}

float EquippedStats::GetTotal(StatTypes stat) const
{
    return _sums.at(static_cast<std::size_t>(stat) - 1).Total();
}

std::vector<SetTypeResult> EquipmentUtility::GetSetBonusDataList(const std::vector<EquipmentInfo>& pieces,
                                                                 const IGameDataProvider& gameData,
                                                                 bool trimUnfinishedSets)
{
    std::vector<SetTypeResult> results;
    for (const EquipmentInfo& piece : pieces)
    {
        const auto* set = gameData.GetItem<SO_EquipmentSets>(piece.set);
        if (!set) continue;
        const auto known =
            std::find_if(results.begin(), results.end(), [&](const auto& result) { return piece.set == result.setId; });
        if (known == results.end())
            results.push_back(
                {piece.set.Str(), 1, 0, set->StatBonus, set->StatBonusAmount}); // one piece never completes a set
        else if (++known->piecesOfGearInSet; set->SlotCount > 0 && known->piecesOfGearInSet % set->SlotCount == 0)
            known->setThresholdsMet++;
    }
    if (trimUnfinishedSets) std::erase_if(results, [](const auto& result) { return result.setThresholdsMet == 0; });
    return results;
}

int EquipmentUtility::GetCompletedSetsOfType(const std::vector<EquipmentInfo>& pieces, std::string_view setId,
                                             const IGameDataProvider& gameData)
{
    for (const SetTypeResult& set : GetSetBonusDataList(pieces, gameData, true))
        if (set.setId == setId) return set.setThresholdsMet;
    return 0;
}
} // namespace sim
