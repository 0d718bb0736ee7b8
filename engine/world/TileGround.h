#pragma once
// The ground of a battle, drawn with signs (characters) in rows from north to south; each sign is a square of one unit.
// The ground is centred on its object.
//
//     { "type": "TileGround", "rows": ["~~.~~", "~^.^~", "~^..~"], "tiles": {
//         ".": { "pictures": "ground-path" },
//         "^": { "pictures": "ground-stone", "height": 0.25, "side": "#5b6494" } } }
//
// Signs without a tile leave a hole. A tile shows the picture named after the sides on which its neighbour is the same
// tile: "ns" on a straight path, "new", "e"; "alone" without any, and "any" as the fallback. "corner" is added where
// the tile continues on two sides but not diagonally between them; it is drawn for the upper right.
// Tiles with the same "kind" connect to each other, such as a road and a bridge.
//
// Things that stand on the ground have signs, too: such a sign puts "any" one of several templates "on" the tile of
// another sign, slightly varied in place and size unless it is "exact".
//
//     "things": { "t": { "on": "~", "any": ["prop-tree", "prop-pine"] },
//                 "h": { "on": "~", "any": ["prop-hut"], "exact": true } }
#include "engine/assets/Template.h"
#include "engine/world/WorldShapes.h"

namespace engine
{
struct GroundTile
{
    RECORD(GroundTile)
    std::shared_ptr<const Atlas> pictures;
    Color tint;                // of the pictures
    std::string kind;          // if empty, the tile connects only to itself
    std::vector<Color> colors; // below the picture, alternating as on a chessboard
    float height = 0;          // above the lowest ground
    Color side{0.4f, 0.4f, 0.4f, 1};
};

struct GroundThing
{
    RECORD(GroundThing)
    std::string on;
    std::vector<Share<Template>> any;
    bool exact = false;
};

class TileGround : public WorldRenderer
{
    REFLECTED(TileGround)
  public:
    void OnEnabled() override;
    Bounds WorldBounds() const override;
    void Draw(WorldPen& pen, const Tint& tint) const override;

  protected:
    // Places are counted from the middle, to the east and north.
    char* SignAt(Int2 place);                                   // null outside the ground; change it before OnEnabled
    SceneObject* Put(const Share<Template>& thing, Vec2 place); // on the ground

  private:
    struct Face
    {
        Vec3 corners[4]; // lower left, upper left, upper right, lower right
        Color top, bottom;
        const Sprite* sprite = nullptr;
        Vec3 out; // the outward normal of a side; zero for others
    };

    void PutThings();
    const GroundTile* TileAt(int column, int row) const;
    float HeightAt(int column, int row) const;
    void AddTiles(float height);
    void AddTile(int column, int row);
    void AddTop(const GroundTile& tile, int column, int row, Vec3 southWest);
    void AddShade(Vec3 from, Vec3 to, Vec3 inwards);

    std::vector<std::string> _rows;
    std::map<std::string, GroundTile> _tiles;   // by sign
    std::map<std::string, GroundThing> _things; // by sign
    float _shade = 0.3f;                        // how dark the ground is beside higher tiles
    std::vector<Face> _faces;                   // in its object's own space, lowest and farthest first
};
} // namespace engine
