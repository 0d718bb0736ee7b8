#include "ui/home/OptionsDialogs.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/presentation_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/GameEvents.h"
#include "battle/game/GameController.h"
#include "battle/visuals/EntityPickingService.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Rectangles.h"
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
#include "widgets/NavigationController.h"
#include "widgets/QuitGameDialog.h"
#include "widgets/ShowDialog.h"
#include "widgets/TooltipManager.h"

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

// Windows have these two modes here; others come with other systems.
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

// --- is the new mode kept?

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

// --- the menu on computers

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

Task<> DesktopOptionsDialogController::OnQuit()
{
    const bool wasPaused = _wasPreviouslyPaused;
    co_await GoOnAfter{PopDialog(true)};
    auto* game = ServicesManager::Get<battle::GameController>();
    if (!game) co_return;
    if (!wasPaused) game->Unpause(); // the question pauses it itself, and leaves it as it was
    game->ShowQuit();
}

static Task<> AskToExit()
{
    if (co_await ConfirmationDialog::Ask({.titleText = "title_desktop_options_exit_confirmation",
                                          .bodyText = "body_desktop_options_exit_confirmation",
                                          .confirmButtonText = "btn_desktop_options_exit_confirmation"}) ==
        ConfirmationDialog::RequestState::Confirm)
        EntryPoint::QuitApplication();
}

void DesktopOptionsDialogController::OnExitApplication()
{
    AskToExit().Forget();
}

Task<> DesktopOptionsDialogController::DialogDidCancel()
{
    auto* game = ServicesManager::Get<battle::GameController>();
    if (game && !_wasPreviouslyPaused) game->Unpause();
    return ScreenDialogController::DialogDidCancel();
}

DesktopService::DesktopService()
{
    InputEvents::KeyDownEscape::RegisterListener<&DesktopService::OnEscape>(this);
    ScreenDirectorEvents::ScreenDidAppear::RegisterListener<&DesktopService::OnScreenDidAppear>(this);
    ScreenDirectorEvents::ScreenDidHideDialogs::RegisterListener<&DesktopService::OnDialogsHidden>(this);
    battle::OnEntitySelectionChange::RegisterListener<&DesktopService::OnSelectionChanged>(this);
}

static Task<TaskResult> StartDesktopService()
{
    ServicesManager::Set<DesktopService>(Make<DesktopService>());
    return DoneTask(TaskResult::Success());
}
static const StartStep start{"DesktopService", &StartDesktopService, {.after = {"ScreenDirector"}}};

// Of the overlay that covers the screen: the search for an opponent, an error, a loading screen. Keys reach no further
// than touches.
static SceneObject* FindCover()
{
    std::vector<SceneObject*> hits;
    Pointers::HitTest(Engine::Current()->Part<Screen>().Size() / 2, hits);
    return hits.empty() || !hits.front()->GetInParents<OverlayRoot>() ? nullptr : hits.front();
}

// A tooltip, a list or a menu that lies open above the screen. A phone closes its keyboard itself.
static bool CloseWhatIsOpen()
{
    if (auto* tooltips = ServicesManager::Get<TooltipManager>(); tooltips && tooltips->CurrentTarget())
    {
        tooltips->ClearTooltip();
        return true;
    }
    if (DropDown::CloseLatest()) return true;
    const auto* screen = The<ScreenDirector>().GetCurrentScreen();
    const auto bars =
        screen ? screen->Host()->GetInChildren<NavigationController>() : std::vector<NavigationController*>();
    return std::ranges::any_of(bars, &NavigationController::CloseMenu);
}

static ZorvikButton* FindButton(const ScreenController* screen, std::initializer_list<const char*> paths)
{
    for (const char* path : paths)
        if (const SceneObject* found = screen ? screen->Host()->FindChild(path) : nullptr; found && found->Active())
            return found->Get<ZorvikButton>();
    return nullptr;
}

// The button that leads from a page to the previous one: screens call it so, and have it at their top or in their bar.
// A battle has crosses instead, at the wheel that turns a hero and at the panel of the chosen unit, and whoever comes out
// of a book is skipped to, and then welcomed.
static ZorvikButton* FindBackButton()
{
    return FindButton(The<ScreenDirector>().GetCurrentScreen(), {"Back", "Bar/Back", "Cancel", "Rotation/Cancel",
                                                                 "Selected/Panel/Close", "Skip", "Hero/Collect"});
}

