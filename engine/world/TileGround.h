#pragma once
// The ground of a battle, drawn with signs, from north to south; each is a square of one unit. Its middle lies on its
// object.
//
//     { "type": "TileGround", "rows": ["~~.~~", "~^.^~", "~^..~"], "tiles": {
//         ".": { "pictures": "ground-path" },
//         "^": { "pictures": "ground-stone", "height": 0.25, "side": "#5b6494" } } }
//
// Signs without a tile leave a hole. Of the pictures of a tile, that with the names of the sides is taken on which the
// same tile goes on: "ns" on a straight path, "new", "e"; "alone" without any, and "any" for what is missing. "corner"
// is put where two sides go on and the tile between them doesn't; it is drawn for the upper right.
#include "engine/world/WorldShapes.h"

namespace engine
{
struct GroundTile
{
    RECORD(GroundTile)
    std::shared_ptr<const Atlas> pictures;
    std::vector<Color> colors; // below the picture, in turn as on a chessboard
    float height = 0;          // above the lowest ground
    Color side{0.4f, 0.4f, 0.4f, 1};
};

class TileGround : public WorldRenderer
{
    REFLECTED(TileGround)
  public:
    void OnEnabled() override;
    Bounds WorldBounds() const override;
    void Draw(WorldPen& pen, const Tint& tint) const override;

  protected:
    void SetSign(Int2 place, char sign); // from the middle, to the east and north; seen when it is enabled

  private:
    struct Face
    {
        Vec3 corners[4]; // lower left, upper left, upper right, lower right
        Color top, bottom;
        const Sprite* sprite = nullptr;
        Vec3 out; // of a side that is only seen from there
    };

    const GroundTile* TileAt(int column, int row) const;
    float HeightAt(int column, int row) const;
    void AddTiles(float height);
    void AddTile(int column, int row);
    void AddTop(const GroundTile& tile, int column, int row, Vec3 southWest);
    void AddShade(Vec3 from, Vec3 to, Vec3 inwards);

    std::vector<std::string> _rows;
    std::map<std::string, GroundTile> _tiles; // by sign
    float _shade = 0.3f;                      // how dark it is beside higher tiles
    std::vector<Face> _faces;                 // in its object's own space, lowest and farthest first
};
} // namespace engine
