#pragma once
// Why a hero is not deployed: one line in the log for each place that refuses it.
//
//     ReportPurchaseFailure(context, "CanPurchaseHero Player", {{"reason", "cannot afford cost"}});
#include "KeltoSimulation/Forward.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
void ReportPurchaseFailure(ISimContext& context, std::string place, const LogFields& more = {});
}
