// A list of 10,000 heroes scrolls as fast as one of 50: both have the same few cells.
#include "bench/toolkit/Toolkit.h"
#include "toolkit/ui/lists/ScrollViewContentController.h"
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

struct HeroList : Toolkit
{
    SceneObject* content = nullptr;
    ScrollViewContentController* table = nullptr;

    explicit HeroList(int count)
    {
        SceneObject* list = canvas->AddChild(Make<SceneObject>("List"));
        list->SetAnchoring({.sizeDelta = {1080, 1700}});
        content = list->AddChild(Make<SceneObject>("Content"));
        content->SetAnchoring({});
        auto* scroll = list->Add<ScrollView>();
        scroll->SetScrollsHorizontally(false);
        scroll->SetContent(content);
        list->Add<RecyclingGrid>()->SetCellTemplate(assets->LoadNow<Template>("widget-hero").result);
        auto* heroes = list->Add<Heroes>();
        heroes->count = count;
        table = list->Add<ScrollViewContentController>();
        table->SetDataSource(heroes);
        for (int i = 0; i < 10; i++) Frame();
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
