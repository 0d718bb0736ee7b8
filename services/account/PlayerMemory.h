#pragma once
// What this device remembers of its player, such as what he has seen today. It is forgotten when somebody else plays
// here.
//
//     static const PlayerMemory visited{"codex_visited"};
//     visited.Set("true"); // written at once
//     visited.Text() == "true"
//
//     static const PlayerMemory levels{"last_level_"}; // how the keys of several preferences begin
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
    static void BelongTo(const std::string& accountId); // from now on

  private:
    const char* const _key;
};
