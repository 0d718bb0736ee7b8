#pragma once
// Events by which tutorials control a battle. A new restriction replaces the previous one; an empty one lifts it.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Delegate.h"
#include "ZorvikCore/Vectors.h"
#include "services/above/TutorialEvents.h"
#include <string>
#include <vector>

namespace battle
{
class HeroGameplayView;
}

namespace TutorialEvents
{
// Heroes are identified by the ids of their rows in SO_HeroData.
struct RestrictDeploymentRequest
    : Event<RestrictDeploymentRequest, const std::vector<std::string>& /*only these*/, bool /*silent*/>
{
};

struct RestrictFacing
{
    data::Facing facing{}; // only this one is allowed; NONE: all
    bool restrictAll = false;
};

struct RestrictFacingRequest : Event<RestrictFacingRequest, const RestrictFacing&>
{
};

struct RestrictPlacementRequest : Event<RestrictPlacementRequest, const std::vector<Int2>& /*only these tiles*/>
{
};

struct RestrictHeroSelect : Event<RestrictHeroSelect, const std::string& /*only this hero*/>
{
};

struct RestrictGameEnd
{
    bool allowWin = true, allowLoss = true;
};

struct RestrictGameEndRequest : Event<RestrictGameEndRequest, const RestrictGameEnd&>
{
};

enum class VictoryButtons : std::int32_t // flags
{
    None = 0,
    MainMenu = 1,
    Restart = 2,
    NextLevel = 4,
    Home = 8,
    Map = 16,
    TeamSelect = 32
};

struct RestrictVictoryButtons
{
    VictoryButtons flags{}; // these buttons do nothing
    bool forceRetryIfLoss = false;
};

struct RestrictVictoryButtonsRequest : Event<RestrictVictoryButtonsRequest, const RestrictVictoryButtons&>
{
};

// Sets where the player goes after seeing a newly won hero. By default, that is the home screen.
struct SetHeroPreviewReturn : Event<SetHeroPreviewReturn, VictoryButtons>
{
};

struct CancelDeployment : Event<CancelDeployment>
{
};

struct SetGamespaceClickEventEnable : Event<SetGamespaceClickEventEnable, bool>
{
};

struct ModifyHeroSidebar
    : Event<ModifyHeroSidebar, const std::vector<std::string>& /*show only these*/, bool /*at least one must appear*/>
{
};

// Asks which of the player's heroes has the focus, on the map or in the row below. The callback gets null if none has.
struct QueryHeroSelected : Event<QueryHeroSelected, const Delegate<void(battle::HeroGameplayView*)>&>
{
};

struct SetPlayerTeamHeroes
{
    std::vector<std::string> ensureHeroesIn, ensureHeroesOut;
};

struct SetPlayerTeamHeroesRequest
    : Event<SetPlayerTeamHeroesRequest, const SetPlayerTeamHeroes&, const Delegate<void(bool)>& /*the team was saved*/>
{
};
} // namespace TutorialEvents
