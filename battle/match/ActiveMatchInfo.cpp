#include "battle/match/ActiveMatchInfo.h"
#include "KeltoNetworking/match/records_generated.h"
#include "ZorvikCore/Logger.h"

namespace battle
{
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
