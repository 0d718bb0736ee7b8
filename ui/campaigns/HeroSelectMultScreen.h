#pragma once
// Lets the player choose a hero for a place in a team, or a whole team. The screen saves nothing: it reports the chosen
// heroes, and closes. PickHeroes in TeamEditing.h also saves them.
#include "services/above/ITutorialLoader.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/heroes/HeroCards.h"
#include "ui/heroes/HeroFiltersDialog.h"

struct TeamInstance; // services/heroes/HeroService.h
enum class HeroesSortType : std::int32_t;

namespace data
{
struct LevelDataT;
}

namespace engine
{
class DropDown;
}

namespace campaigns
{
class TeamScore;

class HeroSelectMultScreen : public ScreenController, public ITutorialLoader, public engine::ILateFrameStep
{
    REFLECTED(HeroSelectMultScreen)
  public:
    using Picked = Delegate<void(const HeroRecords&)>;

    struct InitData
    {
        std::shared_ptr<const TeamInstance> team; // the team that is being changed
        HeroRecord targetHero;                    // the hero whose place is being changed
        const data::LevelDataT* level = nullptr;
        bool multiSelectMode = false; // the player chooses a whole team
        bool forPvP = false;          // a team for matches: another size, and no recommended score
        Picked onSelected;            // gets the heroes in the order of the team
        Delegate<void()> onCanceled;
        HeroRecords tutorialForceAddHeroes; // listed first, after the selected ones

        std::size_t MaxHeroes() const; // the most that such a team can have
    };

    static Task<> Show(InitData init); // ends when the screen has opened

    Task<> WillBeginScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;

    void ShowAnew(const HeroRecord& focus = nullptr); // sorts again, and scrolls to the hero

    std::string TutorialScreen() const override { return GetScreenConst(); }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::NonCombat; }

    void OnCreated() override;
    void OnLateFrame() override;

  private:
    // --- the list
    void BeginChoice(); // starts from the current team; called again when a hero has changed
    void CollectHeroes();
    HeroRecords Filtered(const heroes::HeroFilters& filters) const;
    void SortAndShow(HeroRecord focus);
    void FillCell(const HeroRecord& hero, heroes::HeroThumbnailCell& cell) const;
    void OnHeroUpdated(const HeroRecord&) { _isStale = true; }
    void SetSortOptions();
    void OnSortChosen(int option);
    void OnDirectionButton();
    void OnFilterButton();
    void OnFilters(const heroes::HeroFilters& filters, heroes::HeroFiltersDialog& dialog);

    // --- the choice
    Task<> OnHeroTapped(const HeroRecord& hero);
    bool AddSelectedHero(const HeroRecord& hero);
    bool ToggleInTeam(const HeroRecord& hero);
    void Focus(const HeroRecord& hero);
    void UpdateTeamScoreViews();
    bool IsSelected(const HeroInstance& hero) const { return PlaceInSelection(hero) >= 0; }
    int PlaceInSelection(const HeroInstance& hero) const;
    bool IsOnTeam(const HeroInstance& hero) const;
    bool IsAllowed(const HeroInstance& hero) const;
    bool HasCopyOnTheTeam(const HeroInstance& hero) const;

    Task<> OnDoneButton();
    Task<> OnCancelButton();
    void OnClearButton();

    InitData _init;
    HeroRecords _heroCollection; // all heroes that may be chosen
    HeroRecords _filteredHeroes; // the listed heroes, in their order
    HeroRecords _selectedHeroes; // in the order of the team; at most one, unless a whole team is chosen
    HeroRecord _focusedHero;
    heroes::HeroFilters _filters;
    HeroesSortType _sortType{};
    bool _decendingSort = true;
    bool _isShown = false, _isStale = false; // `_isStale`: some hero has changed

    std::vector<HeroesSortType> _sortOptionsOrder;
    HeroesSortType _initialSortType{};
    std::string _noHeroesErrorTitle = "title_edit_team_no_hero", _noHeroesErrorBody = "desc_edit_team_no_hero";
    std::string _lockedHeroErrorText;
    Ref<ZorvikButton> _clear;
    Ref<ThemedZorvikButton> _filter;
    Ref<engine::SceneObject> _descendingMark, _ascendingMark;
    Ref<engine::DropDown> _sorting;
    Ref<heroes::HeroSelectGrid> _heroCollectionGrid;
    Ref<TeamScore> _score;
};
} // namespace campaigns
