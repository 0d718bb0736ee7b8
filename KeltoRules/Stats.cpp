#include "KeltoRules/Stats.h"
#include <algorithm>

namespace sim
{
static constexpr float largest = std::numeric_limits<float>::max();

using enum StatTypes;

static constexpr std::array<CompositeStatDefinition, compositeStatCount> compositeStats = {{
    {MoveSpeed, None, PercentMovementIncrease, PercentMovementSlow, 0},
    {AttackSpeed, None, PercentAttackSpeedIncrease, PercentAttackSpeedReduction, 0},
    {Armor, None, PercentArmorIncrease, PercentArmorReduction, 0},
    {AttackDamage, None, PercentAttackDamageIncrease, PercentAttackDamageReduction, 0},
    {HealthRegeneration, HealthDecay, None, None, -largest},
    {CritChance, None, None, PercentCritChanceReduction, 0},
    {MaxHealth, None, PercentMaxHealthIncrease, PercentMaxHealthReduction, 0},
    {DeployCooldownFlatIncrease, DeployCooldownFlatReduction, None, DeployCooldownPercentReduction, 0},
}};

const CompositeStatDefinition& CompositeStatDefinition::Of(CompositeStatTypes stat)
{
    return compositeStats.at(static_cast<std::size_t>(stat));
}

float CompositeStatDefinition::ComputeComposite(float flatPos, float flatNeg, float percInc, float percDec) const
{
    float value = Max(0.0f, flatPos) - Max(0.0f, flatNeg);
    value = value * (1 + Max(0.0f, percInc)) - value * Max(0.0f, percDec);
    return StatSum::Clamp(value, min, largest);
}

void StatValue::SetValue(float value)
{
    value = StatSum::Clamp(value, 0, StatSum::MaxOf(_stat));
    if (ApproxEqual(value, _value)) return;
    _value = value;
    for (std::size_t i = 0; i < _containers.size(); i++) _containers[i]->Update(_stat);
}

StatContainer::~StatContainer()
{
    ForgetSources();
}

void StatContainer::ForgetSources()
{
    for (const Source& source : _sources)
        if (source.value) std::erase(source.value->_containers, this);
    _sources.clear();
}

void StatContainer::ResetStatsToStartingStats(const BasicStats& starting)
{
    ForgetSources();
    _starting = starting;
    for (const StatTypes stat : GetBasicStatTypes()) _basic[stat] = Sum(stat, StatSum(stat));
    for (std::size_t i = 0; i < compositeStatCount; i++) UpdateComposite(static_cast<CompositeStatTypes>(i));
}

float StatContainer::GetBasicStatWithMod(StatTypes stat, float mod) const
{
    StatSum sum(stat);
    sum.Add(mod);
    return Sum(stat, sum);
}

float StatContainer::Sum(StatTypes stat, StatSum sum) const
{
    if (_starting[stat] != 0) sum.Add(_starting[stat]);
    for (const Source& source : _sources)
        if (source.value && source.stat == stat) sum.Add(source.value->_value, source.stacks);
    return sum.Total();
}

void StatContainer::AddExternalStatSource(const std::shared_ptr<StatValue>& added, int stacksToAdd)
{
    if (stacksToAdd <= 0) return;
    const StatTypes stat = added->_stat;
    Source* place = nullptr;
    for (Source& source : _sources)
    {
        if (source.value == added)
        {
            source.stacks += stacksToAdd;
            return Update(stat);
        }
        const bool isVacant = !source.value && source.stat == stat;
        if (isVacant && (!place || source.stacks > place->stacks)) place = &source;
    }
    if (!place) place = &_sources.emplace_back();
    *place = {added, stat, stacksToAdd};
    added->_containers.push_back(this);
    Update(stat);
}

void StatContainer::RemoveStatSource(const StatValue& removed, int stacksToRemove)
{
    if (stacksToRemove <= 0) return;
    const auto source =
        std::find_if(_sources.begin(), _sources.end(), [&](const Source& s) { return s.value.get() == &removed; });
    if (source == _sources.end()) return;
    const StatTypes stat = source->stat;
    source->stacks -= stacksToRemove;
    if (source->stacks < 1)
    {
        std::erase(source->value->_containers, this);
        source->value = nullptr;
        source->stacks = ++_vacated;
    }
    Update(stat);
}

void StatContainer::ForgetVacancies()
{
    std::erase_if(_sources, [](const Source& source) { return !source.value; });
}

void StatContainer::Update(StatTypes stat)
{
    const float value = Sum(stat, StatSum(stat));
    if (ApproxEqual(value, _basic[stat])) return;
    _basic[stat] = value;
    for (std::size_t i = 0; i < compositeStatCount; i++)
    {
        const auto& made = compositeStats[i];
        if (stat == made.FlatPos || stat == made.FlatNeg || stat == made.PercInc || stat == made.PercDec)
            UpdateComposite(static_cast<CompositeStatTypes>(i));
    }
}

void StatContainer::UpdateComposite(CompositeStatTypes stat)
{
    float& current = _composite[static_cast<std::size_t>(stat)];
    const float previous = current;
    current = ComputeComposite(stat, [this](StatTypes basic) { return _basic[basic]; });
    if (_owner && current != previous) _owner->OnCompositeStatChanged(stat, previous, current);
}
} // namespace sim
