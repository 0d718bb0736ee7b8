#pragma once
// The rules of heroes that all screens share: limits, costs, names and looks.
//
//     const data::HeroDataT* row = Hero::GetHeroData(hero->HeroId);
//     const float health = Hero::GetStat(*hero, data::StatTypes::MaxHealth);
//     if (Hero::HasProgressionAvailable(*hero)) ShowArrow();
//
// The game server checks everything again; these rules only decide what the player is offered: nothing, if a hero has
// no row or a service is missing.
#include "KeltoRules/HeroStatsUtility.h"
#include "ZorvikCore/Flow.h"
#include "services/heroes/HeroInstance.h"
#include "services/wallet/CurrencyPair.h"
#include <map>

namespace data
{
struct HeroAscensionDataT;
struct HeroDataT;
struct HeroEvolutionDataT;
struct HeroLevelDataT;
struct HeroSkillRankDataT;
} // namespace data

namespace engine
{
class Sprite;
}

namespace sim
{
class GridRange;
}

struct TeamInstance;

// The rarity of heroes, by their natural stars.
enum class Rarity : std::int32_t
{
    Common = 1,
    Uncommon,
    Rare,
    Epic,
    Legendary
};

struct Hero
{
    using Ids = std::vector<HeroUniqueId>;
    using Picture = std::shared_ptr<const engine::Sprite>;

    // Returns what the rules of heroes need: game data, ability scripts and variables, from the registered services.
    static sim::HeroRules Rules();

    // Converts a hero to the form in which it goes into battle.
    static sim::HeroSnapshot ConvertHeroInstanceToSnapshot(const HeroInstance& hero);
    static std::vector<sim::HeroSnapshot> ConvertHeroInstancesToSnapshots(const HeroRecords& heroes);

    // --- Rows, and the player's heroes
    static const data::HeroDataT* GetHeroData(std::string_view heroId); // if it is missing, logs an error
    static const data::HeroDataT* GetHeroData(const HeroUniqueId& id);  // of an owned hero
    static HeroRecord GetHeroInstance(const HeroUniqueId& id);
    static std::vector<const data::HeroDataT*> GetHeroesData(const Ids& ids);
    static std::vector<const data::HeroDataT*> GetHeroesData(HeroRecords& heroes); // removes those without a row

    // --- Limits
    static int GetMaxEvolution(int natStar);
    static int GetMaxAscension(int natStar, int evolution);
    static int GetMaxSkillRank(int natStar, int evolution, int ascension);
    static int GetLevelCap(const data::HeroDataT* row, int evolution);
    static int GetMaxAscensionPossible();                    // of any hero
    static HeroRecord BuildNewHero(std::string_view heroId); // as a player first gets it
    static HeroRecord GetOwnedOrNew(const HeroUniqueId& id, std::string_view heroId);
    static HeroRecord BuildMaxedHero(std::string_view heroId);

    // --- Stats and scores
    static int GetBaseCost(const HeroInstance& hero); // of deploying the hero
    static int GetAdjustedCost(const HeroInstance& hero);
    static float GetStat(const HeroInstance& hero, data::StatTypes stat, const sim::HeroStatOptions& options = {});
    static float GetStat(const HeroInstance& hero, sim::CompositeStatTypes stat,
                         const sim::HeroStatOptions& options = {});
    static int ComputeHeroScore(const sim::HeroSnapshot& hero); // without gear
    static int GetHeroScore(const HeroUniqueId& id);            // -1 for no id, 0 if the player doesn't own the hero
    static int GetHeroScore(const HeroRecord& hero) { return hero ? hero->HeroScore : 0; }

    static const sim::GridRange* GetRange(std::string_view id); // null for an empty id

