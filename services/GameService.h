#pragma once
// The services that keep what one player owns and may do. All are made before he logs in, and deleted when he becomes
// somebody else. What they have to ask the game server for at the start stands in one line each, in their own .cpp:
//
//     class WalletService : public GameService
//     {
//       public:
//         Task<TaskResult> LoadCurrencies(Ref<net::ServerCommunicator> server);
//     };
//
//     static const LoadsAtStart<&WalletService::LoadCurrencies> currencies{"WalletService-currencies"};
//     static const MadeForPlayer<EquipmentService> equipment; // has nothing to ask for
//
// These loading steps may wait for each other by their names: {.after = {"AccountService-server"}}. See
// toolkit/StartupManager.h.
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

// All services have what they need: when the player has logged in, and again when he has become somebody else.
struct SystemsStarted : Event<SystemsStarted>
{
};

// The same player has another session: his services ask again for what they keep, by this communicator. When he becomes
// somebody else, the services are new, and load at their start.
struct SessionRenewed : Event<SessionRenewed, net::ServerCommunicator&>
{
};

// The player's services start while the login screen is there: it shows how far they are.
struct ExternalStartupTaskEvent : Event<ExternalStartupTaskEvent, StartupManager&>
{
};

class GameServices : public Service, public net::IPlayerSystems
{
  public:
    GameServices();

    static void MakeAll();
    static inline std::string ClientKey; // for the game server; the program sets it

    // All services have what they need.
    bool HasFinished() const override { return _hasFinished; }
    void CancelAll() override;
    Task<> StartAgain() override;

    Task<TaskResult> Start(); // the phase "systems"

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
