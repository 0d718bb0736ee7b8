#pragma once
// A piece of gear that the player owns. A change replaces the record with a new one (EquipmentUpdated).
#include "KeltoGameDataTypes/Enums.h"
#include "services/wallet/CurrencyPair.h"
#include <memory>

struct EquipmentInstance
{
    std::string Id;
    data::EquipmentSlot Slot{};
    std::string Type; // of its row in SO_Equipment
    int Stars = 1;
    std::string Rarity; // the name of a LootQuality, in any letter case
    data::StatTypes PrimaryStat = data::StatTypes::None;
    std::vector<data::StatTypes> SecondaryStats;
    int RuneSlots = 0;
    std::vector<std::string> EquippedRunes;
    std::string SetEdition;
    int Level = 1;
    int Ascension = 0;
    int UnlockedStats = 0;         // how many of SecondaryStats are unlocked, from the first on
    std::vector<int> StatUpgrades; // for each upgrade, the index of its stat in SecondaryStats
    CurrencyPairs StoredCurrency;
    bool Locked = false; // protected from being consumed
};

using EquipmentRecord = std::shared_ptr<const EquipmentInstance>;
