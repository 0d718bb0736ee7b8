// Watches a whole battle, and shows the next helpful step when the player hasn't found it for a while.
#include "ZorvikCore/MainLoop.h"
#include "battle/above/Contingencies.h"
#include "battle/client/GameEvents.h"
#include "battle/client/TickManager.h"
#include "battle/game/GameController.h"
#include "battle/hud/LevelScreen.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "engine/assets/Template.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Resources.h"
#include "tutorial/parts/Gamespace.h"
#include "tutorial/parts/Presentation.h"
#include <algorithm>

using battle::GameState;

namespace tutorial
{
struct SgPlace
{
    RECORD(SgPlace)
    float delay = 5;     // seconds
    Int2 target;         // where a hero can be dragged to
    engine::Curve curve; // the hand's opacity along the way
    float heroDeployDelay = 5;
    float dragSpeed = 0.4f;
    Vec2 dragOffset; // where the hand starts
};

struct SgFace
{
    RECORD(SgFace)
    float delay = 5;
};

struct SgNeglectedHero
{
    RECORD(SgNeglectedHero)
    float delay = 5;
    float onActionHideAllSeconds = 5; // seconds without hints after the player has used it
};

struct SoftGuide : StepPart
{
    RECORD(SoftGuide)
    std::optional<SgPlace> dataPlace;
    std::optional<SgFace> dataFace;
    std::optional<SgNeglectedHero> dataAbility, dataBoost;
};

REFLECT(SgPlace, void, Field(delay), Field(target), Field(curve), Field(heroDeployDelay), Field(dragSpeed),
        Field(dragOffset))
REFLECT(SgFace, void, Field(delay))
REFLECT(SgNeglectedHero, void, Field(delay), Field(onActionHideAllSeconds))
REFLECT(SoftGuide, StepPart, Field(dataPlace), Field(dataFace), Field(dataAbility), Field(dataBoost))

namespace
{
// --- the state of the battle

battle::LevelScreen* Screen()
{
    return dynamic_cast<battle::LevelScreen*>(The<ScreenDirector>().GetCurrentScreen());
}

const battle::PlayerView* Player()
{
    const auto* view = ServicesManager::Get<battle::SimViewService>();
    return view ? view->GetLocalPlayerView() : nullptr;
}

bool IsIn(std::initializer_list<GameState> states)
{
    const auto* game = ServicesManager::Get<battle::GameController>();
    const auto* ticks = ServicesManager::Get<battle::TickManager>();
    return game && ticks && ticks->GetTimeScale() > 0 && Screen() && Player() &&
           std::ranges::find(states, game->State()) != states.end();
}

bool CanPlaceEverybody(int heroes)
{
    const int deployable = Screen()->CountDeployableHeroes().deployable;
    return deployable > 0 && deployable + Player()->DeployedHeroCount() >= heroes && !Player()->IsDeployCapped();
}

bool CanBoost(const battle::HeroGameplayView& hero)
{
    return hero.CanBoost() && Player()->DeployedHeroCount() > 3;
}

bool NeglectsAbility(const battle::HeroGameplayView& hero)
{
    return hero.NeglectingAbility();
}

using Neglects = bool (*)(const battle::HeroGameplayView&);

// Returns the neglected hero to point at, or null. If the player has selected a hero, only that one counts.
const battle::HeroGameplayView* FindNeglected(Neglects neglects)
{
    if (const auto* focused = Screen()->GetFocusedHero()) return neglects(*focused) ? focused : nullptr;
    for (const auto* hero : Player()->GetViewList())
        if (hero->IsInPlay() && neglects(*hero)) return hero;
    return nullptr;
}

// --- one hint

class Guide : public Object
{
  public:
    Guide(TutorialRun& run, float delay) : _run(&run), _delay(delay) {}

    virtual bool IsDue() const = 0;

