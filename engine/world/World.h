#pragma once
// Draws everything that isn't below a canvas, through the cameras: farthest first, behind the interface.
//
//     engine->Part<World>().Globals().Set(ValueId("_FakeLightColor"), color);
#include "engine/draw/Screen.h"
#include "engine/draw/Values.h"
#include "engine/scene/SwitchedOn.h"

namespace engine
{
// Fired after the late steps of each frame, when the cameras have moved to their places for this frame. Listen to it to
// place interface objects that follow something in the world.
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

    // Values that apply to all renderers in the world.
    Values& Globals() { return _globals; }

    const std::vector<Ref<Camera>>& Cameras();
    const std::vector<Ref<VirtualCamera>>& VirtualCameras();

    // Returns the current rotation of billboards.
    Quat ViewRotation() const { return _viewRotation; }

    void Add(Camera& camera);
    void Add(VirtualCamera& camera);
    void Add(CameraBrain& brain);
    void Add(Billboard& billboard);
    void Add(WorldRenderer& renderer);

    // Returns a number for a new renderer or billboard. Older ones have lower numbers.
    std::uint32_t NextNumber() { return ++_lastNumber; }

    void OnStep(Step step) override;
    void Draw(DrawList& list) override;

    // Draws what a camera sees into a part of the screen. Overlay cameras in no stack are only shown in this way.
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
    std::vector<Entry> _order; // what the current camera draws, sorted
    std::uint32_t _lastNumber = 0;
};
} // namespace engine
