#pragma once
// Logs why a hero isn't deployed: each check that refuses it writes a line.
//
//     ReportPurchaseFailure(context, "CanPurchaseHero Player", {{"reason", "cannot afford cost"}});
#include "KeltoSimulation/Forward.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
void ReportPurchaseFailure(ISimContext& context, std::string place, const LogFields& more = {});
}
