#pragma once
// Every program linked with this uses the servers on this machine, unless its settings name others. It plays as the
// sample's player, or as this device's own:
//
//     LocalServers::UsesSamplePlayer = false;      // before the start
namespace LocalServers
{
inline bool UsesSamplePlayer = true;
}
