#include "ui/matchmaking/PvpMatchCodeDialog.h"
#include "engine/ui/InputField.h"
#include "toolkit/screens/ScreenDirector.h"
#include "ui/matchmaking/PvpQueueScreen.h"

using engine::Command;

namespace matchmaking
{
REFLECT(PvPMatchCodeViewModel, ViewModel, Read(MatchCode), Prop(StartBattleCommand), Prop(CancelCommand))
REFLECT(PvPMatchCodeDialogController, ScreenDialogController, Field(_viewModel), Field(_inputField))

static constexpr char address[] = "ui-screen-pvp_match_code";

void PvPMatchCodeViewModel::OnCreated()
{
    using Self = PvPMatchCodeViewModel;
    SetStartBattleCommand(Command::To<&Self::OnStartBattleCommand, &Self::HasCode>(this));
    SetCancelCommand(Command::To<&Self::OnCancelCommand>(this));
}

void PvPMatchCodeViewModel::SetMatchCode(std::string code)
{
    SetValue(_matchCode, std::move(code), "MatchCode");
    StartBattleCommand()->NotifyCanExecuteChanged();
}

Task<> PvPMatchCodeViewModel::OnStartBattleCommand()
{
    PVPQueueDialogController::ShowAsOverlay(nullptr, _matchCode).Forget();
    PvPMatchCodeEntered::Fire(_matchCode);
    return OnCancelCommand();
}

Task<> PvPMatchCodeViewModel::OnCancelCommand()
{
    return The<ScreenDirector>().PopDialog(address);
}

Task<> PvPMatchCodeDialogController::Show(std::string matchCode)
{
    return The<ScreenDirector>().PushDialogWithAddress(address, false, std::move(matchCode));
}

Task<> PvPMatchCodeDialogController::OnBeginScreen(Any userData)
{
    const auto* code = userData.Get<std::string>();
    _viewModel->SetMatchCode(code ? *code : "");
    _inputField->SetText(_viewModel->MatchCode());
    _inputField->changed.Add<&PvPMatchCodeDialogController::OnTyped>(this);
    _inputField->FocusOnAll();
    return DoneTask();
}
} // namespace matchmaking
