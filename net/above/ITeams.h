#pragma once
#include <optional>
#include <string>

namespace net
{
// What this layer needs from the hero service.
class ITeams
{
  public:
    virtual ~ITeams() = default;

    virtual std::optional<int> GetTeamSlot(const std::string& teamId) const = 0; // nullopt for an unknown team
};
} // namespace net
