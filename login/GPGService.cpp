#include "login/GPGService.h"
#include "ZorvikCore/ClientBuild.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/device/GameServices.h"
#include "engine/device/Preferences.h"
#include "net/ConnectionEvents.h"
#include "toolkit/StartupManager.h"
#include "widgets/GenericDialog.h"

using engine::Engine, engine::GameAccounts;

namespace login
{
static constexpr const char *signedInKey = "WAS_GPG_SIGNED_IN_BEFORE", *environmentKey = "WAS_GPG_SIGNED_IN_BEFORE_ENV",
                            *accountKey = "GPG_EXPECTED_ACCOUNT";

static engine::Preferences& Stored()
{
    return Engine::Current()->Part<engine::Preferences>();
}

static GameAccounts& Accounts()
{
    return Engine::Current()->Part<GameAccounts>();
}

static void TellWhyNot(const std::string& status)
{
    Logger::Info("GPG Login Failure", Owner::Default, {{"context", status}});
    const bool isCanceled = status == GameAccounts::canceled;
    if (isCanceled) net::LoadingStep::Fire("gpgSignInCanceled");
    GenericDialog::Show({.title = isCanceled ? "title_gpg_canceled" : "title_gpg_failure",
                         .body = isCanceled ? "desc_gpg_canceled" : "desc_gpg_failure",
                         .showsConfirmButton = true,
                         .cancelOnDividerClick = true});
}

Task<bool> GPGService::TrySignIn()
{
    if (IsAuthenticated()) co_return true;
    const std::string status = co_await Accounts().SignIn();
    // Some devices return one of these errors although the player has signed in, so this waits up to a second.
    const bool isDoubtful = status == GameAccounts::canceled || status == GameAccounts::developerError;
    for (const double end = Clock::Seconds() + 1; isDoubtful && !IsAuthenticated() && Clock::Seconds() < end;)
        co_await NextFrame();
    if (!IsAuthenticated())
    {
        TellWhyNot(status);
        co_return false;
    }
    Stored().Set(signedInKey, 1);
    Stored().Set(environmentKey, ClientBuild::environment);
    Stored().Set(accountKey, GetUserEmail());
    Stored().Save();
    co_return true;
}

bool GPGService::IsAuthenticated()
{
    return Accounts().IsSignedIn();
}

std::string GPGService::GetAccessToken()
{
    return Accounts().IdentityToken();
}

std::string GPGService::GetUserEmail()
{
    return Accounts().Email();
}

bool GPGService::WasPreviouslySignedIn()
{
    const std::string environment = Stored().Text(environmentKey).value_or("");
    if (!environment.empty() && environment != ClientBuild::environment) Stored().Set(signedInKey, 0);
    if (environment.empty()) Stored().Set(environmentKey, ClientBuild::environment);
    return Stored().Integer(signedInKey) == 1;
}

void GPGService::SignOut()
{
    for (const char* key : {signedInKey, environmentKey, accountKey}) Stored().Delete(key);
    Stored().Save();
    Accounts().SignOut();
}

static Task<TaskResult> SignInAgain()
{
    auto* service = ServicesManager::Set<GPGService>(Make<GPGService>());
    if (GPGService::WasPreviouslySignedIn()) co_await service->TrySignIn();
    co_return TaskResult::Success();
}

static const StartStep step{"GPGService", &SignInAgain, {.after = {"login"}}};

static const DebugCommand signOut{"Google Play Games Sign Out", "Signs you out of google play games", [] {
                                      GPGService::SignOut();
                                      return DoneTask(DebugResult());
                                  }};
} // namespace login
