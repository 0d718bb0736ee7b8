#pragma once
// Everything that stands below no canvas, drawn through the cameras: farthest first, below the interface.
//
//     engine->Part<World>().Globals().Set(ValueId("_FakeLightColor"), color);
#include "engine/draw/Screen.h"
#include "engine/draw/Values.h"
#include "engine/scene/SwitchedOn.h"

namespace engine
{
// After the late steps of each frame, when the cameras have reached their places for this frame. Interface objects that
// follow something in the world are placed now.
struct CamerasMovedEvent : Event<CamerasMovedEvent>
{
};

class Billboard;
class Camera;
class CameraBrain;
class VirtualCamera;
class WorldRenderer;

class World : public EnginePart, public IDrawn
{
  public:
    World();
    ~World() override;

    // Values that hold for all renderers.
    Values& Globals() { return _globals; }

    const std::vector<Ref<Camera>>& Cameras();
    const std::vector<Ref<VirtualCamera>>& VirtualCameras();

    // How billboards stand now.
    Quat ViewRotation() const { return _viewRotation; }

    void Add(Camera& camera);
    void Add(VirtualCamera& camera);
    void Add(CameraBrain& brain);
    void Add(Billboard& billboard);
    void Add(WorldRenderer& renderer);

    // A number for a renderer or billboard; older ones have lower numbers.
    std::uint32_t NextNumber() { return ++_lastNumber; }

    void OnStep(Step step) override;
    void Draw(DrawList& list) override;

    // What a camera sees, in a part of the screen. Cameras of the kind Overlay that are in no stack show nothing else.
    void Draw(const Camera& camera, const Rect& pixels, DrawList& list);

  private:
    struct Entry;

    void TurnBillboards();

    Values _globals;
    Quat _viewRotation;
    SwitchedOn<Camera> _cameras;
    SwitchedOn<VirtualCamera> _virtualCameras;
    SwitchedOn<CameraBrain> _brains;
    SwitchedOn<Billboard> _billboards;
    SwitchedOn<WorldRenderer> _renderers;
    std::vector<Entry> _order; // of the camera that is being drawn
    std::uint32_t _lastNumber = 0;
};
} // namespace engine
