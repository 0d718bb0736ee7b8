#include "KeltoRules/HeroStatsUtility.h"
#include "KeltoGameDataTypes/runtime/HeroScore.h"
#include "KeltoGameDataTypes/schema/hero_variables_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoGameDataTypes/schema/herostats_generated.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoRules/HeroVariables.h"
#include "ZorvikCore/Numbers.h"
#include <algorithm>
#include <cmath>

namespace sim
{
// Returns the index at which a stat first occurs in a list.
static std::optional<std::size_t> PlaceOf(StatTypes stat, const std::vector<StatTypes>& stats)
{
    const auto place = std::find(stats.begin(), stats.end(), stat);
    return place == stats.end() ? std::nullopt : std::optional(static_cast<std::size_t>(place - stats.begin()));
}

// Rounds to the nearest integer, and halves to even.
static int Round(float value)
{
    return ToInteger(std::nearbyint(static_cast<double>(value)));
}

namespace
{
// Computes the stats of one hero, and looks up only once what they all depend on.
class HeroStats
{
  public:
    HeroStats(const HeroSnapshot& hero, const HeroRules& rules, const HeroStatOptions& options);
    float GetCoreStat(StatTypes stat) const;

  private:
    struct Trait
    {
        const data::TraitsDataT* row;
        const std::vector<data::TraitStatsBonusesDataT>* bonuses;
    };

    bool Has(StatSourceFlag source) const
    {
        return (static_cast<int>(_options.Sources) & static_cast<int>(source)) != 0;
    }

    void FindSkillBonuses();
    void FindTraits();

    float GetScaledBase(StatTypes stat) const;
    float Scaled(float base, float range) const;
    float GetPersonalityFactor(StatTypes stat) const;
    float GetAscensionBonus(StatTypes stat) const;
    float GetSkillBonus(StatTypes stat) const;
    float GetTraitBonus(StatTypes stat) const;
    std::optional<float> GetBonusFromTrait(const Trait& trait, StatTypes stat) const;
    float GetUpgradeBonus(StatTypes stat) const;
    float GetUpgradedMaximum(StatTypes stat) const;
    std::int64_t GetCompletedLevels() const; // of the evolutions before this one

