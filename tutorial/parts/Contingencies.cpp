#include "tutorial/parts/Contingencies.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "battle/client/GameEvents.h"
#include "battle/client/TickManager.h"
#include "battle/game/GameController.h"
#include "battle/visuals/EnemyGameplayView.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "services/GameDefs.h"
#include "services/heroes/Hero.h"
#include "toolkit/ZorvikInput.h"
#include "toolkit/ui/Resources.h"
#include "tutorial/TutorialService.h"
#include "ui/campaigns/TeamSelectScreen.h"
#include <algorithm>
#include <cmath>
#include <set>

using namespace TutorialEvents::Contingency;

namespace tutorial
{
REFLECT_ENUM(ContingencyType, TryUnconditionally, FailedToPlaceHero, ExcessTaps, ExcessDeploymentPoints, AbilityNeglect,
             ExceededHeroLimit, DeploymentPointsReached, SuboptimalPlacement, EnemyLeaked, HeroPlaceWithoutFace,
             ExcessiveHeroFocus, HeroDragWithoutDeploymentPoints, HeroSell, UnreadyAbilityTapped, HeroDeath,
             EnemyKillsHero, TeamSelectRestrictions, HeroDragWhileOnCooldown, EnemyOnTile, SendMoreRequested,
             SuboptimalHovering)
REFLECT_ENUM(TileDirections, None, North, East, South, West)
REFLECT(TileRestrictions, void, Field(tile), Field(restrictions), Field(value))
REFLECT(TileRestrictionList, void, Field(tileRestrictions), Field(whitelistHeroes))
REFLECT(HeroFilterType, void, Field(elements), Field(roles), Field(heroIds))
REFLECT(TeamFilterType, void, Field(heroFilter), Field(nRequiredToPass), Field(checksTeamIsFullAsPossible))
REFLECT(SO_Contingency, void, Field(tutorialAddressableId), Field(contingencyType), Field(trigger), Field(decayRate),
        Field(decayWait), Field(min), Field(playableNTimes), Field(lifetime), Field(hasLimitedLifetime),
        Field(deactivatesAfterNHeroPlacements), Field(obeysRefractoryPeriod), Field(instantTriggers),
        Field(ignoresLastWaveDisable), Field(tileRestrictionsList), Field(enemyFilterType), Field(heroFilterType),
        Field(teamFilterType), Field(playableNTimesPerAccount), Field(forceEndTutorialStyle),
        Field(respectsDisabledByCurrentGameState), Field(deploymentPointsChangedRequiresDeployableHeroes), Field(tile))
REFLECT(ContingencyPair, void, Field(contingencyAddressable), Field(enabled))
REFLECT(SetContingency, StepPart, Field(pairs))

static const bool registered = engine::Assets::Register<SO_Contingency>("hint", [](const engine::AssetSource& source) {
    auto hint = std::make_shared<SO_Contingency>(source.As<SO_Contingency>());
    std::vector<std::string> problems;
    ReportUnknownNames(TypeOf<SO_Contingency>(), hint.get(), "hint", problems);
    for (const std::string& problem : problems) source.Report(problem);
    return hint;
});

namespace
{
struct DisableContingencyRequest : Event<DisableContingencyRequest, const std::string& /*address*/>
{
};

class Contingencies;

// A hint that counts how often something went wrong.
class Contingency : public Object
{
  public:
    Contingency(std::string address, engine::Share<SO_Contingency> data, Contingencies& all);

    const std::string& Address() const { return _address; }
    const SO_Contingency& Data() const { return *_data; }
    void Begin();
    bool CountPlay(); // returns whether the hint may play again

  private:
    template <class E, class F>
    void On(F counts)
    {
        _counting = ListenTo(static_cast<E*>(nullptr), [counts](const auto&... what) {
            counts(what...);
            return false; // keep listening
        });
    }

    void Listen();
    void ListenToHeroes();
    void Add(float amount) { Set(_value + amount); }
    void Set(float value);
    std::string WhyNotNow() const;
    Task<> Decay();
    Task<> AwaitEnemyOnTile();
    void BeDeaf(const std::string& reason);
    std::string Share(float value) const;
    void ShowStatus(float change) const;

    void CheckTile(const std::string& heroId, Int2 tile, bool isPlaced, float factor);
    bool IsTeamGood(const HeroRecords& team, int others) const;
    void OnDisable(const std::string& address);
    void OnForceEnd(ForceEndTutorialStyles styles);
    void OnFullyDecay(ContingencyType type);
    void OnHeroPlaced();
    void OnNextWave(const frames::CombatStepAdvancedEventDataT& step);
    void OnEnemySpawned(const frames::EnemySpawnInitDataT& enemy);
    void OnTick(float seconds);
    void OnLevelWillRestart() { OnForceEnd(ForceEndTutorialStyles::Combat); }
    void OnStateChanged(battle::GameState old, battle::GameState now);

