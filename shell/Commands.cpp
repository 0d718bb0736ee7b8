#include "ZorvikCore/DebugCommand.h"
#include "engine/device/Preferences.h"
#include "services/account/AccountService.h"
#include "shell/EntryPoint.h"

using engine::Preferences;

static Preferences& Stored()
{
    return engine::Engine::Current()->Part<Preferences>();
}

// The localization looks for it at the next start.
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
    return EntryPoint::RestartGameCallback();
}

static const DebugCommand commands[] = {
    {"Turn Localization Debug ON/OFF",
     "Toggles the current state of localization debugging, will restart the game afterwards", &ToggleLocalizationDebug},
    {"Reset Account", "Deletes your save so you can start fresh", &ResetAccount},
    {"Restart", "Starts the game again in the same window", &EntryPoint::RestartGameCallback}};
