// What everything else stands on: files, game data, texts and the interface.
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "ZorvikCore/IPManager.h"
#include "ZorvikCore/Loggly.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/UniqueId.h"
#include "engine/input/Input.h"
#include "engine/ui/Pointers.h"
#include "shell/Settings.h"
#include "toolkit/GameDataTexts.h"
#include "toolkit/StartupManager.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/DragThresholdScaler.h"
#include <filesystem>
#include <fstream>
#include <sys/utsname.h>

static std::string installId;

// The id of this installation, made at its first start.
static std::string ReadOrMakeInstallId(const std::filesystem::path& folder)
{
    std::filesystem::create_directories(folder);
    std::string id;
    if (std::ifstream(folder / "install_id") >> id) return id;
    id = UniqueId::NewRandom();
    std::ofstream file(folder / "install_id");
    file << id << std::flush;
    if (!file) throw std::runtime_error("nothing can be written there");
    return id;
}

static Task<TaskResult> PrepareDataFolder()
{
    const std::string folder = Settings::Current().DataFolder;
    if (folder.empty()) co_return TaskResult::Success(); // a test, or a tool that remembers nothing
    try
    {
        installId = co_await RunOnPool([folder] { return ReadOrMakeInstallId(folder); });
        co_return TaskResult::Success();
    }
    catch (const std::exception& error)
    {
        co_return TaskResult::Failure(folder + ": " + error.what(), TaskResult::criticalAsset);
    }
}

static Task<TaskResult> StartRemoteLog()
{
    // Without an address nothing is collected and no file written.
    const Settings& settings = Settings::Current();
    if (!settings.LogHost.empty() && !settings.LogToken.empty())
    {
        utsname system{};
        uname(&system);
        Loggly::Init({.url = settings.LogHost + "/bulk/" + settings.LogToken + "/tag/kelto-client/",
                      .dataFolder = settings.DataFolder,
                      .deviceModel = system.machine,
                      .deviceId = installId,
                      .os = std::string(system.sysname) + " " + system.release,
                      .internetReachability = [] {
                          const bool reachable = !IPManager::GetIP(AddressFamily::IPv4).Str().empty();
                          return reachable ? "ReachableViaLocalAreaNetwork" : "NotReachable";
                      }});
        Loggly::Instance()->SetThrottleActive(true);
        Loggly::Instance()->SetExtraFields({{"install_id", installId}});
        if (auto* logger = ServicesManager::Get<Logger>()) logger->AddLogger(std::make_shared<LogglyLogger>());
    }
    return DoneTask(TaskResult::Success());
}

static Task<TaskResult> LoadGameData()
{
    auto* gameData = ServicesManager::Set<GameDataService>(Make<GameDataService>());
    std::vector<Task<bool>> loads; // side by side
    for (const data::Family* family : data::AllFamilies()) loads.push_back(gameData->LoadFamily(family, true));
    for (std::size_t i = 0; i < loads.size(); i++)
        if (!co_await loads[i])
            co_return TaskResult::Failure(std::string(data::AllFamilies()[i]->name), TaskResult::criticalAsset);
    ServicesManager::Set<AbGameDataService>(Make<AbGameDataService>(*gameData));
    co_return TaskResult::Success();
}

static Task<TaskResult> LoadScreenDirector()
{
    auto* engine = engine::Engine::Current();
    DragThresholdScaler::UpdateEventSystem(engine->Part<engine::Pointers>(),
                                           engine->Part<engine::Input>().DotsPerInch());
    auto director = Make<ScreenDirector>();
    if (!co_await director->Load()) co_return TaskResult::Failure("screenDirector", TaskResult::criticalAsset);
    director->DialogZMovementPerLayer = -300;
    director->DividerZOffset = 10;
    ServicesManager::Set<ScreenDirector>(std::move(director));
    co_return TaskResult::Success();
}

static Task<TaskResult> SpeakThePlayersLanguage()
{
    ServicesManager::Set<LocalizationService>(Make<LocalizationService>());
    const int chosen = LocalizationService::GetPlayerLanguageChoice();
    const bool isLoaded = co_await GameDataTexts::Speak(chosen < 0 ? LocalizationService::GetSystemLanguage()
                                                                   : static_cast<data::Language>(chosen));
    co_return isLoaded ? TaskResult::Success() : TaskResult::Failure("localization", TaskResult::criticalAsset);
}

static const StartStep dataFolder{"DataFolder", &PrepareDataFolder, {.after = {"boot"}}};
static const StartStep remoteLog{"RemoteLog", &StartRemoteLog, {.after = {"DataFolder"}}};
static const StartStep gameData{"GameData", &LoadGameData, {.after = {"boot"}, .weight = 62}};
static const StartStep localization{"Localization", &SpeakThePlayersLanguage, {.after = {"GameData"}}};
static const StartStep screenDirector{"ScreenDirector", &LoadScreenDirector, {.after = {"boot"}}};
