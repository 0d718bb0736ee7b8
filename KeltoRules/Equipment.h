#pragma once
// What pieces of equipment give their hero: each its primary stat and secondary stats, and complete sets a bonus.
//
//     float health = EquipmentUtility::GetEquippedStatTotal(hero.EquipmentInfos, StatTypes::PercentMaxHealthIncrease,
//                                                           gameData);
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoRules/HeroSnapshot.h"
#include "KeltoRules/Stats.h"

namespace sim
{
struct SetTypeResult
{
    std::string setId;
    int piecesOfGearInSet = 0;
    int setThresholdsMet = 0; // how often the set is complete
    data::StatTypes setBonusStatType = data::StatTypes::None;
    float setBonusStatValuePerThreshold = 0;
};

// Several stats of the same pieces; looks them up once.
class EquippedStats
{
  public:
    EquippedStats(const std::vector<EquipmentInfo>& pieces, const IGameDataProvider& gameData);
    float GetTotal(data::StatTypes stat) const;

  private:
    void Add(data::StatTypes stat, float value, int times = 1);

    std::vector<StatSum> _sums; // of all basic stats, in their order
};

struct EquipmentUtility
{
    static float GetEquippedStatTotal(const std::vector<EquipmentInfo>& pieces, data::StatTypes stat,
                                      const IGameDataProvider& gameData)
    {
        return EquippedStats(pieces, gameData).GetTotal(stat);
    }

    // In the order in which the sets first appear.
    static std::vector<SetTypeResult> GetSetBonusDataList(const std::vector<EquipmentInfo>& pieces,
                                                          const IGameDataProvider& gameData, bool trimUnfinishedSets);

    // How often a set is complete.
    static int GetCompletedSetsOfType(const std::vector<EquipmentInfo>& pieces, std::string_view setId,
                                      const IGameDataProvider& gameData);
};
} // namespace sim
