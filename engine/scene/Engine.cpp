#include "engine/scene/Engine.h"
#include "ZorvikCore/EngineLogBridge.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/scene/CallIn.h"
#include <algorithm>

namespace engine
{
static Engine* current = nullptr;

Scene::~Scene()
{
    DestroyRoots();
}

void Scene::DestroyRoots()
{
    // A root that is already being destroyed is skipped: that call is further up the stack.
    const auto isLeft = [](const auto& root) { return !root->_isEnding; };
    for (auto root = _roots.rbegin(); (root = std::find_if(_roots.rbegin(), _roots.rend(), isLeft)) != _roots.rend();)
        DestroyNow(root->get());
}

SceneObject* Scene::AddRoot(Owned<SceneObject> root)
{
    SceneObject* added = root.get();
    added->_scene = this;
    _roots.push_back(std::move(root));
    added->Moved();
    added->UpdateActive();
    return added;
}

Engine::Engine() : _kept(Make<Scene>("kept"))
{
    current = this;
}

Engine::~Engine()
{
    Close();
    if (current == this) current = nullptr;
}

Engine* Engine::Current()
{
    return current;
}

void Engine::Close()
{
    CloseScenes();
    _kept->DestroyRoots();
    while (!_parts.empty())
    {
        const auto part = std::move(_parts.back());
        _parts.pop_back();
        std::ranges::replace(_partsByNumber, part.get(), static_cast<EnginePart*>(nullptr));
        part->OnClose();
    }
}

static std::vector<void (*)()>& Hooks()
{
    static std::vector<void (*)()> hooks;
    return hooks;
}

BeforeFirstScene::BeforeFirstScene(void (*hook)())
{
    Hooks().push_back(hook);
}

Scene* Engine::CreateScene(std::string name)
{
    for (const auto hook : std::exchange(Hooks(), {})) hook();
    return _scenes.emplace_back(Make<Scene>(std::move(name))).get();
}

void Engine::CloseScene(Scene* scene)
{
    if (!scene) return;
    scene->DestroyRoots();
    std::erase_if(_scenes, [scene](const auto& owned) { return owned.get() == scene; });
}

void Engine::CloseScenes()
{
    while (!_scenes.empty()) CloseScene(_scenes.back().get());
}

Scene* Engine::ActiveScene()
{
    if (!_activeScene) _activeScene = _scenes.empty() ? CreateScene("scene") : _scenes.front().get();
    return _activeScene.Get();
}

void Engine::SetActiveScene(Scene* scene)
{
    _activeScene = scene;
}

void Engine::KeepAcrossScenes(SceneObject* root)
{
    if (!root || root->GetScene() == _kept.get()) return;
    if (!root->GetScene()) // an object outside of a scene belongs to its creator
    {
        Logger::Error("An object that is not in the scene can't be kept", Owner::Tag10, {{"object", root->Name()}});
        return;
    }
    _kept->MoveHere(*root->Root());
}

void Scene::MoveHere(SceneObject& root)
{
    Owned<SceneObject> self = root.TakeOut();
    root._scene = this;
    _roots.push_back(std::move(self));
    root.UpdateActive();
}

// --- frames

template <class Interface>
void Engine::StepList<Interface>::Add(Component& component)
{
    auto* step = Cast<Interface>(&component);
    if (!step) return;
    for (const Entry& entry : entries)
        if (entry.component.Get() == &component) return; // the component was disabled and enabled again within a frame
    entries.push_back({&component, step});
}

template <class Interface>
template <class F>
void Engine::StepList<Interface>::Run(F&& call)
{
    const std::size_t count = entries.size(); // newcomers wait for the next frame
    for (std::size_t i = 0; i < count; i++)
    {
        Component* component = entries[i].component.Get();
        // A component that was enabled by a previous one may not have started yet.
        if (component && component->IsActiveAndEnabled() && component->_isStarted) call(*component, *entries[i].step);
    }
    std::erase_if(entries,
                  [](const Entry& entry) { return !entry.component || !entry.component->IsActiveAndEnabled(); });
}

void Engine::Enabled(Component& component)
{
    if (!component._isStarted) _waitForStart.emplace_back(&component);
    _frameSteps.Add(component);
    _lateSteps.Add(component);
    const auto isKnown = [&](const ResizeEntry& entry) { return entry.component.Get() == &component; };
    if (auto* resized = Cast<IRectResized>(&component);
        resized && std::none_of(_resized.begin(), _resized.end(), isKnown))
        _resized.push_back({&component, resized, component.Host()->LocalRect().Size()});
}

void Engine::StartWaiting()
{
    // By index, since OnStarted can add further components.
    for (std::size_t i = 0; i < _waitForStart.size(); i++)
    {
        const Ref<Component> component = _waitForStart[i];
        if (component && component->_isOn && !std::exchange(component->_isStarted, true))
            CallIn(*component.Get(), [&] { component->OnStarted(); });
    }
    _waitForStart.clear();
}

void Engine::RunParts(Step step)
{
    for (std::size_t i = 0; i < _parts.size(); i++)
    {
        EnginePart& part = *_parts[i];
        try
        {
            part.OnStep(step);
        }
        catch (const std::exception&)
        {
            EngineLogBridge::OnException(std::current_exception(), TypeNameOf(typeid(part)).full);
        }
    }
}

void Engine::RunFixedSteps()
{
    for (_untilFixedStep -= MainLoop::FrameTime(); _untilFixedStep <= 0; _untilFixedStep += FixedStepEvent::Seconds)
        FixedStepEvent::Fire();
}

void Engine::DestroyPending()
{
    // Repeats, since call-ins may destroy more objects, which are removed in this frame too.
    while (!_destroyedComponents.empty() || !_destroyedObjects.empty())
    {
        for (const auto& component : std::exchange(_destroyedComponents, {}))
            if (component) component->Host()->RemoveComponent(*component.Get());
        for (const auto& object : std::exchange(_destroyedObjects, {})) DestroyNow(object.Get());
    }
}

void Engine::TellResized()
{
    for (std::size_t i = 0; i < _resized.size(); i++)
    {
        Component* component = _resized[i].component.Get();
        if (!component || !component->_isOn) continue;
        const Vec2 size = component->Host()->LocalRect().Size();
        if (size == _resized[i].size) continue;
        _resized[i].size = size;
        CallIn(*component, [step = _resized[i].step] { step->OnRectResized(); });
    }
    std::erase_if(_resized, [](const auto& entry) { return !entry.component || !entry.component->_isOn; });
}

void Engine::Frame()
{
    MainLoop::AdvanceClocks();
    RunParts(Step::DeviceEvents);
    RunParts(Step::Pointer);
    MainLoop::Continue();
    StartWaiting();
    RunFixedSteps();
    FrameEvent::Fire();
    StartWaiting();
    _frameSteps.Run([](Component& component, IFrameStep& step) { CallIn(component, [&] { step.OnFrame(); }); });
    RunParts(Step::Animation);
    StartWaiting();
    _lateSteps.Run([](Component& component, ILateFrameStep& step) { CallIn(component, [&] { step.OnLateFrame(); }); });
    DestroyPending();
    RunParts(Step::Cameras);
    RunParts(Step::Layout);
    TellResized();
    RunParts(Step::Drawing);
    MainLoop::EndFrame();
}
} // namespace engine
