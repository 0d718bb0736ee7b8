#pragma once
// Makes skills of the scripts in the game data, which have been checked when they were loaded.
#include "KeltoRules/SkillData.h"

namespace data
{
struct ActionSkillScriptT;
struct PassiveSkillScriptT;
} // namespace data

namespace sim
{
ActionData ConvertScript(const data::ActionSkillScriptT& script);
PassiveData ConvertScript(const data::PassiveSkillScriptT& script);
} // namespace sim
