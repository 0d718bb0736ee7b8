#pragma once
// The ability scripts: actions, which units perform, and passives, which respond to events.
//
//     if (const data::ActionSkillScriptT* attack = scripts->GetActionScript(hero.AutoAttack)) ...
//
// Readers needn't validate a script: its member records are present, its steps are within their lists, and no step
// contains itself. Invalid scripts are logged and left out when the file is loaded.
#include "KeltoGameDataTypes/Families.h"

namespace data
{
struct ActionSkillScriptT;
struct PassiveSkillScriptT;
} // namespace data

class SO_SkillScripts : data::FileBytes
{
  public:
    explicit SO_SkillScripts(std::string&& file); // throws std::runtime_error if the bytes aren't such a file

    const std::vector<std::string_view>& GetActionScriptKeys() const { return _actions.GetKeys(); }
    const data::ActionSkillScriptT* GetActionScript(std::string_view key) const { return _actions.GetItem(key); }

    const std::vector<std::string_view>& GetPassiveScriptKeys() const { return _passives.GetKeys(); }
    const data::PassiveSkillScriptT* GetPassiveScript(std::string_view key) const { return _passives.GetItem(key); }

  private:
    data::ItemsByKey<data::PassiveSkillScriptT> _passives;
    data::ItemsByKey<data::ActionSkillScriptT> _actions;
};
