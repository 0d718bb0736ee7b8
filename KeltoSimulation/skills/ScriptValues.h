#pragma once
// The variables of a running script (entities, skills and numbers), and the evaluation of the values and conditions in
// its steps.
//
//     values.PushEntityVar(data::EntityContextVariables::AttackedEntity, goblin);
//     const float damage = values.TryGetFloatValueEntry(step.CustomValue).value_or(0);
//     values.PopEntityVar(data::EntityContextVariables::AttackedEntity);                  // back to its previous value
//
// Names of numbers aren't copied: they must come from the game data, or be constants.
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/skills/ISkill.h"
#include <algorithm>
#include <string_view>

namespace sim
{
class SkillContextBase;

// Variables of one type. Each name has a stack of values, and the last one pushed is its current value.
template <class Name, class Value>
class ScriptVariables
{
  public:
    void Push(Name name, Value value) { _all.push_back({name, value}); }

    void Pop(Name name)
    {
        if (const auto last = FindLast(_all, name); last != _all.rend()) _all.erase(std::prev(last.base()));
    }

    Value* Find(Name name)
    {
        const auto last = FindLast(_all, name);
        return last == _all.rend() ? nullptr : &last->value;
    }

    Value Get(Name name) const // an empty value if the variable isn't set
    {
        const auto last = FindLast(_all, name);
        return last == _all.rend() ? Value() : last->value;
    }

    // For each variable that both have, copies the other's value.
    void CopyShared(const ScriptVariables& other)
    {
        for (Variable& mine : _all)
            if (const auto theirs = FindLast(other._all, mine.name); theirs != other._all.rend())
                mine.value = theirs->value;
    }

    void Clear() { _all.clear(); }

  private:
    struct Variable
    {
        Name name;
        Value value;
    };

    template <class List>
    static auto FindLast(List& list, Name name)
    {
        return std::ranges::find(list.rbegin(), list.rend(), name, &Variable::name);
    }

    std::vector<Variable> _all;
};

// Restores the variable's previous value at the end of the scope.
template <class Name, class Value>
class BoundVariable
{
  public:
    BoundVariable(ScriptVariables<Name, Value>* variables, Name name, Value value) : _variables(variables), _name(name)
    {
        if (_variables) _variables->Push(name, value);
    }

    ~BoundVariable()
    {
        if (_variables) _variables->Pop(_name);
    }

    BoundVariable(const BoundVariable&) = delete;

  private:
    ScriptVariables<Name, Value>* _variables;
    Name _name;
};

class ScriptValues
{
  public:
    explicit ScriptValues(ISimContext& context) : _context(context) {}

    // Resets the variables to those that each script starts with: itself, its owner and source, the variables that it
    // declares, and the ranks of the hero it acts for.
    void Start(const ISkill& skill, SkillContextHandle thisSkill);

    // Binds a variable for a scope. Unset handles are not bound, here and below.
    [[nodiscard]] auto Bind(data::EntityContextVariables variable, EntityHandle entity)
    {
        return BoundVariable(entity.IsValid() ? &_entities : nullptr, variable, entity);
    }

    [[nodiscard]] auto Bind(data::SkillContextVariables variable, SkillContextHandle skill)
    {
        return BoundVariable(skill.IsValid() ? &_skills : nullptr, variable, skill);
    }

    [[nodiscard]] auto Bind(std::string_view name, float value) { return BoundVariable(&_numbers, name, value); }

    void PushEntityVar(data::EntityContextVariables variable, EntityHandle entity);
    void PopEntityVar(data::EntityContextVariables variable) { _entities.Pop(variable); }
    void SetEntityVar(data::EntityContextVariables variable, EntityHandle entity); // replaces the current value
    EntityHandle GetEntityVar(data::EntityContextVariables variable) const { return _entities.Get(variable); }

    template <class T>
    T* GetActiveEntityVar(data::EntityContextVariables variable) const
    {
        return _context.GetEntitySystem().GetActiveEntity<T>(GetEntityVar(variable));
    }

    void PushSkillVar(data::SkillContextVariables variable, SkillContextHandle skill);
    void PopSkillVar(data::SkillContextVariables variable) { _skills.Pop(variable); }
    SkillContextBase* GetActiveSkillVar(data::SkillContextVariables variable) const;

    // The variable "charges" stands for the charges of the skill.
    void PushFloatVar(std::string_view name, float value) { _numbers.Push(name, value); }
    void PopFloatVar(std::string_view name) { _numbers.Pop(name); }
    void CopySharedFloatVars(const ScriptValues& other) { _numbers.CopyShared(other._numbers); }
    void SetFloatVar(std::string_view name, float value);
    float GetFloatVar(std::string_view name) const; // 0 if it isn't bound

    // Return nullopt if the value can't be determined.
    std::optional<float> TryGetFloatValueEntry(const FloatValueEntry& value) const;
    std::optional<bool> TryGetBoolValueEntry(const BoolValueEntry& value) const;

    // Returns a variable of the hero that the skill acts for, or of the trait that the skill belongs to.
    std::optional<float> GetProfileVariable(const std::string& name) const;

    // Returns the effect that the script selects, which may depend on the hero.
    const StatusEffectDefinition* FindStatusEffect(const StatusEffectSelector& selector, EntityHandle hero) const;

  private:
    std::optional<float> GetFloatUnitState(const FloatValueEntry& value) const;
    bool GetBoolEntityState(const BoolValueEntry& value) const;
    std::optional<bool> GetBoolSkillState(const BoolValueEntry& value) const;
    std::optional<float> GetDistance(data::EntityContextVariables from, data::EntityContextVariables to) const;

    ISimContext& _context;
    const SkillData* _skillData = nullptr;
    SkillHandle _skill;
    ScriptVariables<data::EntityContextVariables, EntityHandle> _entities;
    ScriptVariables<data::SkillContextVariables, SkillContextHandle> _skills;
    ScriptVariables<std::string_view, float> _numbers;
};
} // namespace sim
