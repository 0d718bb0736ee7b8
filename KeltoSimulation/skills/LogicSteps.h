#pragma once
// What each kind of step of an ability script does.
#include "KeltoRules/SkillSteps.h"
#include "KeltoSimulation/Forward.h"

namespace sim
{
// Runs the steps in their order. A step without a target does nothing; wrong data are logged.
void RunLogicSteps(const LogicSequence& steps, SkillContextBase& skill, ISimContext& context);
} // namespace sim
