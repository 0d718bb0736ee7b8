#pragma once
#include "ZorvikCore/Flow.h"
#include "net/Records.h"
#include <optional>
#include <string>

namespace gamemsg
{
struct RewardT;
}

// The info panel of a level: a component at the root of the template "panel-level_info".
class ILevelInfo
{
  public:
    virtual ~ILevelInfo() = default;
    virtual Task<> ShowAsync(std::string levelId, std::optional<net::Records<gamemsg::RewardT>> rewards) = 0;
};
