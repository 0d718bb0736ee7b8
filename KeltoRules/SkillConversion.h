#pragma once
// Converts the scripts in the game data to skills. The scripts were validated when they were loaded.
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