    const std::string _address;
    const engine::Share<SO_Contingency> _data;
    Ref<Contingencies> _all;
    Owned<Object> _counting;
    float _value = 0, _lifetime = 0;
    int _played = 0, _heroesPlaced = 0;
    bool _isLastWave = false, _isBusyState = false, _isDeaf = false, _showsStatus = false;
    std::set<std::string> _counted; // heroes in bad places, in lowercase
};

// The hints that one part has started. When several are due in one frame, the first in its list plays.
class Contingencies : public Object
{
  public:
    explicit Contingencies(TutorialRun& run) : _run(&run) {}

    void Begin(std::string address, engine::Share<SO_Contingency> data)
    {
        _all.push_back(Make<Contingency>(std::move(address), std::move(data), *this));
        _all.back()->Begin();
    }

    void End(const Contingency* one)
    {
        std::erase_if(_all, [one](const auto& known) { return known.get() == one; });
        if (_all.empty() && _run) _run->Drop(this);
    }

    void Enqueue(Contingency& due)
    {
        if (The<TutorialService>().TakesTouches()) // the hint tries again at its next count
            return Logger::Warning("Contingency Cancelled because it would've played while blocked!", Owner::Default,
                                   {{"address", due.Address()}}, ReportingMethod::LocalOnly);
        _due.emplace_back(&due);
        if (_due.size() == 1) PlayFirst().Forget();
    }

    bool IsEmpty() const { return _all.empty(); }
    TutorialRun* GetRun() const { return _run.Get(); }

  private:
    Task<> PlayFirst()
    {
        co_await NextFrame();
        const auto due = std::exchange(_due, {});
        for (const auto& one : _all)
            if (std::ranges::any_of(due, [&](const auto& known) { return known.Get() == one.get(); }))
            {
                Play(one.get()).Forget();
                co_return;
            }
    }

    Task<> Play(Ref<Contingency> one)
    {
        auto& tutorials = The<TutorialService>();
        const std::string address = one->Address();
        tutorials.StartTutorialRecord(address);
        const bool comesAgain = one->CountPlay(); // asked first: a hint may disable itself
        const TutorialStart hint = tutorials.Play({.name = one->Data().tutorialAddressableId,
                                                   .isHint = true,
                                                   .writesRecord = true,
                                                   .style = one->Data().forceEndTutorialStyle,
                                                   .outer = _run});
        if (one && !comesAgain) End(one.Get()); // this may end the last hint, and destroy the list with it
        if (!co_await GoOnAfter{hint.started}) co_return;
        co_await GoOnAfter{hint.ended};
        The<TutorialService>().EndTutorialRecord(address);
    }