    // --- Their next steps, null after the last
    static const data::HeroLevelDataT* GetHeroLevelData(const HeroInstance& hero);
    static const data::HeroLevelDataT* GetHeroLevelData(int level, int natStar, int evolution);
    static const data::HeroEvolutionDataT* GetNextEvolutionData(const HeroInstance& hero);
    static const data::HeroAscensionDataT* GetAscensionData(const HeroInstance& hero);
    static const data::HeroSkillRankDataT* GetNextSkillRankData(const HeroInstance& hero);
    static CurrencyPairs GetCostToLevelUp(const HeroInstance& hero, int targetLevel);

    // Return whether the hero can take a step now: it is ready, and the player can pay and has heroes to consume.
    static bool CanLevelUp(const HeroInstance& hero);
    static bool CanAscend(const HeroInstance& hero);
    static bool CanEvolve(const HeroInstance& hero);
    static bool CanRankUpSkill(const HeroInstance& hero);
    static bool HasProgressionAvailable(const HeroInstance& hero); // any of these steps
    static bool AreFamiliesCompatible(std::string_view familyA, std::string_view familyB);

    // --- Teams
    static bool IsAutoPlayTeam(const TeamInstance* team);
    static bool IsPvpTeam(const TeamInstance* team);
    static HeroRecords GetHeroes(const Ids& ids); // those that the player owns
    static HeroRecords GetHeroes(const TeamInstance& team);
    static int GetTeamScore(const Ids& ids);
    static int GetTeamScore(const TeamInstance& team);

    // --- Pictures, empty if there are none
    static Task<Picture> LoadHeroIcon(const data::HeroDataT* row);
    static Task<Picture> LoadHeroTriangleIcon(const data::HeroDataT* row);
    static Task<Picture> LoadRoleIcon(data::Role role);
    static Task<Picture> LoadAttributeIcon(data::ElementSystemTypes element);
    static Task<Picture> LoadPlacementIcon(data::EntityPlacementFlags placement);

    // Load all icons of a kind, for screens with many heroes. They stay as long as that group of the ResourceCache.
    static Task<std::map<data::Role, Picture>> LoadRoleIcons(std::string resourceGroup);
    static Task<std::map<data::ElementSystemTypes, Picture>> LoadElementIcons(std::string resourceGroup);
    static Task<std::map<Rarity, Picture>> LoadRarityFrames(std::string resourceGroup);

    // The addresses of these pictures, for templates and view models.
    static std::string GetRoleIcon(data::Role role);
    static std::string GetAttributeIcon(data::ElementSystemTypes element);
    static std::string GetPlacementIcon(data::EntityPlacementFlags placement);
    static std::string GetRarityFrame(Rarity rarity);

    // --- Texts, translated
    static std::string GetName(const data::HeroDataT* row);
    static std::string GetTraitDescription(const data::HeroDataT* row);
    static std::string GetRoleString(data::Role role);
    static std::string GetRoleInlineSpriteString(data::Role role);
    static std::string GetSubRoleString(data::SubRole subRole);
    static std::string GetElementText(data::ElementSystemTypes element);

    // Return stars to be shown inside a text. Those of the ascension come first, and look different.
    static std::string BuildAscensionStarsString(const data::HeroDataT& row, int ascension, bool inColor);
    static std::string BuildAscendedStarsString(const data::HeroDataT& row, int ascension);
    static std::string BuildStarsString(int evolution, int ascension, bool inColor);

    static std::string GenerateStatDataString(data::StatTypes stat, float value); // "12.5%"

    // Replaces each "{name}" by its value, in the text of a trait or of a skill at a given rank and ascension. -1
    // stands for the hero's own rank or ascension.
    static std::string GenerateVarString(const sim::HeroSnapshot& hero, std::string_view text, int skillRank = -1,
                                         int ascension = -1, std::string_view traitId = {});
};

enum class HeroesSortType : std::int32_t
{
    Rarity,
    EvolutionLevel,
    HeroLevel,
    Role,
    HeroName,
    Element,
    Cost,
    Owned,
    Score
};

// Sorts heroes. Ties are broken by evolution, level, natural stars and id.
struct HeroSort
{
    // If `descending`, the best come first, and names from A to Z.
    static void Sort(HeroRecords& heroes, HeroesSortType type, bool descending);
};
