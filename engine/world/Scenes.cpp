#include "engine/world/Scenes.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/assets/Template.h"

namespace engine
{
namespace
{
class SceneAsset : public Asset
{
  public:
    std::vector<Share<Template>> roots;
};

const bool registered = Assets::Register<SceneAsset>("scene", [](const AssetSource& source) {
    auto scene = std::make_shared<SceneAsset>();
    scene->roots = source.As<std::vector<Share<Template>>>();
    std::erase(scene->roots, nullptr);
    return scene;
});
} // namespace

Task<LoadedScene> LoadScene(std::string address, SceneMode mode)
{
    const Ref<Engine> engine = Engine::Current();
    const auto loaded = co_await engine->Part<Assets>().Load<SceneAsset>(address);
    if (!loaded || !engine) co_return LoadedScene{nullptr, loaded.error};
    if (mode == SceneMode::Single) engine->CloseScenes();
    Scene* scene = engine->CreateScene(address);
    for (const auto& root : loaded->roots)
    {
        auto copy = CopyAside(*root->Root());
        copy->SetName(root->Root()->Name());
        scene->AddRoot(std::move(copy));
    }
    co_return LoadedScene{scene, {}};
}

Task<> UnloadScene(Ref<Scene> scene)
{
    co_await NextFrame();
    if (Engine* engine = Engine::Current()) engine->CloseScene(scene.Get());
}
} // namespace engine
