#include "KeltoRules/Equipment.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoRules/Stats.h"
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
    for (const EquipmentInfo& piece : pieces)
    {
        _sources.emplace_back(piece.primaryStat, PrimaryStatValue(piece, gameData));
        for (const SubStatInfo& info : piece.subStats)
        {
            const auto* rows = gameData.GetItem<SO_EquipmentSubStats>(data::EnumNameStatTypes(info.statType));
            if (!rows || info.statLevel < 0) continue;
            const auto level = static_cast<std::size_t>(info.statLevel);
            for (const auto& row : *rows)
                if (row.Star == piece.star && level < row.SubstatValues.size())
                    _sources.emplace_back(info.statType, row.SubstatValues[level]);
        }
    }
    for (const SetTypeResult& set : EquipmentUtility::GetSetBonusDataList(pieces, gameData, true))
        _sources.insert(_sources.end(), static_cast<std::size_t>(set.setThresholdsMet),
                        {set.setBonusStatType, set.setBonusStatValuePerThreshold});
}

float EquippedStats::GetTotal(StatTypes stat) const
{
    StatSum sum(stat);
    for (const auto& [type, value] : _sources)
        if (type == stat) sum.Add(value);
    return sum.Total();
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
                {piece.set.Str(), 1, 0, set->StatBonus, set->StatBonusAmount}); // never complete by itself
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
