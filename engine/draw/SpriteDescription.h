#pragma once
// What a sprite is made of, as read from its file (Sprite.h).
#include "ZorvikCore/Reflect.h"
#include "engine/draw/Color.h"
#include "engine/draw/Edges.h"

namespace engine
{
class Font;
class Sprite;

// Colours from top to bottom, evenly spread: "#fff #c80".
struct Gradient
{
    std::vector<Color> colors;

    Color At(float share) const;
    std::string ToText() const;
    static bool FromText(const std::string& text, Gradient& gradient);
};

// An effect along an edge: a line or a soft glow.
struct EdgeEffect
{
    RECORD(EdgeEffect)
    float width = 0;
    float soft = 0; // the number of pixels over which it fades
    Vec2 offset;
    Gradient color;
};

enum class LayerShape
{
    Box,
    Star,
    Polygon,
    Curve, // smooth through its points; a point given twice is a corner
    Line   // as a curve, but open
};

struct SpriteLayer
{
    RECORD(SpriteLayer)
    LayerShape shape = LayerShape::Box;
    std::vector<Vec2> points;
    int tips = 5;       // of a star
    float depth = 0.5f; // how near the corners between the tips are to the middle
    float radius = 0;   // of rounded corners
    Vec2 width{8, 8};   // of a line, where it begins and ends

    std::string glyph;
    std::shared_ptr<const Font> font; // if null, colour emoji
    std::shared_ptr<const Sprite> sprite;

    Edges inset;
    std::optional<Vec2> at; // the middle of an inner sprite that keeps its size, in percent
    float turn = 0;         // in degrees, counterclockwise
    float opacity = 1;
    Gradient fill; // none: a glyph or sprite keeps its own colours, a shape is empty
    EdgeEffect outline, shadow, border, glow;
    std::vector<SpriteLayer> inside; // seen only within this one
    bool mirrored = false;           // repeated on the other side of the sprite
};

struct SpriteDescription
{
    RECORD(SpriteDescription)
    Vec2 size{128, 128};
    Edges border;
    Edges spill;
    bool sharp = false;
    int first = 0; // the size at which a sharp sprite is drawn ahead; each next size is twice as large
    std::vector<SpriteLayer> layers;

    std::string key; // equal for sprites that look the same
};
} // namespace engine
