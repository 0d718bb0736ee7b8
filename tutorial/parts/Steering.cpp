#include "tutorial/parts/Steering.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/SimInputService.h"
#include "battle/game/GameplayLoadingService.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "tutorial/Place.h"
#include "tutorial/TutorialService.h"
#include "tutorial/parts/Waits.h"
#include <algorithm>

using battle::ClientInputBuffer;
using battle::SimInputService;

namespace tutorial
{
struct RestrictFacing : StepPart
{
    RECORD(RestrictFacing)
    data::Facing facing{};
    bool restrictAll = false;
};

struct RestrictPlacement : StepPart
{
    RECORD(RestrictPlacement)
    std::vector<Int2> tiles;
};

struct RestrictHeroSelect : StepPart
{
    RECORD(RestrictHeroSelect)
    std::string heroId;
};

struct SetMana : StepPart
{
    RECORD(SetMana)
    std::string heroId;
    float manaPercent = 1;
};

struct SetManaCap : StepPart
{
    RECORD(SetManaCap)
    std::string heroId;
    float manaCapPercent = 0; // 0: no cap
};

struct SetAbilityEnabled : StepPart
{
    RECORD(SetAbilityEnabled)
    std::string heroId;
    bool enabled = true;
};

struct SetHeroStatusEffect : StepPart
{
    RECORD(SetHeroStatusEffect)
    std::string heroId;
    std::vector<data::StatTypes> statTypes;
    std::vector<float> statValues; // one for each type
};

enum class ClickStyle
{
    Gamespace,
    UI
};

struct SetClickEventEnable : StepPart
{
    RECORD(SetClickEventEnable)
    ClickStyle style = ClickStyle::UI;
    bool enabled = false;
};

struct CancelDeployment : StepPart
{
    RECORD(CancelDeployment)
};

struct SetPlayerTeamHeroes : StepPart
{
    RECORD(SetPlayerTeamHeroes)
    std::vector<std::string> ensureHeroesIn, ensureHeroesOut;
};

struct ModifyHeroSidebar : StepPart
{
    RECORD(ModifyHeroSidebar)
    std::vector<std::string> showOnly;
    bool throwErrorIfNothingBecameVisible = false;
};

using TutorialEvents::VictoryButtons;
REFLECT_ENUM(ClickStyle, Gamespace, UI)
REFLECT_ENUM(VictoryButtons, None, MainMenu, Restart, NextLevel, Home, Map, TeamSelect)
REFLECT(RestrictDeployment, StepPart, Field(heroId), Field(alternativeHeroIds), Field(silent))
REFLECT(RestrictFacing, StepPart, Field(facing), Field(restrictAll))
REFLECT(RestrictPlacement, StepPart, Field(tiles))
REFLECT(RestrictHeroSelect, StepPart, Field(heroId))
REFLECT(RestrictGameEnd, StepPart, Field(allowWin), Field(allowLoss))
REFLECT(RestrictVictoryButtons, StepPart, Field(flags), Field(forceRetryIfLoss))
REFLECT(SetMana, StepPart, Field(heroId), Field(manaPercent))
REFLECT(SetManaCap, StepPart, Field(heroId), Field(manaCapPercent))
REFLECT(SetAbilityEnabled, StepPart, Field(heroId), Field(enabled))
REFLECT(SetHeroStatusEffect, StepPart, Field(heroId), Field(statTypes), Field(statValues))
REFLECT(SetClickEventEnable, StepPart, Field(style), Field(enabled))
REFLECT(SetScreenDirectorCameraVisibility, StepPart, Field(visible))
REFLECT(SimulateNeutralClick, StepPart)
REFLECT(CancelDeployment, StepPart)
REFLECT(SetPlayerTeamHeroes, StepPart, Field(ensureHeroesIn), Field(ensureHeroesOut))
REFLECT(ModifyHeroSidebar, StepPart, Field(showOnly), Field(throwErrorIfNothingBecameVisible))

// --- restrictions

// Ends the tutorial if the team has none of these heroes, since the player couldn't place any.
static Task<> Play(TutorialRun& run, RestrictDeployment part)
{
    std::vector<std::string> heroes = part.alternativeHeroIds;
    if (!part.heroId.empty()) heroes.insert(heroes.begin(), part.heroId);
    const auto* battle = ServicesManager::Get<battle::SimViewService>();
    if (!heroes.empty() && battle && battle->GetLocalPlayerView() && std::ranges::none_of(heroes, FindHeroOfPlayer))
    {
        The<TutorialService>().EndByForce(run);
        throw FlowCancelled{};
    }
    run.UndoIfForced("deployment", [] { TutorialEvents::RestrictDeploymentRequest::Fire({}, true); });
    TutorialEvents::RestrictDeploymentRequest::Fire(heroes, part.silent);
    co_return;
}

static Task<> Play(TutorialRun& run, RestrictFacing part)
{
    run.UndoIfForced("facing", [] { TutorialEvents::RestrictFacingRequest::Fire({}); });
    TutorialEvents::RestrictFacingRequest::Fire({part.facing, part.restrictAll});
    return DoneTask();
}

static Task<> Play(TutorialRun& run, RestrictPlacement part)
{
    run.UndoIfForced("placement", [] { TutorialEvents::RestrictPlacementRequest::Fire({}); });
    TutorialEvents::RestrictPlacementRequest::Fire(part.tiles);
    return DoneTask();
}

static Task<> Play(TutorialRun& run, RestrictHeroSelect part)
{
    run.UndoIfForced("selection", [] { TutorialEvents::RestrictHeroSelect::Fire({}); });
    TutorialEvents::RestrictHeroSelect::Fire(part.heroId);
    return DoneTask();
}

Task<> Play(TutorialRun& run, RestrictGameEnd part)
{
    run.UndoIfForced("game end", [] { TutorialEvents::RestrictGameEndRequest::Fire({}); });
    TutorialEvents::RestrictGameEndRequest::Fire({part.allowWin, part.allowLoss});
    return DoneTask();
}

Task<> Play(TutorialRun& run, RestrictVictoryButtons part)
{
    run.UndoIfForced("victory buttons", [] { TutorialEvents::RestrictVictoryButtonsRequest::Fire({}); });
    TutorialEvents::RestrictVictoryButtonsRequest::Fire({part.flags, part.forceRetryIfLoss});
    return DoneTask();
}

static Task<> Play(TutorialRun& run, ModifyHeroSidebar part)
{
    run.UndoIfForced("sidebar", [] { TutorialEvents::ModifyHeroSidebar::Fire({}, false); });
    TutorialEvents::ModifyHeroSidebar::Fire(part.showOnly, part.throwErrorIfNothingBecameVisible);
    return DoneTask();
}

// --- switches

static Task<> Play(TutorialRun& run, SetClickEventEnable part)
{
    if (part.style == ClickStyle::UI)
    {
        if (run.Overlay()) run.Overlay()->SetClicksEnabled(part.enabled);
        return DoneTask();
    }
    run.Keep("clicks on the field", nullptr);
    TutorialEvents::SetGamespaceClickEventEnable::Fire(part.enabled);
    if (!part.enabled)
        run.Keep("clicks on the field", MakeEffect([] { TutorialEvents::SetGamespaceClickEventEnable::Fire(true); }));
    return DoneTask();
}

static void ShowBattleInterface(bool isVisible)
{
    using enum battle::GameplayUiVisibilityRequest;
    if (auto* loading = ServicesManager::Get<battle::GameplayLoadingService>())
        loading->SetGameplayUiVisibilityRequest(isVisible ? SetVisible : SetHidden);
}

static Task<> Play(TutorialRun& run, SetScreenDirectorCameraVisibility part)
{
    run.Keep(TutorialRun::battleInterface, nullptr);
    ShowBattleInterface(part.visible);
    if (!part.visible) run.Keep(TutorialRun::battleInterface, MakeEffect([] { ShowBattleInterface(true); }));
    return DoneTask();
}

static Task<> Play(TutorialRun&, SimulateNeutralClick)
{
    if (auto* picking = ServicesManager::Get<battle::EntityPickingService>()) picking->DeselectAny();
    return DoneTask();
}

static Task<> Play(TutorialRun&, CancelDeployment)
{
    TutorialEvents::CancelDeployment::Fire();
    return DoneTask();
}

// --- heroes in the battle

// Keeps a part that commands a hero from pausing the battle, which would hold up the command.
static void LetBattleGoOn(const TutorialRun& run)
{
    run.RunningParts().back()->common.pausesGame = false;
}

// Waits until the simulation has carried out the command: the next part may pause the battle.
static Task<> AwaitCommand()
{
    if (!The<TutorialService>().PausesBattle()) co_await AskUnitsOnTile({});
}

// Sends the simulation a command for one of the player's heroes. If the hero isn't in the team, logs that.
template <class F>
static Task<> Command(const TutorialRun& run, const std::string& heroId, F command)
{
    const auto* hero = FindHeroOfPlayer(heroId);
    ClientInputBuffer* commands = SimInputService::Commands();
    LetBattleGoOn(run);
    if (hero && commands)
    {
        command(*commands, hero->State().Progress.HeroUniqueId);
        return AwaitCommand();
    }
    Logger::Warning("A tutorial means a hero who isn't there", Owner::Default,
                    {{"tutorial", run.Name()}, {"heroId", heroId}});
    return DoneTask();
}

static Task<> Play(TutorialRun& run, SetMana part)
{
    return Command(run, part.heroId, [&](ClientInputBuffer& commands, const HeroUniqueId& hero) {
        commands.SetHeroCurManaPercent(hero, part.manaPercent);
    });
}

static Task<> Play(TutorialRun& run, SetManaCap part)
{
    return Command(run, part.heroId, [&](ClientInputBuffer& commands, const HeroUniqueId& hero) {
        commands.SetHeroManaCapPercent(hero, part.manaCapPercent);
    });
}

static Task<> Play(TutorialRun& run, SetAbilityEnabled part)
{
    const std::string what = "ability " + part.heroId;
    run.Keep(what, nullptr);
    return Command(run, part.heroId, [&](ClientInputBuffer& commands, const HeroUniqueId& hero) {
        commands.SetHeroAbilEnabled(hero, part.enabled);
        if (!part.enabled)
            run.Keep(what, MakeEffect([hero] {
                         if (ClientInputBuffer* later = SimInputService::Commands())
                             later->SetHeroAbilEnabled(hero, true);
                     }));
    });
}

static Task<> Play(TutorialRun& run, SetHeroStatusEffect part)
{
    part.statValues.resize(part.statTypes.size());
    LetBattleGoOn(run);
    while (const auto* hero = FindHeroOfPlayer(part.heroId))
    {
        ClientInputBuffer* commands = SimInputService::Commands();
        if (hero->IsInPlay() && commands)
        {
            run.ForgetMissing();
            commands->ApplyCustomStatusEffect(hero->EntityHandle(), part.statTypes, part.statValues, {}, -1);
            co_return co_await AwaitCommand();
        }
        run.Miss(part.heroId); // a player who can't touch the screen can't place the hero
        co_await NextFrame();
    }
    co_await Command(run, part.heroId, [](auto&, const auto&) {}); // logs that the hero isn't in the team
}

namespace
{
struct TeamAnswer : Object
{
    Completion<bool> saved;
    void OnSaved(bool success) { saved.Set(success); }
};
} // namespace

// Asks the screen where the player is choosing a team to change it. Other screens don't answer.
static Task<> Play(TutorialRun& run, SetPlayerTeamHeroes part)
{
    if (!TutorialEvents::SetPlayerTeamHeroesRequest::HasListeners())
    {
        Logger::Warning("No team is being chosen", Owner::Default, {{"tutorial", run.Name()}});
        co_return;
    }
    const auto answer = Make<TeamAnswer>();
    const Task<bool> saved = answer->saved.Get();
    TutorialEvents::SetPlayerTeamHeroesRequest::Fire({part.ensureHeroesIn, part.ensureHeroesOut},
                                                     Delegate<void(bool)>::To<&TeamAnswer::OnSaved>(answer.get()));
    co_await saved;
}

static const PartKinds kinds{
    PartKind::Of<RestrictDeployment>(StepPartTypes::RestrictDeployment),
    PartKind::Of<RestrictFacing>(StepPartTypes::RestrictFacing),
    PartKind::Of<RestrictPlacement>(StepPartTypes::RestrictPlacement),
    PartKind::Of<RestrictHeroSelect>(StepPartTypes::RestrictHeroSelect),
    PartKind::Of<RestrictGameEnd>(StepPartTypes::RestrictGameEnd),
    PartKind::Of<RestrictVictoryButtons>(StepPartTypes::RestrictVictoryButtons),
    PartKind::Of<SetMana>(StepPartTypes::SetMana),
    PartKind::Of<SetManaCap>(StepPartTypes::SetManaCap),
    PartKind::Of<SetAbilityEnabled>(StepPartTypes::SetAbilityEnabled),
    PartKind::Of<SetHeroStatusEffect>(StepPartTypes::SetHeroStatusEffect),
    PartKind::Of<SetClickEventEnable>(StepPartTypes::SetClickEventEnable),
    PartKind::Of<SetScreenDirectorCameraVisibility>(StepPartTypes::SetScreenDirectorCameraVisibility),
    PartKind::Of<SimulateNeutralClick>(StepPartTypes::SimulateNeutralClick),
    PartKind::Of<CancelDeployment>(StepPartTypes::CancelDeployment),
    PartKind::Of<SetPlayerTeamHeroes>(StepPartTypes::SetPlayerTeamHeroes),
    PartKind::Of<ModifyHeroSidebar>(StepPartTypes::ModifyHeroSidebar)};
} // namespace tutorial