    Ref<TutorialRun> _run;
    std::vector<Owned<Contingency>> _all; // in the order of the list
    std::vector<Ref<Contingency>> _due;
};
} // namespace

// --- counting

Contingency::Contingency(std::string address, engine::Share<SO_Contingency> data, Contingencies& all)
    : _address(std::move(address)), _data(std::move(data)), _all(&all), _lifetime(_data->lifetime)
{
}

void Contingency::Begin()
{
    DisableContingencyRequest::RegisterListener<&Contingency::OnDisable>(this);
    ForceEndTutorialsRequest::RegisterListener<&Contingency::OnForceEnd>(this);
    FullyDecay::RegisterListener<&Contingency::OnFullyDecay>(this);
    TutorialEvents::HeroWillBeSummoned::RegisterListener<&Contingency::OnHeroPlaced>(this);
    battle::ClientCombatStepAdvancedEvent::RegisterListener<&Contingency::OnNextWave>(this);
    battle::ClientEnemySpawnEvent::RegisterListener<&Contingency::OnEnemySpawned>(this);
    battle::OnGameTick::RegisterListener<&Contingency::OnTick>(this);
    battle::GameEvents::GameStateChanged::RegisterListener<&Contingency::OnStateChanged>(this);
    // Also fired when the battle is lost.
    battle::GameEvents::ClientLevelWillRestart::RegisterListener<&Contingency::OnLevelWillRestart>(this);
    Decay().Forget();
    Listen();
}

// Returns why the hint can't play now; empty if it can.
std::string Contingency::WhyNotNow() const
{
    const auto& tutorials = The<TutorialService>();
    const double sinceLast = tutorials.SecondsSinceLastHint();
    const double pause = SO_GameDefs::Current().TUTORIAL_CONTINGENCY_REFRACTORY_PERIOD - sinceLast;
    std::string reasons;
    if (tutorials.IsAnyHintPlaying()) reasons += "\tAnother contingency is playing\n";
    if (_data->obeysRefractoryPeriod && pause > 0)
        reasons += Format("\tWe obey refractory and we have a refractory period remaining ({0})\n", pause);
    if (_data->hasLimitedLifetime && _lifetime <= 0) reasons += "\tWe have non-positive lifetime remaining\n";
    if (_data->respectsDisabledByCurrentGameState && _isBusyState)
        reasons += "\tCurrent game state suppresses this contingency\n";
    return reasons;
}

void Contingency::Set(float value)
{
    if (_isDeaf) return;
    ShowStatus(value - _value);
    _value = value;
    const std::string reasons = WhyNotNow();
    if (!reasons.empty())
        Logger::Verbose("<" + _address + "> attempted to increment but:\n" + reasons, Owner::Default);
    else if (_value >= _data->trigger && _all)
        _all->Enqueue(*this);
}

bool Contingency::CountPlay()
{
    _played++;
    _value = 0;
    return _data->playableNTimes < 1 || _played < _data->playableNTimes;
}

// Lowers the count over time, so that old mistakes count less. This alone never triggers the hint.
Task<> Contingency::Decay()
{
    double waited = 0;
    while (true)
    {
        co_await NextFrame();
        if (ZorvikInput::GetKeyDown(engine::Key('c'))) // for developers: shows the count
        {
            _showsStatus = !_showsStatus;
            Logger::Info("'" + _address + "': " + Share(_value), Owner::Default, {}, ReportingMethod::LocalOnly);
        }
        waited += MainLoop::FrameTime();
        if (_data->decayWait > 0 && waited >= _data->decayWait)
        {
            waited = 0;
            _value -= _data->decayRate;
        }
        _value = std::clamp(_value, _data->min, std::max(_data->min, _data->trigger));
    }
}

std::string Contingency::Share(float value) const
{
    return Format("{0} / {1} ({2}%)", value, _data->trigger,
                  std::lround(100 * value / std::max(_data->trigger, 0.01f)));
}

void Contingency::ShowStatus(float change) const
{
    if (!_showsStatus || std::abs(change) < 0.005f) return;
    Logger::Info(Format("'{0}': {1}{2} -> ({3})\n\tLifetime Remaining:{4}\n\tLast Enemy Wave:{5}", _address,
                        change > 0 ? "+" : "", change, Share(_value + change),
                        _data->hasLimitedLifetime ? std::to_string(_lifetime) : "infinite", _isLastWave),
                 Owner::Default, {}, ReportingMethod::LocalOnly);
}

void Contingency::BeDeaf(const std::string& reason)
{
    _isDeaf = true;
    _counting = nullptr;
    Logger::Info("<" + _address + "> disabled because " + reason, Owner::Default, {}, ReportingMethod::LocalOnly);
}

void Contingency::OnDisable(const std::string& address)
{
    if (ToLower(address) == ToLower(_address) && _all) _all->End(this);
}

void Contingency::OnForceEnd(ForceEndTutorialStyles styles)
{
    if ((static_cast<int>(styles) & static_cast<int>(_data->forceEndTutorialStyle)) && _all) _all->End(this);
}

void Contingency::OnFullyDecay(ContingencyType type)
{
    if (type == _data->contingencyType) Set(0);
}

void Contingency::OnHeroPlaced()
{
    const int enough = _data->deactivatesAfterNHeroPlacements;
    if (enough > 0 && ++_heroesPlaced == enough)
        BeDeaf(Format("player has placed at least {0} unit{1}.", enough, enough > 1 ? "s" : ""));
}

void Contingency::OnNextWave(const frames::CombatStepAdvancedEventDataT& step)
{
    const auto* battle = ServicesManager::Get<battle::SimViewService>();
    if (battle && step.StepId == battle->GetCombatStats().GetFinalStepId()) _isLastWave = true;
}

void Contingency::OnEnemySpawned(const frames::EnemySpawnInitDataT& enemy)
{
    const int few = SO_GameDefs::Current().DISABLE_CONTINGENCIES_AT_UNSPAWNED_COUNT;
    if (!_isDeaf && _isLastWave && few >= 0 && enemy.RemainingSpawns <= few && !_data->ignoresLastWaveDisable)
        BeDeaf(Format("Last Wave has only {0} remaining.", enemy.RemainingSpawns));
}

void Contingency::OnTick(float seconds)
{
    _lifetime -= seconds;
    if (_data->hasLimitedLifetime && _lifetime <= 0 && !_isDeaf) BeDeaf("its time is over");
}

void Contingency::OnStateChanged(battle::GameState, battle::GameState now)
{
    using enum battle::GameState;
    _isBusyState = now != Normal && now != Paused && now != ExaminingEntity && now != WaitingForBattleEnd;
}

// --- what counts

bool HeroFilterType::Passes(const std::string& heroId) const
{
    const auto* row = Hero::GetHeroData(heroId);
    const auto holds = [](const auto& list, const auto& value) {
        return list.empty() || std::ranges::find(list, value) != list.end();
    };
    const auto isIt = [&](const std::string& id) { return ToLower(id) == ToLower(heroId); };
    return row && holds(elements, row->Element) && holds(roles, row->Role) &&
           (heroIds.empty() || std::ranges::any_of(heroIds, isIt));
}

static bool IsBeyond(const TileRestrictions& rule, Int2 tile)
{
    const auto asks = [&](TileDirections direction) {
        return static_cast<int>(rule.restrictions) & static_cast<int>(direction);
    };
    using enum TileDirections;
    return (!asks(North) || tile.y > rule.tile.y) && (!asks(South) || tile.y < rule.tile.y) &&
           (!asks(East) || tile.x > rule.tile.x) && (!asks(West) || tile.x < rule.tile.x);
}

// A hero that is taken back no longer counts. Only heroes on the list count, once each; without a list all do.
void Contingency::CheckTile(const std::string& heroId, Int2 tile, bool isPlaced, float factor)
{
    const std::string hero = ToLower(heroId);
    const auto& [rules, list] = _data->tileRestrictionsList;
    const bool isListed = std::ranges::any_of(list, [&](const auto& one) { return ToLower(one) == hero; });
    const bool hasCounted = _counted.contains(hero);
    if (isPlaced ? !list.empty() && (!isListed || hasCounted) : !hasCounted) return;
    const auto rule = std::ranges::find_if(rules, [&](const auto& one) { return IsBeyond(one, tile); });
    if (rule == rules.end() && !rules.empty()) return;
    if (isPlaced)
        _counted.insert(hero);
    else
        _counted.erase(hero);
    Add((isPlaced ? factor : -factor) * (rules.empty() ? 1 : rule->value));
}

bool Contingency::IsTeamGood(const HeroRecords& team, int others) const
{
    const TeamFilterType& rule = _data->teamFilterType;
    if (!rule.heroFilter || static_cast<int>(team.size()) == Constants().MaxHeroesOnATeam()) return true;
    if (others > 0 && rule.checksTeamIsFullAsPossible) return false;
    return std::ranges::count_if(team, [&](const HeroRecord& hero) { return rule.heroFilter->Passes(hero->HeroId); }) >=
           rule.nRequiredToPass;
}

Task<> Contingency::AwaitEnemyOnTile()
{
    OnEnemyAtTile wait;
    wait.tilePos = _data->tile;
    wait.enemyId = "~"; // no such enemy: only the filter decides
    wait.enemyFilterType = _data->enemyFilterType.value_or(EnemyFilterType());
    co_await Play(*_all->GetRun(), wait);
    Add(1);
}

void Contingency::ListenToHeroes()
{
    switch (_data->contingencyType)
    {
    case ContingencyType::AbilityNeglect:
        return On<AbilityNeglect>([this](const std::string& hero, float seconds) {
            if (_data->heroFilterType.Passes(hero)) Add(seconds);
        });
    case ContingencyType::UnreadyAbilityTapped:
        return On<UnreadyAbilityTapped>([this](const std::string& hero) {
            if (_data->heroFilterType.Passes(hero)) Add(1);
        });
    case ContingencyType::ExcessiveHeroFocus:
        return On<ExcessiveHeroFocus>([this](bool countsAnew) { Set(countsAnew ? 1 : _value + 1); });
    case ContingencyType::SuboptimalPlacement:
        return On<SuboptimalPlacement>(
            [this](const std::string& hero, Int2 tile, bool isPlaced) { CheckTile(hero, tile, isPlaced, 1); });
    case ContingencyType::SuboptimalHovering:
        return On<SuboptimalHovering>([this](const std::string& hero, Int2 tile, bool isPlacing, float seconds) {
            CheckTile(hero, tile, isPlacing, seconds);
        });
    case ContingencyType::EnemyLeaked:
        return On<ClientEnemyLeakedEvent>([this](const std::string& enemyId) {
            const auto* row = Row<SO_EnemyData>(enemyId);
            const auto wanted = _data->enemyFilterType.value_or(EnemyFilterType()).airGroundType;
            if (row && (static_cast<int>(row->AirGroundType) & static_cast<int>(wanted))) Add(1);
        });
    case ContingencyType::EnemyKillsHero:
        return On<EnemyKillsHero>([this](const battle::EnemyGameplayView& enemy, const battle::HeroGameplayView& hero) {
            const bool isMeant =
                !_data->enemyFilterType || _data->enemyFilterType->PassesEnemyIds(enemy.State().EnemyId);
            const HeroFilterType kind{_data->heroFilterType.elements, _data->heroFilterType.roles, {}};
            if (isMeant && kind.Passes(hero.GetIdentifier())) Add(1);
        });
    case ContingencyType::TeamSelectRestrictions:
        return On<TeamSelectRestrictions>(
            [this](const HeroRecords& team, int others, const Delegate<void(bool)>& answer) {
                const bool isGood = IsTeamGood(team, others);
                answer(isGood);
                if (!isGood) Add(1);
            });
    default: return;
    }
}

void Contingency::Listen()
{
    const auto once = [this](const auto&...) { Add(1); };
    const auto add = [this](float amount) { Add(amount); };
    switch (_data->contingencyType)
    {
    case ContingencyType::TryUnconditionally: return Add(1);
    case ContingencyType::FailedToPlaceHero: return On<FailedToPlaceHero>(once);
    case ContingencyType::ExceededHeroLimit: return On<ExceededHeroLimit>(once);
    case ContingencyType::HeroDeath: return On<ClientHeroDeathEvent>(once);
    case ContingencyType::SendMoreRequested: return On<ContingencySendMoreRequested>(once);
    case ContingencyType::ExcessDeploymentPoints: return On<HeroCanBeDeployed>(add);
    case ContingencyType::HeroPlaceWithoutFace: return On<HeroPlaceWithoutFace>(add);
    case ContingencyType::HeroDragWithoutDeploymentPoints: return On<HeroDragWithoutDeploymentPoints>(add);
    case ContingencyType::HeroDragWhileOnCooldown: return On<HeroDragWhileOnCooldown>(add);
    case ContingencyType::HeroSell: return On<HeroSell>(add);
    case ContingencyType::EnemyOnTile: return AwaitEnemyOnTile().Forget();
    case ContingencyType::DeploymentPointsReached:
        return On<DeploymentPointsReached>([this](int points, bool canPlace) {
            if (canPlace || !_data->deploymentPointsChangedRequiresDeployableHeroes) Set(static_cast<float>(points));
        });
    case ContingencyType::ExcessTaps: return; // no event reports taps
    default: return ListenToHeroes();
    }
}

// --- the part

static bool IsWornOut(const std::string& address, const SO_Contingency& data)
{
    const int played = The<TutorialService>().GetTutorialRecords(address), most = data.playableNTimesPerAccount;
    const bool isWornOut = most > 0 && played >= most;
    Logger::Info("<b>" + address + "</b> is now attempting to start.\n" + (isWornOut ? "Ignored" : "Accepted") +
                     Format(". It's been played {0} times, and has ", played) +
                     (most > 0 ? Format("a max of {0} plays.", most) : "no maximum number of plays."),
                 Owner::Default, {}, ReportingMethod::LocalOnly);
    return isWornOut;
}

// Loads all hints before it starts them: otherwise, one that plays at once would end the list before the others start.
static Task<> Play(TutorialRun& run, SetContingency part)
{
    std::vector<std::pair<std::string, engine::Share<SO_Contingency>>> loaded;
    for (const ContingencyPair& pair : part.pairs)
    {
        if (!pair.enabled)
        {
            DisableContingencyRequest::Fire(pair.contingencyAddressable);
            continue;
        }
        const auto data = co_await LoadToGroup<SO_Contingency>(pair.contingencyAddressable, "tutorial");
        const auto hint = data ? co_await LoadToGroup<Sequence>(data->tutorialAddressableId, "tutorial") : nullptr;
        if (!hint)
            Logger::Warning("Can't find contingency '" + pair.contingencyAddressable + "'", Owner::Default, {},
                            ReportingMethod::LocalOnly);
        else if (!IsWornOut(pair.contingencyAddressable, *data))
            loaded.emplace_back(pair.contingencyAddressable, data);
    }
    auto all = Make<Contingencies>(run);
    for (const auto& [address, data] : loaded) all->Begin(address, data);
    if (!all->IsEmpty()) run.KeepBeyondEnd(std::move(all));
}

static const PartKinds kinds{PartKind::Of<SetContingency>(StepPartTypes::SetContingency)};
} // namespace tutorial