static bool IsWithinReach(const ZorvikButton& button)
{
    const SceneObject& object = *button.Host();
    const auto place = LocalToScreen(object, object.LocalRect().Center());
    std::vector<SceneObject*> hits;
    if (place) Pointers::HitTest(*place, hits);
    return !hits.empty() && hits.front()->IsBelow(object);
}

// A hero who hangs on the finger goes back to his card. One who is being turned stays: his wheel has no cross now. False
// if no hero is being placed.
static bool StopPlacingHero()
{
    auto* game = ServicesManager::Get<battle::GameController>();
    if (!game || !battle::IsBuilding(game->State())) return false;
    if (game->State() == battle::GameState::PlacingHero) game->CancelHeroPlacement();
    return true;
}

void DesktopService::OnScreenDidAppear(const std::string&, bool isFirstAppearance)
{
    if (!isFirstAppearance) NoteClosing(); // what covered it has gone
}

void DesktopService::OnSelectionChanged(battle::ISelectable* selected)
{
    if (!selected) NoteClosing(); // perhaps the enemy has died
}

// What a press has closed may take a moment to go.
void DesktopService::NoteClosing()
{
    const double now = MainLoop::GameTime();
    _closedAt = now - _pressedAt < 1 ? _pressedAt : now;
}

void DesktopService::Press(ZorvikButton& button)
{
    NoteClosing();
    button.DoAction().Forget();
}

void DesktopService::OnEscape()
{
    constexpr double doublePress = 0.4; // seconds
    const auto& director = The<ScreenDirector>();
    const auto* tutorials = ServicesManager::Get<ITutorials>();
    if (!director.TakesTouches()) return;
    if (MainLoop::GameTime() < _closedAt + doublePress) return; // it was meant for what has just gone
    _pressedAt = MainLoop::GameTime();
    auto* dialog = director.GetCurrentDialog();
    auto* back = dialog ? nullptr : FindBackButton();
    const bool isInTheDark = tutorials && tutorials->TakesTouches();      // a tutorial has darkened the screen
    if (isInTheDark && back && IsWithinReach(*back)) return Press(*back); // it waits for this tap
    if (isInTheDark && !dialog) return;
    if (const SceneObject* cover = isInTheDark ? nullptr : FindCover())
    {
        auto* leave = FindButton(cover->GetInParents<ScreenController>(), {"Leave/Button"}); // a search can be left
        if (leave && IsWithinReach(*leave)) Press(*leave);
        return;
    }
    if (CloseWhatIsOpen()) return NoteClosing();
    if (back && IsWithinReach(*back)) Press(*back);
    if (back) return;
    if (!dialog) return StopPlacingHero() ? NoteClosing() : OnDesktopOptionsRequested();
    const auto pressOn = [dialog](std::initializer_list<const char*> paths) {
        ZorvikButton* button = FindButton(dialog, paths);
        if (!button || !IsWithinReach(*button)) return false;
        button->DoAction().Forget();
        return true;
    };
    if (pressOn({"Panel/Header/Close", "Panel/Close"})) return;
    const bool isNeeded = tutorials && tutorials->IsAnyTutorialRunning() && // a tutorial counts on its dialogs
                          !dynamic_cast<DesktopOptionsDialogController*>(dialog) &&
                          !dynamic_cast<QuitGameDialog*>(dialog);
    if (isNeeded || pressOn({"Panel/Buttons/Cancel", "Buttons/Map", "Home"})) return; // or the ways after a battle
    if (dialog->CancelOnDialogDividerClick()) dialog->OnBackButtonClicked().Forget();
}

void DesktopService::OnDesktopOptionsRequested()
{
    const auto* row = Row<SO_DesktopOptionsData>(The<ScreenDirector>().GetCurrentScreenKey());
    if (!row) row = Row<SO_DesktopOptionsData>("default");
    if (row && row->Buttons != 0)
        DesktopOptionsDialogController::Show(static_cast<data::DesktopButtonFlags>(row->Buttons));
}
} // namespace home
