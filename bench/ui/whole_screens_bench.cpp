// What a person sees without a graphics card, the painting included: a frame of a screen at rest, and the longest one
// while it opens. All in milliseconds of the processor; no frame takes over 16.
#include "bench/support/WholeGame.h"
#include "toolkit/screens/ScreenDirector.h"
#include <benchmark/benchmark.h>
#include <ctime>

namespace
{
constexpr const char* screens[] = {"ui-screen-home",       "ui-screen-pvp_team_select", "ui-screen-barracks",
                                   "ui-screen-objectives", "ui-screen-leaderboards",    "ui-screen-shop"};

struct OpenedScreen : WholeGame
{
    double longest = 0; // of its frames, in milliseconds

    explicit OpenedScreen(const char* address)
    {
        OpenWindow();
        Open("ui-screen-home");
        longest = 0;
        if (address != std::string_view("ui-screen-home")) Open(address);
    }

    void Open(const char* address)
    {
        const auto opening = ServicesManager::Get<ScreenDirector>()->PushScreenWithAddress(address);
        for (int calm = 0; calm < 120; calm = opening.IsRunning() || !WebRequestSender::IsIdle() ? 0 : calm + 1)
        {
            const std::clock_t start = std::clock();
            Frame();
            longest = std::max(longest, static_cast<double>(std::clock() - start) * 1000 / CLOCKS_PER_SEC);
        }
    }
};

void Resting(benchmark::State& state)
{
    const char* address = screens[state.range(0)];
    OpenedScreen game(address);
    for (auto _ : state) game.Frame();
    state.SetLabel(address);
    if (const char* folder = std::getenv("SHOTS"))
        game.screen->TakePicture().SavePng(std::string(folder) + "/" + address + ".png");
    state.counters["longest"] = game.longest;
}
BENCHMARK(Resting)->DenseRange(0, 5)->Iterations(300)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
} // namespace
