#pragma once
// The dialog after a victory: the stars won, the rewards, and the buttons to go on. A hero among the rewards is shown
// first. Its template is "ui-screen-victory".
#include "battle/above/IBattleScreens.h"
#include "battle/above/ILevelInfo.h"
#include "toolkit/screens/ScreenController.h"

class CurrencyWidget;
class ThemedZorvikTextButton;
class ZorvikText;

namespace engine
{
class Clip;
class Image;
class TimelinePlayer;
} // namespace engine

namespace battle
{
class VictoryScreenTimelineInterface;

// One star, lit if it was won.
class StarToggle : public engine::Component
{
    REFLECTED(StarToggle)
  public:
    void SetActive(bool isActive);

  private:
    Ref<engine::SceneObject> _activatedImageObj;
};

class VictoryDialog : public ScreenDialogController
{
    REFLECTED(VictoryDialog)
  public:
    using InitData = VictoryData;
    using RequestState = InitData::RequestState;

    static Task<> Show(InitData data); // ends once the dialog is shown
    static Task<bool> DidUseSameTeamAsAuto(std::string levelId, HeroRecords team);

    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    Task<bool> OnBackButtonClicked() override { return DoneTask(true); }

    // --- for its timeline
    Task<bool> OnCheckForNewHero();
    void OnTimelineShowHero();

  private:
    void SetUpButtons();
    void SetButtonsInteractability(bool isInteractable);
    bool IsRestricted(TutorialEvents::VictoryButtons button) const;
    void DisplayStars(int stars);
    std::string CompletionTime() const;
    bool OffersTeamUpdate() const; // a team that won without automatic play may replace the recorded one

    void Leave(RequestState request);
    void PlayAgain(bool isAuto);
    void NextLevelPressed() { Leave(RequestState::NextLevel); }
    void RestartPressed() { PlayAgain(false); }
    void HomePressed() { Leave(RequestState::Home); }
    void TeamSelectPressed() { Leave(RequestState::TeamSelect); }
    void MapPressed();
    void SaveAutoLog();
    Task<> Save();
    Task<> ProcessAutoReplay();

    Task<> ShowNewHeroIcon(std::string heroId);
    Task<> ShowLevelUpWithoutAnimation();
    void UnlockButtons();
    void OnNotEnoughCurrency() { _exitingDialog = false; }

    Ref<ZorvikButton> _homeButton, _mapButton, _teamSelectButton;
    Ref<ThemedZorvikTextButton> _nextLevelButton, _restartButton, _restartAutoButton, _updateTeamButton;
    Ref<CurrencyWidget> _currencyWidget;
    Ref<engine::SceneObject> _mainButtonsContainer, _updateTeamButtonContainer, _autobattleUnlockedObject;
    std::string _completionTimeStringId;
    Ref<ZorvikText> _completionTimeText;
    std::vector<Ref<StarToggle>> _stars;
    Ref<ILevelInfo> _levelInfoPopup;
    Ref<VictoryScreenTimelineInterface> _timelineInterface;
    Ref<engine::Image> _newHeroIcon;

    InitData _data;
    std::optional<int> _heroRewardIndex;
    std::optional<Task<>> _saving; // saves the recording for automatic play
    bool _logManuallySaved = false;
    bool _exitingDialog = false;
};

// Plays the dialog's timeline with the animations for the number of stars.
class VictoryScreenTimelineInterface : public engine::Component
{
    REFLECTED(VictoryScreenTimelineInterface)
  public:
    void Prepare(int stars, bool showAnimation); // shows the first frame while the dialog still loads
    void StartTimeline(int stars, bool showAnimation);
    void OnNewHeroCheckMarker(); // called by the timeline

  private:
    Task<> CheckForNewHero();
    void Use(const std::string& trackName, const std::vector<engine::Share<engine::Clip>>& clips, int stars);

    Ref<VictoryDialog> _parent;
    Ref<engine::TimelinePlayer> _director;
    std::vector<engine::Share<engine::Clip>> _starsRevealAnimations, _heroDisplayAnimations; // for one star, two, …
    std::string _starsRevealTrackName = "Center_Anim", _heroDisplayTrackName = "Hero_Anim";
};
} // namespace battle
