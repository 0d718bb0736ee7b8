#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/TimeService.h"
#include "engine/device/CredentialStore.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Engine.h"
#include "net/ServerCommunicator.h"
#include "services/account/AccountService.h"
#include "shell/EntryPoint.h"

using engine::Preferences;

static Preferences& Stored()
{
    return engine::Engine::Current()->Part<Preferences>();
}

// Toggles a preference that the localization checks at the next start, and restarts the game.
static Task<> ToggleLocalizationDebug()
{
    constexpr const char* key = "DebugLocalization";
    if (Stored().Has(key))
        Stored().Delete(key);
    else
        Stored().Set(key, 1);
    Stored().Save();
    return EntryPoint::RestartGameCallback();
}

static Task<> ResetAccount()
{
    Stored().DeleteAll();
    Stored().Save();
    AccountService::ResetInstallId();
    engine::Engine::Current()->Part<engine::CredentialStore>().DeleteAll();
    return EntryPoint::RestartGameCallback();
}

static Task<DebugResult> ShowAccount()
{
    const auto& account = The<AccountService>();
    const TimeOffset offset = account.GetTimeOffset();
    std::string text = Format("Account Id: {0}\nAccount Name: {1}\nInstall Id: {2}\n", account.GetId(),
                              account.GetAccountName(), EntryPoint::GetInstallIdForReports());
    if (offset.days || offset.hours || offset.minutes)
        text += Format("Time Offset: {0} days {1} hours {2} minutes\n", offset.days, offset.hours, offset.minutes);
    engine::Engine::Current()->Part<engine::Device>().SetClipboard(text);
    return DoneTask(DebugResult{true, text + "\nThis message has also been copied to your clipboard"});
}

static Task<DebugResult> SetTimeToNextRollover(std::optional<int> days)
{
    const DateTime now = TimeService::DeviceUTCNow();
    const TimeSpan left = now.Date() + TimeSpan::FromDays(1) - now;
    const auto reply =
        co_await The<net::ServerCommunicator>().DebugSetTimeOffset(days.value_or(0), left.Hours(), left.Minutes() - 1);
    if (!reply->Success) co_return DebugResult{false, "Failed to set offset."};
    EntryPoint::RestartGameCallback().Forget();
    co_return DebugResult();
}

static Task<DebugResult> GetResponseDelay()
{
    return DoneTask(DebugResult{true, Format("Average server response delay: {0} ms",
                                             The<net::ServerCommunicator>().CalcAverageResponseDelayMSLogString())});
}

static const DebugCommand commands[] = {
    {"Turn Localization Debug ON/OFF",
     "Toggles the current state of localization debugging, will restart the game afterwards", &ToggleLocalizationDebug},
    {"Reset Account", "Deletes your save so you can start fresh", &ResetAccount},
    {"Account Info", "Press Go", &ShowAccount},
    {"Set Time To Next Daily Rollover",
     "Sets the current time offset. This will set you to 1 minute before the next daily rollover. This will restart "
     "your game. Optionally, add a number of debug days to skip past.",
     &SetTimeToNextRollover},
    {"Calc. Avg. Server Response Delay", "Calculates the average server response delay", &GetResponseDelay},
    {"Restart", "Starts the game again in the same window", &EntryPoint::RestartGameCallback}};
