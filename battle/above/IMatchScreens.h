#pragma once
#include "KeltoRules/BattleLog.h"
#include "ZorvikCore/Flow.h"
#include <memory>

namespace gamemsg
{
struct EndBattleResponseT; // KeltoNetworking/game/battles_generated.h
}

namespace battle
{
struct ActiveMatchInfo; // battle/match/ActiveMatchInfo.h

struct MatchResult
{
    std::shared_ptr<const ActiveMatchInfo> match; // null for a battle on this device
    bool isVictory = false;
    sim::BattleLog log;
    std::shared_ptr<const gamemsg::EndBattleResponseT> response; // contains the rewards of a battle on this device
};

// The screens that players see before and after a match.
class IMatchScreens
{
  public:
    virtual ~IMatchScreens() = default;

    virtual Task<> PreloadVersus() = 0;
    virtual Task<> ShowVersus(std::shared_ptr<const ActiveMatchInfo> match) = 0; // ends when it covers the screen
    virtual Task<> ShowGameOver(MatchResult result) = 0;

    // Call this when the player leaves the match for good before its end, so that the opponent needn't wait.
    virtual void Leave(const ActiveMatchInfo& match) = 0;
};
} // namespace battle
