#pragma once
// Computes what equipment gives its hero: each piece gives a primary stat and secondary stats, complete sets a bonus.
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
    int setThresholdsMet = 0; // the number of times that the set is complete
    data::StatTypes setBonusStatType = data::StatTypes::None;
    float setBonusStatValuePerThreshold = 0;
};

// Fast path for several stats of the same equipment: looks up its pieces only once.
class EquippedStats
{
  public:
    EquippedStats(const std::vector<EquipmentInfo>& pieces, const IGameDataProvider& gameData);
    float GetTotal(data::StatTypes stat) const;

  private:
    void Add(data::StatTypes stat, float value, int times = 1);

    std::vector<StatSum> _sums; // for each basic stat, in the order of the enum
};

struct EquipmentUtility
{
    static float GetEquippedStatTotal(const std::vector<EquipmentInfo>& pieces, data::StatTypes stat,
                                      const IGameDataProvider& gameData)
    {
        return EquippedStats(pieces, gameData).GetTotal(stat);
    }

    // Returns the sets in the order in which they first appear.
    static std::vector<SetTypeResult> GetSetBonusDataList(const std::vector<EquipmentInfo>& pieces,
                                                          const IGameDataProvider& gameData, bool trimUnfinishedSets);

    // Returns how many times a set is complete.
    static int GetCompletedSetsOfType(const std::vector<EquipmentInfo>& pieces, std::string_view setId,
                                      const IGameDataProvider& gameData);
};
} // namespace sim
