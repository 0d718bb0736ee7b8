#pragma once
// Lets the player choose a team for a level, and start it: a tab for each team, the selected team's heroes, and "Play".
//
//     co_await TeamSelectScreen::Show("level_1_1");
#include "services/above/ITutorialLoader.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/heroes/HeroCards.h"
#include "widgets/NavigationController.h"
#include "widgets/Tabs.h"

struct TeamInstance; // services/heroes/HeroService.h
class CurrencyWidget;
class ThemedZorvikTextButton;

namespace battle
{
class TeamOnStage;
}

namespace data
{
struct LevelDataT;
}

namespace TutorialEvents
{
struct SetPlayerTeamHeroes;
}

namespace TutorialEvents::Contingency
{
// Fired when "Play" was pressed. Listeners may answer within a frame; the battle starts unless one of them refuses.
struct TeamSelectRestrictions : Event<TeamSelectRestrictions, const HeroRecords& /*shown*/, int /*heroes left to add*/,
                                      const Delegate<void(bool)>&>
{
};
} // namespace TutorialEvents::Contingency

namespace campaigns
{
class TeamScore;

class TeamSelectScreen : public ScreenController, public ITutorialLoader, public IHasNavigationController
{
    REFLECTED(TeamSelectScreen)
  public:
    struct InitData
    {
        std::string levelId;
        bool isAuto = false; // the level plays automatically, with the heroes of the recorded battle
    };

    static Task<> Show(std::string levelId, bool isAuto = false); // ends when the screen has opened

    Task<> OnPreloadScreen(Any userData) override;
    Task<> WillBeginScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    void EndScreen() override;

    Tag GetBackButtonTag() const override { return Tag::TeamSelect_BackButton; }
    std::string TutorialScreen() const override { return GetScreenConst(); }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::NonCombat; }
    bool SkipTutorialCheck() const override;

  private:
    using Team = std::shared_ptr<const TeamInstance>;

    // --- what the screen shows
    Task<> AssignCurrentTeam();
    void FillTeamForTutorial();
    void ShowLevel();
    void UpdateTeamTabs();
    void UpdateHeroesList();
    void UpdateHeroFamilyRequirementFlag();
    void UpdateTeamScoreViews();
    void SetCurrentTeam(const Team& team);
    void Refresh();
    int CountAvailableAdditionalHeroes() const;
    std::string DefaultTeamName(int tab) const;

    // --- changing teams. While a team is saved or a battle is about to start, the loading circle blocks all touches.
    void OnTabOn(int tab, const std::string& teamId);
    void OnTabOff(int tab, const std::string& teamId);
    Task<> EditTeamName(std::string teamId);
    Task<> CreateTeam(int tab);
    Task<> OnEmptyPlace();
    Task<> OnHeroTapped(const HeroRecord& hero);
    Task<> OnQuickSelect();
    Task<> OpenPicker(HeroRecord target, bool forWholeTeam);
    Task<> SaveHeroes(std::vector<HeroUniqueId> heroes);
    void OnSetPlayerTeamHeroes(const TutorialEvents::SetPlayerTeamHeroes& wanted,
                               const Delegate<void(bool)>& onTeamSet);
    Task<> SetPlayerTeamHeroes(std::vector<HeroUniqueId> heroes, Delegate<void(bool)> onTeamSet);

    // --- the battle
    Task<> OnBattleButton();
    bool RefuseTeam() const;
    Task<bool> AskTutorials();
    std::vector<std::string> GetAllSeenEntityIds() const;
    void OnElements();

    const data::LevelDataT* _level = nullptr;
    bool _isAuto = false;
    Team _currentTeam, _savedTeam;
    HeroRecords _selectedHeroes; // the heroes that are shown, and go into battle
    HeroRecords _tutorialForceAddHeroes;
    bool _reqHeroFamilyFailed = false;

    int _heroCountRequirement = 1;
    std::string _teamNameEditTitle, _teamNameEditBody, _insufficientHeroesTitle, _insufficientHeroesBody,
        _defaultTeamNameString;
    Ref<ZorvikText> _title, _difficultyText, _hint, _lockedReasonText;
    Ref<engine::Image> _difficultyBackground;
    Ref<ThemedZorvikTextButton> _battle;
    Ref<ZorvikButton> _quickSelect;
    std::vector<Ref<heroes::HeroThumbnailCell>> _teamHeroButtons;
    std::vector<Ref<ZorvikButton>> _emptyHeroButtons;
    std::vector<Ref<TabWidget>> _teamSelectTabs;
    Ref<engine::SceneObject> _autoTeamTab, _availableHeroesDot, _missingReqHeroFam, _heroesLockedContainer,
        _autoplayDetailsHint;
    Ref<CurrencyWidget> _currency;
    Ref<TeamScore> _score;
    Ref<battle::TeamOnStage> _stage;
};
} // namespace campaigns
