#include "sample/login/SampleLogin.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "net/ConnectionEvents.h"
#include "sample/game_server/SampleGameServer.h"
#include "services/above/CollectibleEvents.h"
#include "services/heroes/HeroInstance.h"
#include "shell/Settings.h"
#include "toolkit/StartupManager.h"

using namespace net;

SampleLogin::SampleLogin()
{
    ServicesManager::Share<ILogin>(this);
    ServicesManager::Share<ICollectibles>(this);
    StartingNewSession::RegisterListener<&SampleLogin::OnNewSession>(this);
    if (Settings::Current().PlatformAddress.empty()) _server = std::make_unique<SampleGameServer>();
}

SampleLogin::~SampleLogin() = default;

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
    return _server ? _server->Url() : Settings::Current().PlatformAddress;
}

static Task<TaskResult> MakeLogin()
{
    ServicesManager::Set<SampleLogin>(Make<SampleLogin>());
    return DoneTask(TaskResult::Success());
}

// Those that the server gives to everybody, with the same ids.
void SampleLogin::BringHeroes()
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
}

static Task<TaskResult> BringHeroesAtStart()
{
    ServicesManager::Get<SampleLogin>()->BringHeroes();
    return DoneTask(TaskResult::Success());
}

static const StartStep login{"LoginService", &MakeLogin, {.after = {"login"}}};
static const StartStep heroes{
    "NftService-GetNfts", &BringHeroesAtStart, {.after = {"systems", "AccountService-server"}}};
