#pragma once
#include "ZorvikCore/Services.h"

// Registered for as long as the game runs. Code that may still be called after a shutdown or during a restart asks for
// this service and stops when it isn't there.
class GameRunningService : public Service
{
};
