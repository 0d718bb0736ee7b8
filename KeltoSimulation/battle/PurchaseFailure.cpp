#include "KeltoSimulation/battle/PurchaseFailure.h"
#include "KeltoRules/BattleEnums.h"
#include "KeltoSimulation/ISimContext.h"
#include "ZorvikCore/Reflect.h"

namespace sim
{
REFLECT_ENUM(AutoState, NotRunning, RecordingOnly, AutoplayActive, AutoplayActiveAndDiverged)

void ReportPurchaseFailure(ISimContext& context, std::string place, const LogFields& more)
{
    LogFields fields{{"auto", ToText(context.GetAutoState())}, {"pos", std::move(place)}};
    fields.insert(fields.end(), more.begin(), more.end());
    Logger::Error("Hero Purchase Failed", Owner::Tag10, fields);
}
} // namespace sim
