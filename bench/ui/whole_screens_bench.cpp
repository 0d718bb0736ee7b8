// Measures a phone-sized picture without a graphics card, painting included: a frame of a screen at rest, and the
// longest one while it opens, both in milliseconds of processor time. Both must stay below 16. `picture` is how long
// the slowest picture took, which may be several frames. SHOTS=FOLDER in the environment keeps the pictures, to compare
// two builds. Pin it to one core.
#include "ZorvikCore/DebugCommand.h"
#include "bench/support/WholeGame.h"
#include "engine/draw/Textures.h"
#include "engine/scene/Engine.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/PopupPrioritizer.h"
#include <benchmark/benchmark.h>
#include <ctime>
#include <unistd.h>

namespace
{
struct Way
{
    const char* name;
    std::vector<const char*> before, opening;
};

const Way ways[] = {
    {"home", {}, {}},
    {"arena", {}, {"Try Navigation Command: ui-screen-pvp_home"}},
    {"team of the arena",
     {"Try Navigation Command: ui-screen-pvp_home"},
     {"Try Navigation Command: ui-screen-pvp_team_select"}},
    {"barracks", {}, {"Try Navigation Command: ui-screen-barracks"}},
    {"hero", {"Try Navigation Command: ui-screen-barracks"}, {"Tap: Barracks_Hero hero_ember_mage"}},
    {"shop", {}, {"Try Navigation Command: ui-screen-shop"}},
    {"summon", {}, {"Try Navigation Command: ui-screen-summon"}},
    {"quests", {}, {"Try Navigation Command: ui-screen-objectives"}},
    {"leaderboards", {}, {"Try Navigation Command: ui-screen-leaderboards"}},
    {"campaign map", {}, {"Try Navigation Command: level_1_2"}},
    {"team", {"Try Navigation Command: level_1_2"}, {"Tap: LevelSelect_BattleButton"}},
    {"victory", {"Play Level: level_1_2", "Wait: 2"}, {"Debug Win", "Wait: 5"}},
};

// Returns the processor time of this thread alone: the servers in the program have threads of their own.
double ThreadSeconds()
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

struct OpenedScreen : WholeGame
{
    double longest = 0, picture = 0, part = 0; // in milliseconds

    explicit OpenedScreen(const Way& way)
    {
        PopupPrioritizer::isScripted = true;
        DebugCommand::Allow(true);
        OpenWindow();
        Watch(DebugCommand::RunLine("Unlock all Levels"));
        longest = picture = 0;
        Watch(The<ScreenDirector>().PushScreenWithAddress("ui-screen-home"));
        for (const char* command : way.before) Run(command);
        if (!way.opening.empty()) longest = picture = 0;
        for (const char* command : way.opening) Run(command);
    }

    void Run(const char* command)
    {
        const auto run = DebugCommand::RunLine(command);
        Watch(run);
        if (run.Get() && !run.Get()->success) throw std::runtime_error(std::string(command) + ": " + run.Get()->text);
    }

    template <class T>
    void Watch(const Task<T>& opening)
    {
        for (int calm = 0; calm < 120; calm = opening.IsRunning() || !WebRequestSender::IsIdle() ? 0 : calm + 1)
        {
            auto& textures = engine->Part<engine::Textures>();
            for (; textures.IsDrawingAhead(); textures.OnStep(engine::Step::DeviceEvents)) usleep(1000);
            const double start = ThreadSeconds();
            Frame();
            const double took = (ThreadSeconds() - start) * 1000;
            longest = std::max(longest, took);
            part += took;
            picture = std::max(picture, part);
            if (!screen->IsPainting()) part = 0;
        }
    }
};

void Opening(benchmark::State& state)
{
    const Way& way = ways[state.range(0)];
    OpenedScreen game(way);
    for (auto _ : state) game.Frame();
    state.SetLabel(way.name);
    if (const char* folder = std::getenv("SHOTS"))
        game.screen->TakePicture().SavePng(std::string(folder) + "/" + way.name + ".png");
    state.counters["longest"] = game.longest;
    state.counters["picture"] = game.picture;
}
BENCHMARK(Opening)
    ->DenseRange(0, std::size(ways) - 1)
    ->Iterations(300)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);
} // namespace
