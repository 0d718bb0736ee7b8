#pragma once
// Asks a player with two accounts which one to keep. The template is "ui-screen-account_conflict".
//
//     const std::optional<int> chosen = co_await AccountConflictDialog::Ask(reply);    // 0: the current one
#include "toolkit/screens/ScreenController.h"
#include <optional>

class ZorvikText;

namespace net
{
struct LoginResponse;
} // namespace net

namespace login
{
class AccountWidgetManual;

class AccountConflictDialog : public ScreenDialogController
{
    REFLECTED(AccountConflictDialog)
  public:
    static Task<std::optional<int>> Ask(net::LoginResponse reply); // empty if the player gives no answer

    Task<> WillBeginScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;

  private:
    struct InitData;

    void Select(int index);
    void Confirm();
    void Close();
    void Report(const char* step) const;

    std::vector<Ref<AccountWidgetManual>> _accounts;
    Ref<ZorvikText> _body, _selectionDeleted, _selectionConnected;
    Ref<engine::SceneObject> _warningsLayoutGroup;
    std::shared_ptr<std::optional<int>> _answer;
    bool _conflictAccountIsGoogle = false;
    int _selectedIndex = -1;
};
} // namespace login
