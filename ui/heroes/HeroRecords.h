#pragma once
// The data that screens show about a hero.
//
//     const HeroSkillRecord ability = GetSkillForSlot(*hero, battle::SkillSlots::Ability);   // null if there is none
//     if (const HeroModelRecord model = MakeHeroModel(hero)) ...                             // all that pages show
//
// Pictures are given as addresses, which bindings load.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Vectors.h"
#include "engine/draw/Color.h"
#include "services/equipment/EquipmentInstance.h"
#include "services/heroes/HeroInstance.h"

namespace battle
{
enum class SkillSlots;
}

namespace data
{
struct HeroDataT;
} // namespace data

namespace heroes
{
struct HeroTraitModel
{
    std::string Id;          // names its row in SO_TraitsData
    std::string Name;        // a text key
    std::string Description; // translated, with the hero's own numbers
    std::string IconAddress;
    int RequiredAscension = 0;
    bool IsUnlocked = false;
};

using HeroTraits = std::vector<std::shared_ptr<const HeroTraitModel>>;

struct HeroPersonalityModel
{
    std::string Id;                         // names its row in SO_HeroPersonalitiesData
    std::string Title, PersonalityTypeText; // text keys
    std::vector<data::StatTypes> EffectedStats;
    std::vector<float> StatModifiers; // one for each stat
    std::string Background;           // an address
    std::string HeroId;
};

Color GetRarityColor(int natStar);

HeroTraits GetTraits(const HeroInstance& hero);

// Returns null for a hero without a personality.
std::shared_ptr<const HeroPersonalityModel> GetPersonality(const HeroInstance& hero);

// --- skills

// One part of a price: a currency, or a place for a hero to be consumed.
struct CostModel
{
    std::string Id; // a currency, or the chosen hero; empty while none is chosen
    std::string Icon, Name;
    int QuantityNeeded = 0; // 0: only the balance is shown
    int QuantityOwned = 0;  // what the player had when the record was made
    bool ShowOwned = true;

    bool IsCovered() const { return QuantityOwned >= QuantityNeeded; }
};

using CostRecord = std::shared_ptr<const CostModel>;
using CostRecords = std::vector<CostRecord>;

CostRecords DescribeCosts(const CurrencyPairs& cost);

// A skill at one rank. Texts are translated.
struct HeroSkillModel
{
    std::string Name, Description, ShortDescription, BannerLabel;
    std::string AbilityType; // "Automatic"
    std::string RegenType;   // "Charges by attacking"; empty for a passive one
    std::string Icon;
    battle::SkillSlots Slot{};
    int Rank = 0;
    int EvolutionLevel = 0, AscensionLevel = 0; // needed for the rank
    int MaxRankAtAscensionLevel = 0;
    bool IsUnlocked = false;  // the hero has reached the rank
    bool IsNewTalent = false; // a talent that the hero didn't have before this rank
    CostRecords Cost;         // the price of reaching the rank
};

using HeroSkillRecord = std::shared_ptr<const HeroSkillModel>;
using HeroSkillRecords = std::vector<HeroSkillRecord>;

// Returns a skill at the hero's current rank, or at its first rank if the hero doesn't have it yet.
HeroSkillRecord GetSkillForSlot(const HeroInstance& hero, battle::SkillSlots slot);
HeroSkillRecords GetAllSkillRanks(const HeroInstance& hero);
HeroSkillRecord GetNextRankSkill(const HeroInstance& hero); // null after the last rank

// --- all about one hero

struct HeroModel
{
    std::string HeroId;
    ::HeroUniqueId HeroUniqueId; // invalid for an unowned hero
    std::string FamilyId;
    std::string Name, Description, RoleName, SubroleName;
    std::string RoleIconKey;
    int Ascension = 0, Evolution = 0, Level = 0, MaxLevel = 0, SkillRank = 0;
    int StartingStarCount = 0;
    int Blocks = 0, CPCost = 0;
    int PowerPips = 0, DefensePips = 0;
    int Score = 0;                 // -1 for an unowned hero
    std::vector<Int2> AttackRange; // the attacked cells around the hero, when it looks north
    data::ElementSystemTypes Element{};
    data::Role Role{};
    HeroTraits Traits;
    HeroSkillRecords Skills; // the ability and both talents; null for each that the hero lacks
    HeroSkillRecords SkillRanks;
    HeroSkillRecord NextUpgradableSkill;
    std::vector<EquipmentRecord> Equipment;
    const data::HeroDataT* Data = nullptr;
    HeroRecord Instance;
};

using HeroModelRecord = std::shared_ptr<const HeroModel>;

// Returns null for a hero unknown to the game data.
HeroModelRecord MakeHeroModel(const HeroRecord& hero);
} // namespace heroes
