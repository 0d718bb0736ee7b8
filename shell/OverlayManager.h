#pragma once
// Shows what is above every screen and dialog: loading screen, errors, wipe, maintenance.
//
//     auto& overlays = The<OverlayManager>();
//     co_await overlays.ShowLoadingOverlay(true);   // picture, tip and a bar that follows LoadingPercentChanged
//     ...
//     overlays.RequestHideLoadingOverlay();         // the overlay hides after its minimum time
//
//     overlays.ShowErrorDialog("title", "body", &EntryPoint::RestartGameCallback, tryAgain);
//     overlays.ShowWipeTransitionOverlay([this] { ShowNextScreen(); });
//
//     // Any other template; there is only one copy of each.
//     const Ref<engine::SceneObject> versus = co_await overlays.ShowAsOverlay("ui-screen-pvp_versus");
//
// Titles and texts are localization keys, or plain text. Buttons work even while the action of another one is running
// below. There is one error dialog: a second error replaces the first, whose caller continues as if "retry" had been
// pressed. A caller that can't retry waits until the player has answered the second error.
#include "ZorvikCore/Delegate.h"
#include "ZorvikCore/Services.h"
#include "net/above/IOverlays.h"
#include "services/above/IMaintenanceOverlay.h"
#include <map>

namespace engine
{
class SceneObject;
}

enum class MetadataType : std::int32_t;
enum class DownloadOverlayType : std::int32_t
{
    FullScreen,
    Mini // for downloads in advance; shown only to developers
};

class OverlayManager : public Service, public net::IOverlays, public IMaintenanceOverlay
{
  public:
    using Overlay = Ref<engine::SceneObject>;
    using Action = Delegate<Task<>()>; // like the action of a button

    OverlayManager();
    void OnDestroy() override;

    // --- loading
    Task<> ShowSplashOverlay();
    Task<> ShowLoadingOverlay(bool showLoadingBar);
    bool IsShowingLoadingOverlay() const; // also true for the splash
    Task<> AwaitEndOfLoadingOverlay() const;
    void RequestHideLoadingOverlay(); // and the splash, without waiting until they have faded
    Task<> ShowDownloadOverlay(DownloadOverlayType type);
    void HideDownloadOverlay(DownloadOverlayType type);
    Task<> ShowStartupOverlay(); // the startup log, for developers
    void HideStartupOverlay();

    // --- errors. Without an action there is no button for it.
    Task<> ShowErrorDialogAsync(std::string title, std::string body, Action reset = {}, Action retry = {},
                                std::string resetText = {}, std::string retryText = {}); // ends when it is shown
    void ShowErrorDialog(std::string title, std::string body, Action reset = {}, Action retry = {},
                         std::string resetText = {}, std::string retryText = {});
    void HideNetworkError();                       // hides the latest error; an earlier one is shown again
    void ShowGenericErrorDialog();                 // for errors after which only a restart helps
    bool TellsWhyNot() const;                      // an error, an update or maintenance is shown, or about to be
    Task<> ShowDownloadFailed(std::string reason); // ends when the player wants to try again
    Task<bool> ShowDiskSpaceWarning(int availableMB, int requiredMB); // true: continue anyway; false: check again
    void ShowUpdateRequired(const std::string& title, const std::string& body, bool requiresClientUpdate) override;

    // --- sessions and maintenance
    bool IgnoreSessionResume = false; // touches still do nothing while a session is renewed, but no overlay is shown
    Task<> ShowSessionResumeOverlay() override;
    void HideSessionResumeOverlay() override;
    Task<> ShowMaintenanceActiveOverlay(bool didInterruptGame);
    void HideMaintenanceActiveOverlay();
    Task<> ShowMaintenanceWarningToast(DateTime start);
    void HideMaintenanceWarningToast();

    // --- the wipe between two screens
    void PreloadWipeTransition();
    void ShowWipeTransitionOverlay(Delegate<void()> onFullyBlack);

    // Shows on some screens that a collectible of this kind is still pending.
    Task<> TryActivateNftOverlay(MetadataType type, std::string localizationKey);

    // --- any template
    Task<Overlay> CacheOverlay(std::string address); // made, but not shown yet
    Task<Overlay> ShowAsOverlay(std::string address);
    Task<> HideOverlay(std::string address, bool destroyOverlay);
    bool IsShowingOverlay() const; // including hidden ones that are kept

  private:
    struct Error
    {
        std::string title, body;
        Action reset, retry;
        std::string resetText, retryText;
    };

    void SetIgnoreSessionResume(bool ignore) override { IgnoreSessionResume = ignore; }
    void ShowErrorDialog(const net::ErrorDialog& dialog) override;
    Task<bool> Confirm(const std::string& title, const std::string& body) override;
    void Show(bool didInterruptGame) override { ShowMaintenanceActiveOverlay(didInterruptGame).Forget(); }
    void Hide() override { HideMaintenanceActiveOverlay(); }
    void Warn(DateTime begin) override { ShowMaintenanceWarningToast(begin).Forget(); }
    void EndWarning() override { HideMaintenanceWarningToast(); }

    bool IsThere(const std::string& address) const;
    template <class T>
    T* Find(const std::string& address) const;
    template <class T>
    Task<Ref<T>> Open(std::string address);
    Task<Overlay> MakeOverlay(std::string address);
    void Raise(const std::string& address) const; // above the other overlays

    void ShowLastError();
    Task<bool> AskInErrorDialog(std::string title, std::string body, std::string resetText, std::string retryText);
    Task<> AskForUpdate(std::string title, std::string body, bool requiresClientUpdate);
    Task<> BeginWipe(Delegate<void()> onFullyBlack);

    std::map<std::string, Overlay> _overlays; // by address
    std::map<std::string, Task<Overlay>> _making;
    std::vector<Error> _errors;      // the last one is shown
    bool _isSessionResuming = false; // and the player can't do anything meanwhile
    std::shared_ptr<void> _noCircleMeanwhile;
};
