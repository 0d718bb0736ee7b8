#pragma once
// Takes the player to any place, named by a text as in the data of quests, events, links and tutorials:
//
//     co_await NavigationController::DirectNavigationCheck("level_1_2");        // a level or a campaign
//     co_await NavigationController::DirectNavigationCheck("ui-screen-shop | tomes");
//
// If a place is locked, says so. This class is also the bar that most screens have: { "template": "bar-navigation" }.
#include "engine/scene/Component.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/Navigation.h"

namespace data
{
struct LevelDataT;
struct NavigationMenuDataT;
} // namespace data

namespace engine
{
class Image;
}

// Finds the place for a key of SO_GoToLocationData, which may name several: the first one that is open.
struct GoToLocationHelper
{
    bool isOpen = false;
    std::string nav;         // if the key has no row, the key itself; isOpen is then false
    std::string lockMessage; // why no place is open

    static GoToLocationHelper TryGetNavigation(const std::string& key);
};

// Implemented by screens whose back button has a tag of its own, for tutorials.
class IHasNavigationController
{
  public:
    virtual ~IHasNavigationController() = default;
    virtual Tag GetBackButtonTag() const = 0;
};

class NavigationButton : public engine::Component
{
    REFLECTED(NavigationButton)
  public:
    void Init(const data::NavigationMenuDataT& row, Delegate<void(const std::string&)> onNavigate);
    void SetNotificationDot(bool isShown);
    const std::string& GoToLocation() const { return _goToLocation; }

  private:
    void OnClick();
    Task<> SetIcon(std::string address);

    Ref<engine::Image> _icon;
    Ref<ZorvikText> _text;
    Ref<engine::SceneObject> _redDot, _lock, _specialEventBanner;
    Ref<ZorvikText> _specialEventText;
    std::string _goToLocation;
    Delegate<void(const std::string&)> _onNavigateButton;
};

class NavigationController : public engine::Component, public engine::ILateFrameStep
{
    REFLECTED(NavigationController)
  public:
    static constexpr const char* INAV_QUICK_BATTLE = "inav-quick_battle";

    static Task<> DirectNavigationCheck(std::string goToLocation);
    static Task<> DirectNavigationCheck(std::vector<std::string> entries);
    static void RunNavigation(Instruction instruction);
    static Task<> RunNavigationTask(Instruction instruction); // ends when the screen is open

    // The quick battle leads to the furthest level of the story that is open.
    static Task<> OnQuickBattleButton();
    static const data::LevelDataT* GetQuickBattleLevelData();
    static bool TryGetQuickBattleLevelDataTitle(std::string& title);

    // --- the bar
    void SetBackButtonOverrideAction(ButtonAction action) { _backButtonOverrideAction = std::move(action); }
    void SetAfterBackButtonPressedAction(ButtonAction action) { _afterBackButtonPressedAction = std::move(action); }
    Task<> OnBackButton();
    void OnMenuButton();
    void OnQuestToastButton();
    void PushNavigation(const std::string& goToLocation);
    void UpdateNavigationStatus() { _dotsAreStale = true; } // takes effect before the next frame is drawn

    void OnStarted() override;
    void OnLateFrame() override;

  private:
    void Setup();
    void ShowMenu();
    void OnCurrencyChanged(const std::string&, int) { UpdateNavigationStatus(); }

    Ref<ZorvikButton> _backButton, _questToastButton;
    Ref<engine::SceneObject> _navButtonsContainer;
    std::vector<Ref<NavigationButton>> _navigationButtons;
    bool _menuOpen = false;
    bool _dotsAreStale = false;
    ButtonAction _backButtonOverrideAction, _afterBackButtonPressedAction;
};
