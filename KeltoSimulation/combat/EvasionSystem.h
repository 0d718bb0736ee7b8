#pragma once
// Decides whether a unit dodges a hit: all of it, not just its damage or its stun.
//
// If a roll of `PercentEvasion` succeeds, the unit also evades everything else that the same execution of the action
// does to it in that moment.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/Handles.h"
#include "KeltoSimulation/Forward.h"
#include <vector>

namespace sim
{
class EvasionSystem
{
  public:
    explicit EvasionSystem(ISimContext& context) : _context(context) {}

    bool TryEvade(EntityHandle target, SkillContextHandle action, data::LogicStepTypes step);

  private:
    struct Evasion
    {
        EntityHandle unit;
        SkillContextHandle action;
        double time;
    };

    ISimContext& _context;
    std::vector<Evasion> _evasions; // recent evasions that still apply
};
} // namespace sim
