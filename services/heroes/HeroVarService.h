#pragma once
// The values that grow with heroes, outside of battles too: their scripts and texts know them by name.
//
//     auto& variables = The<HeroVarService>();
//     const std::string power = variables.GetNumberVarString("ability_power", snapshot);       // "120%"
//
// The service is made once the game data are loaded, and stays.
#include "KeltoRules/HeroVariables.h"
#include "KeltoRules/SkillSteps.h"
#include "ZorvikCore/Services.h"

class HeroVarService : public Service, public sim::HeroVarSystem
{
  public:
    using HeroVarSystem::HeroVarSystem;

    // The id of a range that may depend on how far the hero has come.
    std::optional<std::string> TryResolveRangeId(const sim::RangeSelector& range, const sim::HeroSnapshot& hero,
                                                 int skillRank = -1, int ascension = -1) const;

    // The key of a skill's text: the skill may be called otherwise as the hero grows, and then a variable of his has
    // the key.
    std::string ResolveTextId(const std::string& id, const sim::HeroSnapshot& hero) const;

    // The variables of one hero, where nobody keeps them. Nothing where a value is faulty, or names a range that
    // doesn't exist.
    static std::optional<sim::HeroVarData> GenerateHeroVarData(std::string_view heroId,
                                                               const IGameDataProvider& gameData);
};
