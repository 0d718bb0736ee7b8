#include "ui/heroes/HeroScreen.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Words.h"
#include "battle/above/IHeroScreens.h"
#include "battle/visuals/HeroBarracksView.h"
#include "engine/assets/Template.h"
#include "services/GameService.h"
#include "services/above/CollectibleEvents.h"
#include "services/heroes/Hero.h"
#include "services/wallet/WalletService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/home/HomeStage.h"
#include <algorithm>

using namespace engine;

namespace heroes
{
REFLECT(HeroPage, ViewModel)
REFLECT(HeroViewModel, ViewModel, Prop(Name), Prop(Stars), Prop(Score), Prop(IsOwned), Prop(HasNeighbours))
REFLECT(HeroScreen, ScreenController, Field(_back), Field(_previous), Field(_next), Field(_tabs), Field(_pages),
        Field(_tabKeys))

HeroScreen* HeroPage::Screen() const
{
    return Host()->GetInParents<HeroScreen>();
}

void HeroViewModel::ShowHero(const HeroInstance& hero, bool isOwned)
{
    const auto* row = Row<SO_HeroData>(hero.HeroId);
    if (!row) return;
    SetName(Format("<sprite name={0}> {1}", ToLower(ToText(row->Element)), Hero::GetName(row)));
    SetStars(Hero::BuildStarsString(hero.Evolution, hero.Ascension, true));
    SetScore(std::to_string(hero.HeroScore));
    SetIsOwned(isOwned);
}

// --- it comes and goes

static Task<> Show(const char* address, HeroRecords heroes, int index, Instruction instruction)
{
    auto* director = ServicesManager::Get<ScreenDirector>();
    if (!director || heroes.empty()) return DoneTask();
    index = std::clamp(index, 0, static_cast<int>(heroes.size()) - 1);
    return director->PushScreenWithAddress(address,
                                           HeroScreen::InitData{std::move(heroes), index, std::move(instruction)});
}

Task<> HeroScreen::ShowBarracksView(HeroRecords heroes, int index, Instruction instruction)
{
    return Show("ui-screen-hero", std::move(heroes), index, std::move(instruction));
}

Task<> HeroScreen::ShowCodexView(HeroRecords heroes, int index, Instruction instruction)
{
    return Show("ui-screen-codex_hero", std::move(heroes), index, std::move(instruction));
}

Task<> HeroScreen::ShowOne(const HeroRecord& hero)
{
    return ShowBarracksView({hero}, 0);
}

Task<> HeroScreen::OnPreloadScreen(Any userData)
{
    const auto* init = userData.Get<InitData>();
    if (!init) co_return;
    _heroes = init->sortedHeroes;
    _index = init->selectedHeroIndex;
    _hero = _heroes[static_cast<std::size_t>(_index)];
    Refresh();
    co_await ShowOnStage();
}

Task<> HeroScreen::OnBeginScreen(Any userData)
{
    _back.Get()->SetAction<&HeroScreen::OnBack>(this);
    _previous.Get()->SetAction<&HeroScreen::OnPrevious>(this);
    _next.Get()->SetAction<&HeroScreen::OnNext>(this);
    for (int i = 0; i < std::ssize(_tabs); i++)
    {
        TabWidget* tab = _tabs[i].Get();
        tab->SetTabInfo(i, _tabKeys.at(static_cast<std::size_t>(i)));
        const auto choose = TabWidget::Click::To<&HeroScreen::OnTab>(this);
        tab->SetClickActions(choose, choose);
    }
    SelectTab(0);
    FollowInstruction(this, userData).Forget();
    return DoneTask();
}

void HeroScreen::OnEnabled()
{
    HeroUpdated::RegisterListener<&HeroScreen::OnHeroUpdated>(this);
    HeroesRemoved::RegisterListener<&HeroScreen::OnHeroesRemoved>(this);
    CurrencyChanged::RegisterListener<&HeroScreen::OnCurrencyChanged>(this);
    if (_stage) _stage.Get()->Host()->SetActive(true);
    _isStale = true;
}

void HeroScreen::OnDisabled()
{
    HeroUpdated::UnregisterListener<&HeroScreen::OnHeroUpdated>(this);
    HeroesRemoved::UnregisterListener<&HeroScreen::OnHeroesRemoved>(this);
    CurrencyChanged::UnregisterListener<&HeroScreen::OnCurrencyChanged>(this);
    if (_stage) _stage.Get()->Host()->SetActive(false);
}

void HeroScreen::OnDestroyed()
{
    for (const auto& [backdrop, stage] : _stages)
        if (stage) Destroy(stage.Get()->Host());
}

Task<> HeroScreen::OnBack()
{
    return ServicesManager::Get<ScreenDirector>()->PopScreen();
}

// --- who is shown

void HeroScreen::OnLateFrame()
{
    if (!_hero || _isHeldBack || !std::exchange(_isStale, false)) return;
    Refresh();
}

void HeroScreen::Refresh()
{
    // While the session is renewed nobody is there: he stays as he was.
    if (const HeroRecord now = IsCodex() ? nullptr : Hero::GetHeroInstance(_hero->HeroUniqueId)) _hero = now;
    auto* view = Host()->Get<HeroViewModel>();
    view->ShowHero(*_hero, !IsCodex());
    view->SetHasNeighbours(_heroes.size() > 1);
    for (std::size_t i = 0; i < _pages.size(); i++)
    {
        _pages[i].Get()->ShowHero(_hero);
        if (SceneObject* dot = _tabs[i].Get()->Host()->FindChild("Dot"))
            dot->SetActive(!IsCodex() && _pages[i].Get()->HasDot(*_hero));
    }
}

void HeroScreen::SelectTab(int index)
{
    for (int i = 0; i < std::ssize(_tabs); i++)
    {
        _tabs[i].Get()->SetTabState(i == index);
        _pages[i].Get()->Host()->SetActive(i == index);
    }
}

Task<> HeroScreen::GoTo(int index)
{
    const int count = static_cast<int>(_heroes.size());
    if (count == 0) co_return;
    _index = (index + count) % count;
    _hero = _heroes[static_cast<std::size_t>(_index)];
    Refresh();
    co_await ShowOnStage();
}

// Whoever was consumed or dismantled can't be reached any more. In place of the shown one comes the next but one.
void HeroScreen::OnHeroesRemoved(const std::vector<HeroUniqueId>& ids)
{
    const auto hasGone = [&](const HeroRecord& hero) {
        return std::ranges::find(ids, hero->HeroUniqueId) != ids.end();
    };
    if (IsCodex() || !_hero) return;
    const bool isShownOneGone = hasGone(_hero);
    std::erase_if(_heroes, hasGone);
    if (_heroes.empty())
        OnBack().Forget();
    else if (isShownOneGone)
        GoTo(_index + 1).Forget();
    else
        _index = static_cast<int>(std::ranges::find(_heroes, _hero->HeroUniqueId, &HeroInstance::HeroUniqueId) -
                                  _heroes.begin());
    _isStale = true;
}

Task<bool> HeroScreen::Improve(Task<bool> request)
{
    bool hasImproved = false;
    {
        const Mark heldBack(_isHeldBack);
        const auto circle = ServicesManager::Get<ScreenDirector>()->ShowLoadingCircle();
        hasImproved = co_await request;
    }
    _isStale = true;
    if (hasImproved && _stage)
        for (auto* figure : _stage.Get()->Host()->GetInChildren<battle::HeroBarracksView>()) figure->PlayLevelUpAnim();
    co_return hasImproved;
}

// --- the stage of his faction

Task<> HeroScreen::ShowOnStage()
{
    const auto* row = Row<SO_HeroData>(_hero->HeroId);
    const auto* faction = row ? Row<SO_factionData>(row->FactionId) : nullptr;
    if (!faction) co_return;
    const std::string backdrop = faction->BackdropTemplate;
    Ref<home::HomeStage>& stage = _stages[backdrop];
    if (!stage)
    {
        const auto model = co_await LoadToGroup<Template>(backdrop, GetResourceGroup());
        if (!model) co_return;
        if (!_stages[backdrop]) _stages[backdrop] = Copy(*model->Root())->Get<home::HomeStage>();
    }
    for (const auto& [name, each] : _stages)
        if (each) each.Get()->Host()->SetActive(name == backdrop && IsActiveAndEnabled());
    _stage = _stages[backdrop];
    if (_stage) co_await _stage.Get()->ShowHero(row->AssetName, GetResourceGroup());
}

// --- ways to its pages

Instruction HeroScreen::ExtractNavigationInstruction(const Any& userData) const
{
    const auto* init = userData.Get<InitData>();
    return init ? init->instruction : nullptr;
}

Task<bool> HeroScreen::TryNavigate(std::string key, Instruction)
{
    const auto tab = std::ranges::find(_tabKeys, ToLower(key));
    if (tab == _tabKeys.end()) return DoneTask(false);
    SelectTab(static_cast<int>(tab - _tabKeys.begin()));
    return DoneTask(true);
}

// --- from a battle

class HeroScreens : public GameService, public IHeroScreens
{
  public:
    HeroScreens() { ServicesManager::Share<IHeroScreens>(this); }

    Task<> ShowLevelUp(HeroRecord hero) override
    {
        return HeroScreen::ShowBarracksView({std::move(hero)}, 0, NavigationInstruction::From("level_up"));
    }
};

static const MadeForPlayer<HeroScreens> screens;
} // namespace heroes
