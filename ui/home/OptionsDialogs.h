#pragma once
// Options in dialogs: sound; on a computer also the window and what the game draws. A menu on the escape key leads to
// them (DesktopService).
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

// Choices count when they are applied. A new window mode has to be confirmed, or comes back.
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

// Asks whether a new window mode is kept. After 15 seconds it isn't.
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

// The menu on the escape key. A battle stands still meanwhile.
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

// The escape key leaves a dialog. Without one it opens the menu, with the buttons that SO_DesktopOptionsData has for the
// present screen.
class DesktopService : public Service
{
  public:
    DesktopService();

    static void OnDesktopOptionsRequested();

  private:
    void OnEscape();
};
} // namespace home
