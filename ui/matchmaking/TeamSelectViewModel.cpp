#include "ui/matchmaking/TeamSelectViewModel.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "ZorvikCore/Reflect.h"
#include "engine/draw/Markup.h"
#include "net/PlayerStateEvents.h"
#include "services/Mark.h"
#include "services/above/IDialogs.h"
#include "services/campaigns/Level.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/store/StoreService.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include "toolkit/ui/ListBinding.h"
#include "ui/campaigns/TeamEditing.h"
#include "widgets/GenericDialog.h"
#include "widgets/NavigationController.h"

using engine::Command;
using heroes::BasicHeroViewModel;

namespace matchmaking
{
REFLECT(TeamSelectHeroAvatarViewModel, BasicHeroViewModel, Prop(HeroAvatarSelected), Prop(EmptyHeroAvatarSelected))
REFLECT(TeamSelectTabViewModel, ViewModel, Prop(Name), Prop(IsSelected), Prop(TabSelectedCommand))
REFLECT(TeamSelectViewModel, ViewModel, Prop(HintText), Prop(CanAddMoreHeroes), Read(Teams), Read(CurrentTeamHeroes),
        Prop(EnterBattleCommand), Prop(QuickSelectCommand), Field(_assignedHero), Field(_emptyHero), Field(_places))

// --- places and tabs

void TeamSelectHeroAvatarViewModel::OnCreated()
{
    SetHeroAvatarSelected(Command::To<&TeamSelectHeroAvatarViewModel::OnHeroAvatarSelected>(this));
    SetEmptyHeroAvatarSelected(Command::To<&TeamSelectHeroAvatarViewModel::OnEmptyAvatarSelected>(this));
}

void TeamSelectHeroAvatarViewModel::SetModel(const Any& hero)
{
    const auto* model = hero.Get<heroes::HeroModelRecord>();
    _hero = model ? *model : nullptr;
    BasicHeroViewModel::SetModel(_hero ? heroes::MakeHeroCard(*_hero->Instance) : nullptr);
}

Task<> TeamSelectHeroAvatarViewModel::OnHeroAvatarSelected()
{
    if (_hero) TeamSelectHeroSelected::Fire(_hero);
    return DoneTask();
}

Task<> TeamSelectHeroAvatarViewModel::OnEmptyAvatarSelected()
{
    TeamSelectEmptyHeroSelected::Fire();
    return DoneTask();
}

void TeamSelectTabViewModel::OnCreated()
{
    SetTabSelectedCommand(Command::To<&TeamSelectTabViewModel::HandleTabSelectedCommand>(this));
    TeamTabSelected::RegisterListener<&TeamSelectTabViewModel::OnTabSelected>(this);
}

void TeamSelectTabViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* team = model.Get<Team>();
    _team = team ? *team : nullptr;
    if (_team) SetName(engine::WithoutMarkup(_team->Name));
}

Task<> TeamSelectTabViewModel::HandleTabSelectedCommand()
{
    if (IsSelected())
        TeamNameEditPressed::Fire(_team);
    else
        TeamTabSelected::Fire(_team);
    return DoneTask();
}

void TeamSelectTabViewModel::OnTabSelected(const Team& team)
{
    SetIsSelected(team && _team && team->Id == _team->Id);
}

// --- the teams

static TeamRecord StoredTeam(const Team& team)
{
    return team ? The<HeroService>().GetTeam(team->Id) : nullptr;
}

static Team MakeTeam(const TeamInstance& stored)
{
    auto team = std::make_shared<TeamModel>();
    team->Id = stored.Id;
    team->Name = stored.Name;
    team->Slot = stored.TeamSlot;
    for (const HeroRecord& hero : Hero::GetHeroes(stored)) team->Heroes.push_back(heroes::MakeHeroCard(*hero));
    team->HeroCount = static_cast<int>(team->Heroes.size());
    team->Heroes.resize(std::max(team->Heroes.size(), static_cast<std::size_t>(Constants().PvPTeamSize())));
    return team;
}

void TeamSelectViewModel::OnCreated()
{
    using Self = TeamSelectViewModel;
    SetEnterBattleCommand(Command::To<&Self::OnEnterBattleCommand, &Self::CanEnterBattle>(this));
    SetQuickSelectCommand(Command::To<&Self::OnQuickSelectCommand>(this));
    TeamTabSelected::RegisterListener<&Self::OnTeamTabPressed>(this);
    ObservableListUpdated::RegisterListener<&Self::OnListUpdated>(this);
    _places->SetTemplateChooser(ListBinding::TemplateChooser::To<&Self::ChoosePlace>(this));
}

void TeamSelectViewModel::OnEnabled()
{
    HearWhileEnabled<net::TeamsUpdated, &TeamSelectViewModel::OnTeamsUpdated>();
    HearWhileEnabled<heroes::HeroCardTappedEvent, &TeamSelectViewModel::OnHeroCardTapped>();
    HearWhileEnabled<TeamSelectHeroSelected, &TeamSelectViewModel::OnHeroAvatarSelected>();
    HearWhileEnabled<TeamSelectEmptyHeroSelected, &TeamSelectViewModel::OnEmptyHeroAvatarSelected>();
    HearWhileEnabled<TeamNameEditPressed, &TeamSelectViewModel::OnTeamNameEditPressed>();
    if (StoredTeam(_currentTeam)) ShowTeamsAnew(); // heroes may have been improved or dismantled elsewhere
}

const engine::SceneObject* TeamSelectViewModel::ChoosePlace(const Any& hero) const
{
    const auto* card = hero.Get<heroes::HeroCardRecord>();
    const auto& place = card && *card ? _assignedHero : _emptyHero;
    return place ? place->Root() : nullptr;
}

