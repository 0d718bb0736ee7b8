// Startup steps for what everything else depends on: files, the interface, texts, game data, sound.
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/IPManager.h"
#include "ZorvikCore/Loggly.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/input/Input.h"
#include "engine/ui/Pointers.h"
#include "net/PlayerLaunch.h"
#include "net/ServerCommunicator.h"
#include "services/GameDefs.h"
#include "shell/AudioManager.h"
#include "shell/BuiltInLocalization.h"
#include "shell/ContentDownloadService.h"
#include "shell/EntryPoint.h"
#include "shell/OverlayManager.h"
#include "shell/Settings.h"
#include "toolkit/GameDataTexts.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/DragThresholdScaler.h"
#include <cmath>
#include <filesystem>
#include <fstream>

using engine::Engine;

// Creates a folder. Throws if the game can't write into it.
static void PrepareFolder(const std::filesystem::path& folder)
{
    std::filesystem::create_directories(folder);
    const auto trial = folder / "trial";
    if (!(std::ofstream(trial) << "1" << std::flush)) throw std::runtime_error("nothing can be written there");
    std::filesystem::remove(trial);
}

static Task<TaskResult> PrepareDataFolder()
{
    const std::string folder = Settings::Current().DataFolder;
    if (folder.empty()) co_return TaskResult::Success(); // a test, or a tool that stores nothing
    try
    {
        co_await RunOnPool([folder] { PrepareFolder(folder); });
        co_return TaskResult::Success();
    }
    catch (const std::exception& error)
    {
        // If the disk is only full, the player is asked to free space as soon as the game can show texts.
        if (Engine::Current()->Part<engine::Device>().FreeDiskMegabytes() == 0) co_return TaskResult::Success();
        co_return TaskResult::Failure(folder + ": " + error.what(), TaskResult::criticalAsset);
    }
}

static const char* Reachability()
{
    const bool hasAddress = !IPManager::GetIP(AddressFamily::IPv4).Str().empty();
    return hasAddress ? "ReachableViaLocalAreaNetwork" : "NotReachable";
}

static void ReportLastRun()
{
    using enum net::NetworkIssueStatus;
    const net::NetworkIssueStatus issue = net::ServerCommunicator::GetLastSessionNetworkingIssueStatus();
    if (issue != None)
        Logger::Warning("Network issue last session", Owner::Tag10,
                        {{"status", issue == Disconnected ? "Disconnected" : "DisconnectedWithRetry"}});
}

static Task<TaskResult> StartRemoteLog()
{
    const Settings& settings = Settings::Current();
    const bool isWanted = !settings.LogHost.empty() && !settings.LogToken.empty() && KeepsSecrets(settings.LogHost);
    if (isWanted && !Loggly::Instance())
    {
        const auto& facts = Engine::Current()->Part<engine::Device>().facts;
        Loggly::Init({.url = settings.LogHost + "/bulk/" + settings.LogToken + "/tag/kelto-client/",
                      .dataFolder = settings.DataFolder,
                      .deviceModel = facts.model,
                      .deviceId = facts.uniqueId,
                      .os = facts.system,
                      .internetReachability = &Reachability});
        Loggly::Instance()->SetThrottleActive(true);
        EntryPoint::DescribeLog();
        if (auto* logger = ServicesManager::Get<Logger>()) logger->AddLogger(std::make_shared<LogglyLogger>());
    }
    ReportLastRun();
    return DoneTask(TaskResult::Success());
}

static void OnScreenLoadFailed(const std::string&)
{
    The<OverlayManager>().ShowGenericErrorDialog();
}

static Task<TaskResult> LoadScreenDirector()
{
    auto* engine = Engine::Current();
    DragThresholdScaler::UpdateEventSystem(engine->Part<engine::Pointers>(),
                                           engine->Part<engine::Input>().DotsPerInch());
    auto director = Make<ScreenDirector>();
    if (!co_await director->Load()) co_return TaskResult::Failure("screenDirector", TaskResult::criticalAsset);
    director->DialogZMovementPerLayer = -300;
    director->DividerZOffset = 10;
    director->OnScreenLoadFailed = &OnScreenLoadFailed;
    ServicesManager::Set<ScreenDirector>(std::move(director));
    ServicesManager::Set<OverlayManager>(Make<OverlayManager>());
    co_return TaskResult::Success();
}

static data::Language PlayersLanguage()
{
    const int chosen = LocalizationService::GetPlayerLanguageChoice();
    return chosen < 0 ? LocalizationService::GetSystemLanguage() : static_cast<data::Language>(chosen);
}

static Task<TaskResult> SpeakWithBuiltInTexts()
{
    ServicesManager::Set<LocalizationService>(Make<LocalizationService>());
    const bool speaks = co_await BuiltInLocalizationInterface::Speak(PlayersLanguage());
    co_return speaks ? TaskResult::Success() : TaskResult::Failure("localization", TaskResult::criticalAsset);
}

static Task<TaskResult> ShowNetworkHealth()
{
    if (co_await The<OverlayManager>().ShowAsOverlay("network_health_overlay")) co_return TaskResult::Success();
    co_return TaskResult::Failure("network_health_overlay", TaskResult::criticalAsset);
}

