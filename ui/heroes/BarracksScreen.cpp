#include "ui/heroes/BarracksScreen.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Words.h"
#include "engine/ui/DropDown.h"
#include "services/account/FeatureUnlocks.h"
#include "services/account/PlayerMemory.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/collectibles/NftService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "shell/OverlayManager.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/heroes/HeroScreen.h"
#include <algorithm>

namespace heroes
{
REFLECT(BarracksScreen, ScreenController, Field(_sortOptionsOrder), Method(OnBack), Method(OnFilterButton),
        Method(OnDirectionButton), Field(_descendingMark), Field(_ascendingMark), Field(_codexDot), Field(_sorting),
        Field(_filter), Field(_grid), Field(_tabs))

static bool HasHeroesToImprove()
{
    return std::ranges::any_of(The<HeroService>().GetAllOwnedHeroes(),
                               [](const HeroRecord& hero) { return Hero::HasProgressionAvailable(*hero); });
}

static bool IsWorthAVisit()
{
    return FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Barracks) && HasHeroesToImprove();
}

// The menu shows its dot even before the barracks are unlocked.
static const Route route{"ui-screen-barracks",
                         {.needs = {data::SystemId::Barracks, "barracks_unlock_title", "barracks_unlock_desc",
                                    Route::Anywhere | Route::Sources},
                          .hasDot = &IsWorthAVisit,
                          .hasMenuDot = &HasHeroesToImprove}};

static const PlayerMemory codexVisited{"codex_visited"};

bool BarracksScreen::HasSeenCodex()
{
    return codexVisited.Text() == "true";
}

// --- the screen's lifecycle

Task<> BarracksScreen::WillBeginScreen(Any)
{
    _inventory.sortType = HeroesSortType::EvolutionLevel;
    _codex.sortType = HeroesSortType::Element;
    constexpr const char* names[] = {"inventory", "codex"};
    for (int i = 0; i < 2; i++)
    {
        const auto choose = TabWidget::Click::To<&BarracksScreen::SetTab>(this);
        _tabs.at(i)->SetTabInfo(i, names[i]);
        _tabs[i]->SetClickActions(choose, choose);
        _tabs[i]->SetText(Translate(i ? "title_codex" : "title_my_heroes"));
    }
    std::vector<engine::DropDownOption> options;
    for (const HeroesSortType type : _sortOptionsOrder)
    {
        const std::string name = ToText(type);
        options.push_back({TranslateOr("sort_" + ToLower(name), name), nullptr});
    }
    _sorting->ClearOptions();
    _sorting->AddOptions(options);
    _sorting->changed.Add<&BarracksScreen::OnSortChosen>(this);
    CollectHeroes();
    SetTab(0, "");
    return DoneTask();
}

Task<> BarracksScreen::OnBeginScreen(Any userData)
{
    The<OverlayManager>().TryActivateNftOverlay(MetadataType::Varno, "nft_pending_toast_heroes").Forget();
    FollowInstruction(this, userData).Forget();
    return DoneTask();
}

void BarracksScreen::ScreenDidAppear(bool)
{
    Logger::Verbose("BarracksScreen.ScreenDidAppear", ::Owner::Default,
                    {{"numVarnos", std::to_string(_inventory.heroes.size())}});
    The<OverlayManager>().RequestHideLoadingOverlay();
}

void BarracksScreen::OnEnabled()
{
    HearWhileEnabled<HeroesRefreshed, &BarracksScreen::OnHeroesChanged>();
    _isStale = true; // heroes may have been improved meanwhile
}

void BarracksScreen::OnLateFrame()
{
    if (!std::exchange(_isStale, false) || _codex.heroes.empty()) return;
    CollectHeroes();
    ShowHeroes();
}

Task<> BarracksScreen::OnBack()
{
    return The<ScreenDirector>().PopScreen();
}

// --- which heroes are listed

void BarracksScreen::CollectHeroes()
{
    _inventory.heroes.clear();
    for (const HeroRecord& hero : The<HeroService>().GetAllOwnedHeroes())
        if (Row<SO_HeroData>(hero->HeroId)) _inventory.heroes.push_back(hero);
    if (!_codex.heroes.empty()) return;
    for (const std::string_view id : AllRows<SO_HeroData>()->GetKeys())
        if (HeroService::IsSummonable(id)) _codex.heroes.push_back(Hero::BuildMaxedHero(id));
}

HeroRecords BarracksScreen::Filtered(const HeroFilters& filters)
{
    HeroRecords heroes;
    for (const HeroRecord& hero : Current().heroes)
        if (filters.LetPass(*Row<SO_HeroData>(hero->HeroId))) heroes.push_back(hero);
    return heroes;
}

