#include "shell/EntryPoint.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "ZorvikCore/ClientBuild.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Loggly.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/UniqueId.h"
#include "ZorvikCore/WebRequestSender.h"
#include "commit.h"
#include "engine/assets/Assets.h"
#include "engine/device/Application.h"
#include "engine/device/Preferences.h"
#include "net/PlayerLaunch.h"
#include "net/above/ILogin.h"
#include "services/account/AccountService.h"
#include "shell/ContentDownloadService.h"
#include "shell/DeviceAnswers.h"
#include "shell/LoadingEvents.h"
#include "shell/NqtTelemetryService.h"
#include "shell/OverlayManager.h"
#include "shell/QualitySettingsService.h"
#include "shell/Settings.h"
#include "shell/StartReports.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/DevicePerformanceCapabilities.h"
#include "toolkit/GameRunningService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/PersistentObject.h"
#include "toolkit/ResourceCache.h"
#include "toolkit/ZorvikInput.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ThemeService.h"
#include <openssl/sha.h>

using namespace engine;

namespace
{
// Some of these members outlive a restart.
struct
{
    bool isFirstLoad = false, isFirstLoadSinceUpdate = false, lostFocus = false, isQuitting = false;
    bool isRestartAskedFor = false;
    std::string loadingSessionId;
} theRun;

// Records which build has run here before, and whether this run loses the focus or quits.
class RunObserver : public Service
{
  public:
    RunObserver()
    {
        constexpr const char* key = "_last_loaded_version_";
        auto& preferences = Engine::Current()->Part<Preferences>();
        const std::string last = preferences.Text(key).value_or("");
        theRun.isFirstLoad = last.empty();
        theRun.isFirstLoadSinceUpdate = last != ClientBuild::number;
        if (theRun.isFirstLoadSinceUpdate)
        {
            GameDataService::ClearCache(); // files of another build
            preferences.Set(key, ClientBuild::number);
            preferences.Save();
        }
        AppLoopEvents::OnApplicationFocusLost::RegisterListener<&RunObserver::OnFocusLost>(this);
        QuitRequested::RegisterListener<&RunObserver::OnQuit>(this);
    }

  private:
    void OnFocusLost() { theRun.lostFocus = true; }
    void OnQuit() { theRun.isQuitting = true; }
};

// Creates a service, unless it exists: tests have a log of their own, and events outlive a restart.
template <class T>
void Install()
{
    if (!ServicesManager::Has<T>()) ServicesManager::Set<T>(Make<T>());
}
} // namespace

void EntryPoint::InstallServices(Engine& engine)
{
    const Settings& settings = Settings::Current();
    GameDataService::SetFolders({.Persistent = settings.DataFolder, .KeepsLoaded = true});
    auto& folders = engine.Part<Folders>();
    folders.builtIn = settings.AssetFolder;
    folders.writable = settings.DataFolder;
    folders.keys = settings.KeyFolder;
    engine.Part<Device>().facts = settings.Device;
    engine.Part<Assets>().AddFolder(settings.AssetFolder);
    engine.Part<AppLoopEventSource>();
    net::PlayerLaunch::SetAddress(LocalPlatform ? LocalPlatform() : settings.PlatformAddress);
    GameServices::ClientKey = settings.GameServerKey;

    Install<EventManager>();
    Install<Logger>();
    Install<RunObserver>();
    Install<ContentDownloadService>();
    Install<GameRunningService>();
    Install<TimeService>();
    Install<ZorvikInput>();
    Install<DevicePerformanceCapabilities>();
    Install<QualitySettingsService>();
    Install<ResourceCache>();
    Install<ThemeService>();
    Install<TagRegistry>();
    Install<DeviceAnswers>();
    Install<StartReports>();
    AUPHelper::StopLoading(true);
    AUPHelper::StartLoading();
}

// --- startup

Task<TaskResult> EntryPoint::RunAllPhases()
{
    TaskResult result = co_await StartupManager::RunPhase("boot");
    AUPHelper::StopLoading(false);
    if (result.success) result = co_await StartupManager::RunPhase("login");
    if (result.success) result = co_await The<GameServices>().Start();
    if (result.success) result = co_await StartupManager::RunPhase("preload");
    co_return result;
}

namespace
{
// The first phase fills four fifths of the loading bar.
constexpr float shareOfBoot = 0.8f;

class BootRun : public Object
{
  public:
    BootRun() { StartupEvents::TaskFinished::RegisterListener<&BootRun::OnTaskFinished>(this); }
    Task<TaskResult> Run() { return _manager->Run(); }

