#pragma once
// The small engine: one object that holds the scenes and runs the frames. It can be torn down and created again in the
// same process; no state survives.
//
//     auto engine = Make<engine::Engine>();
//     while (running) engine->Frame();
//
// A frame: clocks, device events, pointer events, waits that are due, FrameEvent, frame steps, animation, late steps,
// destruction, cameras, layout, drawing, end of the frame. Parts of the engine (pointer, animation, drawing) take their
// turn as an EnginePart.
#include "ZorvikCore/Event.h"
#include "engine/scene/EnginePart.h"
#include "engine/scene/SceneObject.h"

namespace engine
{
// Fired in each frame, before the components' own steps.
struct FrameEvent : Event<FrameEvent>
{
};

// Fired before FrameEvent, once for every 20 ms that have passed.
struct FixedStepEvent : Event<FixedStepEvent>
{
    static constexpr double Seconds = 0.02;
};

// A group of objects, which are destroyed together when the scene is closed.
class Scene : public ::Object
{
  public:
    explicit Scene(std::string name) : _name(std::move(name)) {}
    ~Scene() override;

    const std::string& Name() const { return _name; }
    const std::vector<Owned<SceneObject>>& Roots() const { return _roots; }
    SceneObject* AddRoot(Owned<SceneObject> root);

  private:
    friend class SceneObject;
    friend class Engine;
    void MoveHere(SceneObject& root);
    void DestroyRoots();

    std::string _name;
    std::vector<Owned<SceneObject>> _roots;
};

// Registers a function that is called once per process, before the first scene exists:
//
//     static const BeforeFirstScene quiet(&SwitchOffStatistics);
struct BeforeFirstScene
{
    explicit BeforeFirstScene(void (*hook)());
};

class Engine : public ::Object
{
  public:
    Engine();
    ~Engine() override;

    // Returns the current engine, or null.
    static Engine* Current();

    void Frame();

    // Destroys all objects and parts, while they can still access the engine.
    void Close();

    // Returns a part. It is made when first asked for, and torn down with the engine, latest first.
    template <class P>
    P& Part()
    {
        static const std::size_t number = _partKinds++;
        if (number < _partsByNumber.size() && _partsByNumber[number]) return static_cast<P&>(*_partsByNumber[number]);
        auto part = Make<P>();
        P& made = *part;
        if (number >= _partsByNumber.size()) _partsByNumber.resize(number + 1);
        _partsByNumber[number] = &made;
        _parts.push_back(std::move(part));
        return made;
    }

    Scene* CreateScene(std::string name);
    void CloseScene(Scene* scene); // and destroys its objects at once
    void CloseScenes();            // all but the kept objects
    void DestroyPending();         // as at the end of a frame; never call it from within a frame

    // Returns the scene that new roots are added to. There is always one.
    Scene* ActiveScene();
    void SetActiveScene(Scene* scene);

    // Moves a root into a scene that CloseScenes doesn't close.
    void KeepAcrossScenes(SceneObject* root);
    Scene& KeptObjects() { return *_kept; }

    // Calls `visit` for all objects of all scenes, parents first.
    template <class F>
    void Walk(Inactive inactive, F&& visit) const
    {
        for (const auto& scene : _scenes)
            for (const auto& root : scene->Roots()) root->Walk(inactive, visit);
        for (const auto& root : _kept->Roots()) root->Walk(inactive, visit);
    }

  private:
    friend class SceneObject;
    friend class Component;
    friend void Destroy(SceneObject*);
    friend void Destroy(Component*);

    template <class Interface>
    struct StepList
    {
        struct Entry
        {
            Ref<Component> component;
            Interface* step;
        };

        std::vector<Entry> entries;

        void Add(Component& component);
        template <class F>
        void Run(F&& call);
    };

    struct ResizeEntry
    {
        Ref<Component> component;
        IRectResized* step;
        Vec2 size;
    };

    void Enabled(Component& component);
    void RunParts(Step step);
    void RunFixedSteps();
    void StartWaiting();
    void TellResized();

    std::vector<Owned<Scene>> _scenes;
    Owned<Scene> _kept;
    Ref<Scene> _activeScene;
    static inline std::size_t _partKinds = 0;
    std::vector<Owned<EnginePart>> _parts;
    std::vector<EnginePart*> _partsByNumber; // by the number of their kind; null where there is none
    std::vector<Ref<Component>> _waitForStart;
    StepList<IFrameStep> _frameSteps;
    StepList<ILateFrameStep> _lateSteps;
    std::vector<ResizeEntry> _resized;
    double _untilFixedStep = FixedStepEvent::Seconds;
    std::vector<Ref<SceneObject>> _destroyedObjects;
    std::vector<Ref<Component>> _destroyedComponents;
};
} // namespace engine
