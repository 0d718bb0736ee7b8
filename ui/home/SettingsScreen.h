#pragma once
// The player's name and avatar, sound, quality, region and notifications. Opened by its Route, "ui-screen-settings".
#include "toolkit/screens/ScreenController.h"
#include "widgets/InputDialog.h"
#include "widgets/Navigation.h"
#include "widgets/Tabs.h"

namespace engine
{
class Slider;
class Toggle;
} // namespace engine

namespace login
{
class LoginWidgetViewModel;
}

namespace home
{
// A page and the tab that shows it.
struct TabPair
{
    RECORD(TabPair)
    Ref<TabWidget> tab;
    Ref<engine::SceneObject> page;
};

class SettingsScreen : public ScreenController, public INavigatable
{
    REFLECTED(SettingsScreen)
  public:
    Task<> WillBeginScreen(Any) override;
    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidHideDialogs() override { ShowOptions(); } // the desktop menu may have changed them

    Task<bool> TryNavigate(std::string, Instruction) override { return DoneTask(false); } // has nothing inside to open

    // Checks a name while the player types it.
    static LiveFeedbackInputModal::Verdict LiveFeedback(const std::string& name);

  private:
    static constexpr float volumeStep = 0.1f;

    void RefreshLoginWidgets();
    void SetUpTabs();
    void SelectTab(int index, const std::string&);

    void ShowOptions();
    void ChangeMusicVolume(float value);
    void ChangeSfxVolume(float value);
    void ChangeMusicVolumeDelta(float delta);
    void ChangeSfxVolumeDelta(float delta);
    void OnMusicLess() { ChangeMusicVolumeDelta(-volumeStep); }
    void OnMusicMore() { ChangeMusicVolumeDelta(volumeStep); }
    void OnSfxLess() { ChangeSfxVolumeDelta(-volumeStep); }
    void OnSfxMore() { ChangeSfxVolumeDelta(volumeStep); }
    void SetQuality(int level, const std::string&);
    void ShowQuality(int level);
    void SetRegion(int region, const std::string&);
    void ShowRegion(int region);
    void OnNotificationsChanged(bool areWanted);
    void OnRegistrationChanged(bool isRegistered);

    void OnEditAvatar();
    void OnEditUsername();

    Ref<ZorvikButton> _forumButton, _supportButton, _deleteAccountButton;
    std::vector<TabPair> _tabPairs;
    std::vector<Ref<login::LoginWidgetViewModel>> _loginWidgets;
    Ref<engine::Slider> _musicSlider, _sfxSlider;
    std::vector<Ref<TabWidget>> _qualities; // low, medium, high
    Ref<TabWidget> _regionUs, _regionAp;
    Ref<engine::Toggle> _notifications;
    Ref<engine::SceneObject> _camToggleParent;
};
} // namespace home