// Waits for the content's address and catalog. Fails in an unsupported region, and during maintenance.
static Task<TaskResult> GetConfiguration()
{
    auto& content = The<ContentDownloadService>();
    while (true)
    {
        const int status = co_await net::PlayerLaunch::SendConfigRequest();
        if (status == 451) co_return TaskResult::Failure("region", TaskResult::unsupportedRegion);
        if (status == 423) co_return TaskResult::Failure("maintenance", TaskResult::maintenance);
        const bool isKnown = status / 100 == 2;
        if (!isKnown || !content.OnGotConfig(net::PlayerLaunch::GetCdnUrl()))
            co_await The<OverlayManager>().ShowDownloadFailed("missing cdn url");
        else if (co_await content.UpdateCatalog())
            co_return TaskResult::Success();
        else
            co_await The<OverlayManager>().ShowDownloadFailed("the catalog can't be updated");
    }
}

static Task<TaskResult> LoadGameData()
{
    const double start = Clock::Seconds();
    auto* gameData = ServicesManager::Set<GameDataService>(Make<GameDataService>());
    std::vector<Task<bool>> loads; // these run in parallel
    for (const data::Family* family : data::AllFamilies()) loads.push_back(gameData->LoadFamily(family, true));
    for (std::size_t i = 0; i < loads.size(); i++)
        if (!co_await loads[i])
        {
            GameDataService::ClearCache(); // the next attempt must not find a damaged copy again
            co_return TaskResult::Failure(std::string(data::AllFamilies()[i]->name), TaskResult::criticalAsset);
        }
    ServicesManager::Set<AbGameDataService>(Make<AbGameDataService>(*gameData));
    Logger::Info(Format("GameData loading time was {0} seconds.", std::round((Clock::Seconds() - start) * 1000) / 1000),
                 Owner::Tag10, {}, ReportingMethod::LocalOnly);
    co_return TaskResult::Success();
}

static Task<TaskResult> ApplyGameDefs()
{
    const SO_GameDefs& defs = SO_GameDefs::Current();
    The<ContentDownloadService>().SetSlowDownloadThreshold(defs.SlowDownloadThresholdInBytesPerSec);
    The<ScreenDirector>().SetLoadingCircleDelay(defs.LoadingSpinnerDelayInSecs);
    if (defs.ShowStartupOverlay) co_await The<OverlayManager>().ShowStartupOverlay();
    co_return TaskResult::Success();
}

// Lets the player decide whether to continue with too little space, or to free some.
static Task<TaskResult> CheckDiskSpace()
{
    const int required = SO_GameDefs::Current().RecommendedDiskSpaceInMb;
    bool wasLogged = false;
    while (true)
    {
        const int available = Engine::Current()->Part<engine::Device>().FreeDiskMegabytes();
        Logger::Info("DiskSpace " + std::to_string(available), Owner::Tag10, {}, ReportingMethod::LocalOnly);
        if (available >= required) co_return TaskResult::Success();
        if (!std::exchange(wasLogged, true))
            Logger::Info("low disk space", Owner::Tag10,
                         {{"availableMB", std::to_string(available)}, {"requiredMB", std::to_string(required)}});
        if (co_await The<OverlayManager>().ShowDiskSpaceWarning(available, required)) co_return TaskResult::Success();
        co_await Delay(1);
    }
}

static Task<TaskResult> StartAudio()
{
    ServicesManager::Set<AudioManager>(Make<AudioManager>());
    return DoneTask(TaskResult::Success());
}

static Task<TaskResult> SpeakWithGameData()
{
    The<LocalizationService>().SetTestMode(Engine::Current()->Part<engine::Preferences>().Has("DebugLocalization"));
    const bool speaks = co_await GameDataTexts::Speak(PlayersLanguage());
    co_return speaks ? TaskResult::Success() : TaskResult::Failure("localization", TaskResult::criticalAsset);
}

static const StartStep dataFolder{
    "DataFolder", &PrepareDataFolder, {.after = {"BuiltInLocalization"}}}; // these texts can say what is wrong
static const StartStep remoteLog{"RemoteLog", &StartRemoteLog, {.after = {"DataFolder"}}};
static const StartStep screenDirector{"ScreenDirector", &LoadScreenDirector, {.after = {"boot"}}};
static const StartStep builtInTexts{"BuiltInLocalization", &SpeakWithBuiltInTexts, {.after = {"ScreenDirector"}}};
static const StartStep networkHealth{"NetworkHealthOverlay", &ShowNetworkHealth, {.after = {"ScreenDirector"}}};
static const StartStep configuration{"DownloadGameData", &GetConfiguration, {.after = {"BuiltInLocalization"}}};
static const StartStep gameData{"GameData", &LoadGameData, {.after = {"DownloadGameData"}, .weight = 62}};
static const StartStep gameDefs{"ApplyGameDefs", &ApplyGameDefs, {.after = {"GameDefs"}}};
static const StartStep diskSpace{"CheckDiskSpace", &CheckDiskSpace, {.after = {"GameDefs", "Localization"}}};
static const StartStep audio{"Audio", &StartAudio, {.after = {"GameDefs"}}};
static const StartStep localization{"Localization", &SpeakWithGameData, {.after = {"GameData"}}};
