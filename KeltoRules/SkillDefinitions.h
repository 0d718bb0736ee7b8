#pragma once
// Where the rules and the battle look skills up by the address of their script.
//
//     if (const ActionData* attack = skills.GetActionData(hero.AutoAttack)) ...
//
// An empty address names no skill. An unknown one, and one of the other kind, is logged.
#include "KeltoRules/SkillData.h"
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
} // namespace sim
