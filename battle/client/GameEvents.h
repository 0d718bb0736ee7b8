#pragma once
// Events of a battle that the client itself fires; those of the simulation are in ClientSimEvents.h. For example, a
// value on the screen has changed, the player has begun to place a hero, or the battle is over.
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

// For whom the end of an enemy counts: the owner of the hero that killed it or, if it leaked, the local player.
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

struct OnGameTickScaleChanged : Event<OnGameTickScaleChanged, float> // how fast the battle runs on the screen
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

// The hero being placed; null when the placement has ended.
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
                                          int /*killed and leaked so far*/, int /*in total*/>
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

struct EnemyPathCounter : Event<EnemyPathCounter, const sim::Path&, int /*units so far*/, int /*at most*/>
{
};

struct OnEnemyPathCountdown : Event<OnEnemyPathCountdown, const sim::Path&, int>
{
};

// The elements of the coming waves, starting with the current one.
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
    TargetingInfo startPos; // if unset, the start of the path
    bool useSimTime = false;
};

struct ShowEnemyPathVisual : Event<ShowEnemyPathVisual, const PathVisual&>
{
};

struct StringVisualEvent : Event<StringVisualEvent, const std::string&> // the id of a wave's banner: "almost_there"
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
    : Event<SelectedEntityHudGameplayChanged, bool /*above the row of heroes*/, bool /*shown*/>
{
};

// Shows or hides a hero's info panel.
struct HeroSelectScreenSetVisibilitiy : Event<HeroSelectScreenSetVisibilitiy, bool, const HeroRecord&>
{
};
} // namespace GameEvents

// Events that add and remove UI elements which follow something in the world. GamespaceUI places them.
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
    std::string id;                             // an element whose id is in use is ignored
    engine::SceneObject* sceneObject = nullptr; // made by the sender
    TargetingInfo target;                       // includes the element's offset
    std::optional<Vec3> scale;
    bool prepooled = false; // the sender keeps the object: it is released, not destroyed
    RenderPriority renderPriority = RenderPriority::Default;
};

struct Create : Event<Create, const Element&>
{
};

struct PathElement
{
    std::string id;
    const engine::SceneObject* sceneTemplate = nullptr; // nothing handles CreatePath yet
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
