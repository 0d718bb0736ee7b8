// Measures the longest frame while a list opens, for a player with 500 heroes and 2,000 pieces of gear, without the
// painting. Each must stay below 16 milliseconds of processor time.
#include "ZorvikCore/DebugCommand.h"
#include "bench/support/WholeGame.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/HeroService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "ui/campaigns/HeroSelectMultScreen.h"
#include "ui/heroes/EquipmentDialogs.h"
#include "ui/heroes/HeroFusion.h"
#include "ui/heroes/HeroScreen.h"
#include "widgets/PopupPrioritizer.h"
#include <benchmark/benchmark.h>
#include <ctime>

namespace
{
void Go(const char* way)
{
    DebugCommand::RunLine(std::string("Try Navigation Command: ") + way).Forget();
}

HeroRecord Guard()
{
    return The<HeroService>().GetHeroWithHighestScore("hero_tide_guard");
}

struct List
{
    const char* name;
    void (*open)();
};

const List lists[] = {
    {"barracks", [] { Go("ui-screen-barracks"); }},
    {"codex", [] { Go("ui-screen-barracks | codex"); }},
    {"gear",
     [] { heroes::HeroScreen::ShowBarracksView({Guard()}, 0, NavigationInstruction::From("equipment")).Forget(); }},
    {"gear to use up", [] { heroes::EquipmentLevelUpDialog::Show(The<EquipmentService>().GetAllEquipment().front()); }},
    {"heroes to consume",
     [] {
         const HeroRecord guard = Guard();
         heroes::HeroFusionDialog::Show({{guard->HeroUniqueId, "", guard->Evolution}, {HeroUniqueId()}});
     }},
    {"heroes for a team", [] { campaigns::HeroSelectMultScreen::Show({.multiSelectMode = true}).Forget(); }},
    {"books", [] { Go("ui-screen-summon"); }},
    {"shop", [] { Go("ui-screen-shop"); }},
    {"quests", [] { Go("ui-screen-objectives"); }},
};

struct RichPlayer : WholeGame
{
    RichPlayer()
    {
        PopupPrioritizer::isScripted = true;
        DebugCommand::Allow(true);
        for (const char* command :
             {"Unlock all Levels", "Give reward: equipment gear_vigor 2000", "Give reward: hero hero_tide_guard 500"})
            Finish(DebugCommand::RunLine(command));
        Finish(The<ScreenDirector>().PushScreenWithAddress("ui-screen-home"));
        LongestFrame();
    }

    // Runs frames until everything has settled. Returns the longest one's time in milliseconds.
    double LongestFrame()
    {
        double longest = 0;
        for (int calm = 0; calm < 120;
             calm = The<ScreenDirector>().IsLoadingScreenOrDialog() || !WebRequestSender::IsIdle() ? 0 : calm + 1)
        {
            const std::clock_t start = std::clock();
            Frame();
            longest = std::max(longest, static_cast<double>(std::clock() - start) * 1000 / CLOCKS_PER_SEC);
        }
        return longest;
    }
};

void OpeningFullBags(benchmark::State& state)
{
    const List& list = lists[state.range(0)];
    RichPlayer game;
    for (auto _ : state)
    {
        list.open();
        state.counters["longest"] = game.LongestFrame();
    }
    state.SetLabel(list.name);
    state.counters["heroes"] = static_cast<double>(The<HeroService>().GetAllOwnedHeroes().size());
    state.counters["gear"] = static_cast<double>(The<EquipmentService>().GetAllEquipment().size());
}
BENCHMARK(OpeningFullBags)->DenseRange(0, std::size(lists) - 1)->Iterations(1)->Unit(benchmark::kMillisecond);
} // namespace
