#pragma once
// Values that scripts and texts know by name and that grow with the hero: the power of an ability, the range of an
// attack, the status effect that a skill applies.
//
//     HeroVarSystem variables(gameData);
//     float power = variables.TryGetFloatVar("ability_power", hero).value_or(1);
//
// A variable grows by skill rank or by ascension: the hero's own, unless a skill rank from 1 or an ascension from 0 on
// is given. One faulty value takes all variables from its hero; that is logged.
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
        std::vector<T> values; // from skill rank 1 or ascension 0 on; further ones are like the last
    };

    template <class T>
    using Variables = std::map<std::string, Variable<T>, std::less<>>;

    Variables<float> Floats;        // Float and Percent
    Variables<std::string> Strings; // Range, StatusEffect and String; may have the same names as Floats

    std::optional<float> TryGetFloatVar(std::string_view name, const HeroSnapshot& hero, int skillRank = -1,
                                        int ascension = -1) const;
    std::optional<std::string> TryGetStringVar(std::string_view name, const HeroSnapshot& hero, int skillRank = -1,
                                               int ascension = -1) const;
};

struct HeroVarDataResult
{
    HeroVarData Data; // what could be built
    std::vector<LogFields> Errors;

    bool IsValid() const { return Errors.empty(); }
};

struct HeroVarBuilder
{
    using Rows = std::vector<data::HeroStatsVariablesDataT>;

    // The variables of one hero. Ranges are only checked if `hasRange` is given.
    static HeroVarDataResult BuildAndValidate(const Rows& rows, const SO_StatusEffectsData* statusEffects,
                                              const std::function<bool(const std::string& address)>& hasRange = {});
};

class HeroVarSystem
{
  public:
    explicit HeroVarSystem(const IGameDataProvider& gameData) : _gameData(gameData) { PopulateData(); }

    // Builds all variables anew, from the present game data.
    void PopulateData();

    const HeroVarData* GetHeroVarData(std::string_view heroId) const;

    // Nothing, and a warning, where the hero has no such variable.
    std::optional<float> TryGetFloatVar(std::string_view name, const HeroSnapshot& hero, int skillRank = -1,
                                        int ascension = -1, bool logIfNotValid = true) const;

    // Also the ids of ranges and status effects.
    std::optional<std::string> TryGetStringVar(std::string_view name, const HeroSnapshot& hero, int skillRank = -1,
                                               int ascension = -1) const;

    // For display: "25.5%"; "0" where there is no number.
    std::string GetNumberVarString(std::string_view name, const HeroSnapshot& hero, int skillRank = -1,
                                   int ascension = -1) const;

  private:
    // The hero's variables if the name is one of them.
    const HeroVarData* FindVariable(std::string_view name, std::string_view heroId, bool logIfNotValid) const;

    const IGameDataProvider& _gameData;
    std::map<std::string, HeroVarData, std::less<>> _heroes;
};
} // namespace sim
