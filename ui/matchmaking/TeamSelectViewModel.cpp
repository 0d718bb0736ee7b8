#include "ui/matchmaking/TeamSelectViewModel.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/Words.h"
#include "engine/draw/Markup.h"
#include "net/PlayerStateEvents.h"
#include "net/ServerCommunicator.h"
#include "services/Mark.h"
#include "services/above/IDialogs.h"
#include "services/campaigns/Level.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/store/StoreService.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ListBinding.h"
#include "ui/campaigns/EnemyInfoCell.h"
#include "ui/campaigns/HeroSelectMultScreen.h"
#include "ui/campaigns/TeamModel.h"
#include "widgets/GenericDialog.h"
#include "widgets/NavigationController.h"

using campaigns::HeroSelectMultScreen;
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
    const auto* editor = dynamic_cast<TeamSelectViewModel*>(FindViewModelWithProperty("Teams"));
    SetIsSelected(_team && editor && editor->CurrentTab() >= 0 &&
                  (*editor->Teams())[static_cast<std::size_t>(editor->CurrentTab())]->Id == _team->Id);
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

static std::shared_ptr<const TeamInstance> StoredTeam(const Team& team)
{
    return team ? The<HeroService>().GetTeam(team->Id) : nullptr;
}

void TeamSelectViewModel::OnCreated()
{
    using Self = TeamSelectViewModel;
    SetEnterBattleCommand(Command::To<&Self::OnEnterBattleCommand, &Self::CanEnterBattle>(this));
    SetQuickSelectCommand(Command::To<&Self::OnQuickSelectCommand>(this));
    TeamTabSelected::RegisterListener<&Self::OnTeamTabPressed>(this);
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
    return (card && *card ? _assignedHero : _emptyHero)->Root();
}

void TeamSelectViewModel::FetchData()
{
    const auto& heroes = The<HeroService>();
    std::vector<Team> teams;
    for (const std::string& id : heroes.GetAllNonAutoTeamIds())
        if (const TeamRecord team = heroes.GetTeam(id); team && team->TeamSlot >= Constants().InitialPvPTeamSlot())
            teams.push_back(campaigns::TeamModel::From(*team, Constants().PvPTeamSize()));
    std::ranges::sort(teams, {}, [](const Team& team) { return team->Slot; });
    Teams()->Assign(std::move(teams));
    SetHintText(GetLevelHintText());
}

// A team whose last hero has gone comes back without heroes, a moment later.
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

std::string TeamSelectViewModel::GetLevelHintText() const
{
    if (!LevelData) return {};
    std::vector<std::string> elements;
    for (const auto& [enemy, buff] : campaigns::EnemiesOf(*LevelData))
        if (const std::string sprite = "<sprite name=icon-element_" + ToLower(ToText(enemy->Element)) + ">";
            std::ranges::count(elements, sprite) == 0)
            elements.push_back(sprite);
    std::string text = Level::GetLevelDescription(*LevelData);
    if (!elements.empty()) text += "\n" + Translate("enemy_elements") + " ";
    for (std::size_t i = 0; i < elements.size(); i++) text += (i ? ", " : "") + elements[i];
    return text;
}

// --- changing the teams

void TeamSelectViewModel::OnHeroCardTapped(const heroes::HeroCardRecord& card)
{
    if (card && _currentTeam) OpenPicker(Hero::GetHeroInstance(card->UniqueId), HasAvailableHeroes());
}

void TeamSelectViewModel::OpenPicker(HeroRecord target, bool hasChoice)
{
    if (!LevelData || !_currentTeam) return;
    if (!hasChoice) return GenericDialog::Show("title_no_additional_heroes", "body_no_additional_heroes");
    _replacedHero = target;
    HeroSelectMultScreen::Show({.team = StoredTeam(_currentTeam),
                                .targetHero = std::move(target),
                                .level = LevelData,
                                .forPvP = true,
                                .onSelected = HeroSelectMultScreen::Picked::To<&TeamSelectViewModel::OnPicked>(this)})
        .Forget();
}

Task<> TeamSelectViewModel::OnQuickSelectCommand()
{
    if (_currentTeam)
        HeroSelectMultScreen::Show(
            {.team = StoredTeam(_currentTeam),
             .level = LevelData,
             .multiSelectMode = true,
             .forPvP = true,
             .onSelected = HeroSelectMultScreen::Picked::To<&TeamSelectViewModel::OnTeamPicked>(this)})
            .Forget();
    return DoneTask();
}

void TeamSelectViewModel::OnPicked(const HeroRecords& heroes)
{
    const auto team = StoredTeam(_currentTeam);
    if (heroes.empty() || !team) return;
    std::vector<HeroUniqueId> ids;
    for (const HeroRecord& hero : Hero::GetHeroes(*team)) ids.push_back(hero->HeroUniqueId);
    const auto old = _replacedHero ? std::ranges::find(ids, _replacedHero->HeroUniqueId) : ids.end();
    if (old == ids.end())
        ids.push_back(heroes.front()->HeroUniqueId);
    else
        *old = heroes.front()->HeroUniqueId;
    Save(_currentTeam, team->Name, std::move(ids)).Forget();
}

void TeamSelectViewModel::OnTeamPicked(const HeroRecords& heroes)
{
    if (heroes.empty() || !_currentTeam) return;
    std::vector<HeroUniqueId> ids;
    for (const HeroRecord& hero : heroes) ids.push_back(hero->HeroUniqueId);
    Save(_currentTeam, _currentTeam->Name, std::move(ids)).Forget();
}

Task<> TeamSelectViewModel::Save(Team team, std::string name, std::vector<HeroUniqueId> heroes)
{
    const auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
    if (!co_await The<HeroService>().SetTeam(team->Id, std::move(name), team->Slot, std::move(heroes))) co_return;
    while (!The<HeroService>().AreTeamsKnown()) co_await NextFrame(); // while the session is renewed
    ShowTeamsAnew();
}

Task<> TeamSelectViewModel::Rename(Team team)
{
    const std::string name =
        co_await campaigns::AskTeamName("text_team_name_edit_title", "text_team_name_edit_body", "");
    if (name.empty()) co_return;
    while (!The<HeroService>().AreTeamsKnown()) co_await net::ServerCommunicator::NextSession();
    if (const auto stored = StoredTeam(team)) co_await Save(team, name, stored->HeroUniqueIds);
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
