#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoRules/HeroVariables.h"
#include "KeltoRules/SkillDefinitions.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/combat/StatusEffects.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Words.h"
#include <algorithm>

namespace sim
{
static std::vector<std::string> ParseTags(std::string tags)
{
    std::erase(tags, ' ');
    if (tags.empty()) return {};
    return Split(tags, "|", EmptyParts::Keep);
}

StatusEffectDefinition::StatusEffectDefinition(ISimContext& context, const data::StatusEffectsDataT& row)
    : Id(row.Id.Str()), PassiveSkillLogic(context.GetSkillDefs().GetPassiveData(row.LinkedPassiveAddress.Str())),
      VfxAsset(row.VfxAddress.Str()), VfxBone(row.VfxBone), TrackBoneRotation(row.VfxTrackRotation),
      StackTiming(row.StackingMode), DisplayAsTimer(row.DisplayAsTimer), CombatEffects(row.CombatEffects),
      Tags(ParseTags(row.Tags.Str())), MorphId(row.MorphId.Str()), _variables(context.GetVarSystem()),
      _stackingCap(row.StackingCap), _stackingCapVar(row.StackingCapVar.Str())
{
    for (std::size_t i = 0; i < row.StatTypes.size(); i++)
    {
        const StatTypes type = row.StatTypes[i];
        if (type <= StatTypes::None || type > StatTypes::MAX) continue; // a stat type from newer game data
        if (std::ranges::any_of(_stats, [type](const auto& stat) { return stat->GetStatType() == type; }))
        {
            Logger::Warning("A status effect has the same stat type defined multiple times", Owner::Tag10,
                            {{"status_effect_id", Id}, {"offending_stat_type", data::EnumNameStatTypes(type)}});
            continue;
        }
        _stats.push_back(std::make_shared<StatValue>(type, row.StatValues.at(i)));
        _statVars.push_back(row.StatValueVars.at(i));
    }
}

StatusEffectDefinition::StatusEffectDefinition(ISimContext& context, const std::map<StatTypes, float>& stats,
                                               data::StatusCombatEffects flags)
    : CombatEffects(flags), _variables(context.GetVarSystem())
{
    for (const auto& [type, value] : stats) _stats.push_back(std::make_shared<StatValue>(type, value));
    _statVars.resize(_stats.size());
}

bool StatusEffectDefinition::HasCombatEffect(data::StatusCombatEffects flags) const
{
    return (CombatEffects & flags) != data::StatusCombatEffects::None;
}

bool StatusEffectDefinition::HasTag(std::string_view tag) const
{
    return std::ranges::find(Tags, tag) != Tags.end();
}

static void WarnOfVariable(const std::string& name)
{
    Logger::Warning("That hero doesnt have that variable defined.", Owner::Tag10, {{"var", name}});
}

int StatusEffectDefinition::GetStackingCap(const HeroSnapshot* hero, const SkillContextBase* skill) const
{
    if (!hero || !skill || _stackingCapVar.empty()) return _stackingCap;
    auto cap = _variables.TryGetFloatVar(_stackingCapVar, *hero, -1, -1, false);
    if (!cap) cap = skill->TryGetHeroTraitFloatVariableValue(_stackingCapVar);
    if (!cap) WarnOfVariable(_stackingCapVar);
    return cap ? ToInteger(*cap) : _stackingCap;
}

const StatValues& StatusEffectDefinition::GetStats(const HeroSnapshot* hero, const SkillContextBase* skill) const
{
    if (!hero) return _stats;
    const auto [known, isNew] = _statsOfHeroes.try_emplace(hero, _stats);
    if (!isNew) return known->second;
    for (std::size_t i = 0; i < _stats.size(); i++)
    {
        const std::string& name = _statVars[i];
        if (name.empty()) continue;
        auto value = skill ? skill->TryGetHeroTraitFloatVariableValue(name) : std::nullopt;
        if (!value) value = _variables.TryGetFloatVar(name, *hero);
        if (value)
            known->second[i] = std::make_shared<StatValue>(_stats[i]->GetStatType(), *value);
        else
            WarnOfVariable(name);
    }
    return known->second;
}

StatusEffectLibrary::StatusEffectLibrary(ISimContext& context) : _context(context)
{
    const auto* rows = context.GetGameDataProvider().GetResource<SO_StatusEffectsData>();
    if (!rows) return;
    for (const std::string_view key : rows->GetKeys())
    {
        const data::StatusEffectsDataT& row = *rows->GetItem(key);
        if (row.Id.Str().empty())
        {
            Logger::Warning("You've tried to load a status effect definition with a null or empty Id", Owner::Tag10);
            continue;
        }
        try
        {
            _definitions.try_emplace(row.Id.Str(), context, row);
        }
        catch (...)
        {
            Logger::Exception(std::current_exception(), "A status effect is faulty", Owner::Tag10,
                              {{"status_effect_id", row.Id.Str()}});
        }
    }
}

const StatusEffectDefinition* StatusEffectLibrary::GetStatusEffectDefinition(std::string_view id,
                                                                             std::string_view asking) const
{
    const auto found = _definitions.find(id);
    if (found != _definitions.end()) return &found->second;
    Logger::Warning(id.empty() ? "Status effect ids cannot be null or empty" : "Status effect id does not exist",
                    Owner::Tag10, {{"context", std::string(asking)}});
    return nullptr;
}

const StatusEffectDefinition& StatusEffectLibrary::MakeCustomDefinition(const std::map<StatTypes, float>& stats,
                                                                        data::StatusCombatEffects flags)
{
    return *_customDefinitions.emplace_back(std::make_unique<StatusEffectDefinition>(_context, stats, flags));
}
} // namespace sim
