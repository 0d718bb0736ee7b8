#pragma once
// Runs the steps of ability scripts.
#include "KeltoRules/SkillSteps.h"
#include "KeltoSimulation/Forward.h"

namespace sim
{
// Runs the steps in order. A step whose target is gone does nothing; invalid data is logged.
void RunLogicSteps(const LogicSequence& steps, SkillContextBase& skill, ISimContext& context);
} // namespace sim
