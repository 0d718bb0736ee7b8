#include "ui/matchmaking/spare/GameEnd.h"
#include "ui/matchmaking/PvpQueueScreen.h"
#include "widgets/Navigation.h"

using engine::Command;

namespace matchmaking
{
REFLECT(GameEndViewModel, ViewModel, Prop(GoToPvpHomeCommand), Prop(GoToTeamEditCommand), Prop(JoinQueueCommand),
        Read(Rewards))

GameEndViewModel::~GameEndViewModel() = default;

void GameEndViewModel::OnCreated()
{
    using Self = GameEndViewModel;
    SetGoToPvpHomeCommand(Command::To<&Self::GoToPvpHome>(this));
    SetGoToTeamEditCommand(Command::To<&Self::GoToTeamEdit>(this));
    SetJoinQueueCommand(Command::To<&Self::JoinQueue>(this));
}

Task<> GameEndViewModel::GoToPvpHome()
{
    GoHome(NavigationInstruction::From("ui-screen-pvp_home")).Forget();
    return DoneTask();
}

Task<> GameEndViewModel::GoToTeamEdit()
{
    GoHome(NavigationInstruction::From("ui-screen-pvp_home | ui-screen-pvp_team_select")).Forget();
    return DoneTask();
}

Task<> GameEndViewModel::JoinQueue()
{
    PVPQueueDialogController::ShowAsOverlay(nullptr, "").Forget();
    return DoneTask();
}
} // namespace matchmaking
