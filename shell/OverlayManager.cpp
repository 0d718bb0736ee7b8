#include "shell/OverlayManager.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/assets/Template.h"
#include "engine/device/Device.h"
#include "engine/scene/Engine.h"
#include "services/GameDefs.h"
#include "services/above/IDialogs.h"
#include "services/collectibles/NftService.h"
#include "shell/EntryPoint.h"
#include "shell/PendingToast.h"
#include "shell/overlays/DownloadOverlays.h"
#include "shell/overlays/LoadingOverlay.h"
#include "shell/overlays/MaintenanceOverlays.h"
#include "shell/overlays/StatusOverlays.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/ThemeService.h"
#include <array>

using namespace engine;

namespace
{
constexpr const char* group = "screen_overlays";
constexpr const char* errorOverlay = "network_overlay";
constexpr const char* updateOverlay = "update_required_overlay";
constexpr const char* sessionResumeOverlay = "session_resume_overlay";
constexpr const char* loadingOverlay = "loading_overlay";
constexpr const char* splashOverlay = "splash_overlay";
constexpr const char* wipeOverlay = "wipe_overlay";
constexpr const char* startupOverlay = "startup-overlay";
constexpr const char* maintenanceOverlay = "maintenance_active_overlay";
constexpr const char* maintenanceToast = "maintenance_warning_toast";
constexpr const char* pendingToast = "pending_toast_overlay";
constexpr auto onTop = static_cast<std::size_t>(-1);

const char* AddressOf(DownloadOverlayType type)
{
    return type == DownloadOverlayType::Mini ? "download-overlay-mini" : "download-overlay-fullscreen";
}
} // namespace

OverlayManager::OverlayManager()
{
    ServicesManager::Share<net::IOverlays>(this);
    ServicesManager::Share<IMaintenanceOverlay>(this);
}

void OverlayManager::OnDestroy()
{
    for (const auto& [address, overlay] : std::exchange(_overlays, {}))
        if (overlay) Destroy(overlay.Get());
    if (auto* cache = ServicesManager::Get<ResourceCache>()) cache->RemoveGroup(group);
}

// --- any template

template <class T>
T* OverlayManager::Find(const std::string& address) const
{
    const auto found = _overlays.find(address);
    SceneObject* overlay = found == _overlays.end() ? nullptr : found->second.Get();
    return overlay ? overlay->Get<T>() : nullptr;
}

template <class T>
Task<Ref<T>> OverlayManager::Open(std::string address)
{
    const Overlay overlay = co_await ShowAsOverlay(std::move(address));
    co_return overlay ? overlay->Get<T>() : nullptr;
}

bool OverlayManager::IsThere(const std::string& address) const
{
    const auto found = _overlays.find(address);
    return found != _overlays.end() && found->second;
}

Task<OverlayManager::Overlay> OverlayManager::CacheOverlay(std::string address)
{
    if (IsThere(address)) return DoneTask(_overlays[address]);
    // Callers that ask while the overlay is being made wait for the same one.
    if (const auto underWay = _making.find(address); underWay != _making.end() && underWay->second.IsRunning())
        return underWay->second;
    const auto made = MakeOverlay(address);
    _making.insert_or_assign(std::move(address), made);
    return made;
}

Task<OverlayManager::Overlay> OverlayManager::MakeOverlay(std::string address)
{
    const auto loaded = co_await LoadToGroup<Template>(address, group);
    if (!loaded)
    {
        Logger::Error("An overlay can't be shown", Owner::Tag10, {{"key", address}});
        co_return Overlay();
    }
    auto copy = CopyAside(*loaded->Root());
    copy->SetActive(false);
    const Overlay overlay = Engine::Current()->ActiveScene()->AddRoot(std::move(copy));
    The<ScreenDirector>().AddToOverlay(overlay.Get());
    // With their themes loaded, texts and buttons look right from the first frame.
    co_await The<ThemeService>().PreloadThemesOf(overlay.Get());
    _overlays[address] = overlay;
    co_return overlay;
}

Task<OverlayManager::Overlay> OverlayManager::ShowAsOverlay(std::string address)
{
    const Overlay overlay = co_await CacheOverlay(std::move(address));
    if (!overlay) co_return overlay;
    overlay->SetActive(true);
    overlay->SetSiblingIndex(onTop);
    Raise(errorOverlay); // above this overlay, since the player has to answer it
    ShowWithPictures();
    co_return overlay;
}