void BarracksScreen::ShowHeroes()
{
    HeroRecords heroes = Filtered(_filters);
    HeroSort::Sort(heroes, Current().sortType, Current().descends);
    if (ListsAreEqual(heroes, _shown)) return _grid->RefreshVisibleCells();
    _shown = std::move(heroes);
    _grid->InitWithHeroData(_shown, HeroCallback::To<&BarracksScreen::OnHeroSelected>(this), {},
                            HeroSelectGrid::CellRule::To<&BarracksScreen::FillCell>(this));
}

// Shows the heroes after their choice or order has changed, and scrolls to the first one.
void BarracksScreen::ShowFirstHeroes()
{
    ShowHeroes();
    if (!_shown.empty()) _grid->ScrollTo(_shown.front()->HeroUniqueId);
}

void BarracksScreen::FillCell(const HeroRecord& hero, HeroThumbnailCell& cell)
{
    if (Current().sortType == HeroesSortType::Cost)
        cell.ShowCp();
    else if (Current().sortType == HeroesSortType::Score && !_isCodex)
        cell.ShowScore();
    else
        cell.ShowStars();
    cell.SetIsSought(_isCodex && !The<HeroService>().PlayerOwnsAtLeastOneWithHeroId(hero->HeroId));
    cell.SetHasProgression(!_isCodex && Hero::HasProgressionAvailable(*hero));
    cell.SetTaggerAmong(_shown, _isCodex ? Tag::Codex_Hero : Tag::Barracks_Hero);
}

// --- what the player chooses

void BarracksScreen::SetTab(int index, const std::string&)
{
    _isCodex = index == 1;
    if (_isCodex) codexVisited.Set("true");
    _codexDot->SetActive(!HasSeenCodex());
    for (int i = 0; i < 2; i++) _tabs[i]->SetTabState(i == index);
    SetSortOptions();
    ShowFirstHeroes();
}

void BarracksScreen::SetSortOptions()
{
    const auto type = std::ranges::find(_sortOptionsOrder, Current().sortType);
    _sorting->SetValueSilently(static_cast<int>(type - _sortOptionsOrder.begin()));
    _descendingMark->SetActive(Current().descends);
    _ascendingMark->SetActive(!Current().descends);
}

void BarracksScreen::OnSortChosen(int option)
{
    Current().sortType = _sortOptionsOrder.at(static_cast<std::size_t>(option));
    ShowFirstHeroes();
}

void BarracksScreen::OnDirectionButton()
{
    Current().descends = !Current().descends;
    SetSortOptions();
    ShowFirstHeroes();
}

void BarracksScreen::OnFilterButton()
{
    HeroFiltersDialog::Show(_filters, HeroFiltersDialog::Callback::To<&BarracksScreen::OnFilters>(this));
}

void BarracksScreen::OnFilters(const HeroFilters& filters, HeroFiltersDialog& dialog)
{
    if (Filtered(filters).empty()) return dialog.ShowInsufficientHeroesError();
    _filters = filters;
    ShowOnButton(_filters, *_filter);
    ShowFirstHeroes();
    dialog.PopDialog(true).Forget();
}

Task<> BarracksScreen::OnHeroSelected(const HeroRecord& hero)
{
    if (_isCodex) Logger::Verbose("Codex hero selected", ::Owner::Default, {{"heroId", hero->HeroId}});
    return OpenHero(_shown, hero, nullptr);
}

Task<> BarracksScreen::OpenHero(HeroRecords heroes, const HeroRecord& hero, Instruction instruction)
{
    const int index = static_cast<int>(std::ranges::find(heroes, hero) - heroes.begin());
    return _isCodex ? HeroScreen::ShowCodexView(std::move(heroes), index, std::move(instruction))
                    : HeroScreen::ShowBarracksView(std::move(heroes), index, std::move(instruction));
}

// `key` is a hero's id, or "codex", after which the instruction may name a hero.
Task<bool> BarracksScreen::TryNavigate(std::string key, Instruction instruction)
{
    if (key == "codex")
    {
        SetTab(1, "");
        key = instruction ? instruction->Dequeue() : "";
        if (key.empty()) co_return true;
    }
    const HeroRecords heroes = Filtered(_filters);
    // If the player has several copies of the hero, takes the latest.
    const auto hero = std::ranges::find(heroes.rbegin(), heroes.rend(), key, &HeroInstance::HeroId);
    if (hero == heroes.rend()) co_return false;
    co_await OpenHero(heroes, *hero, instruction);
    co_return true;
}
} // namespace heroes
