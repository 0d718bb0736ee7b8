#pragma once
// The ground of a battle, drawn with signs, from north to south; each sign is a square of one unit. The ground's middle
// lies on its object.
//
//     { "type": "TileGround", "rows": ["~~.~~", "~^.^~", "~^..~"], "tiles": {
//         ".": { "pictures": "ground-path" },
//         "^": { "pictures": "ground-stone", "height": 0.25, "side": "#5b6494" } } }
//
// Signs without a tile leave a hole. A tile shows the picture that is named after the sides on which the same tile goes
// on: "ns" on a straight path, "new", "e"; "alone" without any, and "any" for what is missing. "corner" is put where
// two sides go on and the tile between them doesn't; it is drawn for the upper right.
// Tiles with the same "kind" go on in each other: a road on a bridge.
//
// Things that stand on the ground have signs, too: such a sign puts "any" of some templates "on" the tile of another
// sign, neither quite in its middle nor quite as large as its neighbours, unless it is "exact".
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
    std::string kind;          // none: the tile goes on only in itself
    std::vector<Color> colors; // below the picture, in turn as on a chessboard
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
    char* SignAt(Int2 place);                                   // nothing outside; change it before OnEnabled
    SceneObject* Put(const Share<Template>& thing, Vec2 place); // on the ground

  private:
    struct Face
    {
        Vec3 corners[4]; // lower left, upper left, upper right, lower right
        Color top, bottom;
        const Sprite* sprite = nullptr;
        Vec3 out; // where a side is seen from; zero for others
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
