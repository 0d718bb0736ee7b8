#pragma once
// The start of one run of the game, the same for the program, for the tool that draws pictures, and for tests; and what
// becomes of it:
//
//     EntryPoint::InstallServices(*engine);                          // what all steps of the start may use
//     const TaskResult result = co_await EntryPoint::RunAllPhases(); // for who has nothing to show meanwhile
//
//     EntryPoint::RestartGame();                        // begins anew in the same window, when this frame is over
//     overlays->ShowErrorDialog("title", "body", &EntryPoint::RestartGameCallback);
//     EntryPoint::QuitApplication();
#include "engine/scene/Engine.h"
#include "toolkit/StartupManager.h"

class EntryPoint
{
  public:
    static void InstallServices(engine::Engine& engine);
    static Task<TaskResult> RunAllPhases(); // up to the first failure

    // The program does what is asked for here between two frames.
    static void RestartGame(bool wasError = false);
    static Task<> RestartGameCallback(); // for buttons
    static bool IsRestartAskedFor();
    static void QuitApplication();
    static bool IsQuitting();

    // Of this run of the program.
    static bool IsFirstLoad();                // no build has run on this device before
    static bool IsFirstLoadSinceUpdate();     // this one hasn't
    static bool LostFocus();                  // once at least
    static std::string GetLoadingSessionId(); // another one after a restart
};