void OverlayManager::Raise(const std::string& address) const
{
    if (IsThere(address)) _overlays.at(address)->SetSiblingIndex(onTop);
}

Task<> OverlayManager::HideOverlay(std::string address, bool destroyOverlay)
{
    const auto found = _overlays.find(address);
    if (found == _overlays.end()) return DoneTask();
    const Overlay overlay = found->second;
    if (destroyOverlay) _overlays.erase(found);
    if (overlay && destroyOverlay)
        Destroy(overlay.Get());
    else if (overlay)
        overlay->SetActive(false);
    return DoneTask();
}

bool OverlayManager::IsShowingOverlay() const
{
    return std::ranges::any_of(_overlays, [](const auto& entry) { return static_cast<bool>(entry.second); });
}

// --- loading

Task<> OverlayManager::ShowSplashOverlay()
{
    if (const Ref<SplashOverlay> splash = co_await Open<SplashOverlay>(splashOverlay)) splash->Setup();
    Raise(startupOverlay);
}

Task<> OverlayManager::ShowLoadingOverlay(bool showLoadingBar)
{
    if (IsThere(loadingOverlay)) co_return;
    const Ref<LoadingOverlay> loading = co_await Open<LoadingOverlay>(loadingOverlay);
    if (!loading) co_return;
    co_await loading->Setup(showLoadingBar);
    for (const auto type : {DownloadOverlayType::FullScreen, DownloadOverlayType::Mini}) Raise(AddressOf(type));
    Raise(startupOverlay);
    Raise(errorOverlay);
}

bool OverlayManager::IsShowingLoadingOverlay() const
{
    return IsThere(loadingOverlay) || IsThere(splashOverlay);
}

Task<> OverlayManager::AwaitEndOfLoadingOverlay() const
{
    const auto found = _overlays.find(loadingOverlay);
    return found == _overlays.end() ? DoneTask() : ScreenDirector::AwaitEnd(found->second.Get());
}

void OverlayManager::RequestHideLoadingOverlay()
{
    // The overlay counts as shown until it has faded.
    if (auto* loading = Find<LoadingOverlay>(loadingOverlay)) loading->RequestHide();
    if (auto* splash = Find<SplashOverlay>(splashOverlay))
    {
        splash->Destroy();
        _overlays.erase(splashOverlay);
    }
}

Task<> OverlayManager::ShowDownloadOverlay(DownloadOverlayType type)
{
    const bool isWanted = type == DownloadOverlayType::Mini
                              ? SO_GameDefs::Current().ShowDownloadDebugOverlay
                              : !IsShowingLoadingOverlay() && The<ScreenDirector>().GetCurrentScreenKey() != "login";
    if (!isWanted) co_return;
    if (const Ref<DownloadOverlay> download = co_await Open<DownloadOverlay>(AddressOf(type))) download->Show();
}

void OverlayManager::HideDownloadOverlay(DownloadOverlayType type)
{
    if (auto* download = Find<DownloadOverlay>(AddressOf(type))) download->Hide();
}

Task<> OverlayManager::ShowStartupOverlay()
{
    co_await ShowAsOverlay(startupOverlay);
}

void OverlayManager::HideStartupOverlay()
{
    HideOverlay(startupOverlay, true).Forget();
}

// --- errors

// Makes the press of an error's button allow the loading circle again, which isn't shown below an error.
static OverlayManager::Action WithSpinner(OverlayManager::Action action)
{
    if (!action) return {};
    return [action] {
        The<ScreenDirector>().AllowLoadingCircle(true);
        return action();
    };
}

Task<> OverlayManager::ShowErrorDialogAsync(std::string title, std::string body, Action reset, Action retry,
                                            std::string resetText, std::string retryText)
{
    const Ref<NetworkErrorOverlay> overlay = co_await Open<NetworkErrorOverlay>(errorOverlay);
    if (!overlay) co_return;
    if (const Action replaced = _errors.empty() ? Action() : std::exchange(_errors.back().retry, {}))
    {
        const std::size_t count = _errors.size();
        replaced().Forget(); // this may hide the dialog
        if (_errors.size() == count) _errors.pop_back();
    }
    _errors.push_back({std::move(title), std::move(body), WithSpinner(std::move(reset)), WithSpinner(std::move(retry)),
                       std::move(resetText), std::move(retryText)});
    ShowLastError();
}

