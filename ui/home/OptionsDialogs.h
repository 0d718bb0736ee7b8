#pragma once
// Dialogs with options: sound, and on computers also window mode and graphics quality. The escape key opens a menu that
// leads to them (DesktopService).
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Services.h"
#include "engine/assets/Assets.h"
#include "shell/QualitySettingsService.h"
#include "toolkit/screens/ScreenController.h"

class ZorvikText;

namespace engine
{
class Image;
class Slider;
class Sprite;
} // namespace engine

namespace home
{
class AudioDialogController : public ScreenDialogController
{
    REFLECTED(AudioDialogController)
  public:
    static void Show();

    Task<> OnBeginScreen(Any userData) override;

  private:
    void ChangeMusicVolume(float value);
    void ChangeSfxVolume(float value);
    void OnMusicSwitch();
    void OnSfxSwitch();
    void OnSwitchAll();
    void Refresh();

    Ref<engine::Slider> _musicSlider, _sfxSlider;
    Ref<ZorvikButton> _allToggle;
    Ref<engine::Image> _musicIcon, _sfxIcon;
    engine::Share<engine::Sprite> _spriteMuted, _spriteUnmuted;
};

// Choices take effect when the player applies them. A new window mode is reverted unless they confirm it.
class GraphicsDialogController : public ScreenDialogController
{
    REFLECTED(GraphicsDialogController)
  public:
    static void Show();

    Task<> OnBeginScreen(Any userData) override;

  private:
    void MoveQuality(int direction);
    void OnPreviousQuality() { MoveQuality(-1); }
    void OnNextQuality() { MoveQuality(1); }
    void OnOtherScreenMode();
    void OnApply();
    Task<> ConfirmScreenMode(FullScreenMode before);
    void ShowChoices();

    Ref<ZorvikButton> _applyButton;
    Ref<ZorvikText> _screenSettingText, _qualityText;
    FullScreenMode _pendingFullScreenMode{};
    QualityLevel _pendingQualityLevel{};
};

// Asks whether to keep a new window mode. After 15 seconds without an answer, the old one returns.
class OptionsConfirmationTimeoutDialogController : public ScreenDialogController
{
    REFLECTED(OptionsConfirmationTimeoutDialogController)
  public:
    static Task<bool> Ask();

    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;

  private:
    Task<> OnOk();
    Task<> CountDown();
    void ShowSecondsLeft(int seconds);

    Ref<ZorvikText> _timeoutText;
    std::shared_ptr<bool> _isConfirmed;
};

// The menu that the escape key opens. It pauses a running battle, but not a match.
class DesktopOptionsDialogController : public ScreenDialogController
{
    REFLECTED(DesktopOptionsDialogController)
  public:
    static void Show(data::DesktopButtonFlags buttonFlags);

    Task<> OnBeginScreen(Any userData) override;
    Task<> DialogDidCancel() override;

  private:
    void OnProfile();
    void OnAudio() { AudioDialogController::Show(); }
    void OnGraphics() { GraphicsDialogController::Show(); }
    Task<> OnQuit();
    void OnExitApplication() { AskToExit().Forget(); }
    Task<> AskToExit();
    void GoOnWithBattle();

    Ref<ZorvikButton> _btnProfile, _btnAudio, _btnGraphics, _btnQuit, _btnExitApplication;
    bool _wasPreviouslyPaused = false;
};

// Handles the escape key: it closes the current dialog or, if there is none, opens the menu, with the buttons that
// SO_DesktopOptionsData has for the current screen.
class DesktopService : public Service
{
  public:
    DesktopService();

    static void OnDesktopOptionsRequested();

  private:
    void OnEscape();
};
} // namespace home
