#pragma once
// A hero that the player owns. A change replaces the record with a new one (HeroUpdated); old records may be kept.
//
//     auto shown = std::make_shared<const HeroInstance>(HeroInstance::CreateFake("hero_tide_guard", 4));
#include "KeltoRules/HeroSnapshot.h"
#include <memory>

struct HeroInstance
{
    ::HeroUniqueId HeroUniqueId; // invalid for a hero from CreateFake
    std::string HeroId;          // of its row in SO_HeroData
    int Level = 0;
    int Ascension = 0;
    int Evolution = 1;
    int Skill = 1;
    int HeroScore = 0;
    bool Locked = false; // protected from being consumed
    bool Frozen = false;
    std::string SetEdition;
    std::vector<std::string> EquipmentIds;
    sim::HeroRandomization Randomization;

    // Create heroes that are only shown, or lent for a battle.
    static HeroInstance CreateFake(std::string heroId, int level = 1, int ascension = 0, int evolution = 1,
                                   int skill = 1, int heroScore = 0, sim::HeroRandomization randomization = {});
    static HeroInstance CreateFakeWithUniqueId(std::string heroId, int level, int ascension, int evolution, int skill,
                                               int heroScore, sim::HeroRandomization randomization = {});
};

using HeroRecord = std::shared_ptr<const HeroInstance>;
using HeroRecords = std::vector<HeroRecord>;

// Returns whether both have the same records in the same order. Different records with equal values don't count.
inline bool ListsAreEqual(const HeroRecords& a, const HeroRecords& b)
{
    return a == b;
}
