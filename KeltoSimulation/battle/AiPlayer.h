#pragma once
// A side that the computer plays, by a logic of the game data.
#include "KeltoSimulation/battle/Player.h"

namespace sim
{
class AiPlayer : public Player
{
  public:
    AiPlayer(ISimContext& context, PlayerSetup setup, std::string_view logicId);
};
} // namespace sim