void OverlayManager::ShowLastError()
{
    auto* overlay = Find<NetworkErrorOverlay>(errorOverlay);
    if (!overlay) return;
    The<ScreenDirector>().AllowLoadingCircle(false);
    const Error error = _errors.back();
    overlay->Setup(error.title, error.body, error.reset, error.retry, error.resetText, error.retryText);
}

void OverlayManager::ShowErrorDialog(std::string title, std::string body, Action reset, Action retry,
                                     std::string resetText, std::string retryText)
{
    ShowErrorDialogAsync(std::move(title), std::move(body), std::move(reset), std::move(retry), std::move(resetText),
                         std::move(retryText))
        .Forget();
}

void OverlayManager::ShowErrorDialog(const net::ErrorDialog& dialog)
{
    std::string body = Translate(dialog.body);
    if (!dialog.arguments.empty())
    {
        const std::vector<FormatArgument> arguments(dialog.arguments.begin(), dialog.arguments.end());
        body = FormatAll(body, arguments);
    }
    if (dialog.reconnect)
        ShowErrorDialog(dialog.title, body, {},
                        {this,
                         [this, reconnect = dialog.reconnect] {
                             HideNetworkError();
                             reconnect();
                             return DoneTask();
                         }},
                        {}, "btn_reconnect");
    else
        ShowErrorDialog(dialog.title, body, &EntryPoint::RestartGameCallback, {}, "btn_restart");
}

void OverlayManager::HideNetworkError()
{
    if (!_errors.empty()) _errors.pop_back();
    if (!_errors.empty()) return ShowLastError();
    The<ScreenDirector>().AllowLoadingCircle(true);
    HideOverlay(errorOverlay, false).Forget();
}

bool OverlayManager::TellsWhyNot() const
{
    return std::ranges::any_of(std::array{errorOverlay, updateOverlay, maintenanceOverlay}, [this](const char* name) {
        const auto making = _making.find(name);
        if (making != _making.end() && making->second.IsRunning()) return true;
        const auto overlay = _overlays.find(name);
        return overlay != _overlays.end() && overlay->second && overlay->second->ActiveSelf();
    });
}

void OverlayManager::ShowGenericErrorDialog()
{
    ShowErrorDialog("generic_error_title", "generic_error_body", &EntryPoint::RestartGameCallback, {}, "btn_restart");
}

// Returns whether the reset button was pressed.
Task<bool> OverlayManager::AskInErrorDialog(std::string title, std::string body, std::string resetText,
                                            std::string retryText)
{
    const auto answer = std::make_shared<Completion<bool>>();
    const auto saying = [answer](bool value) {
        return Action([answer, value] {
            answer->Set(value);
            return DoneTask();
        });
    };
    co_await ShowErrorDialogAsync(std::move(title), std::move(body), resetText.empty() ? Action() : saying(true),
                                  saying(false), resetText, retryText);
    const bool isReset = co_await answer->Get();
    HideNetworkError();
    co_return isReset;
}

Task<> OverlayManager::ShowDownloadFailed(std::string)
{
    const auto reachability = Engine::Current()->Part<Device>().Reachability();
    const char* body = reachability == Reachability::NotReachable ? "download_failed_body_no_connection"
                       : reachability == Reachability::Mobile     ? "download_failed_body_mobile_connection"
                                                                  : "download_failed_body_generic";
    co_await AskInErrorDialog("download_failed_title", body, "", "btn_retry");
}

Task<bool> OverlayManager::ShowDiskSpaceWarning(int availableMB, int requiredMB)
{
    return AskInErrorDialog("diskspace_title", Translate("diskspace_desc", requiredMB, requiredMB - availableMB),
                            "btn_ok", "btn_recheck");
}

void OverlayManager::ShowUpdateRequired(const std::string& title, const std::string& body, bool requiresClientUpdate)
{
    AskForUpdate(title, body, requiresClientUpdate).Forget();
}

