// Debug commands that belong to no particular part of the game.
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/MainLoop.h"
#include "toolkit/screens/ScreenDirector.h"

static Task<> ShowSpinner()
{
    const auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
    co_await Delay(5);
}

static const DebugCommand showSpinner{"Show loading spinner",
                                      "Covers the screen for five seconds, as a slow answer does", &ShowSpinner};
