#pragma once
// A hero's progress, no matter which player owns it. Stats and costs are computed from this, on screens and in battles.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/HeroUniqueId.h"

namespace sim
{
struct SubStatInfo
{
    data::StatTypes statType = data::StatTypes::None;
    int statLevel = 0; // from 0

    friend bool operator==(const SubStatInfo&, const SubStatInfo&) = default;
};

// A piece of equipment that the hero wears.
struct EquipmentInfo
{
    Text id;
    Text set = "";
    int star = 1;
    int level = 1;
    data::LootQuality quality = data::LootQuality::Common;
    data::StatTypes primaryStat = data::StatTypes::None;
    std::vector<SubStatInfo> subStats;

    friend bool operator==(const EquipmentInfo&, const EquipmentInfo&) = default;
};

// The random part of a hero, rolled when it was found.
struct HeroRandomization
{
    std::vector<Text> TraitIds; // each becomes active at a different ascension
    Text PersonalityId = "";
    Text StatUpgradeTableId = "";
    std::vector<data::StatTypes> UpgradeStatTypes;
    std::vector<float> StatUpgradeBonusParams; // for each of them: 0 gives the least that the table allows, 1 the most
    int Version = 0;
    bool IsFoil = false;

    friend bool operator==(const HeroRandomization&, const HeroRandomization&) = default;
};

struct HeroSnapshot
{
    Text Id; // the id of its row in the hero table
    ::HeroUniqueId HeroUniqueId;
    int Level = 0; // within the evolution level
    int Ascension = 0;
    int Evo = 0;   // from 1
    int Skill = 0; // from 1
    HeroRandomization Randomization;
    std::vector<EquipmentInfo> EquipmentInfos;

    friend bool operator==(const HeroSnapshot&, const HeroSnapshot&) = default;
};
} // namespace sim
