#include "shell/PreloadAssetsBackgroundService.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/presentation_generated.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Logger.h"
#include "engine/draw/Sprite.h"
#include "services/campaigns/WorldService.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/StartupManager.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/ThemeService.h"

using data::PreloadType;

static int WeightOf(const data::PreloadDataT& row)
{
    return std::max(1, row.LoadingWeight);
}

PreloadAssetsBackgroundService::PreloadAssetsBackgroundService(bool isFirstLevel) : _isFirstLevel(isFirstLevel)
{
    if (const auto* rows = AllRows<SO_PreloadData>())
        for (const auto& row : *rows)
            if (isFirstLevel ? row.FirstLevel : row.AfterFirstLevel)
            {
                _rows.push_back(&row);
                _loadingWeight += WeightOf(row);
            }
    Preload().Forget();
}

void PreloadAssetsBackgroundService::Tell(const char* what, const char* status) const
{
    if (auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>())
        telemetry->Send_preload(_isFirstLevel, what, status);
}

static Task<> PreloadTheme(std::string id)
{
    return The<ThemeService>().PreloadThemeAssets(std::move(id));
}

static Task<> CacheScreen(std::string id)
{
    return The<ScreenDirector>().CacheScreen(std::move(id));
}

static Task<> CacheDialog(std::string id)
{
    return The<ScreenDirector>().CacheDialog(std::move(id));
}

static Task<> LoadPicture(std::string id)
{
    co_await LoadToGroup<engine::Sprite>(std::move(id), "loading_screens");
}

Task<> PreloadAssetsBackgroundService::Preload()
{
    const double start = Clock::Seconds();
    try
    {
        Tell("inline-sprites", "start");
        co_await The<ThemeService>().LoadInlineSprites();
        Tell("inline-sprites", "finish");
        _weightLoaded++;
        co_await LoadAll(PreloadType::Theme, "themes", &PreloadTheme, 5);
        co_await LoadAll(PreloadType::Screen, "screens", &CacheScreen, 6);
        co_await LoadAll(PreloadType::Dialog, "dialogs", &CacheDialog, 7);
        co_await LoadAll(PreloadType::LoadingScreen, "loading_screens", &LoadPicture, 8);
    }
    catch (const std::exception&)
    {
        // The game continues, and loads the rest when it is needed.
        Logger::Exception(std::current_exception(), "Error during preloading assets", Owner::Tag10,
                          {{"location", std::to_string(_location)}});
    }
    Logger::Info("Preloading assets took " + std::to_string(Clock::Seconds() - start) + " seconds", Owner::Tag10, {},
                 ReportingMethod::LocalOnly);
    _weightLoaded = _loadingWeight;
    _finished.Set();
}

// Loads all rows of a type in parallel.
Task<> PreloadAssetsBackgroundService::LoadAll(PreloadType type, const char* name, Load load, int location)
{
    _location = location * 100;
    Tell(name, "start");
    std::vector<Task<>> loads;
    for (const auto* row : _rows)
        if (row->Type == type)
        {
            loads.push_back(Count(load(row->Id), WeightOf(*row)));
            _location++;
        }
    _location = location;
    co_await WhenAll(std::move(loads));
    Tell(name, "finish");
}

// Counts a load as done when it ends, even if it failed: that has already been logged.
Task<> PreloadAssetsBackgroundService::Count(Task<> load, int weight)
{
    co_await WhenAny(load);
    _weightLoaded += weight;
}

// --- Preloading starts while the player's services start, and the last phase waits for it.

static Task<TaskResult> StartPreloading()
{
    if (ServicesManager::Has<PreloadAssetsBackgroundService>())
        ServicesManager::Delete<PreloadAssetsBackgroundService>(); // of the previous player
    ServicesManager::Set<PreloadAssetsBackgroundService>(
        Make<PreloadAssetsBackgroundService>(!WorldService::IsFirstLevelCompleted()));
    return DoneTask(TaskResult::Success());
}

static Task<TaskResult> WaitForPreloading()
{
    co_await The<PreloadAssetsBackgroundService>().Finished();
    co_return TaskResult::Success();
}

static int ShareOfPreloading()
{
    const auto* preload = ServicesManager::Get<PreloadAssetsBackgroundService>();
    return preload ? 20 * preload->LoadingWeightCompleted() / preload->LoadingWeight() : 0;
}

static const StartStep start{
    "asset-background-download-task", &StartPreloading, {.after = {"systems", "WorldService-server"}}};
static const StartStep wait{
    "PreloadAssets", &WaitForPreloading, {.after = {"preload"}, .weight = 20, .completed = &ShareOfPreloading}};
