#include "engine/world/WorldShapes.h"

namespace engine
{
// A mesh of triangles, given by a template or by code.
class WorldMesh : public WorldRenderer
{
    REFLECTED(WorldMesh)
  public:
    // `points` are in the object's own space, `uvs` in shares of the sprite.
    void SetMesh(std::vector<Vec3> points, std::vector<int> triangles, std::vector<Vec2> uvs = {});

    Bounds WorldBounds() const override;
    void Draw(WorldPen& pen, const Tint& tint) const override;

  private:
    std::vector<Vec3> _points;
    std::vector<int> _triangles; // three indices each, clockwise as seen from outside
    std::vector<Vec2> _uvs;      // for each point; if empty, the mesh has a plain lit colour
    Share<Sprite> _sprite;
};

REFLECT(WorldMesh, WorldRenderer, Field(_points), Field(_triangles), Field(_uvs), Field(_sprite))

void WorldMesh::SetMesh(std::vector<Vec3> points, std::vector<int> triangles, std::vector<Vec2> uvs)
{
    _points = std::move(points);
    _triangles = std::move(triangles);
    _uvs = std::move(uvs);
}

Bounds WorldMesh::WorldBounds() const
{
    if (_points.empty()) return {Host()->Position(), {}};
    Vec3 low = _points.front(), high = low;
    for (const Vec3 point : _points)
    {
        low = {std::min(low.x, point.x), std::min(low.y, point.y), std::min(low.z, point.z)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y), std::max(high.z, point.z)};
    }
    return Bounds::Around(Host()->WorldMatrix(), (low + high) / 2, high - low);
}

void WorldMesh::Draw(WorldPen& pen, const Tint& tint) const
{
    const Matrix& matrix = Host()->WorldMatrix();
    const Sprite* sprite = Shown(_sprite);
    const Rect uv = sprite ? sprite->OuterUv(tint.look) : Rect{};
    const TextureId texture = sprite ? sprite->Texture(tint.look) : 0;
    const Vec3 eye = pen.GetProjection().toCamera.Inverse().origin;
    for (std::size_t i = 0; i + 2 < _triangles.size(); i += 3)
    {
        WorldVertex corners[3];
        for (std::size_t c = 0; c < 3; c++)
        {
            const auto index = static_cast<std::size_t>(_triangles[i + c]);
            if (index >= _points.size()) return; // a template's mistake
            corners[c] = {matrix.Point(_points[index]), tint.color, {}};
            if (index < _uvs.size())
                corners[c].uv = {uv.x + uv.width * _uvs[index].x, uv.y + uv.height * _uvs[index].y};
        }
        if (_uvs.empty())
        {
            const Vec3 normal =
                Normalized(Cross(corners[1].position - corners[0].position, corners[2].position - corners[0].position));
            if (Dot(eye - corners[0].position, normal) <= 0) continue;
            for (WorldVertex& corner : corners) corner.color = Lit(tint.color, normal);
        }
        pen.AddFace(texture, tint.blend, corners, 3);
    }
}
} // namespace engine
