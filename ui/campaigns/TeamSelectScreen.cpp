#include "ui/campaigns/TeamSelectScreen.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/herorecords_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "battle/above/TutorialEvents.h"
#include "battle/game/AutoPlayService.h"
#include "battle/game/GameplayLoadingService.h"
#include "battle/hud/TeamOnStage.h"
#include "battle/visuals/EntityLoading.h"
#include "engine/draw/Markup.h"
#include "engine/ui/Image.h"
#include "services/account/AccountService.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/rewards/LevelLoot.h"
#include "shell/OverlayManager.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/campaigns/EnemyInfoCell.h"
#include "ui/campaigns/TeamEditing.h"
#include "ui/campaigns/TeamScore.h"
#include "ui/heroes/HeroScreen.h"
#include "widgets/CurrencyWidget.h"
#include "widgets/DungeonDialogs.h"
#include "widgets/FloatingMessage.h"
#include "widgets/InformationDialogs.h"
#include "widgets/NavigationController.h"

using namespace heroes;

namespace campaigns
{
REFLECT(TeamSelectScreen, ScreenController, Field(_heroCountRequirement), Field(_teamNameEditTitle),
        Field(_teamNameEditBody), Field(_insufficientHeroesTitle), Field(_insufficientHeroesBody),
        Field(_defaultTeamNameString), Field(_title), Field(_difficultyText), Field(_hint), Field(_lockedReasonText),
        Field(_difficultyBackground), Field(_battle), Method(OnBattleButton), Field(_quickSelect),
        Method(OnQuickSelect), Method(OnEmptyPlace), Method(OnElements), Field(_teamHeroButtons),
        Field(_emptyHeroButtons), Field(_teamSelectTabs), Field(_autoTeamTab), Field(_availableHeroesDot),
        Field(_missingReqHeroFam), Field(_heroesLockedContainer), Field(_autoplayDetailsHint), Field(_currency),
        Field(_score), Field(_stage))

static bool HasKind(const HeroRecords& heroes, const std::string& heroId)
{
    return std::ranges::find(heroes, heroId, &HeroInstance::HeroId) != heroes.end();
}

static bool Contains(const std::vector<std::string>& ids, const std::string& id)
{
    return std::ranges::find(ids, id) != ids.end();
}

Task<> TeamSelectScreen::Show(std::string levelId, bool isAuto)
{
    return The<ScreenDirector>().PushScreenWithAddress("ui-screen-team_select", InitData{std::move(levelId), isAuto});
}

// --- the screen's lifecycle

Task<> TeamSelectScreen::OnPreloadScreen(Any userData)
{
    const auto* init = userData.Get<InitData>();
    if (!init) co_return;
    _level = Level::GetLevelData(init->levelId);
    _isAuto = init->isAuto;
    if (!_level) co_return;
    try
    {
        co_await AssignCurrentTeam();
    }
    catch (const std::exception&)
    {
        Logger::Error("AssignCurrentTeam Error", Owner::Default, {{"reason", "exception"}});
    }
    if (!_currentTeam) Logger::Error("AssignCurrentTeam Error", Owner::Default, {{"reason", "null team"}});
    _savedTeam = _currentTeam;

    auto* tutorials = ServicesManager::Get<ITutorials>();
    if (tutorials && co_await tutorials->CheckLoadTutorial(*this, _level->GameplayData.Str()).started)
        FillTeamForTutorial();
}

bool TeamSelectScreen::SkipTutorialCheck() const
{
    return _isAuto || The<WorldService>().IsLevelCompleted(_level->Id.Str());
}

Task<> TeamSelectScreen::AssignCurrentTeam()
{
    if (_isAuto)
    {
        _currentTeam =
            co_await The<battle::AutoPlayService>().GetTeamInstanceForAutoLog(_level->Id.Str(), "TeamSelect", true);
        _isAuto = _currentTeam != nullptr;
        if (_isAuto) co_return;
    }
    _currentTeam = The<WorldService>().GetLastManualPlayTeam(_level->Id.Str(), _level->CampaignId.Str());
    if (_currentTeam && !Hero::IsPvpTeam(_currentTeam.get())) co_return;
    co_await The<HeroService>().CreateMissingPvETeams();
    _currentTeam = The<HeroService>().GetDefaultTeam();
}

// In a tutorial, the team starts with only the heroes that the level requires.
void TeamSelectScreen::FillTeamForTutorial()
{
    const auto required = LevelRestrictions::GetRequiredHeroes(*_level);
    const auto& heroes = The<HeroService>();
    if (!required || !_currentTeam) return;
    HeroUniqueIds wanted;
    for (const std::string& id : *required)
        if (const HeroRecord hero = heroes.GetHeroWithHighestScore(id))
            wanted.push_back(hero->HeroUniqueId);
        else
            return The<OverlayManager>().ShowGenericErrorDialog();
    _currentTeam = std::make_shared<TeamInstance>(
        TeamInstance{_currentTeam->Id, _currentTeam->Name, _currentTeam->TeamSlot, std::move(wanted)});
}

Task<> TeamSelectScreen::WillBeginScreen(Any)
{
    if (!_level) return DoneTask();
    ShowLevel();
    Refresh();
    return DoneTask();
}

Task<> TeamSelectScreen::OnBeginScreen(Any)
{
    if (!_level) return DoneTask();
    HeroesRefreshed::RegisterListener<&TeamSelectScreen::Refresh>(this);
    TutorialEvents::SetPlayerTeamHeroesRequest::RegisterListener<&TeamSelectScreen::OnSetPlayerTeamHeroes>(this);
    The<OverlayManager>().RequestHideLoadingOverlay();
    return DoneTask();
}

// Refreshes when the player returns: heroes may have been locked, or teams changed at another level.
void TeamSelectScreen::ScreenDidAppear(bool isFirstAppearance)
{
    if (!isFirstAppearance && _level) Refresh();
}

void TeamSelectScreen::EndScreen()
{
    HeroesRefreshed::UnregisterListener<&TeamSelectScreen::Refresh>(this);
    TutorialEvents::SetPlayerTeamHeroesRequest::UnregisterListener<&TeamSelectScreen::OnSetPlayerTeamHeroes>(this);
    ForceEndTutorialsRequest::Fire(ForceEndTutorialStyles::NonCombat);
}

void TeamSelectScreen::OnElements()
{
    ElementInformationDialog::Show();
}

// --- what the screen shows

void TeamSelectScreen::ShowLevel()
{
    _title->SetText(Level::GetLevelNumber(*_level) + " " + Level::GetLevelTitle(*_level));
    const auto tag = Level::GetDifficultyTag(*_level);
    _difficultyText->SetText(tag ? tag->text : "");
    _difficultyBackground->Host()->SetActive(tag.has_value());
    if (tag) _difficultyBackground->SetColor(tag->background);
    _hint->SetText(LevelHint(*_level));

    const bool isFree = Level::GetLevelEnergyCost(*_level) < 1;
    _battle->SetText(isFree ? Translate("btn_play")
                            : Level::ReplaceEnergyTextVariables(Translate("btn_play_energy"), _level));
    _currency->ResetTargetCurrency(Level::GetLevelEnergyType(*_level));

    _heroesLockedContainer->SetActive(_isAuto);
    _autoplayDetailsHint->SetActive(_isAuto);
    _lockedReasonText->SetLocalizedString("title_heroes_locked_auto");
}

std::string TeamSelectScreen::DefaultTeamName(int tab) const
{
    return TranslateOr(_defaultTeamNameString, std::to_string(tab + 1), tab + 1);
}

static TeamRecord TeamInSlot(int slot)
{
    const auto& heroes = The<HeroService>();
    for (const std::string& id : heroes.GetAllNonAutoTeamIds())
        if (auto team = heroes.GetTeam(id); team && team->TeamSlot == slot) return team;
    return nullptr;
}

void TeamSelectScreen::UpdateTeamTabs()
{
    _quickSelect->Host()->SetActive(!_isAuto);
    _autoTeamTab->SetActive(_isAuto);
    for (int i = 0; i < static_cast<int>(_teamSelectTabs.size()); i++)
    {
        TabWidget* tab = _teamSelectTabs[static_cast<std::size_t>(i)].Get();
        if (!tab) continue;
        tab->Host()->SetActive(!_isAuto);
        const TeamRecord team = i < Constants().InitialPvPTeamSlot() ? TeamInSlot(i) : nullptr;
        tab->SetTabInfo(i, team ? team->Id : "");
        tab->SetText(team && !team->Name.empty() ? engine::WithoutMarkup(team->Name) : DefaultTeamName(i));
        tab->SetTabState(team && _currentTeam && team->Id == _currentTeam->Id);
        tab->SetClickActions(TabWidget::Click::To<&TeamSelectScreen::OnTabOn>(this),
                             TabWidget::Click::To<&TeamSelectScreen::OnTabOff>(this));
    }
}

void TeamSelectScreen::UpdateHeroesList()
{
    _selectedHeroes.clear();
    const auto& service = The<HeroService>();
    const auto required = LevelRestrictions::GetRequiredHeroes(*_level);
    const auto allowed = LevelRestrictions::GetAllowedHeroes(*_level);
    const auto add = [this](const HeroRecord& hero) {
        if (!HasKind(_selectedHeroes, hero->HeroId) &&
            _selectedHeroes.size() < static_cast<std::size_t>(Constants().MaxHeroesOnATeam()))
            _selectedHeroes.push_back(hero);
    };
    if (required)
        for (const std::string& id : *required)
            if (const HeroRecord hero = service.GetHeroWithHighestScore(id)) add(hero);
    if (_currentTeam)
        for (const HeroRecord& hero : Hero::GetHeroes(*_currentTeam))
            if (!allowed || Contains(*allowed, hero->HeroId)) add(hero);

    const std::size_t count = _selectedHeroes.size();
    for (std::size_t i = 0; i < _teamHeroButtons.size(); i++)
    {
        HeroThumbnailCell* cell = _teamHeroButtons[i].Get();
        if (!cell) continue;
        const HeroRecord hero = i < count ? _selectedHeroes[i] : nullptr;
        cell->InitWithHeroData(hero, HeroCallback::To<&TeamSelectScreen::OnHeroTapped>(this),
                               &heroes::HeroScreen::ShowOne);
        if (!hero) continue;
        if (_isAuto) cell->SubstituteSnapshotData(_level->Id.Str());
        cell->SetLocked(allowed && !Contains(*allowed, hero->HeroId));
        cell->SetTagger(Tag::TeamSelect_HeroSelected, hero->HeroId);
    }
    for (const auto& place : _emptyHeroButtons) place->Host()->SetActive(!_isAuto);
    for (std::size_t i = 0; i < _emptyHeroButtons.size(); i++)
        if (auto* tagger = _emptyHeroButtons[i]->Host()->Get<Tagger>())
            tagger->SetTagInfo(i < count ? Tag::None : Tag::TeamSelect_HeroEmpty,
                               i < count ? "" : std::to_string(i - count + 1));
    std::vector<std::string> models;
    for (const HeroRecord& hero : _selectedHeroes)
        models.push_back(battle::ModelAddress(Hero::ConvertHeroInstanceToSnapshot(*hero)));
    _stage->Show(std::move(models));
    UpdateHeroFamilyRequirementFlag();
    _availableHeroesDot->SetActive(count < static_cast<std::size_t>(Constants().MaxHeroesOnATeam()) &&
                                   CountAvailableAdditionalHeroes() > 0);
}

int TeamSelectScreen::CountAvailableAdditionalHeroes() const
{
    const auto allowed = LevelRestrictions::GetAllowedHeroes(*_level);
    const HeroRecords onTeam = _currentTeam ? Hero::GetHeroes(*_currentTeam) : HeroRecords();
    return static_cast<int>(std::ranges::count_if(The<HeroService>().GetAllOwnedHeroes(), [&](const HeroRecord& hero) {
        return Hero::GetHeroData(hero->HeroId) && (!allowed || Contains(*allowed, hero->HeroId)) &&
               !HasKind(onTeam, hero->HeroId);
    }));
}

// Disables "Play" unless the team has at least one hero of the required families.
void TeamSelectScreen::UpdateHeroFamilyRequirementFlag()
{
    if (const auto families = LevelRestrictions::GetRequiredHeroFamilies(*_level))
        _reqHeroFamilyFailed = std::ranges::none_of(_selectedHeroes, [&](const HeroRecord& hero) {
            const auto* row = Hero::GetHeroData(hero->HeroId);
            return row && Contains(*families, row->FamilyId.Str());
        });
    _missingReqHeroFam->SetActive(_reqHeroFamilyFailed);
    _battle->SetInteractable(!_reqHeroFamilyFailed);
}

void TeamSelectScreen::UpdateTeamScoreViews()
{
    _score->Show(_currentTeam ? Hero::GetTeamScore(*_currentTeam) : 0, _level);
}

// Switches to the saved team only once that has changed, because a tutorial starts with heroes of its own.
void TeamSelectScreen::Refresh()
{
    const TeamRecord saved = _currentTeam ? The<HeroService>().GetTeam(_currentTeam->Id) : nullptr;
    if (saved && saved != _savedTeam) _currentTeam = _savedTeam = saved;
    UpdateTeamTabs();
    UpdateHeroesList();
    UpdateTeamScoreViews();
}

void TeamSelectScreen::SetCurrentTeam(const TeamRecord& team)
{
    if (team) _currentTeam = team;
    Refresh();
}

// --- changing teams

void TeamSelectScreen::OnTabOn(int, const std::string& teamId)
{
    EditTeamName(teamId).Forget();
}

Task<> TeamSelectScreen::EditTeamName(std::string teamId)
{
    co_await RenameTeam(std::move(teamId), _teamNameEditTitle, _teamNameEditBody);
    Refresh();
}

void TeamSelectScreen::OnTabOff(int tab, const std::string& teamId)
{
    if (teamId.empty())
        CreateTeam(tab).Forget();
    else
        SetCurrentTeam(The<HeroService>().GetTeam(teamId));
}

Task<> TeamSelectScreen::CreateTeam(int tab)
{
    co_await SaveTeam({"", DefaultTeamName(tab), tab, {}});
    SetCurrentTeam(TeamInSlot(tab));
}

Task<> TeamSelectScreen::OnEmptyPlace()
{
    if (CountAvailableAdditionalHeroes() > 0) return OpenPicker(nullptr, false);
    FloatingMessage::Show(Host(), _insufficientHeroesTitle);
    return DoneTask();
}

Task<> TeamSelectScreen::OnHeroTapped(const HeroRecord& hero)
{
    if (_isAuto) return DoneTask();
    if (CountAvailableAdditionalHeroes() > 0) return OpenPicker(hero, false);
    GenericDialog::Show(_insufficientHeroesTitle, _insufficientHeroesBody);
    return DoneTask();
}

Task<> TeamSelectScreen::OnQuickSelect()
{
    return OpenPicker(nullptr, true);
}

Task<> TeamSelectScreen::OpenPicker(HeroRecord target, bool forWholeTeam)
{
    const auto refresh = Delegate<void()>::To<&TeamSelectScreen::Refresh>(this);
    return PickHeroes({.team = _currentTeam,
                       .targetHero = std::move(target),
                       .level = _level,
                       .multiSelectMode = forWholeTeam,
                       .onCanceled = refresh,
                       .tutorialForceAddHeroes = forWholeTeam ? _tutorialForceAddHeroes : HeroRecords()},
                      refresh);
}

Task<> TeamSelectScreen::SaveHeroes(HeroUniqueIds heroes)
{
    co_await SaveTeam({_currentTeam->Id, _currentTeam->Name, _currentTeam->TeamSlot, std::move(heroes)});
    Refresh();
}

void TeamSelectScreen::OnSetPlayerTeamHeroes(const TutorialEvents::SetPlayerTeamHeroes& wanted,
                                             const Delegate<void(bool)>& onTeamSet)
{
    const auto& service = The<HeroService>();
    const TeamRecord team = service.GetDefaultTeam();
    if (!team) return onTeamSet(false);
    const auto isNamed = [](const std::vector<std::string>& ids, const std::string& heroId) {
        return std::ranges::any_of(ids, [&](const auto& id) { return ToLower(id) == ToLower(heroId); });
    };
    HeroUniqueIds ids;
    for (const HeroRecord& hero : Hero::GetHeroes(*team))
        if (!isNamed(wanted.ensureHeroesOut, hero->HeroId)) ids.push_back(hero->HeroUniqueId);
    for (const std::string& id : wanted.ensureHeroesIn)
        if (const HeroRecord hero = service.GetHeroWithHighestScore(id);
            hero && std::ranges::find(ids, hero->HeroUniqueId) == ids.end())
            ids.push_back(hero->HeroUniqueId);
    const auto most = static_cast<std::size_t>(Constants().MaxHeroesOnATeam());
    // Drops the first heroes: those that were just added come last.
    if (ids.size() > most) ids.erase(ids.begin(), ids.end() - static_cast<std::ptrdiff_t>(most));
    _tutorialForceAddHeroes.clear();
    for (const std::string& id : wanted.ensureHeroesOut)
        if (const HeroRecord hero = service.GetHeroWithHighestScore(id)) _tutorialForceAddHeroes.push_back(hero);
    _currentTeam = team;
    SetPlayerTeamHeroes(std::move(ids), onTeamSet).Forget();
}

Task<> TeamSelectScreen::SetPlayerTeamHeroes(HeroUniqueIds heroes, Delegate<void(bool)> onTeamSet)
{
    co_await SaveHeroes(heroes);
    onTeamSet(_currentTeam->HeroUniqueIds == heroes);
}

// --- the battle

Task<> TeamSelectScreen::OnBattleButton()
{
    if (!_currentTeam || RefuseTeam()) co_return;
    const auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
    if (!co_await AskTutorials()) co_return;

    const HeroUniqueIds heroes = IdsOf(_selectedHeroes);
    if (!_isAuto && _savedTeam->HeroUniqueIds != heroes) co_await SaveHeroes(heroes);

    const auto reply = co_await The<WorldService>().StartBattle(_level->Id.Str(), _isAuto, heroes);
    if (!reply) co_return;
    if (reply->Result != gamemsg::StartBattleResult::Started) co_return ExplainBattleRefusal(*_level, reply->Result);
    The<AccountService>().AddSeenEntities(GetAllSeenEntityIds());
    if (!_isAuto)
        The<WorldService>().SetLastTeamUsedInfo(_currentTeam->Id, _level->Id.Str(), _level->CampaignId.Str(), false);
    battle::GameplayLoadingService::LoadAndPlayLevel(
        battle::LevelLoadData::LocalLoad(_level->Id.Str(), heroes, reply->BattleId.Str(), _isAuto))
        .Forget();
}

// Returns true if the team can't go into battle, and tells the player why.
bool TeamSelectScreen::RefuseTeam() const
{
    const auto refuse = [](const std::string& title, const std::string& body) {
        GenericDialog::Show(title, body);
        return true;
    };
    if (Level::IsEquipmentDungeon(*_level) && The<EquipmentService>().IsAtInventoryCap())
        return refuse("title_inventory_full", "desc_inventory_full");
    const auto isKnown = [](const HeroRecord& hero) { return Hero::GetHeroData(hero->HeroId); };
    if (std::ranges::count_if(_selectedHeroes, isKnown) < _heroCountRequirement)
        return refuse("title_not_enough_heroes", Translate("description_not_enough_heroes", _heroCountRequirement));
    std::string missing;
    for (const std::string& id : LevelRestrictions::GetRequiredHeroes(*_level).value_or(std::vector<std::string>()))
        if (!HasKind(_selectedHeroes, id))
            missing += (missing.empty() ? "" : ", ") + Hero::GetName(Hero::GetHeroData(id));
    return !missing.empty() && refuse("title_missing_heroes", Translate("description_missing_heroes", missing));
}

Task<bool> TeamSelectScreen::AskTutorials()
{
    auto passedAll = std::make_shared<bool>(true);
    const Delegate<void(bool)> answer([passedAll](bool passes) { *passedAll &= passes; });
    TutorialEvents::Contingency::TeamSelectRestrictions::Fire(_selectedHeroes, CountAvailableAdditionalHeroes(),
                                                              answer);
    co_await NextFrame();
    co_return *passedAll;
}

// Returns the ids of the level's enemies, without duplicates, and of its rewards.
std::vector<std::string> TeamSelectScreen::GetAllSeenEntityIds() const
{
    std::vector<std::string> ids;
    for (const auto& [enemy, buff] : EnemiesOf(*_level)) ids.push_back(enemy->Id.Str());
    for (const LootReward& reward : LevelLoot::GetAllRewardsFromLevel(*_level)) ids.push_back(reward.Id);
    return ids;
}
} // namespace campaigns
