#pragma once
// What remains of a battle when it is over.
#include "KeltoRules/BattleLog.h"

namespace sim
{
struct BattleEndData
{
    BattleLog battleLog;
};
} // namespace sim
