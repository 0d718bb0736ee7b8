#pragma once
#include "SimUpdateDataTypes/records_generated.h"

namespace battle
{
// Fires an event of battle/client/ClientSimEvents.h for each record in the frame that has one.
void ForwardEvents(const frames::SimUpdateFrameT& frame);
} // namespace battle
