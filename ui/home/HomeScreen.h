#pragma once
// The home screen: the player's avatar in front of the castle, and buttons to other screens. Open it with GoHome
// (widgets/Navigation.h).
#include "engine/assets/Template.h"
#include "services/above/ITutorialLoader.h"
#include "toolkit/screens/ScreenController.h"
#include "widgets/ConfirmationDialog.h"
#include "widgets/Navigation.h"
#include "widgets/PopupPrioritizer.h"

namespace data
{
struct TutorialRestoresDataT;
}

namespace gamemsg
{
struct AccountDetailsT;
}

class InteractionAreaWidget;

struct TimeOffset;

namespace home
{
class HomeStage;

class HomeScreen : public ScreenController, public ITutorialLoader, public INavigatable
{
    REFLECTED(HomeScreen)
  public:
    Task<> OnPreloadScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    void ScreenWillDisappear() override;
    void ScreenDidHideDialogs() override { UpdateScreen(), OnLevelChanged(); }

    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    std::string TutorialScreen() const override { return GetScreenConst(); }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::NonCombat; }
    bool SkipTutorialCheck() const override { return _isRestoring; }

    // Checks a condition. The second form calls `ifUnlocked` if it is met, and otherwise tells the player why not.
    static bool CheckUnlockCondition(const std::string& condition, bool blankConditionResult);
    static void CheckUnlockCondition(const std::string& condition, bool blankConditionResult,
                                     const Delegate<void()>& ifUnlocked, const std::string& ifLockedTitle,
                                     const std::string& ifLockedDesc);
    // Continues with the player's answer to whether they want an account.
    static Task<> CreateAccountCont(ConfirmationDialog::RequestState response);

    Instruction ExtractNavigationInstruction(const Any& userData) const override;
    Task<bool> TryNavigate(std::string key, Instruction instruction) override;

  private:
    Task<> TryLoadAvatar();
    void OnAccountDetailsUpdated(const std::shared_ptr<const gamemsg::AccountDetailsT>&) { TryLoadAvatar().Forget(); }
    void OnAccountLoaded(const TimeOffset&) { TryLoadAvatar().Forget(); }
    void OnAvatarTouched();
    void OnCalendarRecordsUpdated(const std::vector<std::string>&) { UpdateScreen(); }
    void OnQuestsRefreshed();
    void UpdateScreen(); // updates the buttons and their dots
    void OnLevelChanged();
    Task<> CelebrateLevel();

    // Show the popups on arrival, unless the player is on the way to another screen (HomeArrival.cpp).
    class Arrival;
    using ArrivalPtr = std::shared_ptr<const Arrival>;
    Task<> Arrive();
    Task<bool> ShowPopup(std::string id, ArrivalPtr arrival);
    Task<bool> RestoreTutorial(ArrivalPtr arrival);
    Task<> PlayRestored(const data::TutorialRestoresDataT* row);

    engine::Share<engine::Template> _stageTemplate;
    Ref<HomeStage> _stage;
    Ref<InteractionAreaWidget> _heroViewerInteraction;
    Ref<engine::SceneObject> _popupBlocker;
    float _delayBetweenPopups = 0.1f; // seconds

    HomeStart _start;
    bool _isFromEntry = false, _isRestoring = false;
    std::string _shownAvatar;
    PopupPrioritizer _popupPrioritizer;
    Turns _arrivals;
};
} // namespace home
