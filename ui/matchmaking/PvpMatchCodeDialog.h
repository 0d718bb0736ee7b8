#pragma once
// The dialog for a match code: two friends who type the same code are matched against each other.
#include "engine/ui/Command.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ViewModel.h"

namespace engine
{
class InputField;
}

namespace matchmaking
{
struct PvPMatchCodeEntered : Event<PvPMatchCodeEntered, const std::string&>
{
};

class PvPMatchCodeViewModel : public ViewModel
{
    REFLECTED(PvPMatchCodeViewModel)
  public:
    void OnCreated() override;
    void SetMatchCode(std::string code);
    const std::string& MatchCode() const { return _matchCode; }

    PROPERTY(std::shared_ptr<engine::Command>, StartBattleCommand) // starts a match with the typed code
    PROPERTY(std::shared_ptr<engine::Command>, CancelCommand)

  private:
    bool HasCode() const { return !_matchCode.empty(); }
    Task<> OnStartBattleCommand();
    Task<> OnCancelCommand();

    std::string _matchCode;
};

class PvPMatchCodeDialogController : public ScreenDialogController
{
    REFLECTED(PvPMatchCodeDialogController)
  public:
    static Task<> Show(std::string matchCode); // ends when the dialog has opened

    Task<> OnBeginScreen(Any matchCode) override;

  private:
    void OnTyped(const std::string& text) { _viewModel->SetMatchCode(text); }

    Ref<PvPMatchCodeViewModel> _viewModel;
    Ref<engine::InputField> _inputField;
};
} // namespace matchmaking
