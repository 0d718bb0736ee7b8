#pragma once
// Looks up skills by the address of their script, for the rules and the battle.
//
//     const SkillDefinitionLibrary skills(gameData.GetResource<SO_SkillScripts>());
//     if (const ActionData* attack = skills.GetActionData(hero.AutoAttack)) ...
//
// An empty address means no skill. An unknown address, or that of a skill of the other kind, is logged.
#include "KeltoGameDataTypes/Families.h"
#include "KeltoRules/SkillData.h"
#include <map>
#include <string_view>

namespace sim
{
class ISkillDefinitionProvider
{
  public:
    virtual ~ISkillDefinitionProvider() = default;
    virtual const ActionData* GetActionData(std::string_view address) const = 0;
    virtual const PassiveData* GetPassiveData(std::string_view address) const = 0;
};

// All skills of the game data. Battles may share one: it never changes.
class SkillDefinitionLibrary : public ISkillDefinitionProvider
{
  public:
    explicit SkillDefinitionLibrary(const SO_SkillScripts* scripts); // nullptr: no skills

    const SkillData* GetSkillData(std::string_view address) const; // finds skills of either kind
    const ActionData* GetActionData(std::string_view address) const override;
    const PassiveData* GetPassiveData(std::string_view address) const override;

  private:
    using Skill = std::variant<ActionData, PassiveData>;

    const Skill* Find(std::string_view address) const;
    template <class T>
    const T* FindOfKind(std::string_view address) const;

    std::map<std::string, Skill, std::less<>> _skillData;
};
} // namespace sim
