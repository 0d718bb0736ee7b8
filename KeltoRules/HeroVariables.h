#pragma once
// Named values in scripts and texts that grow with the hero: the power of an ability, the range of an attack, the
// status effect that a skill applies.
//
//     HeroVarSystem variables(gameData);
//     float power = variables.TryGetFloatVar("ability_power", hero).value_or(1);
//
// A variable grows by skill rank or by ascension: the hero's own, unless a skill rank of at least 1 or an ascension of
// at least 0 is given. If one value is invalid, that is logged, and its hero has no variables at all.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoRules/HeroSnapshot.h"
#include "ZorvikCore/Logger.h"
#include <functional>
#include <map>

namespace data
{
struct HeroStatsVariablesDataT;
}

namespace sim
{
// The variables of one hero.
struct HeroVarData
{
    template <class T>
    struct Variable
    {
        data::ProgressionVariableTypes type;
        data::ProgressionScalingTypes scaling;
        std::vector<T> values; // starts at skill rank 1 or ascension 0; beyond the end, the last value counts
    };

    template <class T>
    using Variables = std::map<std::string, Variable<T>, std::less<>>;

    Variables<float> Floats;        // variables of the types Float and Percent
    Variables<std::string> Strings; // of the types Range, StatusEffect and String; may have the same names as Floats

    std::optional<float> TryGetFloatVar(std::string_view name, const HeroSnapshot& hero, int skillRank = -1,
                                        int ascension = -1) const;
    std::optional<std::string> TryGetStringVar(std::string_view name, const HeroSnapshot& hero, int skillRank = -1,
                                               int ascension = -1) const;
};

struct HeroVarDataResult
{
    HeroVarData Data; // all variables that could be built
    std::vector<LogFields> Errors;

    bool IsValid() const { return Errors.empty(); }
};

struct HeroVarBuilder
{
    using Rows = std::vector<data::HeroStatsVariablesDataT>;

    // Builds the variables of one hero. Ranges are only checked if `hasRange` is given.
    static HeroVarDataResult BuildAndValidate(const Rows& rows, const SO_StatusEffectsData* statusEffects,
                                              const std::function<bool(const std::string& address)>& hasRange = {});
};

class HeroVarSystem
{
  public:
    explicit HeroVarSystem(const IGameDataProvider& gameData) : _gameData(gameData) { PopulateData(); }

    // Rebuilds all variables from the current game data.
    void PopulateData();

    const HeroVarData* GetHeroVarData(std::string_view heroId) const;

    // Returns nullopt and logs a warning if the hero has no such variable.
    std::optional<float> TryGetFloatVar(std::string_view name, const HeroSnapshot& hero, int skillRank = -1,
                                        int ascension = -1, bool logIfNotValid = true) const;

    // Also returns the ids of ranges and status effects.
    std::optional<std::string> TryGetStringVar(std::string_view name, const HeroSnapshot& hero, int skillRank = -1,
                                               int ascension = -1) const;

    // Returns a number as text for the screen, such as "25.5%"; "0" if there is no number.
    std::string GetNumberVarString(std::string_view name, const HeroSnapshot& hero, int skillRank = -1,
                                   int ascension = -1) const;

  private:
    // Returns the hero's variables if `name` is one of them, otherwise null.
    const HeroVarData* FindVariable(std::string_view name, std::string_view heroId, bool logIfNotValid) const;

    const IGameDataProvider& _gameData;
    std::map<std::string, HeroVarData, std::less<>> _heroes;
};
} // namespace sim
