// A frame of a full screen, 200 widgets with 100 texts, takes well under 2 ms without the painting, even if some of
// them change in each frame.
#include "bench/support/Allocations.h"
#include "bench/toolkit/Toolkit.h"
#include "engine/assets/Template.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "toolkit/ui/Bindings.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include <benchmark/benchmark.h>

namespace
{
using namespace engine;

class RowViewModel : public ViewModel
{
    REFLECTED(RowViewModel)
  public:
    PROPERTY(std::string, Amount)
    PROPERTY(float, Progress)
};
REFLECT(RowViewModel, ViewModel, Prop(Amount), Prop(Progress))

// 50 rows with a button and its caption, a text, a picture and a slider.
struct FullScreen : Toolkit
{
    std::vector<RowViewModel*> rows;

    FullScreen()
    {
        const auto icon = assets->LoadNow<Sprite>("icon-gold").result;
        const auto slider = assets->LoadNow<Template>("widget-slider").result;
        SceneObject* grid = canvas->AddChild(Make<SceneObject>("Rows"));
        grid->SetAnchoring({.sizeDelta = {1080, 1900}});
        grid->Add<GridLayoutGroup>()->SetCellSize({500, 70});
        for (int i = 0; i < 50; i++)
        {
            SceneObject* row = grid->AddChild(Make<SceneObject>("Row"));
            row->SetAnchoring({});
            row->Add<HorizontalLayoutGroup>();
            rows.push_back(row->Add<RowViewModel>());
            auto* button = AddWidget<ThemedZorvikTextButton>(row);
            button->SetText("Buy");
            button->SetTheme("button-green");
            AddWidget<ZorvikText>(row)->SetTheme("text-number");
            row->Child(1)->Add<TextBinding>()->BindTo(rows.back(), "Amount");
            AddWidget<Image>(row)->SetSprite(icon);
            Copy(*slider->Root(), row)->Add<SliderValueBinding>()->BindTo(rows.back(), "Progress");
            rows.back()->SetAmount(std::to_string(i * 1000));
        }
        for (int i = 0; i < 20; i++) Draw();
    }

    template <class T>
    static T* AddWidget(SceneObject* row)
    {
        SceneObject* object = row->AddChild(Make<SceneObject>("Widget"));
        object->SetAnchoring({.sizeDelta = {120, 60}});
        return object->Add<T>();
    }

    void Draw()
    {
        Frame();
        engine->Part<Screen>().MakeList();
    }
};

void FrameWithoutChanges(benchmark::State& state)
{
    FullScreen full;
    const std::size_t before = allocations;
    for (auto _ : state) full.Draw();
    state.counters["allocations"] = static_cast<double>(allocations - before);
}
BENCHMARK(FrameWithoutChanges)->Unit(benchmark::kMicrosecond);

// The argument is the number of rows that change.
void FrameWithChanges(benchmark::State& state)
{
    FullScreen full;
    int frame = 0;
    for (auto _ : state)
    {
        frame++;
        for (int i = 0; i < state.range(0); i++)
        {
            RowViewModel& row = *full.rows[static_cast<std::size_t>(i)];
            row.SetAmount(std::to_string(i * 1000 + frame));
            row.SetProgress(static_cast<float>(frame % 100) / 100);
        }
        full.Draw();
    }
}
BENCHMARK(FrameWithChanges)->Arg(5)->Arg(50)->Unit(benchmark::kMicrosecond);
} // namespace
