#include "KeltoSimulation/frames/PlayerStateCollector.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/frames/Collecting.h"

namespace sim
{
void PlayerStateCollector::Collect(frames::SimUpdateFrameT& frame)
{
    const auto& players = _context.GetSimController().GetPlayers();
    _known.resize(players.size(), {{}, -1, -1, -1, -1, -1, -1, -1}); // -1, so that a new player's zeros are sent too
    for (std::size_t i = 0; i < players.size(); i++)
    {
        Player& player = *players[i];
        const CombatCurrency& currency = player.GetCurrency();
        const frames::PlayerFrameStateT now{.PlayerHandle = player.GetPlayerHandle(),
                                            .NextDeploymentPointPercent = currency.PercentProgressToNextCurrencyTick(),
                                            .DeploymentPoints = currency.GetCurrentCurrency(),
                                            .Health = player.GetHealth(),
                                            .DeployCap = player.GetDeploymentCap(),
                                            .SendMoreCharges = currency.GetSendMoreCharges(),
                                            .SendMoreCount = player.GetSendMoreCount(),
                                            .NextSendMoreChargePercent =
                                                currency.PercentProgressToNextSendMoreCharge()};
        const frames::PlayerFrameStateT before = std::exchange(_known[i], now);
        Changes changes;
        const frames::PlayerFrameStateT changed{
            .PlayerHandle = now.PlayerHandle,
            .NextDeploymentPointPercent = changes(now.NextDeploymentPointPercent, before.NextDeploymentPointPercent),
            .DeploymentPoints = changes(now.DeploymentPoints, before.DeploymentPoints),
            .Health = changes(now.Health, before.Health),
            .DeployCap = changes(now.DeployCap, before.DeployCap),
            .SendMoreCharges = changes(now.SendMoreCharges, before.SendMoreCharges),
            .SendMoreCount = changes(now.SendMoreCount, before.SendMoreCount),
            .NextSendMoreChargePercent = changes(now.NextSendMoreChargePercent, before.NextSendMoreChargePercent)};
        if (changes.Any()) frame.PlayerFrameStateItems.Add() = changed;
    }
}
} // namespace sim
