#pragma once
// The services that keep what one player owns and may do. All are created before the login, and replaced when the
// player switches accounts or takes another name. What a service loads from the game server at the start is one line in
// its own .cpp:
//
//     class WalletService : public GameService
//     {
//       public:
//         Task<TaskResult> LoadCurrencies(Ref<net::ServerCommunicator> server);
//     };
//
//     static const LoadsAtStart<&WalletService::LoadCurrencies> currencies{"WalletService-currencies"};
//     static const MadeForPlayer<EquipmentService> equipment; // has nothing to load
//
// Loading steps may wait for each other by name: {.after = {"AccountService-server"}}. See toolkit/StartupManager.h.
#include "ZorvikCore/Services.h"
#include "net/above/IPlayerSystems.h"
#include "toolkit/StartupManager.h"

namespace net
{
class ServerCommunicator;
}

class GameService : public Service
{
};

// Fired when all services have loaded: after the login, and again each time they were replaced.
struct SystemsStarted : Event<SystemsStarted>
{
};

// Fired when the same player gets a new session: the services load their data again, through this communicator.
// Services that were just replaced load when they start instead.
struct SessionRenewed : Event<SessionRenewed, net::ServerCommunicator&>
{
};

// Fired when the player's services start to load, so that the login screen can show their progress.
struct ExternalStartupTaskEvent : Event<ExternalStartupTaskEvent, StartupManager&>
{
};

class GameServices : public Service, public net::IPlayerSystems
{
  public:
    GameServices();

    static void MakeAll();
    static inline std::string ClientKey; // sent to the game server with every request; set by the program

    // Returns whether all services have loaded.
    bool HasFinished() const override { return _hasFinished; }
    void CancelAll() override;
    Task<> StartAgain() override;

    Task<TaskResult> Start(); // runs the startup phase "systems"

    template <class T>
    static void Register()
    {
        Register(&NameOf<T>(), [] { ServicesManager::Set<T>(Make<T>()); }, [] { ServicesManager::Delete<T>(); });
    }

  private:
    static void Register(const TypeName* type, void (*make)(), void (*remove)());
    void OnNewSession(net::ServerCommunicator& server);

    bool _hasFinished = false, _areNew = false;
    double _startLoadingTime; // when the player began to log in
};

template <class T>
struct MadeForPlayer
{
    static_assert(std::is_base_of_v<GameService, T>);
    MadeForPlayer() { GameServices::Register<T>(); }
};

template <auto Load>
struct LoadsAtStart;

template <class T, Task<TaskResult> (T::*Load)(Ref<net::ServerCommunicator>)>
struct LoadsAtStart<Load> : MadeForPlayer<T>, StartStep
{
    explicit LoadsAtStart(std::string name, Options options = {}) : StartStep(std::move(name), &Run, InSystems(options))
    {
    }

  private:
    static Options InSystems(Options options)
    {
        options.after.push_back("systems");
        return options;
    }

    static Task<TaskResult> Run()
    {
        auto* service = ServicesManager::Get<T>();
        auto* server = ServicesManager::Get<net::ServerCommunicator>();
        if (!service || !server) return DoneTask(TaskResult::Failure("the service or the server's session is gone"));
        return (service->*Load)(server);
    }
};
