#include "engine/world/WorldRenderer.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Canvas.h"
#include "engine/world/World.h"
#include <algorithm>
#include <cmath>

namespace engine
{
REFLECT(Billboard, Component, Field(_mirrors), Field(_hasBack))
REFLECT(WorldRenderer, Component, Field(_materials), Field(_color), Field(_order))

constexpr ValueId baseColor("_BaseColor"), fadeIn("_FadeIn"), death("_Death");
constexpr ValueId flashStrength("_FresnelStrength"), flashMaximum("_FresnelMaxStrength");
constexpr ValueId flashColor("_FresnelOuterColor");
constexpr ValueId viewFlags("_ViewFlags"), healerColor("_HealerColor");

// Returns into how many parts each side of a face is split. A face that recedes from the viewer needs several, since
// textures aren't corrected for perspective: in one piece, a circle on the ground would have a kink.
int WorldPen::PartsOf(const WorldVertex* corners) const
{
    float nearest = 1e9f, farthest = 0;
    for (int i = 0; i < 4; i++)
    {
        const float depth = std::max(corners[i].position.z, _projection.nearest);
        nearest = std::min(nearest, depth);
        farthest = std::max(farthest, depth);
    }
    return std::clamp(static_cast<int>(std::ceil((farthest / nearest - 1) * 16)), 1, 16);
}

bool WorldPen::IsSeen(const Vertex* points, int count) const
{
    Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
    for (int i = 0; i < count; i++)
    {
        low = {std::min(low.x, points[i].position.x), std::min(low.y, points[i].position.y)};
        high = {std::max(high.x, points[i].position.x), std::max(high.y, points[i].position.y)};
    }
    return high.x >= 0 && high.y >= 0 && low.x <= _projection.middle.x * 2 && low.y <= _projection.middle.y * 2;
}

void WorldPen::AddFace(TextureId texture, Blend blend, const WorldVertex* corners, int count)
{
    WorldVertex seen[4]; // in the camera's space
    for (int i = 0; i < count; i++)
        seen[i] = {_projection.toCamera.Point(corners[i].position), corners[i].color, corners[i].uv};
    const int parts = count == 4 && texture ? PartsOf(seen) : 1;
    if (parts == 1) return AddPart(texture, blend, seen, count);

    const auto between = [](const WorldVertex& from, const WorldVertex& to, float share) {
        return WorldVertex{Lerp(from.position, to.position, share), Lerp(from.color, to.color, share),
                           Lerp(from.uv, to.uv, share)};
    };
    const auto at = [&](int x, int y) {
        const float right = static_cast<float>(x) / static_cast<float>(parts);
        const float up = static_cast<float>(y) / static_cast<float>(parts);
        return between(between(seen[0], seen[3], right), between(seen[1], seen[2], right), up);
    };
    for (int y = 0; y < parts; y++)
        for (int x = 0; x < parts; x++)
        {
            const WorldVertex part[4] = {at(x, y), at(x, y + 1), at(x + 1, y + 1), at(x + 1, y)};
            AddPart(texture, blend, part, 4);
        }
}

void WorldPen::AddPart(TextureId texture, Blend blend, const WorldVertex* corners, int count)
{
    const auto isBefore = [this](const WorldVertex& corner) { return corner.position.z >= _projection.nearest; };
    const auto before = std::count_if(corners, corners + count, isBefore);
    if (before == 0) return;
    WorldVertex cut[5]; // cut by the near plane, a face can have one corner more
    if (before < count)
    {
        int cutCount = 0;
        for (int i = 0; i < count; i++)
        {
            const WorldVertex &from = corners[i], &to = corners[(i + 1) % count];
            if (isBefore(from)) cut[cutCount++] = from;
            if (isBefore(from) == isBefore(to)) continue;
            const float share = (from.position.z - _projection.nearest) / (from.position.z - to.position.z);
            cut[cutCount++] = {Lerp(from.position, to.position, share), Lerp(from.color, to.color, share),
                               Lerp(from.uv, to.uv, share)};
        }
        corners = cut;
        count = cutCount;
    }

    Vertex points[5];
    for (int i = 0; i < count; i++)
    {
        const Vec3 place = _projection.ToScreenFromCamera(corners[i].position);
        points[i] = {{place.x, place.y}, corners[i].color, corners[i].uv};
    }
    if (!IsSeen(points, count)) return;
    for (int i = 1; i + 1 < count; i += 2)
        _list.AddQuad(texture, blend, {points[0], points[i], points[i + 1], points[std::min(i + 2, count - 1)]});
}

void WorldPen::AddPicture(const Sprite* sprite, const Tint& tint, const Vec3 (&corners)[4])
{
    Vec3 places[4]; // on the screen
    float nearest = 1e9f, farthest = 0;
    for (int i = 0; i < 4; i++)
    {
        places[i] = _projection.ToScreen(corners[i]);
        nearest = std::min(nearest, places[i].z);
        farthest = std::max(farthest, places[i].z);
    }
    float scale = 1;
    if (sprite)
    {
        const Vec3 up = places[1] - places[0];
        scale = Length(Vec2{up.x, up.y}) / (sprite->Size().y - sprite->Padding().top - sprite->Padding().bottom);
    }
    const auto [texture, uv] = sprite ? sprite->Region(tint.look, scale) : TextureRegion{};
    const Vec2 uvs[4] = {uv.Min(), {uv.x, uv.Top()}, {uv.Right(), uv.Top()}, {uv.Right(), uv.y}};
    const bool isAcrossView = nearest >= _projection.nearest && farthest <= nearest * (1 + 1.0f / 16);
    const auto add = [&](const Color& color, Blend blend) {
        if (!isAcrossView)
        {
            WorldVertex vertices[4];
            for (int i = 0; i < 4; i++) vertices[i] = {corners[i], color, uvs[i]};
            return AddFace(texture, blend, vertices, 4);
        }
        Vertex points[4];
        for (int i = 0; i < 4; i++) points[i] = {{places[i].x, places[i].y}, color, uvs[i]};
        if (IsSeen(points, 4)) _list.AddQuad(texture, blend, {points[0], points[1], points[2], points[3]});
    };
    add(tint.color, tint.blend);
    if (tint.flash.a > 0) add(tint.flash, Blend::Add);
}

// --- billboards

void Billboard::OnCreated()
{
    _number = Engine::Current()->Part<World>().NextNumber();
}

void Billboard::OnEnabled()
{
    // Below a canvas, it faces the viewer anyway.
    if (!Host()->GetInParents<Canvas>()) Engine::Current()->Part<World>().Add(*this);
}

void Billboard::TurnTo(const Quat& camera)
{
    SceneObject& host = *Host();
    const Quat above = host.Parent() ? host.Parent()->Rotation() : Quat{};
    const Quat rotation = above.Inverse() * camera;
    if (rotation != host.LocalRotation()) host.SetLocalRotation(rotation);

    // If the parent looks almost straight at the camera or away from it, the picture stays as it was.
    const float right = Dot(above * Vec3{0, 0, 1}, camera * Vec3{1, 0, 0});
    const Vec3 scale = host.LocalScale();
    if (_mirrors && std::abs(right) > 0.1f && (right < 0) != (scale.x < 0))
        host.SetLocalScale({-scale.x, scale.y, scale.z});

    if (!_hasBack) return;
    const float away = Dot(above * Vec3{0, 0, 1}, Cross(camera * Vec3{1, 0, 0}, {0, 1, 0}));
    _showsBack = away > (_showsBack ? 0.6f : 0.75f); // two thresholds, so that a turning figure doesn't flicker
}

// --- renderers

void WorldRenderer::OnCreated()
{
    _number = Engine::Current()->Part<World>().NextNumber();
}

void WorldRenderer::OnEnabled()
{
    OnParentChanged();
    Engine::Current()->Part<World>().Add(*this);
}

void WorldRenderer::OnParentChanged()
{
    _billboard = Host()->GetInParents<Billboard>();
    _isOfInterface = Host()->GetInParents<Canvas>() != nullptr;
}

const Sprite* WorldRenderer::Shown(const Share<Sprite>& own) const
{
    const Material* material = _materials.empty() ? nullptr : _materials.front().get();
    return material && material->GetSprite() ? material->GetSprite().get() : own.get();
}

Tint WorldRenderer::GetTint() const
{
    Tint tint{_color};
    const Material* material = _materials.empty() ? nullptr : _materials.front().get();
    if (material)
    {
        tint.color = tint.color * material->GetColor();
        tint.blend = material->GetBlend();
        tint.look = material->IsGrey() ? Sprite::Look::Grey : Sprite::Look::Colored;
    }
    if (_block.IsEmpty() && (!material || material->GetValues().IsEmpty())) return tint;

    const auto find = [this, material](ValueId id, const Vec4& otherwise) {
        const Vec4* value = _block.Find(id);
        if (!value && material) value = material->GetValues().Find(id);
        return value ? *value : otherwise;
    };
    const auto color = [&find](ValueId id) {
        const Vec4 value = find(id, {1, 1, 1, 1});
        return Color{value.x, value.y, value.z, value.w};
    };
    const Vec4 flags = find(viewFlags, {1, 0, 0, 0});
    tint.color = tint.color * color(baseColor);
    if (flags.y > 0) tint.color = tint.color * color(healerColor);
    tint.color.a *= flags.x * (flags.z > 0 ? 0.5f : 1) * find(fadeIn, {1}).x * (1 - find(death, {0}).x);
    if (const float strength = find(flashStrength, {0}).x * find(flashMaximum, {1}).x; strength > 0)
        tint.flash = color(flashColor).WithOpacity(std::min(strength, 1.0f) * tint.color.a);
    return tint;
}
} // namespace engine
