// What a phone-sized picture costs without a graphics card, the painting included: a frame of a screen at rest, and the
// longest one while it opens, both in milliseconds of the processor. Home must stay below 16. SHOTS=FOLDER in the
// environment keeps the pictures, to compare two builds. Pin it to one core.
#include "ZorvikCore/DebugCommand.h"
#include "bench/support/WholeGame.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/PopupPrioritizer.h"
#include <benchmark/benchmark.h>
#include <ctime>
#include <unistd.h>

namespace
{
constexpr const char* ways[] = {"",
                                "ui-screen-pvp_home",
                                "ui-screen-pvp_home | ui-screen-pvp_team_select",
                                "ui-screen-barracks",
                                "ui-screen-objectives",
                                "ui-screen-leaderboards",
                                "ui-screen-shop"};

struct OpenedScreen : WholeGame
{
    double longest = 0; // of its frames, in milliseconds

    explicit OpenedScreen(const char* way)
    {
        PopupPrioritizer::isScripted = true;
        DebugCommand::Allow(true);
        OpenWindow();
        Watch(DebugCommand::RunLine("Unlock all Levels"));
        Watch(ServicesManager::Get<ScreenDirector>()->PushScreenWithAddress("ui-screen-home"));
        longest = 0;
        if (*way) Watch(DebugCommand::RunLine(std::string("Try Navigation Command: ") + way));
    }

    template <class T>
    void Watch(const Task<T>& opening)
    {
        for (int calm = 0; calm < 120; calm = opening.IsRunning() || !WebRequestSender::IsIdle() ? 0 : calm + 1)
        {
            auto& textures = engine->Part<engine::Textures>();
            for (; textures.IsDrawingAhead(); textures.OnStep(engine::Step::DeviceEvents)) usleep(1000);
            const std::clock_t start = std::clock();
            Frame();
            const double took = static_cast<double>(std::clock() - start) * 1000 / CLOCKS_PER_SEC;
            longest = std::max(longest, took);
        }
    }
};

void Resting(benchmark::State& state)
{
    const char* way = ways[state.range(0)];
    OpenedScreen game(way);
    for (auto _ : state) game.Frame();
    state.SetLabel(way);
    if (const char* folder = std::getenv("SHOTS"))
        game.screen->TakePicture().SavePng(std::string(folder) + "/" + std::to_string(state.range(0)) + ".png");
    state.counters["longest"] = game.longest;
}
BENCHMARK(Resting)->DenseRange(0, 6)->Iterations(300)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
} // namespace
