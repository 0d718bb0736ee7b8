#include "battle/match/Matchmaking.h"

namespace battle
{
Task<> Matchmaking::InitPreferredRegion()
{
    return DoneTask();
}

Task<Matchmaking::PingResult> Matchmaking::TryPingMultiplayerServer(MultiplayerRegions, int)
{
    return DoneTask(PingResult());
}
} // namespace battle
