#include "ui/home/OptionsDialogs.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/presentation_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/game/GameController.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Pointers.h"
#include "services/above/ITutorials.h"
#include "services/account/FeatureUnlocks.h"
#include "shell/AudioManager.h"
#include "shell/EntryPoint.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/StartupManager.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/ConfirmationDialog.h"
#include "widgets/Navigation.h"
#include "widgets/ShowDialog.h"

using namespace engine;

namespace home
{
REFLECT(AudioDialogController, ScreenDialogController, Field(_musicSlider), Field(_sfxSlider), Method(OnMusicSwitch),
        Method(OnSfxSwitch), Method(OnSwitchAll), Field(_allToggle), Field(_musicIcon), Field(_sfxIcon),
        Field(_spriteMuted), Field(_spriteUnmuted))
REFLECT(GraphicsDialogController, ScreenDialogController, Method(OnApply), Method(OnPreviousQuality),
        Method(OnNextQuality), Method(OnOtherScreenMode), Field(_applyButton), Field(_screenSettingText),
        Field(_qualityText))
REFLECT(OptionsConfirmationTimeoutDialogController, ScreenDialogController, Method(OnOk), Field(_timeoutText))
REFLECT(DesktopOptionsDialogController, ScreenDialogController, Method(OnProfile), Method(OnAudio), Method(OnGraphics),
        Method(OnQuit), Method(OnExitApplication), Field(_btnProfile), Field(_btnAudio), Field(_btnGraphics),
        Field(_btnQuit), Field(_btnExitApplication))

// --- sound

static constexpr float unmutedVolume = 0.5f;

void AudioDialogController::Show()
{
    ShowDialog("ui-screen-audio");
}

Task<> AudioDialogController::OnBeginScreen(Any)
{
    _musicSlider->changed.Add<&AudioDialogController::ChangeMusicVolume>(this);
    _sfxSlider->changed.Add<&AudioDialogController::ChangeSfxVolume>(this);
    Refresh();
    return DoneTask();
}

void AudioDialogController::Refresh()
{
    const auto& audio = The<AudioManager>();
    const float music = audio.GetMusicVolume(), effects = audio.GetSFXVolume();
    _musicSlider->SetValueSilently(music);
    _sfxSlider->SetValueSilently(effects);
    _allToggle->SetInteractable(music > 0 || effects > 0);
    _musicIcon->SetSprite(music > 0 ? _spriteUnmuted : _spriteMuted);
    _sfxIcon->SetSprite(effects > 0 ? _spriteUnmuted : _spriteMuted);
}

void AudioDialogController::ChangeMusicVolume(float value)
{
    The<AudioManager>().ChangeMusicVolume(value);
    Refresh();
}

void AudioDialogController::ChangeSfxVolume(float value)
{
    The<AudioManager>().ChangeSFXVolume(value);
    Refresh();
}

void AudioDialogController::OnMusicSwitch()
{
    ChangeMusicVolume(_musicSlider->Value() > 0 ? 0 : unmutedVolume);
}

void AudioDialogController::OnSfxSwitch()
{
    ChangeSfxVolume(_sfxSlider->Value() > 0 ? 0 : unmutedVolume);
}

void AudioDialogController::OnSwitchAll()
{
    const bool isSilent = _musicSlider->Value() <= 0 && _sfxSlider->Value() <= 0;
    ChangeMusicVolume(isSilent ? unmutedVolume : 0);
    ChangeSfxVolume(isSilent ? unmutedVolume : 0);
}

// --- window and quality

void GraphicsDialogController::Show()
{
    ShowDialog("ui-screen-graphics");
}

static FullScreenMode WindowMode()
{
    return Engine::Current()->Part<Screen>().IsFullScreen() ? FullScreenMode::FullScreenWindow
                                                            : FullScreenMode::Windowed;
}

static void SetWindowMode(FullScreenMode mode)
{
    Engine::Current()->Part<Screen>().SetFullScreen(mode != FullScreenMode::Windowed);
}

Task<> GraphicsDialogController::OnBeginScreen(Any)
{
    _pendingQualityLevel = The<QualitySettingsService>().GetGameplayQualityLevelPreference();
    _pendingFullScreenMode = WindowMode();
    ShowChoices();
    return DoneTask();
}

void GraphicsDialogController::ShowChoices()
{
    const char* qualities[] = {"label_quality_low", "label_quality_medium", "label_quality_high"};
    const int level = std::clamp(static_cast<int>(_pendingQualityLevel), 0, 2);
    _qualityText->SetLocalizedString(qualities[level]);
    _screenSettingText->SetLocalizedString(_pendingFullScreenMode == FullScreenMode::Windowed
                                               ? "label_graphics_windowed"
                                               : "label_graphics_windowed_full_screen");
    _applyButton->SetInteractable(
        _pendingFullScreenMode != WindowMode() ||
        (_pendingQualityLevel != The<QualitySettingsService>().GetGameplayQualityLevelPreference()));
}

void GraphicsDialogController::MoveQuality(int direction)
{
    _pendingQualityLevel = static_cast<QualityLevel>((static_cast<int>(_pendingQualityLevel) + direction + 3) % 3);
    ShowChoices();
}

// Switches between the two modes that are supported here; the others are for other systems.
void GraphicsDialogController::OnOtherScreenMode()
{
    _pendingFullScreenMode = _pendingFullScreenMode == FullScreenMode::Windowed ? FullScreenMode::FullScreenWindow
                                                                                : FullScreenMode::Windowed;
    ShowChoices();
}

void GraphicsDialogController::OnApply()
{
    auto& quality = The<QualitySettingsService>();
    const FullScreenMode before = WindowMode();
    if (_pendingQualityLevel != quality.GetGameplayQualityLevelPreference())
        quality.SetGameplayQualityLevelPreference(_pendingQualityLevel);
    if (_pendingFullScreenMode != before)
    {
        SetWindowMode(_pendingFullScreenMode);
        ConfirmScreenMode(before).Forget();
    }
    ShowChoices();
}

Task<> GraphicsDialogController::ConfirmScreenMode(FullScreenMode before)
{
    const FullScreenMode wanted = _pendingFullScreenMode;
    const bool isKept = co_await GoOnAfter{OptionsConfirmationTimeoutDialogController::Ask()};
    if (!isKept) SetWindowMode(before);
    The<QualitySettingsService>().SetFullScreenModePreference(isKept ? wanted : before);
    if (!Alive()) co_return;
    _pendingFullScreenMode = WindowMode();
    ShowChoices();
}

// --- confirming a new mode

Task<bool> OptionsConfirmationTimeoutDialogController::Ask()
{
    const auto isConfirmed = std::make_shared<bool>(false);
    co_await ShowDialogUntilGone("ui-screen-options_confirmation_timeout", isConfirmed);
    co_return *isConfirmed;
}

Task<> OptionsConfirmationTimeoutDialogController::OnBeginScreen(Any userData)
{
    _isConfirmed = userData.GetOr(std::shared_ptr<bool>());
    ShowSecondsLeft(15);
    return DoneTask();
}

void OptionsConfirmationTimeoutDialogController::ShowSecondsLeft(int seconds)
{
    std::string text;
    if (The<LocalizationService>().GetFormattedString("label_options_confirmation_timeout", text, {seconds}))
        _timeoutText->SetText(text);
}

void OptionsConfirmationTimeoutDialogController::ScreenDidAppear(bool isFirstAppearance)
{
    if (isFirstAppearance) CountDown().Forget();
}

Task<> OptionsConfirmationTimeoutDialogController::CountDown()
{
    for (int seconds = 15; seconds > 0; seconds--)
    {
        ShowSecondsLeft(seconds);
        co_await Delay(1);
    }
    co_await GoOnAfter{DialogDidCancel()};
}

Task<> OptionsConfirmationTimeoutDialogController::OnOk()
{
    if (_isConfirmed) *_isConfirmed = true;
    return PopDialog(true);
}

// --- the desktop menu

void DesktopOptionsDialogController::Show(data::DesktopButtonFlags buttonFlags)
{
    const auto& director = The<ScreenDirector>();
    if (director.IsScreenOrDialogInStack("ui-screen-desktop_options") || director.IsLoadingScreenOrDialog() ||
        !FeatureUnlocks::IsFeatureUnlocked(data::SystemId::DesktopOptions))
        return;
    bool wasPaused = false;
    if (auto* game = ServicesManager::Get<battle::GameController>())
    {
        const battle::GameState state = game->State();
        wasPaused = state == battle::GameState::Paused || state == battle::GameState::SettingsShown;
        if (!game->TryPause(false)) return;
    }
    ShowDialog("ui-screen-desktop_options", std::pair(buttonFlags, wasPaused));
}

Task<> DesktopOptionsDialogController::OnBeginScreen(Any userData)
{
    using data::DesktopButtonFlags;
    const auto given = userData.GetOr(std::pair(DesktopButtonFlags{}, false));
    _wasPreviouslyPaused = given.second;
    const std::pair<Ref<ZorvikButton>, DesktopButtonFlags> buttons[] = {
        {_btnProfile, DesktopButtonFlags::Profile},
        {_btnAudio, DesktopButtonFlags::Audio},
        {_btnGraphics, DesktopButtonFlags::Graphics},
        {_btnQuit, DesktopButtonFlags::Quit},
        {_btnExitApplication, DesktopButtonFlags::ExitApplication}};
    for (const auto& [button, flag] : buttons)
        if (button) button->Host()->SetActive((given.first & flag) == flag);
    return DoneTask();
}

void DesktopOptionsDialogController::OnProfile()
{
    ShowUnlockedRoute("ui-screen-settings").Forget();
}

// Leaves the battle, which asks for confirmation first, as with its own button.
Task<> DesktopOptionsDialogController::OnQuit()
{
    const bool wasPaused = _wasPreviouslyPaused;
    co_await GoOnAfter{PopDialog(true)};
    auto* game = ServicesManager::Get<battle::GameController>();
    if (!game) co_return;
    if (!wasPaused) game->Unpause(); // the question pauses the battle itself, and resumes it afterwards
    game->ShowQuit("DesktopOptionsDialog");
}

Task<> DesktopOptionsDialogController::AskToExit()
{
    if (co_await ConfirmationDialog::Ask({.titleText = "title_desktop_options_exit_confirmation",
                                          .bodyText = "body_desktop_options_exit_confirmation",
                                          .confirmButtonText = "btn_desktop_options_exit_confirmation"}) ==
        ConfirmationDialog::RequestState::Confirm)
        EntryPoint::QuitApplication();
    else
        GoOnWithBattle();
}

void DesktopOptionsDialogController::GoOnWithBattle()
{
    auto* game = ServicesManager::Get<battle::GameController>();
    if (game && !_wasPreviouslyPaused) game->Unpause();
}

Task<> DesktopOptionsDialogController::DialogDidCancel()
{
    GoOnWithBattle();
    return ScreenDialogController::DialogDidCancel();
}

DesktopService::DesktopService()
{
    InputEvents::KeyDownEscape::RegisterListener<&DesktopService::OnEscape>(this);
}

static Task<TaskResult> StartDesktopService()
{
    ServicesManager::Set<DesktopService>(Make<DesktopService>());
    return DoneTask(TaskResult::Success());
}
static const StartStep start{"DesktopService", &StartDesktopService, {.after = {"ScreenDirector"}}};

// Returns whether an overlay covers the screen: the search for an opponent, an error, a loading screen. Keys must not
// reach what touches can't.
static bool IsCovered()
{
    std::vector<SceneObject*> hits;
    Pointers::HitTest(Engine::Current()->Part<Screen>().Size() / 2, hits);
    return !hits.empty() && hits.front()->GetInParents<OverlayRoot>();
}

void DesktopService::OnEscape()
{
    const auto& director = The<ScreenDirector>();
    const auto* tutorials = ServicesManager::Get<ITutorials>();
    if (!director.TakesTouches()) return;
    auto* dialog = director.GetCurrentDialog();
    const bool isInTheDark = tutorials && tutorials->TakesTouches(); // a tutorial has darkened the screen
    if (isInTheDark ? !dialog : IsCovered()) return;
    if (!dialog) return OnDesktopOptionsRequested();
    const bool isNeeded = tutorials && tutorials->IsAnyTutorialRunning() && // a tutorial relies on its dialogs
                          !dynamic_cast<DesktopOptionsDialogController*>(dialog);
    if (isNeeded) return;
    if (dialog->CancelOnDialogDividerClick()) return dialog->OnBackButtonClicked().Forget();
    const SceneObject* cross = dialog->Host()->FindChild("Panel/Header/Close"); // for dialogs that only this closes
    if (cross && cross->Active()) cross->Need<ZorvikButton>().DoAction().Forget();
}

void DesktopService::OnDesktopOptionsRequested()
{
    const auto* row = Row<SO_DesktopOptionsData>(The<ScreenDirector>().GetCurrentScreenKey());
    if (!row) row = Row<SO_DesktopOptionsData>("default");
    if (row && row->Buttons != 0)
        DesktopOptionsDialogController::Show(static_cast<data::DesktopButtonFlags>(row->Buttons));
}
} // namespace home
