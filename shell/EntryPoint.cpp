#include "shell/EntryPoint.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/UniqueId.h"
#include "engine/assets/Assets.h"
#include "engine/device/Application.h"
#include "engine/device/Files.h"
#include "shell/Settings.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/DevicePerformanceCapabilities.h"
#include "toolkit/GameRunningService.h"
#include "toolkit/ResourceCache.h"
#include "toolkit/ZorvikInput.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ThemeService.h"

// Some are there already: tests have a log of their own, and events outlive a restart.
template <class T>
static void Install()
{
    if (!ServicesManager::Has<T>()) ServicesManager::Set<T>(Make<T>());
}

void EntryPoint::InstallServices(engine::Engine& engine)
{
    const Settings& settings = Settings::Current();
    GameDataService::SetFolders({.Persistent = settings.DataFolder, .KeepsLoaded = true});
    auto& folders = engine.Part<engine::Folders>();
    folders.builtIn = settings.AssetFolder;
    folders.writable = settings.DataFolder;
    folders.keys = settings.KeyFolder;
    engine.Part<engine::Device>().facts = settings.Device;
    engine.Part<engine::Assets>().AddFolder(settings.AssetFolder);
    engine.Part<AppLoopEventSource>();

    Install<EventManager>();
    Install<Logger>();
    Install<GameRunningService>();
    Install<TimeService>();
    Install<ZorvikInput>();
    Install<DevicePerformanceCapabilities>();
    Install<ResourceCache>();
    Install<ThemeService>();
    Install<TagRegistry>();
}

namespace
{
// It outlives a restart.
struct
{
    bool isFirstLoad = false, isFirstLoadSinceUpdate = false, lostFocus = false, isQuitting = false;
    bool isRestartAskedFor = false;
    std::string loadingSessionId;
} theRun;
} // namespace

void EntryPoint::RestartGame(bool)
{
    theRun.isRestartAskedFor = true;
}

Task<> EntryPoint::RestartGameCallback()
{
    RestartGame();
    return DoneTask();
}

bool EntryPoint::IsRestartAskedFor()
{
    return theRun.isRestartAskedFor;
}

void EntryPoint::QuitApplication()
{
    engine::QuitRequested::Fire();
    theRun.isQuitting = true;
}

bool EntryPoint::IsQuitting()
{
    return theRun.isQuitting;
}

bool EntryPoint::IsFirstLoad()
{
    return theRun.isFirstLoad;
}

bool EntryPoint::IsFirstLoadSinceUpdate()
{
    return theRun.isFirstLoadSinceUpdate;
}

bool EntryPoint::LostFocus()
{
    return theRun.lostFocus;
}

std::string EntryPoint::GetLoadingSessionId()
{
    if (theRun.loadingSessionId.empty()) theRun.loadingSessionId = UniqueId::NewRandom();
    return theRun.loadingSessionId;
}

Task<TaskResult> EntryPoint::RunAllPhases()
{
    TaskResult result;
    for (const char* phase : {"boot", "login", "systems", "preload"})
        if (result.success) result = co_await StartupManager::RunPhase(phase);
    co_return result;
}
