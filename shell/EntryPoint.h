#pragma once
// Starts a run of the game, in the same way for the program, the tool that renders pictures, and tests; restarts and
// quits it:
//
//     EntryPoint::InstallServices(*engine);                          // what all startup steps may use
//     const TaskResult result = co_await EntryPoint::RunAllPhases(); // for programs that show nothing meanwhile
//
//     EntryPoint::RestartGame();                       // restarts in the same window, after this frame
//     overlays->ShowErrorDialog("title", "body", &EntryPoint::RestartGameCallback);
//     EntryPoint::QuitApplication();
#include "toolkit/StartupManager.h"

namespace engine
{
class Engine;
}

// An event manager that keeps its listeners when the services are destroyed. Its owner shares it again for each run.
class LastingEvents : public EventManager
{
  public:
    void OnDestroy() override {}
};

class EntryPoint
{
  public:
    // Finds the platform's address, in programs with servers of their own; the settings may still name another.
    static inline std::string (*LocalPlatform)() = nullptr;

    static void InstallServices(engine::Engine& engine);
    static Task<TaskResult> RunAllPhases(); // up to the first failure

    // Runs the first phase behind the splash. Returns false if the game can't continue; the player has been told why.
    static Task<bool> Boot();

    static void RestartGame(bool wasError = false);
    static Task<> RestartGameCallback(); // for buttons
    static bool IsRestartAskedFor();
    // Ends this run, except for the engine with its window and parts. Call it between two frames. The parts keep
    // listening, so events must outlive the run (LastingEvents). Start the next run with InstallServices.
    static void EndRun(engine::Engine& engine);

    static void QuitApplication();
    static bool IsQuitting();

    // About this run of the program.
    static bool IsFirstLoad();                // no build has run on this device before
    static bool IsFirstLoadSinceUpdate();     // this build hasn't
    static bool LostFocus();                  // at least once
    static std::string GetLoadingSessionId(); // a new one after a restart

    // Sets what every line of the log collection says about this game and its player, as far as it is known.
    static void DescribeLog();
    // Returns an id that distinguishes installations. The install id itself isn't reported: it is enough to log in.
    static std::string GetInstallIdForReports();
};
