#pragma once
// Logs why a hero is not deployed: each place that refuses him writes a line.
//
//     ReportPurchaseFailure(context, "CanPurchaseHero Player", {{"reason", "cannot afford cost"}});
#include "KeltoSimulation/Forward.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
void ReportPurchaseFailure(ISimContext& context, std::string place, const LogFields& more = {});
}