    // Called every tenth of a second. Returns whether the hint was shown and is no longer due.
    bool Step(bool isOutranked)
    {
        const bool isHidden = _hiddenSeconds > 0;
        if (isHidden) _hiddenSeconds -= interval;
        if (isHidden || isOutranked || !IsDue())
        {
            const bool wasShown = _dueSeconds > _delay;
            _dueSeconds = 0;
            Hide();
            return wasShown && !isHidden;
        }
        _dueSeconds += interval;
        if (_shown && Target() != _target) Hide();
        if (_dueSeconds > _delay && !_shown && !_isComing) Come().Forget();
        return false;
    }

    void HideFor(float seconds) { _hiddenSeconds = seconds; }
    virtual void OnHeroPlaced() {}

    static constexpr float interval = 0.1f;

  protected:
    virtual Task<Effect> Show() = 0;
    virtual std::string Target() const { return {}; } // the hint moves when that changes
    TutorialRun& Run() const { return *_run.Get(); }

  private:
    Task<> Come()
    {
        _isComing = true;
        _target = Target();
        Effect shown = co_await Show();
        _isComing = false;
        if (_dueSeconds > 0) _shown = std::move(shown);
    }

    void Hide() { _shown = nullptr; }

    Ref<TutorialRun> _run;
    const float _delay;
    float _dueSeconds = 0, _hiddenSeconds = 0;
    Effect _shown;
    std::string _target;
    bool _isComing = false;
};

Task<Effect> ShowHand(TutorialRun& run, DragHand part)
{
    const Ref<DragHandController> hand = co_await ShowDragHand(run, std::move(part));
    co_return hand ? ShownUntilThen(hand->Host()) : nullptr;
}

class PlaceGuide : public Guide
{
  public:
    PlaceGuide(TutorialRun& run, SgPlace data)
        : Guide(run, data.delay), _data(std::move(data)), _heroes(Screen() ? Screen()->CountDeployableHeroes().all : 0)
    {
    }

    bool IsDue() const override
    {
        return MainLoop::GameTime() - _countsFrom >= _data.heroDeployDelay && IsIn({GameState::Normal}) &&
               CanPlaceEverybody(_heroes);
    }

    void OnHeroPlaced() override
    {
        if (_hasShown) _countsFrom = MainLoop::GameTime();
    }

  protected:
    Task<Effect> Show() override
    {
        _hasShown = true;
        DragHand hand;
        hand.positionProxyA.tag = Tag::Level_Sidebar;
        hand.positionProxyA.worldPointOffset = {_data.dragOffset.x, _data.dragOffset.y, 0};
        hand.positionProxyB.tile = _data.target;
        hand.animationCurveEnabled = true;
        hand.animationCurve = _data.curve;
        hand.dragSpeed = _data.dragSpeed;
        hand.scale = 0.5f;
        const Effect shownHand = co_await ShowHand(Run(), hand);
        const auto frame = co_await LoadToGroup<engine::Template>("tutorial_focus-soft_guide_box", "tutorial");
        const Tagger* heroes = The<TagRegistry>().Find(Tag::Level_SidebarBuild);
        if (!frame || !heroes) co_return shownHand;
        const Effect shownFrame = ShownUntilThen(Cover(*heroes->Host(), *frame));
        co_return MakeEffect([shownHand, shownFrame] {});
    }

  private:
    const SgPlace _data;
    const int _heroes;
    double _countsFrom = MainLoop::GameTime(); // the start; after the first hint, the last time a hero was placed
    bool _hasShown = false;
};

class FaceGuide : public Guide
{
  public:
    using Guide::Guide;
    bool IsDue() const override { return IsIn({GameState::HeroRotationSelection}); }

  protected:
    Task<Effect> Show() override
    {
        const auto* game = ServicesManager::Get<battle::GameController>();
        const auto tile = game->GetPlacementHelper()->SelectedPlacementTile();
        if (!tile) return DoneTask(Effect());
        DragHand hand;
        hand.positionProxyA.tile = *tile;
        hand.positionProxyB.tile = Int2{tile->x - 2, tile->y};
        hand.dragSpeed = 0.25f;
        hand.scale = 0.5f;
        return ShowHand(Run(), hand);
    }

