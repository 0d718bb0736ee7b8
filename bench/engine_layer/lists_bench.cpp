// A list of 10,000 heroes scrolls as fast as one of 50: both have the same few cells. Run from the project's folder.
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Event.h"
#include "engine_layer/ResourceCache.h"
#include "engine_layer/ui/ThemeService.h"
#include "engine_layer/ui/lists/ScrollViewContentController.h"
#include "platform/ui/Canvas.h"
#include <benchmark/benchmark.h>

namespace
{
using namespace engine;

class Heroes : public Component, public IScrollViewContentControllerDataSource
{
  public:
    int count = 0;
    int NumberOfCellsInTable() const override { return count; }
    void ConfigureCellForIndex(ScrollViewContentCell&, int) override {}
};

struct HeroList
{
    ManualClock clock;
    Owned<Engine> engine;
    SceneObject* content = nullptr;
    ScrollViewContentController* table = nullptr;

    explicit HeroList(int count)
    {
        ServicesManager::Set<EventManager>(Make<EventManager>());
        ServicesManager::Set<ResourceCache>(Make<ResourceCache>());
        ServicesManager::Set<ThemeService>(Make<ThemeService>());
        engine = Make<Engine>();
        auto& assets = engine->Part<Assets>();
        assets.AddFolder("sample/assets");
        SceneObject* canvas = engine->ActiveScene()->AddRoot(Make<SceneObject>("Canvas"));
        canvas->Add<Canvas>();
        SceneObject* list = canvas->AddChild(Make<SceneObject>("List"));
        list->SetAnchoring({.sizeDelta = {1080, 1700}});
        content = list->AddChild(Make<SceneObject>("Content"));
        content->SetAnchoring({});
        auto* scroll = list->Add<ScrollView>();
        scroll->SetScrollsHorizontally(false);
        scroll->SetContent(content);
        list->Add<RecyclingGrid>()->SetCellTemplate(assets.LoadNow<Template>("widget-hero").result);
        auto* heroes = list->Add<Heroes>();
        heroes->count = count;
        table = list->Add<ScrollViewContentController>();
        table->SetDataSource(heroes);
        for (int i = 0; i < 10; i++) Frame();
    }

    ~HeroList()
    {
        engine->Close();
        engine.reset();
        ServicesManager::DeleteAll();
    }

    void Frame()
    {
        clock.Advance(1.0 / 60);
        engine->Frame();
    }
};

void Scrolling(benchmark::State& state)
{
    HeroList list(static_cast<int>(state.range(0)));
    float position = 0;
    for (auto _ : state)
    {
        position = position > 4000 ? 0 : position + 60;
        list.content->SetAnchoredPosition({0, position});
        list.Frame();
    }
    state.counters["cells"] = static_cast<double>(list.content->ChildCount());
}
BENCHMARK(Scrolling)->Arg(50)->Arg(10000)->Unit(benchmark::kMicrosecond);

void Reloading(benchmark::State& state)
{
    HeroList list(static_cast<int>(state.range(0)));
    for (auto _ : state) list.table->RecreateAllCells();
}
BENCHMARK(Reloading)->Arg(50)->Arg(10000)->Unit(benchmark::kMicrosecond);
} // namespace
