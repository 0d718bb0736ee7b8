#pragma once
// What players get wrong, or leave undone: tutorials count it and help at last.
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

// Heroes and enemies come as the ids of their rows of game data.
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

// A listener acts in place of the button: fire this only if there is one (HasListeners).
struct ContingencySendMoreRequested : Event<ContingencySendMoreRequested>
{
};

struct DeploymentPointsReached : Event<DeploymentPointsReached, int, bool /*some hero can be placed*/>
{
};

struct EnemyKillsHero : Event<EnemyKillsHero, battle::EnemyGameplayView&, battle::HeroGameplayView&>
{
};

struct ExceededHeroLimit : Event<ExceededHeroLimit>
{
};

struct ExcessiveHeroFocus : Event<ExcessiveHeroFocus, bool /*counts anew*/>
{
};

struct FailedToPlaceHero : Event<FailedToPlaceHero>
{
};

struct FullyDecay : Event<FullyDecay, ContingencyType> // the player did at last what he had neglected
{
};

struct HeroCanBeDeployed : Event<HeroCanBeDeployed, float /*heroes times seconds*/>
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

// A listener acts in place of the button here too.
struct HeroSell : Event<HeroSell, float>
{
};

struct SuboptimalHovering
    : Event<SuboptimalHovering, const std::string& /*hero*/, Int2 /*tile*/, bool /*placing*/, float /*seconds*/>
{
};

struct SuboptimalPlacement
    : Event<SuboptimalPlacement, const std::string& /*hero*/, Int2 /*tile*/, bool /*placed, not taken back*/>
{
};

struct UnreadyAbilityTapped : Event<UnreadyAbilityTapped, const std::string& /*hero*/>
{
};
} // namespace TutorialEvents::Contingency
