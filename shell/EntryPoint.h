#pragma once
// The start of one run of the game, the same for the program, for the tool that draws pictures, and for tests; and what
// becomes of it:
//
//     EntryPoint::InstallServices(*engine);                          // what all steps of the start may use
//     const TaskResult result = co_await EntryPoint::RunAllPhases(); // for programs that show nothing meanwhile
//
//     EntryPoint::RestartGame();                       // begins anew in the same window, when this frame is over
//     overlays->ShowErrorDialog("title", "body", &EntryPoint::RestartGameCallback);
//     EntryPoint::QuitApplication();
#include "toolkit/StartupManager.h"

namespace engine
{
class Engine;
}

// Keeps all listeners when the services go. Its owner shares it anew for each run.
class LastingEvents : public EventManager
{
  public:
    void OnDestroy() override {}
};

class EntryPoint
{
  public:
    // Where the platform is, for programs that bring their own: settings may name another.
    static inline std::string (*LocalPlatform)() = nullptr;

    static void InstallServices(engine::Engine& engine);
    static Task<TaskResult> RunAllPhases(); // up to the first failure

    // The first phase, behind the splash. False when the player has been told why the game can't go on.
    static Task<bool> Boot();

    static void RestartGame(bool wasError = false);
    static Task<> RestartGameCallback(); // for buttons
    static bool IsRestartAskedFor();
    // Between two frames: ends this run, but for the engine with its window and parts. The parts go on listening, so
    // events must outlive the run (LastingEvents). Then begin with InstallServices.
    static void EndRun(engine::Engine& engine);

    static void QuitApplication();
    static bool IsQuitting();

    // Of this run of the program.
    static bool IsFirstLoad();                // no build has run on this device before
    static bool IsFirstLoadSinceUpdate();     // this build hasn't
    static bool LostFocus();                  // once at least
    static std::string GetLoadingSessionId(); // another one after a restart

    // What every line of the log collection says about this game and its player, as far as it is known.
    static void DescribeLog();
    // Tells installations apart. With the id itself one could log in.
    static std::string GetInstallIdForReports();
};
