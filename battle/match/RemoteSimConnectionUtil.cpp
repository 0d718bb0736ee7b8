#include "battle/match/RemoteSimConnectionUtil.h"
#include "KeltoNetworking/match/messages_generated.h"
#include "KeltoRules/BattleMessages.h"
#include "KeltoSimulation/battle/BattleRecorder.h"
#include "ZorvikCore/Logger.h"
#include "battle/visuals/SimViewService.h"

namespace battle
{
static std::string IdOf(sim::PlayerHandle handle)
{
    const auto* view = ServicesManager::Get<SimViewService>();
    if (const PlayerView* player = view ? view->TryGetPlayerViewFromHandle(handle) : nullptr) return player->PlayerId();
    Logger::Error("Failed to find player view for handle", Owner::Tag10);
    return {};
}

sim::BattleEndData RemoteSimConnectionUtil::ConvertBattleEndMsg(const matchmsg::BattleEndMessageT& message)
{
    return {.battleLog = sim::BuildBattleLogFromNetMessage(*message.Log, &IdOf)};
}
} // namespace battle
