#pragma once
// What this device remembers about its player, such as what was seen today. Deleted when another player logs in here.
//
//     static const PlayerMemory visited{"codex_visited"};
//     visited.Set("true"); // written at once
//     visited.Text() == "true"
//
//     static const PlayerMemory levels{"last_level_"}; // the prefix of several keys
//     PlayerMemory::Preferences().Set("last_level_played", level);
#include <optional>
#include <string>

namespace engine
{
class Preferences;
}

class PlayerMemory
{
  public:
    explicit PlayerMemory(const char* key);

    std::optional<std::string> Text() const;
    void Set(const std::string& text) const;

    static engine::Preferences& Preferences();
    static void BelongTo(const std::string& accountId); // deletes everything if it was another player's

  private:
    const char* const _key;
};
