// Measures a tick of a match between two computer players, with all that a server does for it. Below 0.2 milliseconds.
#include "KeltoSimulation/battle/AiUtility.h"
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Services.h"
#include "sample/match_server/Match.h"
#include "sample/match_server/ServerGameData.h"
#include <benchmark/benchmark.h>

static void TickOfAMatch(benchmark::State& state)
{
    ServicesManager::Set<EventManager>(Make<EventManager>());
    const ServerGameData gameData;
    const auto player = [&](const char* logic) {
        return Match::Player{logic, sim::AiUtility::ExtractTeamFromLogicId(logic, gameData), logic};
    };
    std::unique_ptr<Match> match;
    double now = 1;
    for (auto _ : state)
    {
        if (!match || !match->CanGoOn())
        {
            state.PauseTiming();
            match = std::make_unique<Match>(
                gameData, "pvp_arena_1", std::vector{player("bot_ember"), player("bot_night")}, [](int, auto) {},
                [](const auto&, const auto&) {});
            for (int i = 0; i < 600; i++) match->Advance(now += 0.1); // after a minute there is a crowd
            state.ResumeTiming();
        }
        match->Advance(now += 0.1);
    }
    match.reset();
    ServicesManager::DeleteAll();
}
BENCHMARK(TickOfAMatch)->Unit(benchmark::kMicrosecond);
