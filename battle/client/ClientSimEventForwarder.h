#pragma once
#include "SimUpdateDataTypes/records_generated.h"

namespace battle
{
// Fires the events of battle/client/ClientSimEvents.h for what a frame brings.
void ForwardEvents(const frames::SimUpdateFrameT& frame);
} // namespace battle
