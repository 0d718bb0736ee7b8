#include "KeltoRules/HeroVariables.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoGameDataTypes/schema/hero_variables_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/StandardParser.h"

namespace sim
{
using data::ProgressionScalingTypes;
using data::ProgressionVariableTypes;

static const auto* Find(const auto& map, std::string_view key)
{
    const auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

template <class T>
static std::optional<T> Read(const HeroVarData::Variables<T>& variables, std::string_view name,
                             const HeroSnapshot& hero, int skillRank, int ascension)
{
    const auto* variable = Find(variables, name);
    if (!variable) return {};
    auto step = static_cast<std::uint32_t>(ascension >= 0 ? ascension : hero.Ascension);
    if (variable->scaling == ProgressionScalingTypes::SkillRank)
        step = static_cast<std::uint32_t>(skillRank >= 1 ? skillRank : hero.Skill) - 1;
    return variable->values[std::min<std::size_t>(step, variable->values.size() - 1)]; // a step below 0 gives the last
}

std::optional<float> HeroVarData::TryGetFloatVar(std::string_view name, const HeroSnapshot& hero, int skillRank,
                                                 int ascension) const
{
    return Read(Floats, name, hero, skillRank, ascension);
}

std::optional<std::string> HeroVarData::TryGetStringVar(std::string_view name, const HeroSnapshot& hero, int skillRank,
                                                        int ascension) const
{
    return Read(Strings, name, hero, skillRank, ascension);
}

namespace
{
// Builds the variables of a hero, one after the other.
class Builder
{
  public:
    Builder(const SO_StatusEffectsData* statusEffects, const std::function<bool(const std::string&)>& hasRange)
        : _statusEffects(statusEffects), _hasRange(hasRange)
    {
    }

    void Add(const data::HeroStatsVariablesDataT& row)
    {
        _row = &row;
        if (row.VarData.empty()) return Report("ValueParseError", 0);
        switch (row.VarType)
        {
        case ProgressionVariableTypes::Float:
        case ProgressionVariableTypes::Percent: return AddTo(result.Data.Floats);
        case ProgressionVariableTypes::Range:
        case ProgressionVariableTypes::StatusEffect:
        case ProgressionVariableTypes::String: return AddTo(result.Data.Strings);
        }
    }

    HeroVarDataResult result;

  private:
    template <class Entries>
    void AddTo(Entries& entries)
    {
        typename Entries::mapped_type entry{_row->VarType, _row->ScalingType, {}};
        typename decltype(entry.values)::value_type value{};
        if (!Read(0, _row->VarData[0], value)) return;
        if (entries.contains(_row->Variable.Str())) Report("DuplicateVar", 0);
        entry.values.push_back(value);
        for (std::size_t cell = 1; cell < _row->VarData.size(); cell++)
        {
            const std::string& text = _row->VarData[cell];
            if (!text.empty()) Read(cell, text, value);
            entry.values.push_back(value);
        }
        entries.emplace(_row->Variable, std::move(entry));
    }

    bool Read(std::size_t cell, const std::string& text, float& value)
    {
        if (StandardParser::ParseFloat(text, value)) return true;
        Report("ValueParseError", cell);
        return false;
    }

    bool Read(std::size_t cell, const std::string& text, std::string& value)
    {
        value = text;
        if (_row->VarType == ProgressionVariableTypes::StatusEffect)
        {
            if (_statusEffects && _statusEffects->GetItem(text)) return true;
            Report("StatusEffectIdNotFound", cell, {{"statusId", text}});
        }
        else if (_row->VarType == ProgressionVariableTypes::Range)
        {
            if (!_hasRange || _hasRange(text)) return true;
            Report("FetchableNotFound", cell, {{"address", text}});
        }
        else
        {
            if (!text.empty()) return true;
            Report("ValueParseError", cell);
        }
        return false;
    }

    void Report(const char* type, std::size_t cell, const LogFields& more = {})
    {
        LogFields error = {{"errorType", type},
                           {"heroId", _row->HeroId},
                           {"columnNum", std::to_string(cell + 1)},
                           {"varName", _row->Variable}};
        error.insert(error.end(), more.begin(), more.end());
        result.Errors.push_back(std::move(error));
    }

    const SO_StatusEffectsData* _statusEffects;
    const std::function<bool(const std::string&)>& _hasRange;
    const data::HeroStatsVariablesDataT* _row = nullptr;
};
} // namespace

HeroVarDataResult HeroVarBuilder::BuildAndValidate(const Rows& rows, const SO_StatusEffectsData* statusEffects,
                                                   const std::function<bool(const std::string&)>& hasRange)
{
    Builder builder(statusEffects, hasRange);
    for (const auto& row : rows) builder.Add(row);
    return std::move(builder.result);
}

void HeroVarSystem::PopulateData()
{
    _heroes.clear();
    const auto* heroes = _gameData.GetResource<SO_HeroData>();
    const auto* variables = _gameData.GetResource<SO_HeroStatsVariablesData>();
    if (!variables) return Logger::Warning("Hero Variables data empty", Owner::Tag10);
    if (!heroes) return;
    const auto* statusEffects = _gameData.GetResource<SO_StatusEffectsData>();
    for (const auto id : heroes->GetKeys())
    {
        const auto* rows = variables->GetItem(id);
        if (!rows || rows->empty()) continue;
        HeroVarDataResult result = HeroVarBuilder::BuildAndValidate(*rows, statusEffects);
        for (const LogFields& error : result.Errors) Logger::Warning("Hero Var Error", Owner::Tag10, error);
        if (result.IsValid()) _heroes.emplace(id, std::move(result.Data));
    }
}

const HeroVarData* HeroVarSystem::GetHeroVarData(std::string_view heroId) const
{
    return Find(_heroes, heroId);
}

const HeroVarData* HeroVarSystem::FindVariable(std::string_view name, std::string_view heroId, bool logIfNotValid) const
{
    const HeroVarData* hero = GetHeroVarData(heroId);
    if (!name.empty() && hero && (Find(hero->Floats, name) || Find(hero->Strings, name))) return hero;
    if (logIfNotValid)
        Logger::Warning(name.empty() ? "You're querying an empty var name" : "That var was never added", Owner::Tag10,
                        {{"heroId", std::string(heroId)}, {"var", std::string(name)}});
    return nullptr;
}

std::optional<float> HeroVarSystem::TryGetFloatVar(std::string_view name, const HeroSnapshot& hero, int skillRank,
                                                   int ascension, bool logIfNotValid) const
{
    const HeroVarData* variables = FindVariable(name, hero.Id, logIfNotValid);
    return variables ? variables->TryGetFloatVar(name, hero, skillRank, ascension) : std::nullopt;
}

std::optional<std::string> HeroVarSystem::TryGetStringVar(std::string_view name, const HeroSnapshot& hero,
                                                          int skillRank, int ascension) const
{
    const HeroVarData* variables = FindVariable(name, hero.Id, true);
    return variables ? variables->TryGetStringVar(name, hero, skillRank, ascension) : std::nullopt;
}

std::string HeroVarSystem::GetNumberVarString(std::string_view name, const HeroSnapshot& hero, int skillRank,
                                              int ascension) const
{
    const auto value = TryGetFloatVar(name, hero, skillRank, ascension);
    if (!value) return "0";
    const bool isPercent = Find(GetHeroVarData(hero.Id)->Floats, name)->type == ProgressionVariableTypes::Percent;
    return isPercent ? Format("{0:#0.##%}", *value) : Format("{0:0.#######}", *value);
}
} // namespace sim
