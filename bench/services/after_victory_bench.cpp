// Measures how long the player's next request waits after a won battle: less than 10 milliseconds with a server on this
// machine. A victory makes several services refresh the shop and the quests, which must become one request each.
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoRules/BattleLog.h"
#include "ZorvikCore/WebRequestSender.h"
#include "bench/toolkit/Toolkit.h"
#include "net/ServerCommunicator.h"
#include "services/account/AccountService.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"
#include "shell/EntryPoint.h"
#include "shell/Settings.h"
#include <benchmark/benchmark.h>

namespace
{
// Runs the game without its screens.
struct Game : Toolkit
{
    Game()
    {
        Settings settings = Settings::Load();
        settings.DataFolder.clear();
        Settings::Use(settings);
        WebRequestSender::MakeHttpClient("Bench");
        EntryPoint::InstallServices(*engine);
        Finish(EntryPoint::RunAllPhases());
    }

    ~Game()
    {
        engine->Close();
        ServicesManager::DeleteAll();
        WebRequestSender::DisposeHttpClient();
    }

    // Runs a frame. Time only advances while no request is under way.
    void Step()
    {
        if (WebRequestSender::IsIdle()) clock.Advance(0.01);
        engine->Frame();
    }

    template <class T>
    T Finish(Task<T> task)
    {
        while (task.IsRunning()) Step();
        return task.Get();
    }
};
} // namespace

static void WishAfterVictory(benchmark::State& state)
{
    Game game;
    auto& world = The<WorldService>();
    const std::string player = The<AccountService>().GetId();
    const HeroUniqueId hero = The<HeroService>().GetAllOwnedHeroUniqueIds().front();
    auto& server = The<net::ServerCommunicator>();
    for (auto _ : state)
    {
        state.PauseTiming();
        game.Finish(server.DebugGiveCurrency("energy", 5));
        const auto battle = game.Finish(world.StartBattle("level_1_1", false, {hero}));
        sim::BattleLog log{.levelId = "level_1_1", .durationInSecs = 90};
        log.playerLogs.push_back({.playerId = player, .won = true, .starsEarned = 3});
        game.Finish(world.EndBattle(battle->BattleId, player, log));
        game.Step(); // the victory's own requests come first
        game.Step();
        state.ResumeTiming();
        game.Finish(server.GetCurrencies());
    }
}
BENCHMARK(WishAfterVictory)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(50);
