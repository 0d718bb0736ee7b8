#include "sample/login/LocalServers.h"
#include "ZorvikCore/WebRequestSender.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/Files.h"
#include "engine/device/GameServices.h"
#include "engine/device/Preferences.h"
#include "sample/game_server/SampleGameServer.h"
#include "services/account/AccountService.h"
#include "shell/EntryPoint.h"
#include "shell/Settings.h"
#include "toolkit/StartupManager.h"

using engine::Engine;

namespace
{
// As a part of the engine, the servers keep running when the game restarts, and the player's progress stays.
struct Servers : engine::EnginePart
{
    SampleGameServer server{Settings::Current().DataFolder};

    Servers()
    {
        server.OpenLinksWith([folder = Settings::Current().DataFolder](const std::string& link) {
            return engine::AppLinks::HandOver(folder, link);
        });
    }

    void OnStep(engine::Step) override {}
};

// The name of the phone's own account. It moves to another machine with the player's files. It isn't a preference, since
// signing out deletes those.
std::string OwnAccount()
{
    const auto file = std::filesystem::path(Settings::Current().DataFolder) / "games-account";
    if (const auto kept = engine::ReadFile(file)) return *kept;
    // Players who connected in an earlier version may have moved since.
    const auto email = Engine::Current()->Part<engine::Preferences>().Text("GPG_EXPECTED_ACCOUNT");
    const std::string name = email ? email->substr(0, email->find('@'))
                                   : "games-" + Engine::Current()->Part<engine::Device>().facts.uniqueId;
    engine::WriteFile(file, name, engine::Access::Private);
    return name;
}

engine::GameAccounts::Answer SignIn()
{
    const std::string name = LocalServers::UsesSamplePlayer ? "games-sample" : OwnAccount();
    return {engine::GameAccounts::success, name, name + "@example.com"};
}

// Sets the player only once per run of the program: after signing out, the device has a new one.
struct Player : engine::EnginePart
{
    Player()
    {
        AccountService::UseInstallId(LocalServers::UsesSamplePlayer ? SampleGameServer::playersDevice : "");
        Engine::Current()->Part<engine::GameAccounts>().answer = &SignIn;
    }

    void OnStep(engine::Step) override {}
};
} // namespace

// The sample's player has a separate folder, and no stored credentials.
static void KeepSamplePlayerApart()
{
    auto& folders = Engine::Current()->Part<engine::Folders>();
    if (!folders.writable.empty()) folders.writable /= "sample-player";
    folders.keys.clear();
}

static std::string FindPlatform()
{
    const std::string& platform = Settings::Current().PlatformAddress;
    if (platform.empty() || IsThisMachine(platform))
    {
        if (LocalServers::UsesSamplePlayer) KeepSamplePlayerApart();
        Engine::Current()->Part<Player>();
    }
    return platform.empty() ? Engine::Current()->Part<Servers>().server.Url() : platform;
}

// If the players' file can't be used, the servers refuse all requests, and the game would only say that there is no
// connection.
static Task<TaskResult> CheckServers()
{
    if (!Settings::Current().PlatformAddress.empty()) co_return TaskResult::Success();
    const std::string address = Engine::Current()->Part<Servers>().server.Url() + "multiplayer/ping";
    const auto answer = co_await WebRequestSender::SendHttpRequest({.url = address});
    if (answer->IsSuccess()) co_return TaskResult::Success();
    co_return TaskResult::Failure("players.db: " + answer->body, TaskResult::criticalAsset);
}

static const StartStep servers{"LocalServers", &CheckServers, {.after = {"DataFolder"}}};
static const bool isThere = (EntryPoint::LocalPlatform = &FindPlatform, true);
