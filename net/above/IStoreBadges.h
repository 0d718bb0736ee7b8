#pragma once
#include "ZorvikCore/Text.h"
#include <vector>

namespace net
{
// What this layer needs from the store service.
class IStoreBadges
{
  public:
    virtual ~IStoreBadges() = default;

    virtual void UpdateNotifiedStoreBadges(const std::vector<Text>& offerIds, const Text& nextNotifyTime) = 0;
};
} // namespace net
