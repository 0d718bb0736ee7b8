#pragma once
// Events for the player's mistakes and omissions. Tutorials count them, and help once the count reaches a threshold.
//
//     TutorialEvents::Contingency::HeroDragWhileOnCooldown::Fire(1);
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Vectors.h"
#include <string>

namespace battle
{
class EnemyGameplayView;
class HeroGameplayView;
} // namespace battle

namespace TutorialEvents::Contingency
{
enum class ContingencyType : std::int32_t
{
    TryUnconditionally = -1,
    FailedToPlaceHero,
    ExcessTaps,
    ExcessDeploymentPoints,
    AbilityNeglect,
    ExceededHeroLimit,
    DeploymentPointsReached,
    SuboptimalPlacement,
    EnemyLeaked,
    HeroPlaceWithoutFace,
    ExcessiveHeroFocus,
    HeroDragWithoutDeploymentPoints,
    HeroSell,
    UnreadyAbilityTapped,
    HeroDeath,
    EnemyKillsHero,
    TeamSelectRestrictions,
    HeroDragWhileOnCooldown,
    EnemyOnTile,
    SendMoreRequested,
    SuboptimalHovering
};

// Texts that stand for heroes and enemies are the ids of their rows of game data.
struct AbilityNeglect : Event<AbilityNeglect, const std::string& /*hero*/, float /*seconds*/>
{
};

struct ClientEnemyLeakedEvent : Event<ClientEnemyLeakedEvent, const std::string& /*enemy*/>
{
};

struct ClientHeroChargeValueChangedEvent : Event<ClientHeroChargeValueChangedEvent, battle::HeroGameplayView&>
{
};

struct ClientHeroDeathEvent : Event<ClientHeroDeathEvent, battle::HeroGameplayView&>
{
};

struct ClientHeroDeployEvent : Event<ClientHeroDeployEvent, battle::HeroGameplayView&>
{
};

// The player has tapped the button that sends more enemies. A listener replaces the button's own action, so fire this
// only if there is one (HasListeners).
struct ContingencySendMoreRequested : Event<ContingencySendMoreRequested>
{
};

struct DeploymentPointsReached : Event<DeploymentPointsReached, int, bool /*a hero can be placed*/>
{
};

struct EnemyKillsHero : Event<EnemyKillsHero, battle::EnemyGameplayView&, battle::HeroGameplayView&>
{
};

struct ExceededHeroLimit : Event<ExceededHeroLimit>
{
};

struct ExcessiveHeroFocus : Event<ExcessiveHeroFocus, bool /*the count starts again*/>
{
};

struct FailedToPlaceHero : Event<FailedToPlaceHero>
{
};

// The player has done what they had neglected, so the count of this mistake goes back to 0.
struct FullyDecay : Event<FullyDecay, ContingencyType>
{
};

struct HeroCanBeDeployed : Event<HeroCanBeDeployed, float /*number of placeable heroes, times seconds*/>
{
};

struct HeroDragWhileOnCooldown : Event<HeroDragWhileOnCooldown, float>
{
};

struct HeroDragWithoutDeploymentPoints : Event<HeroDragWithoutDeploymentPoints, float>
{
};

struct HeroPlaceWithoutFace : Event<HeroPlaceWithoutFace, float>
{
};

// A listener replaces the action of the button that sells a hero, as with ContingencySendMoreRequested.
struct HeroSell : Event<HeroSell, float>
{
};

struct SuboptimalHovering
    : Event<SuboptimalHovering, const std::string& /*hero*/, Int2 /*tile*/, bool /*placing*/, float /*seconds*/>
{
};

struct SuboptimalPlacement
    : Event<SuboptimalPlacement, const std::string& /*hero*/, Int2 /*tile*/, bool /*placed; false: taken back*/>
{
};

struct UnreadyAbilityTapped : Event<UnreadyAbilityTapped, const std::string& /*hero*/>
{
};
} // namespace TutorialEvents::Contingency