    const HeroSnapshot& _hero;
    const HeroRules& _rules;
    const HeroStatOptions& _options;
    const int _level;
    const int _ascension;
    const data::HeroDataT* _row;
    const data::HeroScalingDataT* _scaling = nullptr;
    const data::HeroPersonalitiesDataT* _personality = nullptr;
    const std::vector<data::HeroStatsAscensionDataT>* _ascensions = nullptr;
    std::vector<const data::HeroStatsBonusesDataT*> _skillBonuses;
    std::vector<Trait> _traits;
    const std::vector<data::HeroStatUpgradeTableDataT>* _upgrades = nullptr;
    std::optional<EquippedStats> _equipment;
};
} // namespace

HeroStats::HeroStats(const HeroSnapshot& hero, const HeroRules& rules, const HeroStatOptions& options)
    : _hero(hero), _rules(rules), _options(options), _level(options.Level.value_or(hero.Level)),
      _ascension(options.Ascension.value_or(hero.Ascension)), _row(HeroUtility::GetHeroData(hero.Id, rules.gameData))
{
    if (!_row) return;
    const IGameDataProvider& gameData = rules.gameData;
    if (Has(StatSourceFlag::ScaledBase))
    {
        _scaling = KeltoSystems::HeroScore::GetScalingData(*_row, hero.Evo, gameData);
        if (!_scaling && _row->Summonable)
            Logger::Error("Scaling data missing for hero.", Owner::Tag10,
                          {{"heroId", hero.Id},
                           {"evo", std::to_string(hero.Evo)},
                           {"scalingIDsCount", std::to_string(_row->HeroScalingIDs.size())}});
    }
    if (Has(StatSourceFlag::Personality) && !hero.Randomization.PersonalityId.Str().empty())
        _personality = gameData.GetItem<SO_HeroPersonalitiesData>(hero.Randomization.PersonalityId);
    if (Has(StatSourceFlag::Ascension)) _ascensions = gameData.GetItem<SO_HeroStatsAscensionData>(hero.Id);
    if (Has(StatSourceFlag::Skill)) FindSkillBonuses();
    if (Has(StatSourceFlag::Trait)) FindTraits();
    if (Has(StatSourceFlag::Upgrade) && !hero.Randomization.StatUpgradeTableId.Str().empty())
        _upgrades = gameData.GetItem<SO_HeroStatUpgradeTableData>(hero.Randomization.StatUpgradeTableId);
    if (Has(StatSourceFlag::Equipment))
        _equipment.emplace(options.Equipment ? *options.Equipment : hero.EquipmentInfos, gameData);
}

void HeroStats::FindSkillBonuses()
{
    const auto* rows = _rules.gameData.GetItem<SO_HeroStatsBonusesData>(_hero.Id);
    if (!rows) return;
    const auto add = [&](const SkillData* skill) {
        if (!skill || skill->InnateBonusStatsId.empty()) return;
        for (const auto& row : *rows)
            if (row.StatBonusId == skill->InnateBonusStatsId) _skillBonuses.push_back(&row);
    };
    add(_rules.skills.GetActionData(_row->AutoAttack));
    if (const auto* rank = HeroStatsUtility::GetHeroStatsSkillRankData(_hero, _rules.gameData))
    {
        add(_rules.skills.GetPassiveData(rank->Talent1Def));
        add(_rules.skills.GetPassiveData(rank->Talent2Def));
        add(_rules.skills.GetActionData(rank->AbilityDef));
    }
}

void HeroStats::FindTraits()
{
    const auto& ids = _hero.Randomization.TraitIds;
    for (std::size_t i = 0; i < std::min(ids.size(), TRAIT_REQUIRED_ASCENSION.size()); i++)
    {
        if (_hero.Ascension < TRAIT_REQUIRED_ASCENSION[i]) continue;
        const auto* row = _rules.gameData.GetItem<SO_TraitsData>(ids[i]);
        const auto* skill = row ? _rules.skills.GetPassiveData(row->ScriptId) : nullptr;
        if (!skill || skill->InnateBonusStatsId.empty()) continue;
        if (const auto* bonuses = _rules.gameData.GetItem<SO_TraitStatsBonusesData>(skill->InnateBonusStatsId))
            _traits.push_back({row, bonuses});
    }
}

float HeroStats::GetCoreStat(StatTypes stat) const
{
    if (!_row) return 0;
    StatSum sum(stat);
    sum.Add(GetScaledBase(stat) * GetPersonalityFactor(stat));
    sum.Add(GetAscensionBonus(stat));
    sum.Add(GetSkillBonus(stat));
    sum.Add(GetTraitBonus(stat));
    sum.Add(GetUpgradeBonus(stat));
    sum.Add(_equipment ? _equipment->GetTotal(stat) : 0);
    return sum.Total();
}

float HeroStats::GetScaledBase(StatTypes stat) const
{
    if (!Has(StatSourceFlag::ScaledBase)) return 0;
    const auto whole = [](float value) { return static_cast<float>(ToInteger(value)); };
    const auto number = [](int value) { return static_cast<float>(value); };
    switch (stat)
    {
    case StatTypes::MaxHealth:
        return whole(Scaled(number(_row->HealthBase), number(_row->HealthMax - _row->HealthBase)));
    case StatTypes::Armor: return whole(Scaled(number(_row->ArmorBase), number(_row->ArmorMax - _row->ArmorBase)));
    case StatTypes::AttackDamage: return Scaled(_row->AttackBase, _row->AttackMax - _row->AttackBase);
    case StatTypes::AttackSpeed: return _row->AttackSpeed;
    case StatTypes::CritChance: return _row->CritChance;
    case StatTypes::Block: return number(_row->Block);
    case StatTypes::CritDamageMult: return _row->CritDamageMult;
    case StatTypes::ManaRegenMult: return 1;
    case StatTypes::DeployCooldownFlatIncrease: return _row->RedeployCooldown;
    default: return 0;
    }
}

float HeroStats::Scaled(float base, float range) const
{
    if (!_scaling) return base;
    const int level = _level >= 1 ? _level : _hero.Level;
    const float low = _scaling->StatStartingPercent * range;
    const float high = _scaling->StatMaxPercent * range;
    const int steps = _scaling->HeroLevel - 1;
    const float share = steps > 0 ? (static_cast<float>(level) - 1) / static_cast<float>(steps) : 0;
    return low + (high - low) * share + base;
}

float HeroStats::GetPersonalityFactor(StatTypes stat) const
{
    const auto place = _personality ? PlaceOf(stat, _personality->StatTypes) : std::nullopt;
    if (!place) return 1;
    if (*place < _personality->StatValues.size()) return Max(0.0f, 1 + _personality->StatValues[*place]);
    Logger::Error("Exception in GetCoreStatVal personality calc", Owner::Tag10,
                  {{"personalityId", _hero.Randomization.PersonalityId},
                   {"statTypeLength", std::to_string(_personality->StatTypes.size())},
                   {"statValLength", std::to_string(_personality->StatValues.size())}});
    return 1;
}

float HeroStats::GetAscensionBonus(StatTypes stat) const
{
    float bonus = 0;
    if (!_ascensions) return bonus;
    for (const auto& row : *_ascensions)
        if (row.AscensionLevel == _ascension)
            if (const auto place = PlaceOf(stat, row.StatTypes); place && *place < row.StatValues.size())
                bonus = row.StatValues[*place];
    return bonus;
}

float HeroStats::GetSkillBonus(StatTypes stat) const
{
    float bonus = 0;
    for (const auto* row : _skillBonuses)
    {
        const auto place = PlaceOf(stat, row->StatTypes);
        if (!place || *place >= row->StatValues.size()) continue;
        std::optional<float> value;
        if (*place < row->StatValueVars.size() && !row->StatValueVars[*place].Str().empty())
            value = _rules.variables.TryGetFloatVar(row->StatValueVars[*place], _hero, -1, _ascension);
        bonus += value.value_or(row->StatValues[*place]);
    }
    return bonus;
}

float HeroStats::GetTraitBonus(StatTypes stat) const
{
    float bonus = 0;
    for (const Trait& trait : _traits)
    {
        const auto added = GetBonusFromTrait(trait, stat);
        if (!added)
        {
            Logger::Error("Exception in GetTraitBonus", Owner::Tag10,
                          {{"heroId", _hero.Id}, {"statType", data::EnumNameStatTypes(stat)}});
            return 0;
        }
        bonus += *added;
    }
    return bonus;
}

std::optional<float> HeroStats::GetBonusFromTrait(const Trait& trait, StatTypes stat) const
{
    float bonus = 0;
    for (const auto& row : *trait.bonuses)
        for (std::size_t i = 0; i < row.StatTypes.size(); i++)
        {
            if (row.StatTypes[i] != stat) continue;
            if (i >= row.StatValues.size() || i >= row.StatValueVars.size())
            {
                Logger::Error("Exception in GetBonusFromTrait", Owner::Tag10,
                              {{"traitId", trait.row->Id}, {"statType", data::EnumNameStatTypes(stat)}});
                return {};
            }
            const std::string& name = row.StatValueVars[i];
            if (name.empty())
                bonus += row.StatValues[i];
            else
                bonus += HeroStatsUtility::TryGetTraitVariableValue(name, trait.row, _rules.gameData).value_or(0);
        }
    return bonus;
}

float HeroStats::GetUpgradeBonus(StatTypes stat) const
{
    const HeroRandomization& rolled = _hero.Randomization;
    if (!_upgrades || _upgrades->empty() || !PlaceOf(stat, rolled.UpgradeStatTypes)) return 0;
    try
    {
        const auto& table = *_upgrades;
        const std::size_t slots = std::min(table[0].BonusAllocations.size(), rolled.UpgradeStatTypes.size());
        const std::int64_t level = _level + GetCompletedLevels();
        std::int64_t bonus = 0;
        for (std::size_t i = 0; i < slots; i++)
        {
            if (rolled.UpgradeStatTypes[i] != stat) continue;
            const float least = table[0].BonusMins.at(i), most = table[0].BonusMaxes.at(i);
            const int whole =
                Round(GetUpgradedMaximum(stat) * (least + (most - least) * rolled.StatUpgradeBonusParams.at(i)));
            std::int64_t allocated = 0;
            for (const auto& step : table) allocated += step.BonusAllocations.at(i);
            if (allocated < 1) continue;
            for (const auto& step : table)
            {
                if (step.BonusLevel > level) break; // the steps after this one don't count, whatever their level
                bonus += Round(static_cast<float>(step.BonusAllocations[i]) / static_cast<float>(allocated) *
                               static_cast<float>(whole));
            }
        }
        return static_cast<float>(bonus);
    }
    catch (const std::out_of_range&)
    {
        Logger::Exception(std::current_exception(), "Exception in GetUpgradeBonus", Owner::Tag10,
                          {{"heroId", _hero.Id}, {"statType", data::EnumNameStatTypes(stat)}});
        return 0;
    }
}

float HeroStats::GetUpgradedMaximum(StatTypes stat) const
{
    switch (stat)
    {
    case StatTypes::MaxHealth: return static_cast<float>(_row->HealthMax);
    case StatTypes::Armor: return static_cast<float>(_row->ArmorMax);
    case StatTypes::AttackDamage: return _row->AttackMax;
    default:
        Logger::Error(
            "Unsupported Stat for hero upgrade randomization. must be one of [Armor, MaxHealth, AttackDamage]",
            Owner::Tag10, {{"statTypes", data::EnumNameStatTypes(stat)}, {"heroId", _hero.Id}});
        return 0;
    }
}

std::int64_t HeroStats::GetCompletedLevels() const
{
    std::int64_t levels = 0;
    int evolution = 1;
    if (const auto* table = _rules.gameData.GetResource<SO_HeroLevelData>())
        for (const auto key : table->GetKeys())
        {
            if (evolution++ >= _hero.Evo || key.empty() || table->GetItem(key)->empty()) break;
            levels += static_cast<std::int64_t>(table->GetItem(key)->size());
        }
    return levels;
}

float HeroStatsUtility::GetCoreStatForHero(StatTypes stat, const HeroSnapshot& hero, const HeroRules& rules,
                                           const HeroStatOptions& options)
{
    return stat == StatTypes::None ? 0 : HeroStats(hero, rules, options).GetCoreStat(stat);
}

float HeroStatsUtility::GetCompositeStatForHero(CompositeStatTypes stat, const HeroSnapshot& hero,
                                                const HeroRules& rules, const HeroStatOptions& options)
{
    const HeroStats stats(hero, rules, options);
    return ComputeComposite(stat, [&](StatTypes basic) { return stats.GetCoreStat(basic); });
}

BasicStats HeroStatsUtility::GetCoreStatsForHero(const HeroSnapshot& hero, const HeroRules& rules)
{
    const HeroStatOptions options;
    const HeroStats stats(hero, rules, options);
    BasicStats all;
    for (const StatTypes stat : GetBasicStatTypes()) all[stat] = stats.GetCoreStat(stat);
    return all;
}

const data::HeroStatsSkillRankDataT* HeroStatsUtility::GetHeroStatsSkillRankData(const HeroSnapshot& hero,
                                                                                 const IGameDataProvider& gameData)
{
    const auto* ranks = gameData.GetItem<SO_HeroStatsSkillRankData>(hero.Id);
    if (!ranks) return nullptr;
    const auto rank =
        std::find_if(ranks->rbegin(), ranks->rend(), [&](const auto& row) { return row.SkillRank == hero.Skill; });
    return rank == ranks->rend() ? nullptr : &*rank;
}

std::optional<float> HeroStatsUtility::TryGetTraitVariableValue(std::string_view name, const data::TraitsDataT* trait,
                                                                const IGameDataProvider& gameData)
{
    if (!trait) return {};
    const auto fail = [&](const char* message, const char* field, std::string_view value) {
        Logger::Error(message, Owner::Tag10, {{field, std::string(value)}, {"traitId", trait->Id}});
        return std::nullopt;
    };
    const auto* rows = gameData.GetItem<SO_TraitVariablesFloatData>(trait->ScriptId);
    if (!rows || rows->empty())
        return fail("Script ID for trait not found in trait_variables_float.csv.", "scriptId", trait->ScriptId);
    const auto row = std::find_if(rows->begin(), rows->end(), [&](const auto& r) { return r.Variable == name; });
    if (row == rows->end()) return fail("No matching variable in trait_variables_float.csv.", "var", name);
    const auto quality = static_cast<std::size_t>(trait->LootQuality); // a negative quality wraps to a very high one
    if (quality >= row->ValueForLootQualities.size())
        return fail("LootQuality column not found in trait_variables_float.csv.", "var", name);
    return row->ValueForLootQualities[quality];
}
} // namespace sim
