#include "sample/login/LocalServers.h"
#include "ZorvikCore/WebRequestSender.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/Files.h"
#include "engine/device/GameServices.h"
#include "sample/game_server/SampleGameServer.h"
#include "services/account/AccountService.h"
#include "shell/EntryPoint.h"
#include "shell/Settings.h"

using engine::Engine;

namespace
{
// As a part of the engine, the servers stay when the game starts again, and so does what the player has won.
struct Servers : engine::EnginePart
{
    SampleGameServer server{Settings::Current().DataFolder};

    Servers()
    {
        server.OpenLinksWith([folder = Settings::Current().DataFolder](const std::string& link) {
            engine::AppLinks::HandOver(folder, link);
        });
    }

    void OnStep(engine::Step) override {}
};

// The sample's player has a name of his own; anybody else is known by this device.
engine::GameAccounts::Answer SignIn()
{
    const std::string name =
        "games-" +
        (LocalServers::UsesSamplePlayer ? "sample" : Engine::Current()->Part<engine::Device>().facts.uniqueId);
    return {engine::GameAccounts::success, name, name + "@example.com"};
}

// Says who plays, once for each program: a player who has signed out is somebody else.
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

// What the device remembers is its own player's: the sample's player has other files, and no credentials outlive him.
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

static const bool isThere = (EntryPoint::LocalPlatform = &FindPlatform, true);
