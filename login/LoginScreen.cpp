#include "login/LoginScreen.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/PcgRandom.h"
#include "ZorvikCore/Words.h"
#include "engine/motion/ClipPlayer.h"
#include "engine/ui/Controls.h"
#include "login/LoginEvents.h"
#include "login/LoginService.h"
#include "login/LoginWidgetViewModel.h"
#include "login/PlayAsDialog.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "services/GameDefs.h"
#include "services/GameService.h"
#include "services/above/IBattle.h"
#include "services/above/IRunningMatch.h"
#include "services/account/AccountService.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"
#include "shell/AnalyticsService.h"
#include "shell/AttributionService.h"
#include "shell/AudioManager.h"
#include "shell/ContentDownloadService.h"
#include "shell/EntryPoint.h"
#include "shell/Loading.h"
#include "shell/NqtTelemetryService.h"
#include "shell/OverlayManager.h"
#include "shell/StartReports.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/ConfirmationDialog.h"
#include "widgets/Navigation.h"
#include <cmath>

namespace login
{
REFLECT(LoginScreen, ScreenController, Field(_loadInfoText), Field(_downloadWarningText), Field(_progressText),
        Field(_loadingSlider), Field(_secondaryLoadingSlider), Field(_activitySpinner), Field(_loginWidgetContainer),
        Field(_audioSettings), Field(_mutedIcon), Field(_unmutedIcon), Field(_anim), Field(_loginWidgets))

static OverlayManager& Overlays()
{
    return The<OverlayManager>();
}

Task<bool> LoginScreen::EnterGame()
{
    auto& director = The<ScreenDirector>();
    const auto done = std::make_shared<Completion<bool>>();
    co_await director.ReplaceRootScreenWithAddress("ui-screen-login", done);
    co_return director.GetCurrentScreenKey() == "login" || done->IsSet() ? co_await done->Get() : false;
}

bool LoginScreen::IsWaitingForPlayer()
{
    const auto* director = ServicesManager::Get<ScreenDirector>(); // null while the game restarts
    const auto* screen = dynamic_cast<LoginScreen*>(director ? director->GetCurrentScreen() : nullptr);
    return screen && screen->_waitsForPlayer;
}

// --- The screen's steps

Task<> LoginScreen::OnBeginScreen(Any userData)
{
    const auto* done = userData.Get<std::shared_ptr<Completion<bool>>>();
    DownloadStatusChanged::RegisterListener<&LoginScreen::OnDownload>(this);
    net::NetworkErrorOccurred::RegisterListener<&LoginScreen::OnNetworkError>(this);
    ExternalStartupTaskEvent::RegisterListener<&LoginScreen::OnSystemsManager>(this);
    StartupEvents::TaskFinished::RegisterListener<&LoginScreen::OnTaskFinished>(this);
    LoginEvents::HideLoginWidgetEvent::RegisterListener<&LoginScreen::OnChosen>(this);
    LoginEvents::ProceedOutOfLoginRequestedEvent::RegisterListener<&LoginScreen::OnProceed>(this);
    StartReports::SendLoadingStep("LoginShown");
    SetLoading(false);
    SetShown(_loadInfoText, false);
    SetShown(_downloadWarningText, false);
    SetShown(_audioSettings, false);
    Run(done ? *done : std::make_shared<Completion<bool>>()).Forget();
    return DoneTask();
}

void LoginScreen::ScreenDidAppear(bool isFirstAppearance)
{
    if (isFirstAppearance) _anim->Play("login_idle");
    Overlays().RequestHideLoadingOverlay();
    ScreenDidHideDialogs();
}

void LoginScreen::ScreenDidHideDialogs()
{
    const auto& audio = The<AudioManager>();
    const bool isMuted = audio.GetMusicVolume() < 0.001f && audio.GetSFXVolume() < 0.001f;
    SetShown(_mutedIcon, isMuted);
    SetShown(_unmutedIcon, !isMuted);
}

Task<> LoginScreen::Run(std::shared_ptr<Completion<bool>> done)
{
    Overlays().PreloadWipeTransition();
    const TaskResult login = co_await LogIn();
    if (!login.success)
    {
        if (!Overlays().TellsWhyNot() && !EntryPoint::IsRestartAskedFor())
            FailedLoad(login.errorCode, Translate("startup_tasks_failure"));
        co_return done->Set(false);
    }
    _waitsForPlayer = true;
    co_await Land();
    while (!co_await AcceptTerms()) co_await ShowOptions();
    _waitsForPlayer = false;
    if (!co_await Preload()) co_return done->Set(false);
    done->Set(co_await GoOnAfter{Leave()});
}

// --- Logging in

void LoginScreen::OnSystemsManager(StartupManager& manager)
{
    BeginProgress(manager, fetching);
}

void LoginScreen::OnTaskFinished(const std::string&, bool)
{
    constexpr float shareOfBoot = 0.8f;
    if (_startupManager)
        LoadingPercentChanged::Fire(shareOfBoot + (1 - shareOfBoot) * _startupManager->GetPercentDone());
}

static int Milliseconds(double seconds)
{
    return static_cast<int>(std::min(seconds * 1000 + 0.5, 2147483647.0)); // no overflow, even after a month
}

static void ReportPerformance(bool success, const StartupManager& login, double systemsSeconds)
{
    auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>();
    if (!telemetry) return;
    telemetry->Send_loginperformance(
        {.success = success,
         .first_load = EntryPoint::IsFirstLoad(),
         .first_load_after_update = EntryPoint::IsFirstLoadSinceUpdate(),
         .was_backgrounded = EntryPoint::LostFocus(),
         .total_startup_ms = Milliseconds(Clock::Seconds()),
         .load_player_save_ms =
             Milliseconds(The<net::ServerCommunicator>().GetLastDelayForLoadingPlayerSave().TotalSeconds()),
         .systems_startup_ms = login.GetTimeTakenInMSForTask("ServerCommunicator-login") + Milliseconds(systemsSeconds),
         .hero_preload_ms = -1,
         .shader_warmup_ms = -1,
         .shared_telemetry_ms = login.GetTimeTakenInMSForTask("Analytics")});
}

Task<TaskResult> LoginScreen::LogIn()
{
    const auto manager = Make<StartupManager>("login");
    BeginProgress(*manager, loggingIn);
    TaskResult result = co_await manager->Run();
    const double begin = Clock::Seconds();
    if (result.success) result = co_await The<GameServices>().Start();
    _isLoading = false;
    ReportPerformance(result.success, *manager, Clock::Seconds() - begin);
    if (!result.success)
    {
        Logger::Error("secondary startup failed", Owner::Default,
                      {{"code", std::to_string(result.errorCode)}, {"reason", result.errorMessage}});
        co_return result;
    }
    if (!The<net::ServerCommunicator>().GameDataMatchesServer())
    {
        Overlays().ShowUpdateRequired("upgrade_client_title", "upgrade_client_data_desc", false);
        Logger::Error("Game Data Mismatch", Owner::Default);
        co_return TaskResult::Failure("Game Data Mismatch");
    }
    co_return result;
}

void LoginScreen::FailedLoad(int errorCode, const std::string& errorData)
{
    std::string body;
    const bool speaks = The<LocalizationService>().GetFormattedString("desc_startup_error", body,
                                                                      {errorCode, std::string_view(errorData)});
    if (!speaks) body = Format("Error Code: {0} : {1}", errorCode, errorData);
    Overlays().RequestHideLoadingOverlay();
    Overlays().ShowErrorDialog(speaks ? "title_startup_error" : "Error", body, &EntryPoint::RestartGameCallback, {},
                               speaks ? "btn_restart" : "Retry");
}

// --- Who the player is

// Shows a spinner while the player's game is fetched. The loading bars follow as soon as there is progress to show.
void LoginScreen::OnChosen()
{
    if (_choice && !_choice->IsSet()) SetShown(_activitySpinner, true);
}

void LoginScreen::OnProceed()
{
    SetShown(_activitySpinner, _isLoading);
    if (_choice) _choice->Set();
}

// Returns whether the player goes on without a tap, because they have an account or something to lose.
static bool IsKnown()
{
    return The<LoginService>().IsSignedInAny() || WorldService::IsFirstLevelCompleted();
}

Task<> LoginScreen::Land()
{
    auto& director = The<ScreenDirector>();
    while (director.GetCurrentDialog()) co_await director.Changed();
    _anim->Play("login_in");
    const auto size = The<ContentDownloadService>().GetFirstLevelDownloadSize();
    co_await WhenAny(size); // if this fails, the size counts as 0 for now
    const std::int64_t megabytes = size.IsDone() ? size.Get() / (1 << 20) : 0;
    std::string text;
    if (The<LocalizationService>().GetFormattedString("download_accept", text, {megabytes}))
        _loadInfoText->SetText(text);
    StartupEvents::AddLog::Fire(Format("initial download size is {0}MB", megabytes));
    SetShown(_audioSettings, true);
    if (IsKnown()) co_return;
    if (auto* attribution = ServicesManager::Get<AttributionService>()) attribution->RequestTracking();
    co_await ShowOptions();
}

// Ends when the player has chosen how to sign in.
Task<> LoginScreen::ShowOptions()
{
    _choice.emplace();
    _isLoading = false;
    SetShown(_loginWidgetContainer, true);
    for (const auto& widget : _loginWidgets)
        if (widget) widget->FetchData(true);
    net::LoadingStep::Fire("LoginOptionsShown");
    co_await _choice->Get();
}

Task<bool> LoginScreen::AcceptTerms()
{
    const auto* vars = net::PlayerLaunch::GetClientVars();
    const int accepted = The<AccountService>().GetLastAcceptedTermsVersion();
    const bool isFirstTime = accepted == -1;
    if (vars && accepted != vars->current_terms_version)
    {
        if (!co_await PlayAsDialog::Ask({.hasPreviouslyAccepted = !isFirstTime}))
        {
            using enum net::LoginProviderType;
            constexpr auto all =
                static_cast<net::LoginProviderType>(static_cast<int>(Any) & ~static_cast<int>(Reserved));
            if (!isFirstTime)
            {
                EntryPoint::QuitApplication();
                co_await Completion<>().Get();
            }
            co_await The<LoginService>().SignOut(false, all);
            co_return false;
        }
        The<AccountService>().AcceptLatestTermsVersion();
    }
    co_await The<ScreenDirector>().PopAllDialogs(true);
    co_return true;
}

// --- What the first screens need

void LoginScreen::OnDownload(const DownloadStatus& status)
{
    if (!status.isPreload) _download = status;
}

Task<bool> LoginScreen::Preload()
{
    SetShown(_audioSettings, false);
    const auto manager = Make<StartupManager>("preload");
    BeginProgress(*manager, preloading);
    const TaskResult result = co_await manager->Run();
    if (result.success) co_return true;
    _isLoading = false;
    Logger::Error("tertiary startup failed", Owner::Default, {{"code", std::to_string(result.errorCode)}});
    Overlays().ShowGenericErrorDialog();
    co_return false;
}

// --- Into the game

// Asks whether to go on with the match that the player was in when the program was closed.
static Task<bool> WantsBackIntoMatch()
{
    const auto* match = ServicesManager::Get<IRunningMatch>();
    if (!match || !match->Exists() || !SO_GameDefs::Current().ShowPvpReconnectAtLaunch) co_return false;
    Overlays().HideStartupOverlay();
    const auto answer = co_await ConfirmationDialog::Ask({.titleText = "multiplayer_recovery_title",
                                                          .bodyText = "multiplayer_recovery_body",
                                                          .cancelButtonText = "label_ignore",
                                                          .confirmButtonText = "label_resume",
                                                          .cancelOnDividerClick = false});
    if (answer != ConfirmationDialog::RequestState::Confirm) co_return false;
    Logger::Error("Multiplayer selected", Owner::Default, {}, ReportingMethod::LocalOnly);
    co_await Overlays().ShowLoadingOverlay(true); // until the match has covered home
    co_return true;
}

// Logs missing services, and goes on without them.
static void ReportWhatIsMissing()
{
    const auto* gameData = ServicesManager::Get<GameDataService>();
    const std::pair<const char*, bool> needed[] = {
        {"analytics", ServicesManager::Has<AnalyticsService>()},
        {"gameData", gameData},
        {"serverCommunicator", ServicesManager::Has<net::ServerCommunicator>()},
        {"gameDefs", gameData && gameData->GetResource<SO_GameDefs>(false)}};
    if (std::ranges::all_of(needed, [](const auto& each) { return each.second; })) return;
    LogFields fields;
    for (const auto& [name, isThere] : needed) fields.emplace_back(name, isThere ? "true" : "false");
    Logger::Error("LoginScreen HandleExitTransition Failed, attempting to continue anyways", Owner::Default,
                  std::move(fields));
}

Task<bool> LoginScreen::Leave()
{
    ReportWhatIsMissing();
    if (auto* analytics = ServicesManager::Get<AnalyticsService>()) analytics->SendBundlesLoaded();
    nqtProgressEvents::SendEvent(ProgressType::BundlesLoaded);
    if (!WorldService::IsFirstLevelCompleted() && SO_GameDefs::Current().directLoadIntoLevel1 &&
        ServicesManager::Has<IBattle>())
        co_return co_await StartFirstBattle();
    The<net::ServerCommunicator>().SetCanRetryNetworkErrors();
    _waitsForPlayer = true;
    const bool wantsBack = co_await WantsBackIntoMatch();
    _waitsForPlayer = false;
    // If the match can't be entered any more, the player stays on the home screen.
    co_await GoOnAfter{GoHome(wantsBack ? NavigationInstruction::From("resume_match") : nullptr, !wantsBack)};
    Overlays().HideStartupOverlay();
    co_return true;
}

Task<bool> LoginScreen::StartFirstBattle()
{
    StartReports::SendLoadingStep("LoadingFirstBattle");
    const std::string level = SO_GameDefs::Current().firstLevelId;
    const std::string why = Translate("cannot_start_level_body");
    auto* heroes = ServicesManager::Get<HeroService>();
    const TeamRecord team = heroes ? heroes->GetDefaultTeam() : nullptr;
    if (!team)
    {
        if (auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>())
            telemetry->SendCriticalError(
                Format("Start First Level\nZorvikTelemetryService null: {0}\nNqtTelemetryService null: {1}\n"
                       "HeroService null: {2}\nTeamInstance null: {3}",
                       false, !ServicesManager::Has<NqtTelemetryService>(), heroes == nullptr, team == nullptr));
        FailedLoad(123, why);
        co_return false;
    }
    const auto all = heroes->GetAllOwnedHeroUniqueIds();
    if (!co_await heroes->SetTeam(team->Id, team->Name, team->TeamSlot, all)) co_return FailedLoad(123, why), false;
    const auto start = co_await The<WorldService>().StartBattle(level, false, all);
    if (start->Result != gamemsg::StartBattleResult::Started) co_return FailedLoad(124, why), false;
    auto* battle = ServicesManager::Get<IBattle>();
    const std::string reason = battle ? co_await battle->LoadLevel(level, team->Id, start->BattleId) : "no battle";
    if (!reason.empty())
    {
        Logger::Error("Failed to load level from login", Owner::Default, {{"reason", reason}});
        FailedLoad(125, why);
        co_return false;
    }
    _isLoading = false;
    StartReports::SendLoadingStep("InGame");
    if (auto* analytics = ServicesManager::Get<AnalyticsService>()) analytics->SendIntroStarted();
    nqtProgressEvents::SendEvent(ProgressType::IntroStarted);
    The<net::ServerCommunicator>().SetCanRetryNetworkErrors();
    const auto covered = std::make_shared<Completion<>>();
    Overlays().ShowWipeTransitionOverlay([covered] { covered->Set(); });
    co_await covered->Get();
    Overlays().HideStartupOverlay();
    if ((battle = ServicesManager::Get<IBattle>())) co_await GoOnAfter{battle->PlayLoadedLevel()};
    co_return true;
}

// --- The bars

void LoginScreen::SetLoading(bool isLoading)
{
    _isLoading = isLoading;
    SetShown(_loadingSlider, isLoading);
    SetShown(_secondaryLoadingSlider, isLoading);
    SetShown(_activitySpinner, isLoading);
    SetShown(_progressText, isLoading);
}

float LoginScreen::Target() const
{
    const float done = _startupManager ? _startupManager->GetPercentDone() : 1;
    if (_stretch != &preloading) return std::lerp(_stretch->from, _stretch->to, done);
    const auto* battle = ServicesManager::Get<IBattle>();
    const float level = battle ? battle->GetLoadProgress() : 0;
    const float target = WorldService::IsFirstLevelCompleted() ? done : 0.8f * done + 0.2f * level;
    return IsDownloading() || !EntryPoint::IsFirstLoad() ? std::min(target, 0.99f) : target;
}

bool LoginScreen::IsDownloading() const
{
    return _download.isDownloadStalled || _download.bytesDownloaded < _download.totalBytes;
}

void LoginScreen::BeginProgress(StartupManager& manager, const Stretch& stretch)
{
    _startupManager = &manager;
    _stretch = &stretch;
    if (_isLoading && stretch.from > 0) return;
    if (_progress) _progress->Core()->End();
    _progress.emplace(ShowProgress());
}

// Stops the progress, and leaves the bars as they are.
void LoginScreen::OnNetworkError()
{
    if (_progress) _progress->Core()->End();
    _isLoading = false;
}

// Shows how far loading has come. The bar never goes back.
Task<> LoginScreen::ShowProgress()
{
    SetLoading(true);
    SetShown(_loginWidgetContainer, false); // the bars take its place
    _loadingSince = Clock::Seconds();
    _lastHint = -1;
    float shown = 0;
    const auto show = [&](float value) {
        shown = value;
        _loadingSlider->SetValue(value);
        _progressText->SetText(value >= 1 ? "100%" : Format("{0:0.00}%", value * 100));
    };
    show(0);
    while (_isLoading)
    {
        show(std::max(shown, Loading::LerpLoadPercent(shown, Target())));
        ShowStep();
        if (_stretch == &preloading)
        {
            ShowHint();
            ShowDownload();
        }
        co_await NextFrame();
    }
    if (_stretch == &preloading) co_return; // the next screen covers the bars
    show(1);
    co_await NextFrame();
    if (!_isLoading) SetLoading(false);
}

// Shows the current step's progress on the second bar, or mere activity if that can't be measured. Fetching everything
// that the player owns counts as one step.
void LoginScreen::ShowStep()
{
    auto* slider = _secondaryLoadingSlider.Get();
    const auto* manager = _startupManager.Get();
    const StartStep* step = manager ? manager->GetCurrentTask() : nullptr;
    if (!slider || !step) return;
    if (_stretch == &fetching)
        slider->SetValue(manager->GetPercentDone());
    else if (step->options.completed)
        slider->SetValue(static_cast<float>(step->options.completed()) /
                         static_cast<float>(std::max(step->options.weight, 1)));
    else
        slider->SetValue(slider->Value() <= 0.5f ? 1.0f : 0.0f);
}

// Shows another hint every two seconds.
void LoginScreen::ShowHint()
{
    const int number = static_cast<int>((Clock::Seconds() - _loadingSince) * 0.5);
    if (number == std::exchange(_lastHint, number)) return;
    const auto hints = Split(Translate("loading_flavor_strings"), "|");
    SetShown(_loadInfoText, !hints.empty());
    if (hints.empty()) return;
    static PcgRandom random;
    const std::string& hint =
        hints[static_cast<std::size_t>(random.Next(std::max(static_cast<int>(hints.size()) - 1, 1)))];
    _loadInfoText->SetText(std::string(Trim(hint)) + "...");
}

void LoginScreen::ShowDownload()
{
    SetShown(_downloadWarningText, IsDownloading());
    _downloadWarningText->SetText(ContentDownloadService::GetDownloadProgressString(_download));
}
} // namespace login
