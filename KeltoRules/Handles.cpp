#include "KeltoRules/Handles.h"
#include "ZorvikCore/Logger.h"

void sim::ReportUnsetHandle()
{
    Logger::Error("A handle should never be used in its default state", Owner::Tag10);
}