  private:
    void OnTaskFinished(const std::string& name, bool success)
    {
        LoadingPercentChanged::Fire(_manager->GetPercentDone() * shareOfBoot);
        auto* overlays = ServicesManager::Get<OverlayManager>();
        if (name == "ScreenDirector" && success && overlays) overlays->ShowSplashOverlay().Forget();
    }

    Owned<StartupManager> _manager = Make<StartupManager>("boot");
};

void TellWhyItFailed(const TaskResult& result)
{
    auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>();
    if (telemetry && result.errorCode == TaskResult::criticalAsset)
        telemetry->SendCriticalError("failed startup task: " + result.errorMessage);
    auto* overlays = ServicesManager::Get<OverlayManager>();
    if (!overlays)
    {
        Logger::Error("Entry point failed, Failed startup tasks, screendirector does not exist", Owner::Tag10);
        EntryPoint::QuitApplication(); // a restart would only fail again, without showing why
        return;
    }
    if (result.errorCode == TaskResult::maintenance) return overlays->ShowMaintenanceActiveOverlay(false).Forget();
    if (result.errorCode == TaskResult::unsupportedRegion)
        return overlays->ShowErrorDialog("unsupported_region_title", "unsupported_region_desc");
    if (telemetry) telemetry->SendCriticalError("Failed startup tasks");
    if (result.errorMessage.starts_with("GameData:"))
        return overlays->ShowErrorDialog("load_gamedata_error_title", "load_gamedata_error_desc",
                                         &EntryPoint::RestartGameCallback, {}, "btn_retry");
    const std::string plain = Format("Error Code: {0} : {1}", result.errorCode, result.errorMessage);
    overlays->ShowErrorDialog(TranslateOr("title_startup_error", "Error"),
                              TranslateOr("desc_startup_error", plain, result.errorCode, result.errorMessage),
                              &EntryPoint::RestartGameCallback, {}, TranslateOr("btn_retry", "Retry"));
}
} // namespace

Task<bool> EntryPoint::Boot()
{
    StartReports::SendLoadingStep("entryShown");
    if (IsFirstLoad()) nqtProgressEvents::SendEvent(ProgressType::FirstOpen);
    const auto boot = Make<BootRun>();
    const TaskResult result = co_await boot->Run();
    AUPHelper::StopLoading(false);
    if (result.success)
        LoadingPercentChanged::Fire(shareOfBoot);
    else
        TellWhyItFailed(result);
    co_return result.success;
}

// --- restarting and quitting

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

void EntryPoint::EndRun(Engine& engine)
{
    theRun.loadingSessionId.clear();
    if (auto* director = ServicesManager::Get<ScreenDirector>()) director->GiveUpAllScreens().Forget();
    PersistentObject::DestroyAll(); // visible objects are destroyed before the services that they show
    engine.CloseScenes();
    engine.DestroyPending();
    ServicesManager::DeleteAll();
    WebRequestSender::DisposeHttpClient();
    MainLoop::EndRun();
    theRun.isRestartAskedFor = false; // until here, others can check why they end
}

void EntryPoint::QuitApplication()
{
    QuitRequested::Fire();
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

// --- the log collection

void EntryPoint::DescribeLog()
{
    const auto loggly = Loggly::Instance();
    if (!loggly) return;
    LogFields fields{{"version", ClientBuild::number}, {"commit", buildCommit}, {"env", ClientBuild::environment}};
    const auto* login = ServicesManager::Get<net::ILogin>();
    if (const auto answer = login ? login->LastLoginResponse() : nullptr; answer && answer->ipAddress)
        fields.emplace_back("clientIP", answer->ipAddress);
    fields.emplace_back("install_id", GetInstallIdForReports());
    if (const auto* account = ServicesManager::Get<AccountService>(); account && account->IsInitied())
        fields.emplace_back("accountId", account->GetId());
    fields.emplace_back("is_editor", "false");
    loggly->SetExtraFields(std::move(fields));
}

std::string EntryPoint::GetInstallIdForReports()
{
    const std::string id = AccountService::GetInstallId();
    unsigned char digest[SHA256_DIGEST_LENGTH];
    SHA256(reinterpret_cast<const unsigned char*>(id.data()), id.size(), digest);
    std::string text;
    for (int i = 0; i < 16; i++) text += Format("{0:x2}", digest[i]);
    return text;
}
