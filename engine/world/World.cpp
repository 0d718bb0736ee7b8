#include "engine/world/World.h"
#include "engine/scene/Engine.h"
#include "engine/world/VirtualCamera.h"
#include "engine/world/WorldRenderer.h"
#include <algorithm>
#include <tuple>

namespace engine
{
struct World::Entry
{
    int order;
    float depth;  // distance along the ground
    float height; // lower places are drawn first
    std::uint32_t group;
    int layer; // within a billboard, in steps larger than rounding errors
    std::uint32_t number;
    const WorldRenderer* renderer;

    auto Rank() const { return std::tuple(order, -depth, height, group, -layer, number); }
};

World::World()
{
    Engine::Current()->Part<Screen>().Add(ScreenLayer::World, this);
}

World::~World() = default;

const std::vector<Ref<Camera>>& World::Cameras()
{
    return _cameras.Now();
}

const std::vector<Ref<VirtualCamera>>& World::VirtualCameras()
{
    return _virtualCameras.Now();
}

void World::Add(Camera& camera)
{
    _cameras.Add(camera);
}

void World::Add(VirtualCamera& camera)
{
    _virtualCameras.Add(camera);
}

void World::Add(CameraBrain& brain)
{
    _brains.Add(brain);
}

void World::Add(Billboard& billboard)
{
    _billboards.Add(billboard);
}

void World::Add(WorldRenderer& renderer)
{
    _renderers.Add(renderer);
}

void World::OnStep(Step step)
{
    if (step != Step::Cameras) return;
    for (const auto& brain : _brains.Now()) brain->MoveCamera();
    TurnBillboards();
    CamerasMovedEvent::Fire();
}

void World::TurnBillboards()
{
    const Camera* camera = nullptr; // the one that is on top
    for (const auto& one : Cameras())
        if (!one->IsOfInterface()) camera = one.Get();
    if (!camera) return;
    _viewRotation = camera->Host()->Rotation();
    for (const auto& billboard : _billboards.Now()) billboard->TurnTo(_viewRotation);
}

void World::Draw(DrawList& list)
{
    const Vec2 size = Engine::Current()->Part<Screen>().Size();
    const Rect screen{0, 0, size.x, size.y};
    for (const auto& camera : Cameras())
    {
        if (camera->GetKind() != Camera::Kind::Base) continue;
        Draw(*camera.Get(), screen, list);
        for (const auto& above : camera->Stack())
            if (above && above->IsActiveAndEnabled()) Draw(*above.Get(), screen, list);
    }
}

void World::Draw(const Camera& camera, const Rect& pixels, DrawList& list)
{
    if (camera.IsOfInterface()) return; // canvases draw themselves, last
    Projection projection = camera.GetProjection();
    const Vec2 whole = projection.middle * 2;
    projection.scale *= std::min(pixels.width, pixels.height) / std::min(whole.x, whole.y);
    projection.middle = pixels.Center();
    WorldPen pen(projection, list);
    if (const Color color = camera.Background(); color.a > 0)
    {
        const float left = pixels.x, right = pixels.Right(), bottom = pixels.y, top = pixels.Top();
        list.AddQuad(0, Blend::Normal,
                     {{{left, bottom}, color, {}},
                      {{left, top}, color, {}},
                      {{right, top}, color, {}},
                      {{right, bottom}, color, {}}});
    }

    const SceneObject& eye = *camera.Host();
    const Vec3 position = eye.Position(), forward = eye.Forward();
    const Vec3 alongGround = Cross(eye.Rotation() * Vec3{1, 0, 0}, {0, 1, 0});
    _order.clear();
    for (const auto& one : _renderers.Now())
    {
        const WorldRenderer& renderer = *one.Get();
        if (renderer._isOfInterface || !camera.Draws(renderer.Host()->Layer())) continue;
        const Billboard* billboard = renderer._billboard.Get();
        const Vec3 place = renderer.Host()->Position();
        if (Dot(place - position, forward) > camera.GetLens().farthest) continue;
        Vec3 ground = billboard ? billboard->Host()->Position() : place;
        if (!billboard && renderer.FacesViewer()) // where a plane across the view, through the object, meets the ground
            ground += alongGround * (place.y * forward.y / std::max(Dot(forward, alongGround), 0.1f) - 0.05f);
        const auto layer = static_cast<int>(std::lround(Dot(place - ground, forward) * 200));
        const bool isOnOtherSide = billboard && billboard->ShowsBack() && !renderer.HasBack();
        _order.push_back({renderer._order, Dot(ground - position, alongGround), ground.y,
                          billboard ? billboard->Number() : renderer._number, isOnOtherSide ? -layer : layer,
                          renderer._number, &renderer});
    }
    std::sort(_order.begin(), _order.end(), [](const Entry& a, const Entry& b) { return a.Rank() < b.Rank(); });
    for (const Entry& entry : _order)
        if (const Tint tint = entry.renderer->GetTint(); tint.color.a > 0) entry.renderer->Draw(pen, tint);
}
} // namespace engine
