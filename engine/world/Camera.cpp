#include "engine/world/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/world/World.h"
#include <algorithm>
#include <cmath>

namespace engine
{
using CameraKind = Camera::Kind;
REFLECT_ENUM(CameraKind, Base, Overlay)
REFLECT(Lens, void, Field(fieldOfView), Field(leastHeight), Field(nearest), Field(farthest))
REFLECT(Camera, Component, Field(_kind), Field(_stack), Field(_lens), Field(_layerMask), Field(_background),
        Field(_canvas))

Lens Lens::Between(const Lens& from, const Lens& to, float share)
{
    return {Lerp(from.fieldOfView, to.fieldOfView, share), Lerp(from.leastHeight, to.leastHeight, share),
            Lerp(from.nearest, to.nearest, share), Lerp(from.farthest, to.farthest, share)};
}

Vec3 Lens::WayThrough(Vec2 pixels, Vec2 screen) const
{
    const Vec2 across = (pixels - screen / 2) / ScaleOn(screen);
    return {across.x, across.y, 1};
}

float Lens::ScaleOn(Vec2 screen) const
{
    const auto fit = [](float pixels, float degrees) {
        return pixels / 2 / std::tan(ToRadians(std::clamp(degrees, 1.0f, 170.0f)) / 2);
    };
    return std::min(fit(std::min(screen.x, screen.y), fieldOfView), fit(screen.y, leastHeight));
}

static Vec2 ScreenSize()
{
    const Vec2 size = Engine::Current()->Part<Screen>().Size();
    return {std::max(size.x, 1.0f), std::max(size.y, 1.0f)};
}

Camera* Camera::Main()
{
    for (const auto& camera : Engine::Current()->Part<World>().Cameras())
        if (camera->Host()->Tag() == "MainCamera") return camera.Get();
    return nullptr;
}

void Camera::OnEnabled()
{
    Engine::Current()->Part<World>().Add(*this);
}

Projection Camera::GetProjection() const
{
    const Vec2 size = ScreenSize();
    return {Matrix::From(Host()->Position(), Host()->Rotation(), {1, 1, 1}).Inverse(), _lens.ScaleOn(size), size / 2,
            std::max(_lens.nearest, 0.001f)};
}

Vec3 Camera::ToScreen(Vec3 world) const
{
    if (const Canvas* canvas = _canvas.Get())
    {
        const Vec2 pixels = canvas->ToScreen(world);
        return {pixels.x, pixels.y, world.z - Host()->Position().z};
    }
    return GetProjection().ToScreen(world);
}

Vec3 Camera::FromScreen(Vec3 pixels) const
{
    if (const Canvas* canvas = _canvas.Get()) return canvas->FromScreen({pixels.x, pixels.y});
    return Host()->Position() + Host()->Rotation() * _lens.WayThrough({pixels.x, pixels.y}, ScreenSize()) * pixels.z;
}

Vec3 Camera::ToViewport(Vec3 world) const
{
    const Vec2 size = ScreenSize();
    const Vec3 pixels = ToScreen(world);
    return {pixels.x / size.x, pixels.y / size.y, pixels.z};
}

Vec3 Camera::FromViewport(Vec3 share) const
{
    const Vec2 size = ScreenSize();
    return FromScreen({share.x * size.x, share.y * size.y, share.z});
}

Ray Camera::RayThrough(Vec2 pixels) const
{
    const Vec3 place = FromScreen({pixels.x, pixels.y, 1});
    if (IsOfInterface()) return {{place.x, place.y, Host()->Position().z}, {0, 0, 1}};
    return {Host()->Position(), Normalized(place - Host()->Position())};
}

std::array<Plane, 6> Camera::Frustum() const
{
    const Projection projection = GetProjection();
    const Quat rotation = Host()->Rotation();
    const Vec3 position = Host()->Position();
    const Vec2 slope = projection.middle / projection.scale;
    const auto plane = [&](Vec3 normal, float distance) {
        const Vec3 inwards = rotation * Normalized(normal);
        return Plane::Through(position + rotation * Vec3{0, 0, distance}, inwards);
    };
    return {plane({1, 0, slope.x}, 0),  plane({-1, 0, slope.x}, 0),           plane({0, 1, slope.y}, 0),
            plane({0, -1, slope.y}, 0), plane({0, 0, 1}, projection.nearest), plane({0, 0, -1}, _lens.farthest)};
}
} // namespace engine
