#pragma once
// What this device remembers of its player, such as what he has seen today. It is forgotten when somebody else plays
// here.
//
//     static const PlayerMemory seen{"calendar_seen_time"}; // a key of the preferences, or how several begin
//     PlayerMemory::Preferences().Set("calendar_seen_time", now);
#include <string>

namespace engine
{
class Preferences;
}

struct PlayerMemory
{
    explicit PlayerMemory(const char* keys);

    static engine::Preferences& Preferences();
    static void BelongTo(const std::string& accountId); // from now on
};
