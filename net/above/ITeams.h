#pragma once
#include <optional>
#include <string>

namespace net
{
// The hero service.
class ITeams
{
  public:
    virtual ~ITeams() = default;

    virtual std::optional<int> GetTeamSlot(const std::string& teamId) const = 0; // nothing for an unknown team
};
} // namespace net
