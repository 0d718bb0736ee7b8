#pragma once
// The stats of everything that fights. Basic stats are combined from many sources; combat mostly reads the composite
// ones, each made of up to four basic stats: total armor is armor with its increases and reductions.
//
//     StatContainer stats;
//     stats.ResetStatsToStartingStats({{StatTypes::Armor, 100}, {StatTypes::MaxHealth, 700}});
//     stats.AddExternalStatSource(armorBreak, 2);                        // two stacks of a status effect
//     float armor = stats.GetCompositeValue(CompositeStatTypes::TotalArmor);
//
// Reading costs nothing; a change recomputes what depends on it.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Numbers.h"
#include <array>
#include <initializer_list>
#include <memory>
#include <span>
#include <utility>
#include <vector>

namespace sim
{
using data::StatTypes;

enum class CompositeStatTypes : std::int32_t
{
    TotalMoveSpeed,
    TotalAttackSpeed,
    TotalArmor,
    TotalAttackDamage,
    TotalHealthChangePerSecond,
    TotalCritChance,
    TotalHealth,
    TotalDeployCooldown
};

inline constexpr std::size_t compositeStatCount = 8;

// Returns all basic stats in the order of the enum, without None.
inline std::span<const StatTypes> GetBasicStatTypes()
{
    return std::span(data::EnumValuesStatTypes()).subspan(1);
}

// A value for each basic stat, 0 by default.
class BasicStats
{
  public:
    BasicStats() = default;

    BasicStats(std::initializer_list<std::pair<StatTypes, float>> stats)
    {
        for (const auto& [stat, value] : stats) (*this)[stat] = value;
    }

    // Throws std::out_of_range for anything that isn't a basic stat.
    float& operator[](StatTypes stat) { return _values.at(static_cast<std::size_t>(stat) - 1); }
    float operator[](StatTypes stat) const { return _values.at(static_cast<std::size_t>(stat) - 1); }

    friend bool operator==(const BasicStats&, const BasicStats&) = default;

  private:
    std::array<float, static_cast<std::size_t>(StatTypes::MAX)> _values{};
};

// The sum of a basic stat's sources. Some reductions aren't added up: each applies to what the others left, so that two
// of 30 % make 51 %.
class StatSum
{
  public:
    explicit StatSum(StatTypes stat) : _stat(stat), _isDiminishing(IsDiminishing(stat)) {}

    void Add(float value, int times = 1)
    {
        for (int i = 0; i < times; i++)
        {
            if (std::exchange(_isEmpty, false))
                _sum = value;
            else if (_isDiminishing)
                _sum = 1 - (1 - Clamp(_sum, 0, 1)) * (1 - Clamp(value, 0, 1));
            else
                _sum += value;
        }
    }

    float Total() const { return _isEmpty ? 0 : Clamp(_sum, 0, MaxOf(_stat)); }

    static constexpr float MaxOf(StatTypes stat)
    {
        const bool isShare =
            IsDiminishing(stat) || stat == StatTypes::PercentArmorPierce || stat == StatTypes::PercentEvasion;
        return isShare ? 1 : std::numeric_limits<float>::max();
    }

    // Clamps NaN to the maximum.
    static constexpr float Clamp(float value, float min, float max) { return Max(min, Min(max, value)); }

  private:
    static constexpr bool IsDiminishing(StatTypes stat)
    {
        switch (stat)
        {
        case StatTypes::PercentAttackSpeedReduction:
        case StatTypes::PercentArmorReduction:
        case StatTypes::PercentAttackDamageReduction:
        case StatTypes::PercentCritChanceReduction:
        case StatTypes::PercentDamageReduction: return true;
        default: return false;
        }
    }

    StatTypes _stat;
    bool _isDiminishing;
    bool _isEmpty = true;
    float _sum = 0;
};

// What a composite stat is made of: (FlatPos - FlatNeg) * (1 + PercInc - PercDec). All but the first may be None.
struct CompositeStatDefinition
{
    StatTypes FlatPos;
    StatTypes FlatNeg;
    StatTypes PercInc;
    StatTypes PercDec;
    float min;

    static const CompositeStatDefinition& Of(CompositeStatTypes stat);
    float ComputeComposite(float flatPos, float flatNeg, float percInc, float percDec) const;
};

// Computes a composite stat. `valueOf` returns the value of a basic stat.
template <class ValueOf>
float ComputeComposite(CompositeStatTypes stat, ValueOf valueOf)
{
    const auto& made = CompositeStatDefinition::Of(stat);
    const auto value = [&](StatTypes basic) { return basic == StatTypes::None ? 0 : valueOf(basic); };
    return made.ComputeComposite(value(made.FlatPos), value(made.FlatNeg), value(made.PercInc), value(made.PercDec));
}

class StatContainer;

// The value of a stat source. Several containers may use it, and they are updated when it changes.
class StatValue
{
  public:
    StatValue(StatTypes stat, float value) : _stat(stat), _value(value) {}
    StatValue(const StatValue&) = delete;

    StatTypes GetStatType() const { return _stat; }
    float GetValue() const { return _value; }
    void SetValue(float value); // limited to the stat's bounds

  private:
    friend class StatContainer;
    StatTypes _stat;
    float _value;
    std::vector<StatContainer*> _containers;
};

// Interface for the owner of a container, if it needs to be notified when a stat changes.
class IStatOwner
{
  public:
    virtual void OnCompositeStatChanged(CompositeStatTypes stat, float previous, float value) = 0;

  protected:
    ~IStatOwner() = default;
};

class StatContainer
{
  public:
    explicit StatContainer(IStatOwner* owner = nullptr) : _owner(owner) {}
    StatContainer(const StatContainer&) = delete;
    ~StatContainer();

    // Replaces all sources with these stats.
    void ResetStatsToStartingStats(const BasicStats& starting);

    float GetBasicStat(StatTypes stat) const { return _basic[stat]; }
    float GetBasicStatWithMod(StatTypes stat, float mod) const; // as if `mod` were one more source
    float GetCompositeValue(CompositeStatTypes stat) const { return _composite.at(static_cast<std::size_t>(stat)); }
    const BasicStats& GetBasicStats() const { return _basic; }

    void AddExternalStatSource(const std::shared_ptr<StatValue>& source, int stacksToAdd);
    void RemoveStatSource(const StatValue& source, int stacksToRemove);

    // Forgets the slots of removed sources, so that they no longer affect the order in which sources are added up. That
    // order decides how the sum is rounded.
    void ForgetVacancies();

    // Adds a source that stays until the next reset.
    void AddInternalStatSource(StatTypes stat, float value, int stacksToAdd = 1)
    {
        AddExternalStatSource(std::make_shared<StatValue>(stat, value), stacksToAdd);
    }

  private:
    friend class StatValue;

    struct Source
    {
        std::shared_ptr<StatValue> value; // null if the slot is vacant
        StatTypes stat;
        int stacks; // if the slot is vacant: a number that is higher the later it was vacated
    };

    float Sum(StatTypes stat, StatSum sum) const;
    void Update(StatTypes stat);
    void UpdateComposite(CompositeStatTypes stat);
    void ForgetSources();

    IStatOwner* _owner;
    BasicStats _starting;
    BasicStats _basic;
    std::array<float, compositeStatCount> _composite{};
    std::vector<Source> _sources; // a new source takes the slot that its stat vacated last
    int _vacated = 0;
};
} // namespace sim
