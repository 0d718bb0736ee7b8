#include "login/AccountConflictDialog.h"
#include "ZorvikCore/DateTime.h"
#include "login/AccountWidget.h"
#include "net/ConnectionEvents.h"
#include "net/PlayerLaunch.h"
#include "net/PlayerLaunchRecords.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/ShowDialog.h"

namespace login
{
REFLECT(AccountConflictDialog, ScreenDialogController, Field(_accounts), Field(_body), Field(_selectionDeleted),
        Field(_selectionConnected), Field(_warningsLayoutGroup), Method(Close), Method(Confirm))

struct AccountConflictDialog::InitData
{
    net::LoginResponse response;
    std::shared_ptr<std::optional<int>> answer = std::make_shared<std::optional<int>>();
};

Task<std::optional<int>> AccountConflictDialog::Ask(net::LoginResponse reply)
{
    InitData data{std::move(reply)};
    const auto answer = data.answer;
    co_await ShowDialogUntilGone("ui-screen-account_conflict", std::move(data));
    co_return *answer;
}

// Returns the game server's summary of an account. If there is none, makes one from the login reply.
static Task<net::ServerPlayerSummary> Summarize(std::string token, std::string name, std::int64_t lastLogin)
{
    const auto reply = co_await net::PlayerLaunch::TryAccountSummary(token);
    if (reply.summary) co_return *reply.summary;
    const DateTime time = DateTime::FromUnixSeconds(lastLogin);
    co_return net::ServerPlayerSummary{.lastConnectedTime = lastLogin ? std::to_string(time.FileTime()) : "",
                                       .accountName = name};
}

Task<> AccountConflictDialog::WillBeginScreen(Any userData)
{
    const auto* data = userData.Get<InitData>();
    if (!data) co_return;
    const net::LoginResponsePlayer& here = *data->response.player;
    const net::ConflictingProfile& other = data->response.conflicts.at(0);
    _answer = data->answer;
    _conflictAccountIsGoogle = !other.googleAccount.empty();
    Report("SignInAccountConflict");
    const net::ServerPlayerSummary summaries[] = {co_await Summarize(here.token, here.screenname, here.lastLogin),
                                                  co_await Summarize(other.token, other.screenname, other.lastLogin)};
    for (int i = 0; i < 2; i++)
        _accounts.at(i)->Init(summaries[i], i, Delegate<void(int)>::To<&AccountConflictDialog::Select>(this));
}

Task<> AccountConflictDialog::OnBeginScreen(Any userData)
{
    const auto* data = userData.Get<InitData>();
    if (!data) return DoneTask();
    const net::ConflictingProfile& other = data->response.conflicts.at(0);
    std::string email = other.zorvikAccount.email.empty() ? other.googleAccount : other.zorvikAccount.email;
    if (email.empty()) email = Translate("label_account_conflict_nameless");
    _body->SetText(Translate("desc_account_conflict", email));
    _selectionDeleted->SetText(Translate("label_account_conflict_selection_deleted", ""));
    _selectionConnected->SetText(Translate("label_account_conflict_selection_connected", email));
    Select(0);
    return DoneTask();
}

void AccountConflictDialog::Report(const char* step) const
{
    net::LoadingStep::Fire((_conflictAccountIsGoogle ? "gpg" : "zorvik") + std::string(step));
}

// Selects an account, and moves the warnings: each stands below the account that it is about.
void AccountConflictDialog::Select(int index)
{
    _selectedIndex = index;
    for (int i = 0; i < std::ssize(_accounts); i++) _accounts[i]->SetEnabled(i == index);
    Report(index == 0 ? "SignInAccountConflictCurrent" : "SignInAccountConflictPrevious");
    _selectionConnected->Host()->SetSiblingIndex(index);
}

void AccountConflictDialog::Close()
{
    Report("SignInAccountBack");
    PopDialog(true).Forget();
}

void AccountConflictDialog::Confirm()
{
    Report("SignInAccountConnect");
    if (_answer) *_answer = _selectedIndex;
    PopDialog(true).Forget();
}
} // namespace login