Task<> OverlayManager::AskForUpdate(std::string title, std::string body, bool requiresClientUpdate)
{
    if (const Ref<UpdateRequiredOverlay> update = co_await Open<UpdateRequiredOverlay>(updateOverlay))
        update->Setup(title, body, requiresClientUpdate);
}

// Asks without the loading circle, which is shown while flows wait for the session, and would cover the question.
static Task<bool> WithoutCircle(Task<bool> question)
{
    const auto noCircle = The<ScreenDirector>().WithoutLoadingCircle();
    co_return co_await question;
}

Task<bool> OverlayManager::Confirm(const std::string& title, const std::string& body)
{
    auto* dialogs = ServicesManager::Get<IDialogs>();
    return dialogs ? WithoutCircle(dialogs->Ask(title, body)) : DoneTask(false);
}

// --- sessions and maintenance

Task<> OverlayManager::ShowSessionResumeOverlay()
{
    if (_isSessionResuming) co_return;
    _isSessionResuming = true;
    The<ScreenDirector>().DisableInputSystem();
    if (IgnoreSessionResume) co_return;
    _noCircleMeanwhile = The<ScreenDirector>().WithoutLoadingCircle(); // the overlay has a circle of its own
    co_await ShowAsOverlay(sessionResumeOverlay);
    if (!_isSessionResuming) HideOverlay(sessionResumeOverlay, true).Forget(); // hidden while it was loading

    // Lets a screen that is loading get its data first, but not for long: it may be waiting for the next session.
    const Task<> patience = Delay(1);
    while (The<ScreenDirector>().IsLoadingScreenOrDialog() && patience.IsRunning())
        co_await WhenAny(The<ScreenDirector>().Changed(), patience);
}

void OverlayManager::HideSessionResumeOverlay()
{
    if (!std::exchange(_isSessionResuming, false)) return;
    _noCircleMeanwhile.reset();
    auto& director = The<ScreenDirector>();
    if (!director.IsInputEnabled()) director.EnableInput();
    HideOverlay(sessionResumeOverlay, true).Forget();
}

Task<> OverlayManager::ShowMaintenanceActiveOverlay(bool didInterruptGame)
{
    if (const Ref<MaintenanceActiveOverlay> active = co_await Open<MaintenanceActiveOverlay>(maintenanceOverlay))
        active->Init(didInterruptGame);
}

void OverlayManager::HideMaintenanceActiveOverlay()
{
    HideOverlay(maintenanceOverlay, true).Forget();
}

Task<> OverlayManager::ShowMaintenanceWarningToast(DateTime start)
{
    if (const Ref<MaintenanceWarningToast> toast = co_await Open<MaintenanceWarningToast>(maintenanceToast))
        toast->Init(start);
}

void OverlayManager::HideMaintenanceWarningToast()
{
    HideOverlay(maintenanceToast, true).Forget();
}

// --- the wipe

void OverlayManager::PreloadWipeTransition()
{
    CacheOverlay(wipeOverlay).Forget();
}

void OverlayManager::ShowWipeTransitionOverlay(Delegate<void()> onFullyBlack)
{
    BeginWipe(std::move(onFullyBlack)).Forget();
}

Task<> OverlayManager::BeginWipe(Delegate<void()> onFullyBlack)
{
    const Ref<WipeTransitionOverlay> wipe = co_await Open<WipeTransitionOverlay>(wipeOverlay);
    if (wipe)
        wipe->BeginWipe(std::move(onFullyBlack));
    else
        onFullyBlack(); // the caller continues without a wipe
}

// --- collectibles

Task<> OverlayManager::TryActivateNftOverlay(MetadataType type, std::string localizationKey)
{
    const PendingToast::VisibilityDelegate isPending = [type] {
        const auto* collectibles = ServicesManager::Get<NftService>();
        return collectibles && type != MetadataType::NoData && collectibles->HasAPendingTransaction(type);
    };
    const std::vector<std::string> screens{"summon", "barracks", "hero"};
    const bool isNew = !IsThere(pendingToast);
    const Ref<PendingToast> toast = co_await Open<PendingToast>(pendingToast);
    if (!toast) co_return;
    toast->Host()->SetSiblingIndex(0); // below the other overlays
    if (isNew) toast->Init(isPending, screens);
    toast->SetForContext(isPending, localizationKey, screens);
}
