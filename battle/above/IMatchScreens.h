#pragma once
#include "ZorvikCore/Flow.h"
#include <memory>

namespace battle
{
struct ActiveMatchInfo; // battle/match/ActiveMatchInfo.h

// What players see before and after a match.
class IMatchScreens
{
  public:
    virtual ~IMatchScreens() = default;

    virtual Task<> PreloadVersus() = 0;
    virtual Task<> ShowVersus(std::shared_ptr<const ActiveMatchInfo> match) = 0; // ends when it covers the screen
    virtual Task<> ShowGameOver(std::shared_ptr<const ActiveMatchInfo> match, bool isVictory) = 0;
};
} // namespace battle