    std::string Target() const override
    {
        const auto tile = The<battle::GameController>().GetPlacementHelper()->SelectedPlacementTile();
        return tile ? Any(*tile).ToText() : "";
    }
};

class NeglectedHeroGuide : public Guide
{
  public:
    NeglectedHeroGuide(TutorialRun& run, float delay, Neglects neglects, Tag tag)
        : Guide(run, delay), _neglects(neglects), _tag(tag)
    {
    }

    bool IsDue() const override
    {
        return IsIn({GameState::Normal, GameState::ExaminingEntity}) && FindNeglected(_neglects);
    }

  protected:
    Task<Effect> Show() override
    {
        SetImageCustom image;
        image.addressable = "tutorial_hand_no_ping";
        image.scale = {1, 1, 1};
        if (Screen()->GetFocusedHero())
            image.hasPositionProxy.tag = _tag; // the hero's button
        else
            image.hasPositionProxy.heroId = FindNeglected(_neglects)->GetIdentifier();
        return ShowImage(Run(), image);
    }

    std::string Target() const override
    {
        return FindNeglected(_neglects)->GetIdentifier() + (Screen()->GetFocusedHero() ? " focused" : "");
    }

  private:
    const Neglects _neglects;
    const Tag _tag;
};

// --- all hints. The first that is due keeps the later ones from showing.

class Guides : public Object
{
  public:
    Guides(TutorialRun& run, const SoftGuide& part) : _run(&run)
    {
        if (part.dataPlace) _ranked.push_back(Make<PlaceGuide>(run, *part.dataPlace));
        if (part.dataAbility)
        {
            _ranked.push_back(Make<NeglectedHeroGuide>(run, part.dataAbility->delay, &NeglectsAbility,
                                                       Tag::Level_AbilityMenu_Ability));
            _abilityPause = part.dataAbility->onActionHideAllSeconds;
        }
        if (part.dataBoost)
        {
            _ranked.push_back(
                Make<NeglectedHeroGuide>(run, part.dataBoost->delay, &CanBoost, Tag::Level_AbilityMenu_Boost));
            _boostPause = part.dataBoost->onActionHideAllSeconds;
        }
        if (part.dataFace) _ranked.push_back(Make<FaceGuide>(run, part.dataFace->delay));
        TutorialEvents::Contingency::ClientHeroDeployEvent::RegisterListener<&Guides::OnHeroPlaced>(this);
        battle::GameEvents::ClientHeroBoostChanged::RegisterListener<&Guides::OnBoosted>(this);
        battle::ClientHeroAbilityButtonPressed::RegisterListener<&Guides::OnAbilityUsed>(this);
        battle::GameEvents::OnBattleEnd::RegisterListener<&Guides::OnBattleEnd>(this);
        Watch().Forget();
    }

  private:
    Task<> Watch()
    {
        while (true)
        {
            co_await Delay(Guide::interval);
            bool isOutranked = false, hasEnded = false;
            for (const auto& guide : _ranked)
            {
                hasEnded |= guide->Step(isOutranked);
                isOutranked |= guide->IsDue();
            }
            if (hasEnded) HideAll(1);
        }
    }

    void HideAll(float seconds)
    {
        for (const auto& guide : _ranked) guide->HideFor(seconds);
    }

    void OnHeroPlaced(battle::HeroGameplayView&)
    {
        for (const auto& guide : _ranked) guide->OnHeroPlaced();
    }

    void OnBoosted(battle::HeroGameplayView&) { HideAll(_boostPause); }
    void OnAbilityUsed(battle::HeroGameplayView&) { HideAll(_abilityPause); }
    void OnBattleEnd(const data::LevelDataT*, const sim::BattleLog&)
    {
        if (_run) _run->Drop(this);
    }

    Ref<TutorialRun> _run;
    std::vector<Owned<Guide>> _ranked;
    float _abilityPause = 0, _boostPause = 0;
};
} // namespace

static Task<> Play(TutorialRun& run, SoftGuide part)
{
    run.KeepBeyondEnd(Make<Guides>(run, part));
    return DoneTask();
}

static const PartKinds kinds{PartKind::Of<SoftGuide>(StepPartTypes::SoftGuide)};
} // namespace tutorial
