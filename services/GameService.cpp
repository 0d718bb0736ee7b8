#include "services/GameService.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "net/above/ILogin.h"
#include "net/above/IOverlays.h"
#include <algorithm>
#include <cmath>

namespace
{
struct Entry
{
    const TypeName* type;
    void (*make)();
    void (*remove)();
};

// The player's services, sorted by name, so that their order doesn't depend on how the program was linked.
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

GameServices::GameServices() : _startLoadingTime(Clock::Seconds())
{
    ServicesManager::Share<net::IPlayerSystems>(this);
    net::StartingNewSession::RegisterListener<&GameServices::OnNewSession>(this);
}

void GameServices::MakeAll()
{
    for (const Entry& entry : Entries()) entry.make();
}

void GameServices::CancelAll()
{
    _hasFinished = false;
    for (const Entry& entry : Entries())
    {
        entry.remove();
        entry.make(); // immediately, so that other code always finds a service
    }
    _areNew = true;
}

void GameServices::OnNewSession(net::ServerCommunicator& server)
{
    if (!_areNew) SessionRenewed::Fire(server);
}

Task<TaskResult> GameServices::Start()
{
    _hasFinished = false;
    const auto manager = Make<StartupManager>("systems");
    ExternalStartupTaskEvent::Fire(*manager);
    const TaskResult result = co_await manager->Run();
    _hasFinished = result.success;
    if (!result.success) co_return result;
    const double seconds = Clock::Seconds() - _startLoadingTime;
    const bool isLong = seconds > 20;
    Logger::Info("server login time", Owner::Tag10,
                 {{"seconds", isLong ? std::to_string(static_cast<int>(seconds))
                                     : Format("{0}", std::round(seconds * 100) / 100)}},
                 isLong ? ReportingMethod::LocalAndRemote : ReportingMethod::LocalOnly);
    The<net::ServerCommunicator>().CheckForLevelUnlocks().Forget();
    SystemsStarted::Fire();
    co_return result;
}

Task<> GameServices::StartAgain()
{
    _startLoadingTime = Clock::Seconds();
    _areNew = false;
    const TaskResult result = co_await Start();
    auto* overlays = ServicesManager::Get<net::IOverlays>();
    if (!result.success && overlays) overlays->ShowErrorDialog({"login_error_title", "login_error_desc"});
}

// The player's services listen to the login's reply, so they are created before it.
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
    net::StartupStep::Fire("login", "start");
    co_await server->Initialize(true);
    // The player has two accounts. Once they have chosen one, the login is tried again.
    while (server->GetState() == ServerCommunicationState::ErrorPlayerLaunchAccountConflict)
    {
        auto* login = ServicesManager::Get<net::ILogin>();
        if (!login || !co_await login->ResolveAccountConflict()) break;
        co_await server->Initialize(true);
    }
    const ServerCommunicationState state = server->GetState();
    if (state == ServerCommunicationState::Initialized)
    {
        net::StartupStep::Fire("login", "finish");
        co_return TaskResult::Success();
    }
    auto* overlays = ServicesManager::Get<net::IOverlays>();
    if (!overlays) co_return TaskResult::Failure(ToText(state));
    overlays->ShowErrorDialog({"login_error_title", "login_error_desc"});
    co_return TaskResult::Failure("cancelled"); // the player has been told
}

static const StartStep makeServices{"GameServices", &MakeServices, {.after = {"login"}}};
static const StartStep openSession{
    "ServerCommunicator-login", &OpenSession, {.after = {"GameServices", "LoginService"}, .weight = 6}};
