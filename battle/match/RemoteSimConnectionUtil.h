#pragma once
// Converts the end of a match, as sent by its server, into the simulation's own record.
namespace matchmsg
{
struct BattleEndMessageT; // contains the battle's log
}

namespace sim
{
struct BattleEndData;
}

namespace battle
{
struct RemoteSimConnectionUtil
{
    // A player without a view in this battle gets an empty id.
    static sim::BattleEndData ConvertBattleEndMsg(const matchmsg::BattleEndMessageT& message);
};
} // namespace battle