void TeamSelectViewModel::FetchData()
{
    const auto& heroes = The<HeroService>();
    std::vector<Team> teams;
    for (const std::string& id : heroes.GetAllNonAutoTeamIds())
        if (const TeamRecord team = heroes.GetTeam(id); team && team->TeamSlot >= Constants().InitialPvPTeamSlot())
            teams.push_back(MakeTeam(*team));
    std::ranges::sort(teams, {}, [](const Team& team) { return team->Slot; });
    Teams()->Assign(std::move(teams));
    SetHintText(LevelData ? campaigns::LevelHint(*LevelData) : "");
}

// Shows the teams again. One that has lost its last hero comes back empty, a moment later.
void TeamSelectViewModel::OnTeamsUpdated(std::vector<std::shared_ptr<gamemsg::TeamT>>&)
{
    if (_currentTeam && The<HeroService>().AreTeamsKnown()) ShowTeamsAnew();
}

void TeamSelectViewModel::ShowTeamsAnew()
{
    const int tab = CurrentTab();
    FetchData();
    GoToTab(tab);
}

int TeamSelectViewModel::CurrentTab() const
{
    return Teams()->FindIndex([this](const Team& team) { return _currentTeam && team->Id == _currentTeam->Id; });
}

void TeamSelectViewModel::GoToTab(int tab)
{
    if (Teams()->Empty()) return;
    const int last = static_cast<int>(Teams()->Count()) - 1;
    TeamTabSelected::Fire((*Teams())[static_cast<std::size_t>(std::clamp(tab, 0, last))]);
}

// Tells new tabs which of them is selected.
void TeamSelectViewModel::OnListUpdated(const std::string& list)
{
    if (list == "PVPTeamSelectViewModel.Teams" && _currentTeam) TeamTabSelected::Fire(_currentTeam);
}

void TeamSelectViewModel::OnTeamTabPressed(const Team& team)
{
    _currentTeam = team;
    CurrentTeamHeroes()->Assign(team->Heroes);
    SetCanAddMoreHeroes(team->HeroCount < Constants().PvPTeamSize() && HasAvailableHeroes());
}

bool TeamSelectViewModel::HasAvailableHeroes() const
{
    const auto allowed = LevelData ? LevelRestrictions::GetAllowedHeroes(*LevelData) : std::nullopt;
    return std::ranges::any_of(The<HeroService>().GetAllOwnedHeroes(), [&](const HeroRecord& hero) {
        const bool isAllowed = !allowed || std::ranges::count(*allowed, hero->HeroId) > 0;
        return isAllowed && std::ranges::none_of(_currentTeam->Heroes, [&](const heroes::HeroCardRecord& card) {
                   return card && card->UniqueId == hero->HeroUniqueId;
               });
    });
}

// --- changing the teams

void TeamSelectViewModel::OnHeroCardTapped(const heroes::HeroCardRecord& card)
{
    if (card && _currentTeam) ChangeHero(Hero::GetHeroInstance(card->UniqueId), HasAvailableHeroes());
}

void TeamSelectViewModel::ChangeHero(HeroRecord target, bool hasChoice)
{
    if (!LevelData || !_currentTeam) return;
    if (hasChoice)
        OpenPicker(std::move(target), false);
    else
        GenericDialog::Show("title_no_additional_heroes", "body_no_additional_heroes");
}

Task<> TeamSelectViewModel::OnQuickSelectCommand()
{
    OpenPicker(nullptr, true);
    return DoneTask();
}

void TeamSelectViewModel::OpenPicker(HeroRecord target, bool forWholeTeam)
{
    campaigns::PickHeroes({.team = StoredTeam(_currentTeam),
                           .targetHero = std::move(target),
                           .level = LevelData,
                           .multiSelectMode = forWholeTeam,
                           .forPvP = true},
                          Delegate<void()>::To<&TeamSelectViewModel::ShowTeamsAnew>(this))
        .Forget();
}

Task<> TeamSelectViewModel::Rename(Team team)
{
    co_await campaigns::RenameTeam(team->Id, "text_team_name_edit_title", "text_team_name_edit_body");
    ShowTeamsAnew();
}

// --- the battle

Task<> TeamSelectViewModel::OnEnterBattleCommand()
{
    if (!_currentTeam || !LevelData) return DoneTask();
    const CurrencyPair price = BattleCurrency();
    if (_currentTeam->HeroCount < 1)
        GenericDialog::Show("bad_team_size_title", "bad_team_size_desc");
    else if (SkipCurrencyCheck() || The<WalletService>().HasCurrency(price.id, price.quantity))
        EnterBattle().Forget();
    else
        HandleNotEnoughCurrency(price);
    return DoneTask();
}

Task<> TeamSelectViewModel::EnterBattle()
{
    {
        const Mark processing(_processingLastStartBattle);
        EnterBattleCommand()->NotifyCanExecuteChanged();
        co_await OnBattleStart();
    }
    EnterBattleCommand()->NotifyCanExecuteChanged();
}

void TeamSelectViewModel::HandleNotEnoughCurrency(const CurrencyPair& price) const
{
    const auto* currency = Currency::GetData(price.id);
    if (The<StoreService>().ContextualAisleExistsForCurrency(price.id))
        The<IDialogs>().ShowNotEnoughCurrency(price.id, price.quantity).Forget();
    else if (currency && !currency->GoToLocations.empty() && !currency->GoToLocations.front().Str().empty())
        NavigationController::DirectNavigationCheck(currency->GoToLocations.front()).Forget();
    else
        GenericDialog::Show("title_pvp_energy_insufficient", "desc_pvp_energy_insufficient");
}
} // namespace matchmaking
