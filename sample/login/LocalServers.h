#pragma once
// The servers on this machine answer for each program that is linked with this, unless its settings name others. On
// them plays the sample's player, or whoever uses this device:
//
//     LocalServers::UsesSamplePlayer = false;      // before the start
namespace LocalServers
{
inline bool UsesSamplePlayer = true;
}
