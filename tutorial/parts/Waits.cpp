#include "tutorial/parts/Waits.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoRules/BattleLog.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "battle/client/GameEvents.h"
#include "battle/client/SimInputService.h"
#include "battle/game/GameController.h"
#include "battle/visuals/EnemyGameplayView.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "battle/visuals/TileObjectViews.h"
#include "services/account/AccountService.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "toolkit/screens/ScreenDirector.h"
#include <algorithm>
#include <cmath>

using namespace battle;

namespace tutorial
{
enum class WaitingEvent
{
    OnGameStateChanged_ToHeroPlacing,
    OnGameStateChanged_ToHeroRotationSelection,
    OnGameStateChanged_ToHeroSummoning
};

struct OnGameStateChanged : StepPart
{
    RECORD(OnGameStateChanged)
    WaitingEvent waitingEvent{};
};

struct OnEnemyPathCounter : StepPart
{
    RECORD(OnEnemyPathCounter)
    int pathEnum = 0;
};

struct OnNextEnemyWave : StepPart
{
    RECORD(OnNextEnemyWave)
};

struct OnAbilityUsed : StepPart
{
    RECORD(OnAbilityUsed)
    std::string heroId;
};

enum class UnitSubtype
{
    Hero,
    Enemy,
    Rune,
    Gadget
};

struct OnUnitSelected : StepPart
{
    RECORD(OnUnitSelected)
    std::string heroId, enemyId;
    bool isEnemy = false;
    UnitSubtype subtype{};
    Int2 tile; // of a rune
    bool waitForCamera = false;
};

struct OnHeroInfoVisibility : StepPart
{
    RECORD(OnHeroInfoVisibility)
    bool waitForVisibilitySetTo = true;
    std::string heroId;
};

enum class DefeatedStyle
{
    Total,  // in the whole battle
    Partial // from now on
};

struct OnEnemyDefeated : StepPart
{
    RECORD(OnEnemyDefeated)
    DefeatedStyle style{};
    int count = 1; // at least
    AffectedPlayer affectedPlayer = AffectedPlayer::Local;
};

enum class Comparison // bit flags
{
    NotEquals = 0,
    LessThan = 1,
    Equals = 2,
    GreaterThan = 4
};

struct OnDeploymentPoints : StepPart
{
    RECORD(OnDeploymentPoints)
    Comparison style{};
    int value = 0;
    std::string heroId; // if given, its cost is the value
};

struct OnCameraReachedDestination : StepPart
{
    RECORD(OnCameraReachedDestination)
};

struct OnHeroSummoned : StepPart
{
    RECORD(OnHeroSummoned)
    std::string heroId;
};

struct OnHeroLevelUpComplete : StepPart
{
    RECORD(OnHeroLevelUpComplete)
};

struct OnDefeatRefundHidden : StepPart
{
    RECORD(OnDefeatRefundHidden)
};

struct OnSummonedHeroShown : StepPart
{
    RECORD(OnSummonedHeroShown)
};

struct PlayerHealthAt : StepPart
{
    RECORD(PlayerHealthAt)
    bool localPlayer = true;
    int health = 0; // or less
};

using TutorialEvents::BasicWaitEventType;
REFLECT_ENUM(WaitingEvent, OnGameStateChanged_ToHeroPlacing, OnGameStateChanged_ToHeroRotationSelection,
             OnGameStateChanged_ToHeroSummoning)
REFLECT_ENUM(UnitSubtype, Hero, Enemy, Rune, Gadget)
REFLECT_ENUM(DefeatedStyle, Total, Partial)
REFLECT_ENUM(AffectedPlayer, None, Local, Other)
REFLECT_ENUM(Comparison, NotEquals, LessThan, Equals, GreaterThan)
REFLECT_ENUM(ScreenOrDialogStyle, ScreenDidAppear, ScreenWillDisappear, DialogDidAppear, DialogDidDisappear)
REFLECT_ENUM(BasicWaitEventType, OfflineRewardsInitialized, SummonedHeroShown, LevelDefeatRefundHidden,
             HeroLevelUpComplete, CalendarRewardReceived, CalendarTabStateChanged, QuestsReinitialized,
             CalendarsDialogFinalized, Calendar3DayFinalized, QuestResponseReceived, VictoryDialogInitialized,
             HeroBoosted, SimulationInitialized)
REFLECT(EnemyFilterType, void, Field(airGroundType), Field(enemyIds))
REFLECT(OnGameStateChanged, StepPart, Field(waitingEvent))
REFLECT(OnEnemyPathCounter, StepPart, Field(pathEnum))
REFLECT(OnEnemyAtTile, StepPart, Field(tilePos), Field(enemyId), Field(enemyFilterType), Field(tickDelay))
REFLECT(OnNextEnemyWave, StepPart)
REFLECT(OnAbilityUsed, StepPart, Field(heroId))
REFLECT(OnUnitSelected, StepPart, Field(heroId), Field(enemyId), Field(isEnemy), Field(subtype), Field(tile),
        Field(waitForCamera))
REFLECT(OnHeroInfoVisibility, StepPart, Field(waitForVisibilitySetTo), Field(heroId))
REFLECT(OnGameOver, StepPart, Field(onlyTriggerOnWin))
REFLECT(OnEnemyDefeated, StepPart, Field(style), Field(count), Field(affectedPlayer))
REFLECT(OnScreenOrDialogEvent, StepPart, Field(style), Field(screenOrDialogAddress), Field(waitForDialogAnimation),
        Field(logState))
REFLECT(OnDeploymentPoints, StepPart, Field(style), Field(value), Field(heroId))
REFLECT(OnCameraReachedDestination, StepPart)
REFLECT(OnHeroSummoned, StepPart, Field(heroId))
REFLECT(OnHeroLevelUpComplete, StepPart)
REFLECT(OnDefeatRefundHidden, StepPart)
REFLECT(OnSummonedHeroShown, StepPart)
REFLECT(BasicWaitEvent, StepPart, Field(type), Field(blocksDuring))
REFLECT(PlayerHealthAt, StepPart, Field(localPlayer), Field(health))

static constexpr auto always = [](const auto&...) { return true; };

static SimViewService* Battle()
{
    return ServicesManager::Get<SimViewService>();
}

// --- the course of the battle

static Task<> Play(TutorialRun& run, OnGameStateChanged part)
{
    static constexpr GameState states[] = {GameState::PlacingHero, GameState::HeroRotationSelection,
                                           GameState::HeroSummoning};
    const GameState wanted = states[static_cast<int>(part.waitingEvent)];
    auto* picking = ServicesManager::Get<EntityPickingService>();
    if (picking && wanted == GameState::HeroRotationSelection) picking->DeselectAny();
    return Hear<GameEvents::GameStateChanged>(run, [wanted](GameState, GameState now) { return now == wanted; });
}

static Task<> Play(TutorialRun& run, OnNextEnemyWave)
{
    return Hear<ClientCombatStepAdvancedEvent>(run, always);
}

static Task<> Play(TutorialRun& run, OnCameraReachedDestination)
{
    return Hear<CameraEvents::OnCameraReachedDestination>(run, always);
}

bool HasWon(const sim::BattleLog& log)
{
    return std::ranges::any_of(log.playerLogs, [me = The<AccountService>().GetId()](const sim::PlayerLog& player) {
        return player.playerId == me && player.won;
    });
}

static Task<> Play(TutorialRun& run, OnGameOver part)
{
    const auto isMeant = [part](const auto*, const sim::BattleLog& log) {
        return !part.onlyTriggerOnWin || HasWon(log);
    };
    const auto* game = ServicesManager::Get<GameController>();
    const sim::BattleLog* known = game ? game->GetEndLog() : nullptr;
    return known && isMeant(game, *known) ? DoneTask() : Hear<GameEvents::OnBattleEnd>(run, isMeant);
}

static Task<> SkipWait(const TutorialRun& run)
{
    Logger::Warning("A tutorial can't wait for that", Owner::Default, {{"tutorial", run.Name()}});
    return DoneTask();
}

// No event reports this counter, so the wait is skipped.
static Task<> Play(TutorialRun& run, OnEnemyPathCounter)
{
    return SkipWait(run);
}

// --- heroes

static Task<> Play(TutorialRun& run, OnHeroSummoned part)
{
    return Hear<ClientHeroSpawnEvent>(run, [part](const frames::HeroSpawnInitDataT& spawned) {
        const HeroRecord hero = The<HeroService>().GetHero(spawned.HeroUniqueId);
        return !hero || part.heroId.empty() || ToLower(hero->HeroId) == ToLower(part.heroId);
    });
}

static Task<> Play(TutorialRun& run, OnAbilityUsed part)
{
    return Hear<ClientHeroAbilityButtonPressed>(run, [part](const HeroGameplayView& hero) {
        return Battle() && Battle()->IsLocalPlayer(hero.State().OwningPlayerHandle) &&
               (part.heroId.empty() || hero.GetIdentifier() == part.heroId);
    });
}

static Task<> Play(TutorialRun& run, OnHeroInfoVisibility part)
{
    return Hear<GameEvents::HeroSelectScreenSetVisibilitiy>(run, [part](bool isShown, const HeroRecord& hero) {
        if (isShown != part.waitForVisibilitySetTo) return false;
        return !isShown || part.heroId.empty() || (hero && ToLower(hero->HeroId) == ToLower(part.heroId));
    });
}

static Task<> Play(TutorialRun& run, OnHeroLevelUpComplete)
{
    return Hear<HeroUpdated>(run, always);
}

static Task<> Play(TutorialRun& run, OnDefeatRefundHidden)
{
    return Hear<TutorialEvents::LevelDefeatRefundHidden>(run, always);
}

static Task<> Play(TutorialRun& run, OnSummonedHeroShown)
{
    return Hear<TutorialEvents::SummonedHeroShown>(run, always);
}

// --- what the player selects

static bool IsMeant(const OnUnitSelected& part, ISelectable* selected)
{
    if (part.isEnemy || part.subtype == UnitSubtype::Enemy)
    {
        const auto* enemy = dynamic_cast<const EnemyGameplayView*>(selected);
        return enemy && (part.enemyId.empty() || enemy->State().EnemyId == part.enemyId);
    }
    if (part.subtype == UnitSubtype::Rune)
    {
        const auto* map = Battle() ? Battle()->GetMapView() : nullptr;
        const auto* rune = map ? map->GetRuneOnTile(part.tile) : nullptr;
        return rune && dynamic_cast<const ISelectable*>(rune) == selected;
    }
    const auto* hero = dynamic_cast<const HeroGameplayView*>(selected);
    return part.subtype == UnitSubtype::Hero && hero && Battle() &&
           Battle()->IsLocalPlayer(hero->State().OwningPlayerHandle) &&
           (part.heroId.empty() || hero->GetIdentifier() == part.heroId);
}

static Task<> Play(TutorialRun& run, OnUnitSelected part)
{
    if (part.subtype == UnitSubtype::Gadget) co_return co_await SkipWait(run); // gadgets can't be selected
    const auto* picking = ServicesManager::Get<EntityPickingService>();
    if (picking && IsMeant(part, picking->GetSelected())) co_return;
    co_await Hear<OnEntitySelectionChange>(run, [part](ISelectable* selected) { return IsMeant(part, selected); });
    if (part.waitForCamera && part.subtype == UnitSubtype::Hero && !part.isEnemy)
        co_await Hear<CameraEvents::OnCameraReachedDestination>(run, always);
}

// --- enemies

bool EnemyFilterType::PassesEnemyIds(const std::string& enemyId) const
{
    return enemyIds.empty() || std::ranges::find(enemyIds, enemyId) != enemyIds.end();
}

static bool IsMeant(const OnEnemyAtTile& part, sim::EntityHandle unit)
{
    if (part.enemyId.empty()) return true;
    const auto* enemy = Battle() ? Battle()->GetEntityViewManager().TryGetEnemyView(unit) : nullptr;
    if (!enemy) return false;
    const EnemyState& state = enemy->State();
    if (ToLower(state.EnemyId) == ToLower(part.enemyId)) return true;
    return part.enemyFilterType && part.enemyFilterType->PassesEnemyIds(state.EnemyId) && state.EnemyData &&
           (static_cast<int>(part.enemyFilterType->airGroundType) & static_cast<int>(state.EnemyData->AirGroundType));
}

namespace
{
struct UnitsOnTile : Object
{
    Completion<std::vector<sim::EntityHandle>> answer;
    void OnAnswer(std::uint32_t, const std::vector<sim::EntityHandle>& units) { answer.Set(units); }
};
} // namespace

Task<std::vector<sim::EntityHandle>> AskUnitsOnTile(Int2 tile)
{
    const auto units = Make<UnitsOnTile>();
    if (ClientInputBuffer* commands = SimInputService::Commands())
        commands->GetUnitsOnTile(tile, ClientInputBuffer::Units::To<&UnitsOnTile::OnAnswer>(units.get()));
    const auto answer = units->answer.Get();
    const bool isAnswered = co_await WhenAny(answer, Delay(2)) == 0;
    co_return isAnswered ? answer.Get() : std::vector<sim::EntityHandle>();
}

Task<> Play(TutorialRun&, OnEnemyAtTile part)
{
    while (SimInputService::Commands())
    {
        for (const sim::EntityHandle unit : co_await AskUnitsOnTile(part.tilePos))
            if (IsMeant(part, unit)) co_return;
        co_await Delay(part.tickDelay);
    }
}

static Task<> Play(TutorialRun& run, OnEnemyDefeated part)
{
    const SimCombatInfo* stats = Battle() ? &Battle()->GetCombatStats() : nullptr;
    const int now = stats ? stats->GetKilledEnemies() + stats->GetLeakedEnemies() : 0;
    const int wanted = part.style == DefeatedStyle::Total ? part.count : now + part.count;
    if (part.affectedPlayer != AffectedPlayer::Other && now >= wanted) return DoneTask();
    return Hear<GameEvents::ClientPlayerEnemyDestroyed>(run,
                                                        [part, wanted](AffectedPlayer player, auto, int count, int) {
                                                            if (part.affectedPlayer == AffectedPlayer::Other)
                                                                return player == AffectedPlayer::Other;
                                                            return player == AffectedPlayer::Local && count >= wanted;
                                                        });
}

// --- points and health

static bool Holds(const OnDeploymentPoints& part, const PlayerView& player)
{
    const auto* hero = part.heroId.empty() ? nullptr : player.GetHeroViewWithHeroId(part.heroId);
    const int value = hero ? hero->State().Cost : part.value, points = player.DeploymentCurrency();
    const int style = static_cast<int>(part.style);
    if (style == 0) return points != value;
    return ((style & 1) && points < value) || ((style & 2) && points == value) || ((style & 4) && points > value);
}

static Task<> Play(TutorialRun& run, OnDeploymentPoints part)
{
    const auto* player = Battle() ? Battle()->GetLocalPlayerView() : nullptr;
    if (player && Holds(part, *player)) return DoneTask();
    return Hear<GameEvents::ClientPlayerDeployPointsChanged>(run, [part](const PlayerView& changed) {
        return Battle() && &changed == Battle()->GetLocalPlayerView() && Holds(part, changed);
    });
}

static bool IsSoWeak(const PlayerHealthAt& part)
{
    const auto* player = !Battle()          ? nullptr
                         : part.localPlayer ? Battle()->GetLocalPlayerView()
                                            : Battle()->GetOpponentPlayerView();
    return player && player->Health() <= part.health;
}

static Task<> Play(TutorialRun& run, PlayerHealthAt part)
{
    if (IsSoWeak(part)) return DoneTask();
    return Hear<ClientPlayerDamageEvent>(run, [part](const auto&) { return IsSoWeak(part); });
}

// --- screens and dialogs

static bool IsThere(const OnScreenOrDialogEvent& part)
{
    const auto& director = The<ScreenDirector>();
    const auto isIt = [&](const ScreenController* screen) {
        return screen && ToLower(screen->GetScreenConst()) == ToLower(part.screenOrDialogAddress);
    };
    return isIt(director.GetCurrentScreen()) || isIt(director.GetCurrentDialog());
}

static Task<> Play(TutorialRun& run, OnScreenOrDialogEvent part)
{
    using enum ScreenOrDialogStyle;
    const auto isIt = [part](const std::string& address, auto...) {
        return ToLower(address) == ToLower(part.screenOrDialogAddress);
    };
    auto& director = The<ScreenDirector>();
    const bool isThere = IsThere(part);
    const bool isComing = ToLower(director.CurrentlyLoadingDialogAddress) == ToLower(part.screenOrDialogAddress);
    if (part.logState)
        Logger::Info("WaitForEventOnScreenOrDialog pre-match check", Owner::Default,
                     {{"prematchesScreen", isThere ? "True" : "False"}, {"address", part.screenOrDialogAddress}});
    if (part.style == ScreenWillDisappear)
        co_await Hear<ScreenDirectorEvents::ScreenWillDisappear>(run, isIt);
    else if (part.style == DialogDidDisappear)
    {
        if (isThere || isComing) co_await Hear<ScreenDirectorEvents::ScreenDidHideDialogs>(run, always);
    }
    else if (!isThere)
    {
        const double started = MainLoop::GameTime();
        co_await Hear<ScreenDirectorEvents::ScreenDidAppear>(run, isIt);
        const double seconds = std::nearbyint((MainLoop::GameTime() - started) * 100) / 100;
        Logger::Info("WaitForEventOnScreenOrDialog finished", Owner::Default,
                     {{"delta", Format("{0}", seconds)}, {"address", part.screenOrDialogAddress}},
                     ReportingMethod::LocalOnly);
    }
    while (part.waitForDialogAnimation && director.IsDialogAnimatingOut()) co_await director.Changed();
}

// --- anything else

static Task<> AwaitMoment(TutorialRun& run, BasicWaitEventType type)
{
    using enum BasicWaitEventType;
    switch (type)
    {
    case SummonedHeroShown: return Hear<TutorialEvents::SummonedHeroShown>(run, always);
    case LevelDefeatRefundHidden: return Hear<TutorialEvents::LevelDefeatRefundHidden>(run, always);
    case SimulationInitialized: return Hear<ProcessingClientUpdateState>(run, always);
    case OfflineRewardsInitialized:
    case CalendarTabStateChanged: return SkipWait(run);
    default: return Hear<TutorialEvents::BasicWait>(run, [type](BasicWaitEventType fired) { return fired == type; });
    }
}

static Task<> Play(TutorialRun& run, BasicWaitEvent part)
{
    if (part.blocksDuring && run.Overlay()) run.Overlay()->Block(true);
    co_await AwaitMoment(run, part.type);
    if (part.blocksDuring && run.Overlay()) run.Overlay()->Block(false);
}

static const PartKinds kinds{
    PartKind::Of<OnGameStateChanged>(StepPartTypes::WaitForEventOnGameStateChanged),
    PartKind::Of<OnEnemyPathCounter>(StepPartTypes::WaitForEventOnEnemyPathCounter),
    PartKind::Of<OnEnemyAtTile>(StepPartTypes::WaitForEventOnEnemyAtTile),
    PartKind::Of<OnNextEnemyWave>(StepPartTypes::WaitForEventOnNextEnemyWave),
    PartKind::Of<OnAbilityUsed>(StepPartTypes::WaitForEventOnAbilityUsed),
    PartKind::Of<OnUnitSelected>(StepPartTypes::WaitForEventOnUnitSelected),
    PartKind::Of<OnHeroInfoVisibility>(StepPartTypes::WaitForEventOnHeroInfoVisibility),
    PartKind::Of<OnGameOver>(StepPartTypes::WaitForEventOnGameOver),
    PartKind::Of<OnEnemyDefeated>(StepPartTypes::WaitForEventOnEnemyDefeated),
    PartKind::Of<OnScreenOrDialogEvent>(StepPartTypes::WaitForEventOnScreenOrDialog),
    PartKind::Of<OnDeploymentPoints>(StepPartTypes::WaitForEventDeploymentPoints),
    PartKind::Of<OnCameraReachedDestination>(StepPartTypes::WaitForEventCameraReachedDestination),
    PartKind::Of<OnHeroSummoned>(StepPartTypes::WaitForEventOnHeroSummoned),
    PartKind::Of<OnHeroLevelUpComplete>(StepPartTypes::WaitForEventOnHeroLevelUpComplete),
    PartKind::Of<OnDefeatRefundHidden>(StepPartTypes::WaitForEventOnDefeatRefundHidden),
    PartKind::Of<OnSummonedHeroShown>(StepPartTypes::WaitForEventOnSummonedHeroShown),
    PartKind::Of<BasicWaitEvent>(StepPartTypes::WaitForEventBasic),
    PartKind::Of<PlayerHealthAt>(StepPartTypes::WaitForEventPlayerHealthAt)};
} // namespace tutorial
