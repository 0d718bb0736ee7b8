#pragma once
#include "ZorvikCore/Event.h"

// The average round-trip time to the match server.
struct RemoteSimPingUpdated : Event<RemoteSimPingUpdated, int /*milliseconds*/>
{
};
