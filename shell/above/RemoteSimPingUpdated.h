#pragma once
#include "ZorvikCore/Event.h"

// How long a message to the match's server and back takes, on average.
struct RemoteSimPingUpdated : Event<RemoteSimPingUpdated, int /*milliseconds*/>
{
};
