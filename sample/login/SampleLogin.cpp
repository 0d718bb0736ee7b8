#include "sample/login/SampleLogin.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "engine/scene/Engine.h"
#include "sample/game_server/SampleGameServer.h"
#include "services/above/CollectibleEvents.h"
#include "services/heroes/HeroInstance.h"
#include "shell/Settings.h"
#include "toolkit/StartupManager.h"

using namespace net;

// With the engine, it stays when the game starts again, and so does what the player has won.
struct LocalServer : engine::EnginePart
{
    SampleGameServer server;
    void OnStep(engine::Step) override {}
};

SampleLogin::SampleLogin()
{
    ServicesManager::Share<ILogin>(this);
    ServicesManager::Share<ICollectibles>(this);
}

bool SampleLogin::TryGetToken(std::string& token) const
{
    token = "sample";
    return _answer != nullptr;
}

Task<ILogin::Answer> SampleLogin::TryLogin()
{
    _answer = std::make_shared<PlatformLogin>(PlatformLogin{.succeeded = true, .token = "sample"});
    return DoneTask(_answer);
}

Task<VerificationAttemptResult> SampleLogin::VerificationRequired()
{
    return DoneTask(VerificationAttemptResult::Success);
}

std::string SampleLogin::GameServerUrl() const
{
    const std::string& platform = Settings::Current().PlatformAddress;
    return platform.empty() ? engine::Engine::Current()->Part<LocalServer>().server.Url() : platform;
}

static Task<TaskResult> MakeLogin()
{
    ServicesManager::Set<SampleLogin>(Make<SampleLogin>());
    return DoneTask(TaskResult::Success());
}

// Those that the server gives to everybody, with the same ids.
static Task<TaskResult> BringHeroes()
{
    const auto* heroes = ServicesManager::Get<GameDataService>()->GetResource<SO_HeroData>();
    int id = 0;
    for (const std::string_view hero : heroes->GetKeys())
        HeroUpdated::Fire(
            std::make_shared<const HeroInstance>(HeroInstance{.HeroUniqueId = HeroUniqueId(std::to_string(++id)),
                                                              .HeroId = std::string(hero),
                                                              .Level = 1,
                                                              .Evolution = heroes->GetItem(hero)->NatStar,
                                                              .HeroScore = 100}));
    HeroesRefreshed::Fire();
    return DoneTask(TaskResult::Success());
}

static const StartStep login{"LoginService", &MakeLogin, {.after = {"login"}}};
static const StartStep heroes{"NftService-GetNfts", &BringHeroes, {.after = {"systems", "AccountService-server"}}};
