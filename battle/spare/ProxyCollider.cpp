#include "battle/spare/ProxyCollider.h"
#include <algorithm>

namespace battle
{
REFLECT(ProxyCollider, engine::Component)

Vec3 ProxyCollider::GetCenter() const
{
    const engine::Collider* own = Collider();
    return own ? own->WorldBounds().center : Host()->Position();
}

static bool Touch(const engine::Bounds& a, const engine::Bounds& b)
{
    const Vec3 apart = a.center - b.center, sizes = a.extents + b.extents;
    return std::abs(apart.x) <= sizes.x && std::abs(apart.y) <= sizes.y && std::abs(apart.z) <= sizes.z;
}

int ProxyCollider::CheckOverlap()
{
    _found.clear();
    const engine::Collider* own = Collider();
    if (!own) return 0;
    engine::Bounds bounds = own->WorldBounds();
    const bool isBox = _shape == ProxyColliderShapes::Box;
    const float radius = isBox ? Length(bounds.extents) : bounds.extents.x;
    bounds.extents = bounds.extents * 0.5f; // only the collider's inner half touches boxes
    auto& picking = engine::Engine::Current()->Part<engine::Picking>();
    for (const engine::Hit& hit : picking.Sweep({bounds.center, {0, 1, 0}}, radius, 0, engine::Layers::All))
        if (hit.collider.Get() != own && (!isBox || Touch(bounds, hit.collider->WorldBounds())))
            _found.push_back(hit.collider);
    return static_cast<int>(_found.size());
}

void ProxyCollider::Enter(engine::Collider& other)
{
    const bool isHeeded = (_mask & engine::Layers::Bit(other.Host()->Layer())) != 0;
    if (!isHeeded || std::ranges::find(_overlaps, Ref(&other)) != _overlaps.end()) return;
    _overlaps.emplace_back(&other);
    OnColliderEnter(other);
}

void ProxyCollider::Exit(std::size_t index)
{
    const Ref<engine::Collider> other = _overlaps[index];
    _overlaps.erase(_overlaps.begin() + static_cast<std::ptrdiff_t>(index));
    if (other) OnColliderExit(*other.Get());
}

void ProxyCollider::RecollectTargets()
{
    if (!Collider()) return;
    _overlaps.clear();
    CheckOverlap();
    for (const auto& other : std::vector(_found))
        if (other) Enter(*other.Get());
}

void ProxyCollider::ReleaseCollider(engine::Collider& other)
{
    const auto found = std::ranges::find(_overlaps, Ref(&other));
    if (found != _overlaps.end()) Exit(static_cast<std::size_t>(found - _overlaps.begin()));
}

void ProxyCollider::OnFrame()
{
    CheckOverlap();
    const std::vector now = _found; // a listener may check again, which changes _found
    for (std::size_t i = _overlaps.size(); i-- > 0;)
        if (i < _overlaps.size() && std::ranges::find(now, _overlaps[i]) == now.end()) Exit(i);
    for (const auto& other : now)
        if (other) Enter(*other.Get());
}
} // namespace battle
