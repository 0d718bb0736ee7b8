// Changing one property of a view model with 200 bound widgets costs about a microsecond and touches one of them.
#include "ZorvikCore/Event.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Controls.h"
#include "toolkit/ui/Bindings.h"
#include <benchmark/benchmark.h>

namespace
{
class GaugesViewModel : public ViewModel
{
    REFLECTED(GaugesViewModel)
  public:
    PROPERTY(float, Others)
    PROPERTY(float, Own)
};
REFLECT(GaugesViewModel, ViewModel, Prop(Others), Prop(Own))

void OneOfManyProperties(benchmark::State& state)
{
    ServicesManager::Set<EventManager>(Make<EventManager>());
    auto engine = Make<engine::Engine>();
    auto* root = engine->ActiveScene()->AddRoot(Make<engine::SceneObject>("Screen"));
    auto* model = root->Add<GaugesViewModel>();
    for (int i = 0; i < 200; i++)
    {
        auto* gauge = root->AddChild(Make<engine::SceneObject>("Gauge"));
        gauge->Add<engine::Slider>();
        gauge->Add<SliderValueBinding>()->BindTo(model, i ? "Others" : "Own");
    }
    float value = 0;
    for (auto _ : state) model->SetOwn(value = 1 - value);
    engine->Close();
    engine.reset();
    ServicesManager::DeleteAll();
}
BENCHMARK(OneOfManyProperties)->Unit(benchmark::kMicrosecond);
} // namespace
