#pragma once
// What each kind of step of an ability script does.
#include "KeltoRules/SkillSteps.h"
#include "KeltoSimulation/Forward.h"

namespace sim
{
// In their order. A step that lacks whom it would work on does nothing; what is wrong with the data is logged.
void RunLogicSteps(const LogicSequence& steps, SkillContextBase& skill, ISimContext& context);
} // namespace sim
