#pragma once
// Two friends type the same word, and are each other's opponents.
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

    PROPERTY(std::shared_ptr<engine::Command>, StartBattleCommand) // starts with the typed code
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
    static Task<> Show(std::string matchCode); // ends when the dialog is there

    Task<> OnBeginScreen(Any matchCode) override;

  private:
    void OnTyped(const std::string& text) { _viewModel->SetMatchCode(text); }

    Ref<PvPMatchCodeViewModel> _viewModel;
    Ref<engine::InputField> _inputField;
};
} // namespace matchmaking
