#pragma once
// Leads from the boot into the game: logs the player in, offers the ways to sign in if there is no account yet, has the
// terms accepted, and goes home, back into an interrupted match, or into the first battle.
//
//     if (co_await LoginScreen::EnterGame()) ...        // false: the player was told why not
//
// The template is "ui-screen-login". It plays "login_idle" until the player is logged in, then "login_in".
#include "shell/LoadingEvents.h"
#include "toolkit/StartupManager.h"
#include "toolkit/screens/ScreenController.h"

class ZorvikText;

namespace engine
{
class ClipPlayer;
class Slider;
} // namespace engine

namespace login
{
class LoginWidgetViewModel;

class LoginScreen : public ScreenController
{
    REFLECTED(LoginScreen)
  public:
    static Task<bool> EnterGame();
    static bool IsWaitingForPlayer(); // whether the player has to choose or accept something

    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    void ScreenDidHideDialogs() override;

  private:
    struct Stretch // a part of a loading bar; one that begins at 0 gets a bar of its own
    {
        float from, to;
    };
    static constexpr Stretch loggingIn{0, 0.3f}, fetching{0.3f, 1}, preloading{0, 1};

    Task<> Run(std::shared_ptr<Completion<bool>> done);
    Task<TaskResult> LogIn();
    Task<> Land();
    Task<> ShowOptions();
    Task<bool> AcceptTerms(); // false if the player has to choose again
    Task<bool> Preload();
    Task<bool> Leave();
    Task<bool> StartFirstBattle();
    void FailedLoad(int errorCode, const std::string& errorData);

    void BeginProgress(StartupManager& manager, const Stretch& stretch);
    Task<> ShowProgress();
    float Target() const;
    bool IsDownloading() const;
    void ShowStep();
    void ShowHint();
    void ShowDownload();
    void SetLoading(bool isLoading);

    void OnSystemsManager(StartupManager& manager);
    void OnTaskFinished(const std::string& name, bool success);
    void OnChosen();
    void OnProceed();
    void OnNetworkError();
    void OnDownload(const DownloadStatus& status);

    Ref<ZorvikText> _loadInfoText, _downloadWarningText, _progressText;
    Ref<engine::Slider> _loadingSlider, _secondaryLoadingSlider;
    Ref<engine::SceneObject> _activitySpinner, _loginWidgetContainer, _audioSettings, _mutedIcon, _unmutedIcon;
    Ref<engine::ClipPlayer> _anim;
    std::vector<Ref<LoginWidgetViewModel>> _loginWidgets;

    Ref<StartupManager> _startupManager; // its progress is shown
    const Stretch* _stretch = &loggingIn;
    bool _waitsForPlayer = false, _isLoading = false;
    std::optional<Completion<>> _choice; // set when the chosen login is done, or the player goes on as a guest
    std::optional<Task<>> _progress;
    DownloadStatus _download;
    int _lastHint = -1;
    double _loadingSince = 0;
};
} // namespace login
