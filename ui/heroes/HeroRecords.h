#pragma once
// What the screens about heroes tell of a hero.
//
//     const HeroSkillRecord ability = GetSkillForSlot(*hero, battle::SkillSlots::Ability);   // nothing where he has none
//     if (const HeroModelRecord model = MakeHeroModel(hero)) ...                             // all that pages show
//
// Records hold addresses, which bindings load.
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

Color GetRarityColor(int natStar);

HeroTraits GetTraits(const HeroInstance& hero);

// Nothing for a hero without a personality.
std::shared_ptr<const HeroPersonalityModel> GetPersonality(const HeroInstance& hero);

// --- skills

// A part of a price, or a place for a hero who is consumed.
struct CostModel
{
    std::string Id; // of a currency, or of the chosen hero; empty while none is chosen
    std::string Icon, Name;
    int QuantityNeeded = 0; // 0: only the balance is told
    int QuantityOwned = 0;  // at the time when the record was made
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
    int EvolutionLevel = 0, AscensionLevel = 0; // that the rank needs
    int MaxRankAtAscensionLevel = 0;
    bool IsUnlocked = false;  // the hero has reached the rank
    bool IsNewTalent = false; // a talent that the hero hadn't before this rank
    CostRecords Cost;         // of reaching the rank
};

using HeroSkillRecord = std::shared_ptr<const HeroSkillModel>;
using HeroSkillRecords = std::vector<HeroSkillRecord>;

// A skill as the hero has it now; one that is still to come as it will be at first.
HeroSkillRecord GetSkillForSlot(const HeroInstance& hero, battle::SkillSlots slot);
HeroSkillRecords GetAllSkillRanks(const HeroInstance& hero);
HeroSkillRecord GetNextRankSkill(const HeroInstance& hero); // nothing after the last rank

// --- all about one hero

struct HeroModel
{
    std::string HeroId;
    ::HeroUniqueId HeroUniqueId; // invalid for a hero whom nobody owns
    std::string FamilyId;
    std::string Name, Description, RoleName, SubroleName;
    std::string RoleIconKey;
    int Ascension = 0, Evolution = 0, Level = 0, MaxLevel = 0, SkillRank = 0;
    int StartingStarCount = 0;
    int Blocks = 0, CPCost = 0;
    int PowerPips = 0, DefensePips = 0;
    int Score = 0;                 // -1 for a hero whom nobody owns
    std::vector<Int2> AttackRange; // around the hero, looking north
    data::ElementSystemTypes Element{};
    data::Role Role{};
    HeroTraits Traits;
    HeroSkillRecords Skills; // the ability and both talents; nothing where the hero has none
    HeroSkillRecords SkillRanks;
    HeroSkillRecord NextUpgradableSkill;
    std::vector<EquipmentRecord> Equipment;
    const data::HeroDataT* Data = nullptr;
    HeroRecord Instance;
};

using HeroModelRecord = std::shared_ptr<const HeroModel>;

// Nothing for a hero whom the game data doesn't know.
HeroModelRecord MakeHeroModel(const HeroRecord& hero);
} // namespace heroes
