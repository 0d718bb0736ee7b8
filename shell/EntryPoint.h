#pragma once
// The start of one run of the game, the same for the program, for the tool that draws pictures, and for tests:
//
//     EntryPoint::InstallServices(*engine);                            // what all steps of the start may use
//     const TaskResult result = co_await StartupManager::RunPhase("boot");
//
//     const TaskResult result = co_await EntryPoint::RunAllPhases(); // for who has nothing to show meanwhile
#include "engine/scene/Engine.h"
#include "toolkit/StartupManager.h"

class EntryPoint
{
  public:
    static void InstallServices(engine::Engine& engine);
    static Task<TaskResult> RunAllPhases(); // up to the first failure
};
