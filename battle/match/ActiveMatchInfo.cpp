#include "battle/match/ActiveMatchInfo.h"
#include "KeltoNetworking/game/matchrecords_generated.h"
#include "KeltoNetworking/match/records_generated.h"

namespace battle
{
LogFields ActiveMatchInfo::DescribeForLog() const
{
    return {{"game_address", MatchInfo->GameAddress}, {"session_id", MatchInfo->SessionId},
            {"match_id", MatchInfo->MatchId},         {"player_id", LocalPlayer.PlayerId},
            {"opponent_id", OpponentPlayer.PlayerId}, {"domain", "RemotePlayService"}};
}

void ActiveMatchInfo::SetAllPlayersLoaded()
{
    _allPlayersLoaded = true;
    _change.Tell();
}

void ActiveMatchInfo::CancelMatch(matchmsg::MatchCancelledReason reason)
{
    _cancelledReason = reason;
    _change.Tell();
}

void ActiveMatchInfo::PlayerLoggedIn(std::shared_ptr<const matchmsg::SimPlayerT> player)
{
    if (player->PlayerId == LocalPlayer.PlayerId)
        LocalPlayer.SimPlayer = std::move(player);
    else if (player->PlayerId == OpponentPlayer.PlayerId)
        OpponentPlayer.SimPlayer = std::move(player);
    else
        Logger::Error("Cannot mark player as logged in, id not matching local or opponent!", Owner::Default,
                      {{"id", player->PlayerId}});
}
} // namespace battle
