#include "ui/campaigns/HeroSelectMultScreen.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/Words.h"
#include "battle/client/GameEvents.h"
#include "battle/game/GameplayLoadingService.h"
#include "engine/ui/DropDown.h"
#include "services/campaigns/Level.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/campaigns/TeamEditing.h"
#include "ui/campaigns/TeamScore.h"
#include "ui/heroes/HeroScreen.h"
#include "widgets/FloatingMessage.h"

using namespace heroes;

namespace campaigns
{
REFLECT(HeroSelectMultScreen, ScreenController, Field(_sortOptionsOrder), Field(_initialSortType),
        Field(_noHeroesErrorTitle), Field(_noHeroesErrorBody), Field(_lockedHeroErrorText), Method(OnDoneButton),
        Method(OnCancelButton), Method(OnClearButton), Field(_clear), Method(OnFilterButton), Field(_filter),
        Method(OnDirectionButton), Field(_descendingMark), Field(_ascendingMark), Field(_sorting),
        Field(_heroCollectionGrid), Field(_score))

static auto SameHero(const HeroInstance& hero)
{
    return [id = hero.HeroUniqueId](const HeroRecord& other) { return other->HeroUniqueId == id; };
}

Task<> HeroSelectMultScreen::Show(InitData init)
{
    return The<ScreenDirector>().PushScreenWithAddress("ui-screen-hero_select_multiple", std::move(init));
}

void HeroSelectMultScreen::OnCreated()
{
    HeroUpdated::RegisterListener<&HeroSelectMultScreen::OnHeroUpdated>(this);
}

// --- the screen's lifecycle

Task<> HeroSelectMultScreen::WillBeginScreen(Any userData)
{
    if (const auto* init = userData.Get<InitData>()) _init = *init;
    _clear->Host()->SetActive(_init.multiSelectMode);
    _sorting->changed.Add<&HeroSelectMultScreen::OnSortChosen>(this);
    CollectHeroes();
    co_await battle::GameplayLoadingService::DownloadAndLoadHeroes(_heroCollection, "main_combat");
    BeginChoice();
    _isShown = true;
}

Task<> HeroSelectMultScreen::OnBeginScreen(Any)
{
    if (auto* tutorials = ServicesManager::Get<ITutorials>(); tutorials && _init.level)
        co_await tutorials
            ->CheckLoadTutorial(*this, _init.level->Id.Str(),
                                _init.multiSelectMode ? TutorialChoice::Secondary : TutorialChoice::Primary)
            .started;
}

void HeroSelectMultScreen::ScreenDidAppear(bool isFirstAppearance)
{
    if (isFirstAppearance) return;
    CollectHeroes();
    ShowAnew();
}

void HeroSelectMultScreen::OnLateFrame()
{
    if (_isShown && std::exchange(_isStale, false)) BeginChoice();
}

void HeroSelectMultScreen::BeginChoice()
{
    _selectedHeroes = _init.multiSelectMode && _init.team ? Hero::GetHeroes(*_init.team) : HeroRecords();
    SetSortOptions();
    CollectHeroes();
    ShowAnew();
}

// --- the list

void HeroSelectMultScreen::CollectHeroes()
{
    const HeroRecords owned = The<HeroService>().GetAllOwnedHeroes();
    if (owned.empty()) return; // no heroes are known while the session is renewed
    _heroCollection.clear();
    const auto allowed = _init.level ? LevelRestrictions::GetAllowedHeroes(*_init.level) : std::nullopt;
    for (const HeroRecord& hero : owned)
    {
        const bool isTarget = _init.targetHero && _init.targetHero->HeroUniqueId == hero->HeroUniqueId;
        if (allowed && std::ranges::find(*allowed, hero->HeroId) == allowed->end()) continue;
        if (!_init.multiSelectMode && !isTarget && IsOnTeam(*hero)) continue;
        if (!HeroService::IsSummonable(hero->HeroId) || !Hero::GetHeroData(hero->HeroId)) continue;
        _heroCollection.push_back(hero);
    }
    HeroRecords selected; // the current records of the selected heroes
    for (const HeroRecord& hero : _selectedHeroes)
        if (const auto now = std::ranges::find_if(_heroCollection, SameHero(*hero)); now != _heroCollection.end())
            selected.push_back(*now);
    _selectedHeroes = std::move(selected);
    _filteredHeroes = Filtered(_filters);
}

// Returns the heroes that pass the filters. When a whole team is chosen, its heroes always stay visible.
HeroRecords HeroSelectMultScreen::Filtered(const HeroFilters& filters) const
{
    HeroRecords shown;
    for (const HeroRecord& hero : _heroCollection)
        if (filters.LetPass(*Hero::GetHeroData(hero->HeroId)) || (_init.multiSelectMode && IsSelected(*hero)))
            shown.push_back(hero);
    return shown;
}

static void MoveToFront(HeroRecords& heroes, const HeroRecords& first)
{
    for (auto hero = first.rbegin(); hero != first.rend(); ++hero)
        if (const auto found = std::ranges::find_if(heroes, SameHero(**hero)); found != heroes.end())
            std::rotate(heroes.begin(), found, found + 1);
}

void HeroSelectMultScreen::SortAndShow(HeroRecord focus)
{
    HeroSort::Sort(_filteredHeroes, _sortType, _decendingSort);
    if (_init.multiSelectMode)
    {
        MoveToFront(_filteredHeroes, _init.tutorialForceAddHeroes);
        MoveToFront(_filteredHeroes, _selectedHeroes);
    }
    else if (_init.targetHero)
        MoveToFront(_filteredHeroes, {_init.targetHero});

    if (focus)
    {
        const auto now = std::ranges::find_if(_filteredHeroes, SameHero(*focus));
        focus = now == _filteredHeroes.end() ? nullptr : *now;
    }
    if (!focus && !_filteredHeroes.empty())
    {
        const auto isNew = [this](const HeroRecord& hero) { return !HasCopyOnTheTeam(*hero); };
        const auto first = _init.multiSelectMode || _init.targetHero ? _filteredHeroes.begin()
                                                                     : std::ranges::find_if(_filteredHeroes, isNew);
        focus = first == _filteredHeroes.end() ? _filteredHeroes.front() : *first;
    }
    if (!_init.multiSelectMode)
    {
        _selectedHeroes.clear();
        if (focus && IsAllowed(*focus) && !HasCopyOnTheTeam(*focus)) _selectedHeroes = {focus};
    }
    _heroCollectionGrid->InitWithHeroData(_filteredHeroes, HeroCallback::To<&HeroSelectMultScreen::OnHeroTapped>(this),
                                          &heroes::HeroScreen::ShowOne,
                                          HeroSelectGrid::CellRule::To<&HeroSelectMultScreen::FillCell>(this),
                                          _init.multiSelectMode ? static_cast<int>(_selectedHeroes.size()) : 0);
    Focus(focus);
    UpdateTeamScoreViews();
}

void HeroSelectMultScreen::ShowAnew(const HeroRecord& focus)
{
    SortAndShow(focus);
    if (_focusedHero) _heroCollectionGrid->ScrollTo(_focusedHero->HeroUniqueId);
}

void HeroSelectMultScreen::FillCell(const HeroRecord& hero, HeroThumbnailCell& cell) const
{
    if (_sortType == HeroesSortType::Cost)
        cell.ShowCp();
    else if (_sortType == HeroesSortType::Score)
        cell.ShowScore();
    else
        cell.ShowStars();
    cell.SetLocked(!IsAllowed(*hero));
    const int place = PlaceInSelection(*hero);
    cell.SetSelected(place >= 0);
    cell.SetTeamSlotNumber(_init.multiSelectMode ? place + 1 : 0);
    if (place >= 0)
        cell.SetTagger(Tag::HeroSelect_SelectedHero, hero->HeroId);
    else
        cell.SetTaggerAmong(_filteredHeroes, Tag::HeroSelect_Hero);
}

void HeroSelectMultScreen::SetSortOptions()
{
    _sortType = _initialSortType;
    std::vector<engine::DropDownOption> options;
    int chosen = 0;
    for (const HeroesSortType type : _sortOptionsOrder)
    {
        if (type == _initialSortType) chosen = static_cast<int>(options.size());
        const std::string name = ToText(type);
        options.push_back({TranslateOr("sort_" + ToLower(name), name), nullptr});
    }
    _sorting->ClearOptions();
    _sorting->AddOptions(options);
    _sorting->SetValueSilently(chosen);
}

void HeroSelectMultScreen::OnSortChosen(int option)
{
    _sortType = _sortOptionsOrder.at(static_cast<std::size_t>(option));
    ShowAnew(_focusedHero);
}

void HeroSelectMultScreen::OnDirectionButton()
{
    _decendingSort = !_decendingSort;
    _descendingMark->SetActive(_decendingSort);
    _ascendingMark->SetActive(!_decendingSort);
    ShowAnew(_focusedHero);
}

void HeroSelectMultScreen::OnFilterButton()
{
    HeroFiltersDialog::Show(_filters, HeroFiltersDialog::Callback::To<&HeroSelectMultScreen::OnFilters>(this));
}

void HeroSelectMultScreen::OnFilters(const HeroFilters& filters, HeroFiltersDialog& dialog)
{
    HeroRecords shown = Filtered(filters);
    if (shown.empty()) return dialog.ShowInsufficientHeroesError();
    _filters = filters;
    heroes::ShowOnButton(_filters, *_filter);
    _filteredHeroes = std::move(shown);
    ShowAnew();
    dialog.PopDialog(true).Forget();
}

// --- the choice

int HeroSelectMultScreen::PlaceInSelection(const HeroInstance& hero) const
{
    const auto found = std::ranges::find_if(_selectedHeroes, SameHero(hero));
    return found == _selectedHeroes.end() ? -1 : static_cast<int>(found - _selectedHeroes.begin());
}

bool HeroSelectMultScreen::IsOnTeam(const HeroInstance& hero) const
{
    return _init.team &&
           std::ranges::find(_init.team->HeroUniqueIds, hero.HeroUniqueId) != _init.team->HeroUniqueIds.end();
}

bool HeroSelectMultScreen::IsAllowed(const HeroInstance& hero) const
{
    return !_init.level || LevelRestrictions::IsHeroAllowed(*_init.level, hero.HeroId);
}

// Returns whether the team has another copy of this hero, apart from the one that would be replaced.
bool HeroSelectMultScreen::HasCopyOnTheTeam(const HeroInstance& hero) const
{
    if (!_init.team) return false;
    return std::ranges::any_of(Hero::GetHeroes(*_init.team), [&](const HeroRecord& other) {
        const bool goes = _init.targetHero && _init.targetHero->HeroUniqueId == other->HeroUniqueId;
        return !goes && other->HeroId == hero.HeroId && other->HeroUniqueId != hero.HeroUniqueId;
    });
}

std::size_t HeroSelectMultScreen::InitData::MaxHeroes() const
{
    const Constants constants;
    return static_cast<std::size_t>(forPvP ? constants.PvPTeamSize() : constants.MaxHeroesOnATeam());
}

Task<> HeroSelectMultScreen::OnHeroTapped(const HeroRecord& hero)
{
    if (IsAllowed(*hero))
    {
        if (!AddSelectedHero(hero))
        {
            GenericDialog::Show("title_team_select_dupe", "desc_team_select_dupe");
            return DoneTask();
        }
    }
    else if (!_init.multiSelectMode)
    {
        const auto* cell = _heroCollectionGrid->GetHeroCell(hero->HeroUniqueId);
        if (!_lockedHeroErrorText.empty())
            FloatingMessage::Show(Host(), _lockedHeroErrorText, cell ? cell->Host() : nullptr);
        _selectedHeroes.clear();
    }
    _heroCollectionGrid->RefreshVisibleCells();
    Focus(hero);
    UpdateTeamScoreViews();
    return DoneTask();
}

// Selects the hero, or deselects it. Returns false if the team would have two copies of it.
bool HeroSelectMultScreen::AddSelectedHero(const HeroRecord& hero)
{
    if (_init.multiSelectMode) return ToggleInTeam(hero);
    if (HasCopyOnTheTeam(*hero)) return false;
    _selectedHeroes = {hero};
    return true;
}

bool HeroSelectMultScreen::ToggleInTeam(const HeroRecord& hero)
{
    if (const int place = PlaceInSelection(*hero); place >= 0)
    {
        _selectedHeroes.erase(_selectedHeroes.begin() + place);
        return true;
    }
    if (std::ranges::find(_selectedHeroes, hero->HeroId, &HeroInstance::HeroId) != _selectedHeroes.end()) return false;
    if (_selectedHeroes.size() < _init.MaxHeroes()) _selectedHeroes.push_back(hero);
    return true;
}

void HeroSelectMultScreen::Focus(const HeroRecord& hero)
{
    _focusedHero = hero;
    battle::GameEvents::HeroSelectScreenSetVisibilitiy::Fire(hero != nullptr, hero);
}

void HeroSelectMultScreen::UpdateTeamScoreViews()
{
    if (!_score) return;
    HeroUniqueIds ids = IdsOf(_selectedHeroes);
    const HeroRecord& target = _init.targetHero;
    if (!_init.multiSelectMode && ids.empty() && target) ids.push_back(target->HeroUniqueId);
    if (_init.team && (!_init.multiSelectMode || ids.empty()))
        for (const HeroUniqueId& id : _init.team->HeroUniqueIds)
            if (_init.multiSelectMode || !target || id != target->HeroUniqueId) ids.push_back(id);
    _score->Show(Hero::GetTeamScore(ids), _init.forPvP ? nullptr : _init.level);
}

// --- closing

Task<> HeroSelectMultScreen::OnDoneButton()
{
    const bool areAllCopies = !_filteredHeroes.empty() && HasCopyOnTheTeam(*_filteredHeroes.front());
    if (_selectedHeroes.empty() && !areAllCopies)
    {
        GenericDialog::Show(_noHeroesErrorTitle, _noHeroesErrorBody);
        return DoneTask();
    }
    _init.onSelected(_selectedHeroes);
    return The<ScreenDirector>().PopScreen();
}

Task<> HeroSelectMultScreen::OnCancelButton()
{
    _init.onCanceled();
    return The<ScreenDirector>().PopScreen();
}

void HeroSelectMultScreen::OnClearButton()
{
    _selectedHeroes.clear();
    _heroCollectionGrid->RefreshVisibleCells();
    UpdateTeamScoreViews();
}
} // namespace campaigns
