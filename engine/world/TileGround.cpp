#include "engine/world/TileGround.h"
#include "ZorvikCore/PcgRandom.h"
#include <algorithm>
#include <set>

namespace engine
{
REFLECT(GroundTile, void, Field(pictures), Field(tint), Field(kind), Field(colors), Field(height), Field(side))
REFLECT(GroundThing, void, Field(on), Field(any), Field(exact))
REFLECT(TileGround, WorldRenderer, Field(_rows), Field(_tiles), Field(_things), Field(_shade))

const GroundTile* TileGround::TileAt(int column, int row) const
{
    // Tiles at the edge are continued outside.
    const std::string& signs = _rows[static_cast<std::size_t>(std::clamp(row, 0, static_cast<int>(_rows.size()) - 1))];
    if (signs.empty()) return nullptr;
    const auto tile = _tiles.find(
        std::string(1, signs[static_cast<std::size_t>(std::clamp(column, 0, static_cast<int>(signs.size()) - 1))]));
    return tile == _tiles.end() ? nullptr : &tile->second;
}

float TileGround::HeightAt(int column, int row) const
{
    const GroundTile* tile = TileAt(column, row);
    return tile ? tile->height : 0;
}

char* TileGround::SignAt(Int2 place)
{
    const std::size_t row = _rows.size() / 2 - static_cast<std::size_t>(place.y);
    if (row >= _rows.size()) return nullptr;
    const std::size_t column = _rows[row].size() / 2 + static_cast<std::size_t>(place.x);
    return column < _rows[row].size() ? &_rows[row][column] : nullptr;
}

SceneObject* TileGround::Put(const Share<Template>& thing, Vec2 place)
{
    if (!thing || _rows.empty()) return nullptr;
    const float column = place.x + static_cast<float>(_rows.front().size()) / 2;
    const float row = static_cast<float>(_rows.size()) / 2 - place.y;
    SceneObject* copy = Copy(*thing->Root(), Host());
    copy->SetLocalPosition({place.x, HeightAt(static_cast<int>(column), static_cast<int>(row)), place.y});
    return copy;
}

// Puts things on the ground, and replaces their signs by those of the ground, so that nothing is put there twice.
void TileGround::PutThings()
{
    for (std::size_t row = 0; row < _rows.size(); row++)
        for (std::size_t column = 0; column < _rows[row].size(); column++)
        {
            const auto found = _things.find(std::string(1, _rows[row][column]));
            if (found == _things.end() || found->second.on.empty() || found->second.any.empty()) continue;
            const GroundThing& thing = found->second;
            _rows[row][column] = thing.on.front();
            PcgRandom chance(static_cast<int>(row * 1000 + column)); // a fixed seed, so a place always looks the same
            const auto about = [&](float middle, float away) {
                return thing.exact ? middle : middle + (static_cast<float>(chance.Sample()) * 2 - 1) * away;
            };
            const auto& any = thing.any[static_cast<std::size_t>(chance.Next(static_cast<int>(thing.any.size())))];
            const float x = static_cast<float>(column) + 0.5f - static_cast<float>(_rows.front().size()) / 2;
            const float z = static_cast<float>(_rows.size()) / 2 - 0.5f - static_cast<float>(row);
            if (SceneObject* copy = Put(any, {about(x, 0.3f), about(z, 0.3f)}))
                copy->SetLocalScale(copy->LocalScale() * about(1, 0.15f));
        }
}

void TileGround::OnEnabled()
{
    WorldRenderer::OnEnabled();
    PutThings();
    _faces.clear();
    std::set<float> heights; // in ascending order, since lower ground never hides higher ground
    for (const auto& [sign, tile] : _tiles) heights.insert(tile.height);
    for (const float height : heights) AddTiles(height);
}

void TileGround::AddTiles(float height)
{
    for (int row = 0; row < static_cast<int>(_rows.size()); row++)
        for (int column = 0; column < static_cast<int>(_rows[static_cast<std::size_t>(row)].size()); column++)
            if (const GroundTile* tile = TileAt(column, row); tile && tile->height == height) AddTile(column, row);
}

void TileGround::AddTile(int column, int row)
{
    const GroundTile& tile = *TileAt(column, row);
    const float left = static_cast<float>(column) - static_cast<float>(_rows.front().size()) / 2;
    const float north = static_cast<float>(_rows.size()) / 2 - static_cast<float>(row);
    const float height = tile.height, right = left + 1, south = north - 1;
    AddTop(tile, column, row, {left, height, south});

    // Adds a side, given from left to right as seen from outside. The north side is never visible.
    const auto side = [&](int x, int y, Vec3 from, Vec3 to, Vec3 out) {
        const float low = HeightAt(x, y);
        if (low >= height) return;
        const Vec3 down{0, low - height, 0};
        const Color lit = Lit(tile.side, out);
        _faces.push_back({{from + down, from, to, to + down}, lit, lit * Color{0.8f, 0.8f, 0.86f, 1}, nullptr, out});
    };
    const Vec3 northWest{left, height, north}, northEast{right, height, north};
    const Vec3 southWest{left, height, south}, southEast{right, height, south};
    side(column - 1, row, northWest, southWest, {-1, 0, 0});
    side(column + 1, row, southEast, northEast, {1, 0, 0});
    side(column, row + 1, southWest, southEast, {0, 0, -1});

    if (HeightAt(column, row - 1) > height) AddShade(northWest, northEast, {0, 0, -1});
    if (HeightAt(column - 1, row) > height) AddShade(southWest, northWest, {1, 0, 0});
}

void TileGround::AddTop(const GroundTile& tile, int column, int row, Vec3 southWest)
{
    const auto goesOn = [&](int x, int y) {
        const GroundTile* next = TileAt(x, y);
        return next == &tile || (next && !tile.kind.empty() && next->kind == tile.kind);
    };
    const bool north = goesOn(column, row - 1), east = goesOn(column + 1, row);
    const bool south = goesOn(column, row + 1), west = goesOn(column - 1, row);
    const auto picture = [&tile](const std::string& name) -> const Sprite* {
        if (!tile.pictures) return nullptr;
        const auto found = tile.pictures->All().find(name);
        return found == tile.pictures->All().end() ? nullptr : found->second.get();
    };
    const auto add = [&](const Color& color, const Sprite* sprite, Vec3 from, Vec3 to) { // `to` may lie to the left
        _faces.push_back({{from, {from.x, from.y, to.z}, to, {to.x, to.y, from.z}}, color, color, sprite});
    };
    if (!tile.colors.empty())
        add(tile.colors[static_cast<std::size_t>(column + row) % tile.colors.size()], nullptr, southWest,
            southWest + Vec3{1, 0, 1});
    const std::string sides =
        std::string(north ? "n" : "") + (east ? "e" : "") + (south ? "s" : "") + (west ? "w" : "");
    const Sprite* top = picture(sides.empty() ? "alone" : sides);
    if (!top) top = picture("any");
    if (top) add(tile.tint, top, southWest, southWest + Vec3{1, 0, 1});

    const Sprite* corner = picture("corner");
    if (!corner) return;
    const auto addCorner = [&](bool isOpen, int x, int z) {
        if (!isOpen || goesOn(column + x, row - z)) return;
        const Vec3 out{static_cast<float>(x) / 2, 0, static_cast<float>(z) / 2};
        const Vec3 middle = southWest + Vec3{0.5f, 0, 0.5f};
        add(tile.tint, corner, middle, middle + out);
    };
    addCorner(north && east, 1, 1);
    addCorner(south && east, 1, -1);
    addCorner(south && west, -1, -1);
    addCorner(north && west, -1, 1);
}

void TileGround::AddShade(Vec3 from, Vec3 to, Vec3 inwards)
{
    const Vec3 reach = inwards * 0.35f;
    _faces.push_back({{from + reach, from, to, to + reach}, {0.07f, 0.05f, 0.2f, _shade}, {0.07f, 0.05f, 0.2f, 0}});
}

Bounds TileGround::WorldBounds() const
{
    const float across = _rows.empty() ? 0 : static_cast<float>(_rows.front().size()) / 2;
    return {Host()->Position(), {across, 0.5f, static_cast<float>(_rows.size()) / 2}};
}

void TileGround::Draw(WorldPen& pen, const Tint& tint) const
{
    const Matrix& matrix = Host()->WorldMatrix();
    const Vec3 eye = matrix.Inverse().Point(pen.GetProjection().toCamera.Inverse().origin);
    const Projection& view = pen.GetProjection();
    const auto isFarOutside = [&](const Face& face) { // most of the ground is outside the screen
        const Vec3 corner = view.toCamera.Point(matrix.Point(face.corners[0]));
        const float size = Length(face.corners[2] - face.corners[0]) * Length(matrix.x);
        if (corner.z - size < view.nearest) return false;
        const Vec3 place = view.ToScreenFromCamera(corner);
        const float around = size * view.scale / (corner.z - size);
        return place.x + around < 0 || place.y + around < 0 || place.x - around > view.middle.x * 2 ||
               place.y - around > view.middle.y * 2;
    };
    for (const Face& face : _faces)
    {
        if (Dot(face.out, eye - face.corners[0]) < 0 || isFarOutside(face)) continue;
        const Rect uv = face.sprite ? face.sprite->OuterUv(tint.look) : Rect{};
        const Color top = face.top * tint.color, bottom = face.bottom * tint.color;
        const WorldVertex corners[4] = {{matrix.Point(face.corners[0]), bottom, uv.Min()},
                                        {matrix.Point(face.corners[1]), top, {uv.x, uv.Top()}},
                                        {matrix.Point(face.corners[2]), top, {uv.Right(), uv.Top()}},
                                        {matrix.Point(face.corners[3]), bottom, {uv.Right(), uv.y}}};
        pen.AddFace(face.sprite ? face.sprite->Texture(tint.look) : 0, Blend::Normal, corners, 4);
    }
}
} // namespace engine
