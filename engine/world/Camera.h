#pragma once
// Cameras draw the objects of the world, and convert between places in the world and on the screen.
//
//     const Ray ray = camera->RayThrough(touch);
//     if (const auto distance = Plane().Hit(ray)) Move(ray.At(*distance));    // where the finger meets the ground
//     const Vec3 place = camera->ToViewport(hero->Position());                // (0, 0) lower left, (1, 1) upper right
//
// The z of a point on the screen is its distance from the camera.
#include "engine/draw/Color.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/world/Geometry.h"
#include <array>

namespace engine
{
struct Lens
{
    RECORD(Lens)
    float fieldOfView = 40; // in degrees, across the shorter side of the screen
    float leastHeight = 0;  // in degrees, from top to bottom: the minimum on wide screens
    float nearest = 0.3f;
    float farthest = 200;

    static Lens Between(const Lens& from, const Lens& to, float share);
    float ScaleOn(Vec2 screen) const;                // pixels per unit at a distance of one
    Vec3 WayThrough(Vec2 pixels, Vec2 screen) const; // from the camera to the point seen there at a distance of one
};

// Projects the world onto a screen, in pixels.
struct Projection
{
    Matrix toCamera; // there x points right, y up, and z away from the camera
    float scale = 1; // pixels per unit at a distance of one
    Vec2 middle;
    float nearest = 0;

    Vec3 ToScreen(Vec3 world) const { return ToScreenFromCamera(toCamera.Point(world)); }
    Vec3 ToScreenFromCamera(Vec3 p) const
    {
        const float factor = scale / (p.z == 0 ? 1e-6f : p.z);
        return {middle.x + p.x * factor, middle.y + p.y * factor, p.z};
    }
};

class Camera : public Component
{
    REFLECTED(Camera)
  public:
    enum class Kind
    {
        Base,
        Overlay // drawn over the cameras that have it in their stack
    };

    // Returns the default camera: the first enabled one with the tag "MainCamera".
    static Camera* Main();

    Kind GetKind() const { return _kind; }
    void SetKind(Kind kind) { _kind = kind; }
    std::vector<Ref<Camera>>& Stack() { return _stack; }

    const Lens& GetLens() const { return _lens; }
    void SetLens(const Lens& lens) { _lens = lens; }

    // The layers whose objects the camera draws.
    int LayerMask() const { return _layerMask; }
    void SetLayerMask(int mask) { _layerMask = mask; }
    bool Draws(int layer) const { return _layerMask & Layers::Bit(layer); }

    const Color& Background() const { return _background; }

    Vec3 ToScreen(Vec3 world) const; // in pixels from the lower left
    Vec3 FromScreen(Vec3 pixels) const;
    Vec3 ToViewport(Vec3 world) const;
    Vec3 FromViewport(Vec3 share) const;
    Ray RayThrough(Vec2 pixels) const;

    // Returns the planes around what the camera sees: left, right, bottom, top, near, far. Normals point inwards.
    std::array<Plane, 6> Frustum() const;

    Projection GetProjection() const;

    // Whether it is the interface's camera, which shows its whole canvas, without perspective, on any screen.
    bool IsOfInterface() const { return static_cast<bool>(_canvas); }
    void SetCanvas(Canvas* canvas) { _canvas = canvas; }

    void OnEnabled() override;

  private:
    Kind _kind = Kind::Base;
    std::vector<Ref<Camera>> _stack;
    Lens _lens;
    int _layerMask = Layers::All;
    Color _background{0, 0, 0, 0};
    Ref<Canvas> _canvas;
};
} // namespace engine
