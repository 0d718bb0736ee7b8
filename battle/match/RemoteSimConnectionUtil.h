#pragma once
// Turns the end of a match, as its server tells it, into the simulation's own record.
namespace matchmsg
{
struct BattleEndMessageT; // with its log
}

namespace sim
{
struct BattleEndData;
}

namespace battle
{
struct RemoteSimConnectionUtil
{
    // A player whom the battle doesn't show stays without an id.
    static sim::BattleEndData ConvertBattleEndMsg(const matchmsg::BattleEndMessageT& message);
};
} // namespace battle
