#pragma once
// What this device remembers of its player, such as what he has seen today. It is forgotten when somebody else plays
// here.
//
//     static const PlayerMemory seen{"calendar_seen_time"}; // a key of the preferences, or how several begin
#include <string>

struct PlayerMemory
{
    explicit PlayerMemory(const char* keys);

    static void BelongTo(const std::string& accountId); // from now on
};
