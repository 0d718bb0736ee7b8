#pragma once
// Computes named values that grow with a hero, for menus and for what a battle shows. The simulation of a battle has a
// sim::HeroVarSystem of its own.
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

    // Returns the id of a range, which may depend on how far the hero has come.
    std::optional<std::string> TryResolveRangeId(const sim::RangeSelector& range, const sim::HeroSnapshot& hero,
                                                 int skillRank = -1, int ascension = -1) const;

    // Returns the translation key of a skill's text. If it changes as the hero grows, the hero's variable `id` has it.
    std::string ResolveTextId(const std::string& id, const sim::HeroSnapshot& hero) const;

    // Builds the variables of one hero, uncached. Empty if there are none, or if one is faulty or names a range that
    // doesn't exist.
    static std::optional<sim::HeroVarData> GenerateHeroVarData(std::string_view heroId,
                                                               const IGameDataProvider& gameData);
};
