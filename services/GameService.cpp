#include "services/GameService.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "net/ServerCommunicator.h"
#include "net/above/ILogin.h"
#include <algorithm>

namespace
{
struct Entry
{
    const TypeName* type;
    void (*make)();
    void (*remove)();
};

// By their names, whatever the order in which the program was linked.
std::vector<Entry>& Entries()
{
    static std::vector<Entry> entries;
    return entries;
}
} // namespace

void GameServices::Register(const TypeName* type, void (*make)(), void (*remove)())
{
    auto& entries = Entries();
    const auto place =
        std::ranges::lower_bound(entries, type->full, {}, [](const Entry& entry) { return entry.type->full; });
    if (place == entries.end() || place->type->full != type->full) entries.insert(place, {type, make, remove});
}

GameServices::GameServices()
{
    ServicesManager::Share<net::IPlayerSystems>(this);
}

void GameServices::MakeAll()
{
    for (const Entry& entry : Entries()) entry.make();
}

void GameServices::CancelAll()
{
    _hasFinished = false;
    for (const Entry& entry : Entries()) entry.remove();
}

Task<TaskResult> GameServices::Start()
{
    _hasFinished = false;
    const auto manager = Make<StartupManager>("systems");
    ExternalStartupTaskEvent::Fire(*manager);
    const TaskResult result = co_await manager->Run();
    _hasFinished = result.success;
    const double seconds = manager->TimeTakenInMs() / 1000.0;
    Logger::Info("server login time", Owner::Tag10, {{"seconds", Format("{0:0.##}", seconds)}},
                 seconds > 20 ? ReportingMethod::LocalAndRemote : ReportingMethod::LocalOnly);
    if (!result.success) co_return result;
    if (auto* server = ServicesManager::Get<net::ServerCommunicator>()) server->CheckForLevelUnlocks().Forget();
    SystemsStarted::Fire();
    co_return result;
}

Task<> GameServices::StartAgain()
{
    MakeAll();
    co_await Start();
}

// The player's services hear what the login's reply tells, so they are there before.
static Task<TaskResult> MakeServices()
{
    ServicesManager::Set<GameServices>(Make<GameServices>());
    GameServices::MakeAll();
    return DoneTask(TaskResult::Success());
}

static Task<TaskResult> OpenSession()
{
    using net::ServerCommunicationState;
    net::ServerSettings settings;
    if (!GameServices::ClientKey.empty()) settings.clientKey = GameServices::ClientKey;
    auto* server = ServicesManager::Set<net::ServerCommunicator>(Make<net::ServerCommunicator>(settings));
    co_await server->Initialize(true);
    // The player has two accounts. When he has chosen one, it is asked for again.
    while (server->GetState() == ServerCommunicationState::ErrorPlayerLaunchAccountConflict)
    {
        auto* login = ServicesManager::Get<net::ILogin>();
        if (!login || !co_await login->ResolveAccountConflict()) break;
        co_await server->Initialize(true);
    }
    if (server->GetState() == ServerCommunicationState::Initialized) co_return TaskResult::Success();
    co_return TaskResult::Failure(ToText(server->GetState()));
}

static const StartStep makeServices{"GameServices", &MakeServices, {.after = {"login"}}};
static const StartStep openSession{
    "ServerCommunicator-login", &OpenSession, {.after = {"GameServices", "LoginService"}, .weight = 6}};
