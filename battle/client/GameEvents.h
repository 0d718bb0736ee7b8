#pragma once
// What happens in a battle beside the simulation's own events (ClientSimEvents.h): a shown value has changed,
// the player does something else now, the battle is over.
//
//     GameEvents::GameStateChanged::RegisterListener<&LevelScreen::OnStateChanged>(this);
//     GameEvents::ClientHeroManaChanged::Fire(*this);
#include "KeltoGameDataTypes/Families.h"
#include "KeltoRules/BattleEnums.h"
#include "ZorvikCore/Delegate.h"
#include "battle/client/Positions.h"
#include "services/heroes/HeroInstance.h"
#include <optional>

namespace engine
{
class SceneObject;
}

namespace sim
{
struct BattleLog;
struct Path;
} // namespace sim

namespace battle
{
class EnemyGameplayView;
class HeroGameplayView;
class PlayerView;
class UnitGameplayView;
enum class GameState : std::int32_t;

// The player whose enemy was destroyed.
enum class AffectedPlayer : std::int32_t
{
    None,
    Local,
    Other
};

namespace GameEvents
{
// --- the battle

struct GameStateChanged : Event<GameStateChanged, GameState /*old*/, GameState /*now*/>
{
};

struct GameplaySpeedChangedEvent : Event<GameplaySpeedChangedEvent, float> // the player chose another speed
{
};

struct OnGameTickScaleChanged : Event<OnGameTickScaleChanged, float> // of all that moves in the battle
{
};

struct OnBattleSetUp : Event<OnBattleSetUp, engine::SceneObject& /*the level's root*/>
{
};

struct OnLevelScreenBegin : Event<OnLevelScreenBegin>
{
};

struct OnLevelExit : Event<OnLevelExit>
{
};

struct OnBattleCleanup : Event<OnBattleCleanup>
{
};

struct OnBattleEnd : Event<OnBattleEnd, const data::LevelDataT*, const sim::BattleLog&>
{
};

struct ClientLevelWillRestart : Event<ClientLevelWillRestart>
{
};

struct CombatQuitRequested : Event<CombatQuitRequested, const std::string& /*who asks*/>
{
};

struct CombatDebugWinRequested : Event<CombatDebugWinRequested, const std::string& /*who asks*/>
{
};

// --- heroes and their enemies

// The hero being placed; nobody when the placement has ended.
struct PlacementSelectionChanged : Event<PlacementSelectionChanged, HeroGameplayView*>
{
};

struct ClientHeroDeployStateChanged : Event<ClientHeroDeployStateChanged, HeroGameplayView&>
{
};

struct ClientHeroDeployCooldownChanged : Event<ClientHeroDeployCooldownChanged, HeroGameplayView&>
{
};

struct ClientHeroCostChanged : Event<ClientHeroCostChanged, HeroGameplayView&>
{
};

struct ClientHeroBoostChanged : Event<ClientHeroBoostChanged, HeroGameplayView&>
{
};

struct ClientHeroManaChanged : Event<ClientHeroManaChanged, HeroGameplayView&>
{
};

struct ClientHeroProgressionStateChanged : Event<ClientHeroProgressionStateChanged, HeroGameplayView&>
{
};

struct ClientHeroKilledCreepEvent : Event<ClientHeroKilledCreepEvent, HeroGameplayView&, EnemyGameplayView&>
{
};

struct ClientUnitHealthChanged : Event<ClientUnitHealthChanged, UnitGameplayView&>
{
};

struct ClientPlayerEnemyDestroyed : Event<ClientPlayerEnemyDestroyed, AffectedPlayer, sim::DestroyType,
                                          int /*killed and leaked by now*/, int /*of all*/>
{
};

// --- players

struct ClientPlayerViewInitialized : Event<ClientPlayerViewInitialized, PlayerView&>
{
};

struct ClientPlayerDeployPointsChanged : Event<ClientPlayerDeployPointsChanged, PlayerView&>
{
};

struct ClientPlayerHeroDeployCountChanged : Event<ClientPlayerHeroDeployCountChanged, PlayerView&>
{
};

struct ClientPlayerHeroCapChanged : Event<ClientPlayerHeroCapChanged, PlayerView&>
{
};

struct ClientPlayerHealthChanged : Event<ClientPlayerHealthChanged, PlayerView&, int /*before*/>
{
};

struct ClientPlayerSendMoreChargesChanged : Event<ClientPlayerSendMoreChargesChanged, PlayerView&>
{
};

struct ClientPlayerSendMoreCountChanged : Event<ClientPlayerSendMoreCountChanged, PlayerView&>
{
};

struct PreClientSendMoreRequested : Event<PreClientSendMoreRequested>
{
};

struct OnDeploymentPointsAnimate : Event<OnDeploymentPointsAnimate> // a coin has reached the counter
{
};

// --- waves and their paths

struct EnemyPathCounter : Event<EnemyPathCounter, const sim::Path&, int /*units by now*/, int /*at most*/>
{
};

struct OnEnemyPathCountdown : Event<OnEnemyPathCountdown, const sim::Path&, int>
{
};

// The elements of the coming waves, beginning with the present one.
struct EnemyWavePreviewAttribute : Event<EnemyWavePreviewAttribute, const std::vector<data::ElementSystemTypes>&>
{
};

struct EnemyWavePreviewNumber : Event<EnemyWavePreviewNumber, int>
{
};

struct PathVisual
{
    const sim::Path* path = nullptr;
    data::ElementSystemTypes element = data::ElementSystemTypes::None;
    bool invertOrbit = false;
    TargetingInfo startPos; // if it isn't set, where the path begins
    bool useSimTime = false;
};

struct ShowEnemyPathVisual : Event<ShowEnemyPathVisual, const PathVisual&>
{
};

struct StringVisualEvent : Event<StringVisualEvent, const std::string&> // a text that a wave brings: "almost_there"
{
};

// --- the interface

struct OnDebugOverlay : Event<OnDebugOverlay, const std::string&>
{
};

struct ArcadeTextInstantiatedEvent : Event<ArcadeTextInstantiatedEvent, engine::SceneObject&>
{
};

struct ArcadeTextWillBeDestroyedEvent : Event<ArcadeTextWillBeDestroyedEvent, engine::SceneObject&>
{
};

struct SelectedEntityHudGameplayChanged
    : Event<SelectedEntityHudGameplayChanged, bool /*above the row*/, bool /*shown*/>
{
};

// Shows the panel about a hero, or hides it.
struct HeroSelectScreenSetVisibilitiy : Event<HeroSelectScreenSetVisibilitiy, bool, const HeroRecord&>
{
};
} // namespace GameEvents

// Elements of the interface that follow something in the world: GamespaceUI places them.
namespace GamespaceUIEvents
{
enum class RenderPriority
{
    Default,
    Low,
    High
};

struct Element
{
    std::string id;                             // if an element with this id is there already, the new one is ignored
    engine::SceneObject* sceneObject = nullptr; // made by the sender
    TargetingInfo target;                       // with its offset
    std::optional<Vec3> scale;
    bool prepooled = false; // the sender keeps the object: it is forgotten, not destroyed
    RenderPriority renderPriority = RenderPriority::Default;
};

struct Create : Event<Create, const Element&>
{
};

struct PathElement
{
    std::string id;
    const engine::SceneObject* sceneTemplate = nullptr; // it is copied
    TargetingInfo target;
    Delegate<void(engine::SceneObject&, const sim::Path&)> onCreate;
    const sim::Path* path = nullptr;
};

struct CreatePath : Event<CreatePath, const PathElement&>
{
};

struct Destroy : Event<Destroy, const std::string& /*id*/>
{
};
} // namespace GamespaceUIEvents
} // namespace battle
