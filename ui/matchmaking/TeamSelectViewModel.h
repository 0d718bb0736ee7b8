#pragma once
// The player's teams for matches: a tab for each team, and the heroes of the selected one in its places. The player
// changes them one by one, or all at once; each change is saved.
//
//     editor->LevelData = level;
//     editor->FetchData();
//     editor->GoToTab(0);
#include "engine/ui/Command.h"
#include "toolkit/ui/ObservableList.h"
#include "ui/heroes/HeroCards.h"

class ListBinding;

namespace data
{
struct LevelDataT;
}

namespace gamemsg
{
struct TeamT;
}

namespace matchmaking
{
struct TeamModel
{
    std::string Id, Name;
    int Slot = 0;
    std::vector<heroes::HeroCardRecord> Heroes; // in the order of the team; null in empty places
    int HeroCount = 0;                          // without empty places
};

using Team = std::shared_ptr<const TeamModel>;

struct TeamSelectHeroSelected : Event<TeamSelectHeroSelected, const heroes::HeroModelRecord&>
{
};

struct TeamSelectEmptyHeroSelected : Event<TeamSelectEmptyHeroSelected>
{
};

struct TeamTabSelected : Event<TeamTabSelected, const Team&>
{
};

struct TeamNameEditPressed : Event<TeamNameEditPressed, const Team&>
{
};

// A place in a team, with a hero or empty. Templates may also use a HeroCardViewModel for a hero.
class TeamSelectHeroAvatarViewModel : public heroes::BasicHeroViewModel
{
    REFLECTED(TeamSelectHeroAvatarViewModel)
  public:
    void SetModel(const Any& hero) override; // takes a HeroModelRecord
    void OnCreated() override;

    PROPERTY(std::shared_ptr<engine::Command>, HeroAvatarSelected)
    PROPERTY(std::shared_ptr<engine::Command>, EmptyHeroAvatarSelected)

  private:
    Task<> OnHeroAvatarSelected();
    Task<> OnEmptyAvatarSelected();

    heroes::HeroModelRecord _hero;
};

// A team's tab. A tap selects the team, a second one renames it.
class TeamSelectTabViewModel : public ViewModel
{
    REFLECTED(TeamSelectTabViewModel)
  public:
    void SetModel(const Any& team) override; // takes a Team
    void OnCreated() override;

    PROPERTY(std::string, Name)
    PROPERTY(bool, IsSelected)
    PROPERTY(std::shared_ptr<engine::Command>, TabSelectedCommand)

  private:
    Task<> HandleTabSelectedCommand();
    void OnTabSelected(const Team& team);

    Team _team;
};

class TeamSelectViewModel : public ViewModel
{
    REFLECTED(TeamSelectViewModel)
  public:
    const data::LevelDataT* LevelData = nullptr; // the level to play

    void OnCreated() override;
    void OnEnabled() override;

    void FetchData();
    void GoToTab(int tab); // goes to the nearest existing tab
    int CurrentTab() const;

    PROPERTY(std::string, HintText)
    PROPERTY(bool, CanAddMoreHeroes)
    LIST_PROPERTY(Team, Teams)
    LIST_PROPERTY(heroes::HeroCardRecord, CurrentTeamHeroes)
    PROPERTY(std::shared_ptr<engine::Command>, EnterBattleCommand)
    PROPERTY(std::shared_ptr<engine::Command>, QuickSelectCommand)

  protected:
    virtual CurrencyPair BattleCurrency() const = 0; // the price of a battle
    virtual bool SkipCurrencyCheck() const { return false; }
    virtual Task<> OnBattleStart() = 0;
    const Team& CurrentTeam() const { return _currentTeam; }

  private:
    bool CanEnterBattle() const { return !_processingLastStartBattle; }
    Task<> OnEnterBattleCommand();
    Task<> EnterBattle();
    void HandleNotEnoughCurrency(const CurrencyPair& price) const;

    void OnTeamsUpdated(std::vector<std::shared_ptr<gamemsg::TeamT>>& teams);
    void ShowTeamsAnew();
    void OnListUpdated(const std::string& list);
    void OnTeamTabPressed(const Team& team);
    void OnTeamNameEditPressed(const Team& team) { Rename(team).Forget(); }
    void OnHeroCardTapped(const heroes::HeroCardRecord& card);
    void OnHeroAvatarSelected(const heroes::HeroModelRecord& hero) { ChangeHero(hero->Instance, CanAddMoreHeroes()); }
    void OnEmptyHeroAvatarSelected() { ChangeHero(nullptr, CanAddMoreHeroes()); }
    Task<> OnQuickSelectCommand();
    void ChangeHero(HeroRecord target, bool hasChoice);
    void OpenPicker(HeroRecord target, bool forWholeTeam);
    Task<> Rename(Team team);

    bool HasAvailableHeroes() const;
    const engine::SceneObject* ChoosePlace(const Any& hero) const;

    Team _currentTeam;
    bool _processingLastStartBattle = false;
    engine::Share<engine::Template> _assignedHero, _emptyHero; // templates of the places
    Ref<ListBinding> _places;
};
} // namespace matchmaking
