#pragma once
// What the screens about heroes tell of one.
#include "KeltoGameDataTypes/Enums.h"
#include "services/heroes/HeroInstance.h"

namespace heroes
{
struct HeroTraitModel
{
    std::string Id;          // of its row in SO_TraitsData
    std::string Name;        // a key of translated texts
    std::string Description; // translated, with the hero's own numbers
    std::string IconAddress;
    int RequiredAscension = 0;
    bool IsUnlocked = false;
};

using HeroTraits = std::vector<std::shared_ptr<const HeroTraitModel>>;

struct HeroPersonalityModel
{
    std::string Id;                         // of its row in SO_HeroPersonalitiesData
    std::string Title, PersonalityTypeText; // keys of translated texts
    std::vector<data::StatTypes> EffectedStats;
    std::vector<float> StatModifiers; // of each stat
    std::string Background;           // an address
    std::string HeroId;
};

HeroTraits GetTraits(const HeroInstance& hero);

// Nothing for a hero without one.
std::shared_ptr<const HeroPersonalityModel> GetPersonality(const HeroInstance& hero);
} // namespace heroes
