#include "ui/heroes/HeroScreen.h"
#include "ZorvikCore/Words.h"
#include "battle/above/IHeroScreens.h"
#include "services/GameService.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/collectibles/NftService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "shell/OverlayManager.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/FloatingMessage.h"
#include "widgets/InteractionAreaWidget.h"
#include <algorithm>

using namespace engine;

namespace heroes
{
REFLECT(HeroPage, ViewModel)
REFLECT(TabConfig, void, Field(name), Field(icon), Field(title), Field(tutorialTag), Field(page))
REFLECT(HeroScreen, ScreenController, Method(OnBack), Method(OnPrevious), Method(OnNext), Field(_heroViewerInteraction),
        Field(_message), Method(OnLock), Field(_strip), Field(_tabs))

// --- pages

HeroViewModel* HeroPage::View() const
{
    return Host()->GetInParents<HeroViewModel>();
}

void HeroPage::OnEnabled()
{
    HeroViewModel* owner = View();
    if (!owner) return;
    owner->AddPropertyListener(INotifyPropertyChanged::Handler::To<&HeroPage::OnPropertyChanged>(this));
    if (owner->Hero()) ShowHero(*owner->Hero());
}

void HeroPage::OnDisabled()
{
    if (HeroViewModel* owner = View())
        owner->RemovePropertyListener(INotifyPropertyChanged::Handler::To<&HeroPage::OnPropertyChanged>(this));
}

void HeroPage::OnPropertyChanged(const PropertyChange& change)
{
    if (change.PropertyName == "Hero") ShowHero(*View()->Hero());
}

// --- opening and closing

static Task<> Show(const char* address, HeroRecords heroes, int index, Instruction instruction)
{
    if (heroes.empty()) return DoneTask();
    index = std::clamp(index, 0, static_cast<int>(heroes.size()) - 1);
    return The<ScreenDirector>().PushScreenWithAddress(
        address, HeroScreen::InitData{std::move(heroes), index, std::move(instruction)});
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

void HeroScreen::OnCreated()
{
    for (const TabConfig& tab : _tabs) AddTab(tab);
}

Task<> HeroScreen::OnPreloadScreen(Any userData)
{
    // If a developer opens the screen by its name, there is no InitData: it shows all heroes of the player.
    const InitData init = userData.GetOr(InitData{The<HeroService>().GetAllOwnedHeroes(), 0, nullptr});
    if (init.sortedHeroes.empty()) co_return;
    _heroes = init.sortedHeroes;
    View()->SetShouldShowNextPreviousArrows(_heroes.size() > 1);
    View()->AddPropertyListener(INotifyPropertyChanged::Handler::To<&HeroScreen::OnPropertyChanged>(this));
    co_await HeroStages::LoadFor(_heroes, this);
    co_await GoTo(init.selectedHeroIndex);
}

Task<> HeroScreen::OnBeginScreen(Any userData)
{
    _heroViewerInteraction->PointerDownAction = Delegate<void()>::To<&HeroScreen::OnStageTouched>(this);
    _heroViewerInteraction->PointerUpAction = Delegate<void()>::To<&HeroScreen::OnStageLeft>(this);
    _strip->ActivateTab(0);
    The<OverlayManager>().TryActivateNftOverlay(MetadataType::Equipment, "nft_pending_toast_equipment").Forget();
    FollowInstruction(this, userData).Forget();
    return DoneTask();
}

void HeroScreen::ScreenDidAppear(bool)
{
    The<OverlayManager>().RequestHideLoadingOverlay();
}

void HeroScreen::OnEnabled()
{
    HearWhileEnabled<NftLockChanged, &HeroScreen::OnLockChanged>();
    HearWhileEnabled<HeroesRemoved, &HeroScreen::OnHeroesRemoved>();
    HearWhileEnabled<SessionRenewed, &HeroScreen::OnNewSession>();
    HearWhileEnabled<HeroLeveledUpEvent, &HeroScreen::OnLeveledUp>();
    HearWhileEnabled<HeroEvolvedEvent, &HeroScreen::OnEvolved>();
    HearWhileEnabled<HeroAscendedEvent, &HeroScreen::OnAscended>();
    HearWhileEnabled<HeroRankedUpEvent, &HeroScreen::OnRankedUp>();
    _stages->SetVisible(true);
    StartRoutine(RemoveMissingHeroes()).Forget();
    const HeroModelRecord shown = View()->Hero();
    const HeroRecord now = shown ? ::Hero::GetHeroInstance(shown->HeroUniqueId) : nullptr;
    if (now && now->Evolution != shown->Evolution) _stages->ShowHero(now->HeroId, now->Evolution, this).Forget();
}

void HeroScreen::OnDisabled()
{
    _stages->SetVisible(false);
}

Task<> HeroScreen::OnBack()
{
    return The<ScreenDirector>().PopScreen();
}

// --- which hero is shown

void HeroScreen::OnPropertyChanged(const PropertyChange& change)
{
    if (change.PropertyName == "Hero") _strip->RefreshBadges();
}

void HeroScreen::AddTab(const TabConfig& config)
{
    const auto hasDot = HeroTabs::IsBadgeEnabled::To<&HeroScreen::HasDot>(this);
    BadgedTabWidget& tab = _strip->AddTab(config.icon, config.title, hasDot);
    tab.OnTabActivated.Add<&HeroScreen::OnTabActivated>(this);
    tab.Host()->SetName(config.name);
    for (Tagger* tagger : tab.Host()->GetInChildren<Tagger>(Inactive::Include)) tagger->SetTagInfo(config.tutorialTag);
}

bool HeroScreen::HasDot(int tab) const
{
    return !IsCodex() && _tabs[static_cast<std::size_t>(tab)].page->HasDot(*View()->Hero()->Instance);
}

void HeroScreen::OnTabActivated(int index)
{
    const TabConfig& chosen = _tabs[static_cast<std::size_t>(index)];
    if (chosen.page->Host()->ActiveSelf()) return;
    for (const TabConfig& tab : _tabs) tab.page->Host()->SetActive(&tab == &chosen);
    BeginTutorial(chosen.name).Forget();
}

// Starts the tab's tutorial, if any. The screen takes no taps until then.
Task<> HeroScreen::BeginTutorial(std::string tab)
{
    auto* tutorials = ServicesManager::Get<ITutorials>();
    if (!tutorials || !tutorials->HasTutorial(tab, TutorialScreen())) co_return;
    The<ScreenDirector>().DisableInputSystem();
    const std::shared_ptr<void> lock(nullptr, [](void*) { The<ScreenDirector>().EnableInput(); });
    co_await tutorials->CheckLoadTutorial(*this, tab).started;
}

Task<> HeroScreen::GoTo(int index)
{
    const int count = static_cast<int>(_heroes.size());
    if (count == 0) co_return;
    _index = (index + count) % count;
    const HeroRecord hero = _heroes[static_cast<std::size_t>(_index)];
    const HeroRecord now = IsCodex() ? nullptr : ::Hero::GetHeroInstance(hero->HeroUniqueId);
    if (!View()->SetHero(now ? now : hero)) co_return;
    _stages->EndCelebration(); // it belongs to the previous hero
    co_await _stages->ShowHero(hero->HeroId, (now ? now : hero)->Evolution, this);
    for (const int neighbour : {_index + 1, _index - 1 + static_cast<int>(_heroes.size())})
    {
        if (_heroes.empty()) co_return;
        const HeroRecord next = _heroes[static_cast<std::size_t>(neighbour) % _heroes.size()];
        HeroStages::DrawBeforehand(next->HeroId, next->Evolution, this).Forget();
    }
}

void HeroScreen::OnNewSession(net::ServerCommunicator&)
{
    StartRoutine(RemoveMissingHeroes()).Forget();
}

// Removes heroes that the player lost while another screen was in front, or without a session: no event reports those.
Task<> HeroScreen::RemoveMissingHeroes()
{
    co_await The<NftService>().AwaitNfts();
    if (!The<NftService>().IsInitialized()) co_return; // OnNewSession calls this again
    std::vector<HeroUniqueId> gone;
    for (const HeroRecord& hero : _heroes)
        if (!::Hero::GetHeroInstance(hero->HeroUniqueId)) gone.push_back(hero->HeroUniqueId);
    if (!gone.empty()) OnHeroesRemoved(gone);
}

// Removes heroes that were consumed or dismantled. If the shown hero is among them, the one after the next is shown.
void HeroScreen::OnHeroesRemoved(const std::vector<HeroUniqueId>& ids)
{
    if (IsCodex() || _heroes.empty()) return;
    const auto hasGone = [&](const HeroRecord& hero) {
        return std::ranges::find(ids, hero->HeroUniqueId) != ids.end();
    };
    const HeroRecord shown = _heroes[static_cast<std::size_t>(_index)];
    std::erase_if(_heroes, hasGone);
    if (_heroes.empty())
        OnBack().Forget();
    else if (hasGone(shown))
    {
        FloatingMessage::Show(Host(), Translate("desc_hero_has_left", View()->Hero()->Name), _message.Get());
        GoTo(_index + 1).Forget();
    }
    else
        _index = static_cast<int>(std::ranges::find(_heroes, shown) - _heroes.begin());
}

// --- on the stage

Task<> HeroScreen::ShowEvolved()
{
    const HeroUniqueId id = View()->Hero()->HeroUniqueId;
    if (const auto hero = ::Hero::GetHeroInstance(id)) co_await _stages->ShowHero(hero->HeroId, hero->Evolution, this);
    if (View()->Hero()->HeroUniqueId == id) _stages->Celebrate("Evolution");
}

void HeroScreen::OnLeveledUp()
{
    _stages->Celebrate("LevelUp");
    FloatingMessage::Show(Host(), "hero_leveled_up_label", _message.Get());
}

Task<> HeroScreen::OnLock()
{
    const HeroModelRecord hero = View()->Hero();
    const auto circle = The<ScreenDirector>().ShowLoadingCircle();
    co_await The<NftService>().LockNft(hero->HeroUniqueId.ToText(), !View()->IsHeroLocked());
}

// Tells the player that the hero or a piece of its gear was locked or unlocked.
void HeroScreen::OnLockChanged(const std::string&, bool isLocked)
{
    FloatingMessage::Show(Host(), isLocked ? "desc_locked" : "desc_unlocked", _message.Get());
}

void HeroScreen::OnStageTouched()
{
    if (auto* rig = _stages->Rig()) rig->EnablePointerControls(true);
}

void HeroScreen::OnStageLeft()
{
    if (auto* rig = _stages->Rig()) rig->EnablePointerControls(false);
}

// --- navigation to the pages

Instruction HeroScreen::ExtractNavigationInstruction(const Any& userData) const
{
    const auto* init = userData.Get<InitData>();
    return init ? init->instruction : nullptr;
}

Task<bool> HeroScreen::TryNavigate(std::string key, Instruction)
{
    const auto tab = std::ranges::find(_tabs, ToLower(key), &TabConfig::name);
    if (tab == _tabs.end()) return DoneTask(false);
    _strip->ActivateTab(static_cast<int>(tab - _tabs.begin()));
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
