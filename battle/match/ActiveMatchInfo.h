#pragma once
// The current match: its players, and how far it has come.
//
//     while (!match->AllPlayersLoaded() && !match->IsMatchCancelled()) co_await match->Changed();
#include "ZorvikCore/Change.h"
#include "ZorvikCore/Logger.h"
#include <memory>
#include <optional>
#include <string>

namespace gamemsg
{
struct MatchInfoT;        // KeltoNetworking/game/matchrecords_generated.h
struct PlayerLookupInfoT; // KeltoNetworking/game/players_generated.h
} // namespace gamemsg

namespace matchmsg
{
struct SimPlayerT; // KeltoNetworking/match/records_generated.h
enum class MatchCancelledReason : std::int8_t;
} // namespace matchmsg

namespace battle
{
struct ActiveMatchPlayerInfo
{
    std::string PlayerId;                                         // id of a human player or an AI
    std::shared_ptr<const gamemsg::PlayerLookupInfoT> LookupInfo; // null for an AI
    bool IsAi = false;
    std::shared_ptr<const matchmsg::SimPlayerT> SimPlayer; // null until the player has logged in to the match
};

struct ActiveMatchInfo
{
    std::shared_ptr<const gamemsg::MatchInfoT> MatchInfo;
    ActiveMatchPlayerInfo LocalPlayer, OpponentPlayer;

    bool AllPlayersLoaded() const { return _allPlayersLoaded; }
    void SetAllPlayersLoaded();

    std::optional<matchmsg::MatchCancelledReason> IsMatchCancelled() const { return _cancelledReason; }
    void CancelMatch(matchmsg::MatchCancelledReason reason);
    Task<> Changed() const { return _change.Next(); } // ends when all players have loaded, or the match is cancelled

    LogFields DescribeForLog() const;
    void PlayerLoggedIn(std::shared_ptr<const matchmsg::SimPlayerT> player); // unknown players are only logged

  private:
    bool _allPlayersLoaded = false;
    std::optional<matchmsg::MatchCancelledReason> _cancelledReason;
    mutable Change _change;
};
} // namespace battle
