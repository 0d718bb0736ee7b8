#pragma once
// Fonts by name, and their glyphs: shaped once for each word, painted once for each size.
//
//     "font-title": { "file": "opentype/dosis/Dosis-ExtraBold.otf" }           fonts.fonts.json
//     "title-outline": { "outline": { "width": 8, "color": "#2a1a4a" },        outlines.fontmaterials.json
//                        "shadow": { "width": 8, "offset": "0, -6", "color": "#0006" } }
//
// Files lie below the system's font folder. Glyphs that a font lacks, colour emoji included, come from fallback fonts,
// and finally from any font on this machine. Widths and offsets of a font material are hundredths of the text's size.
#include "engine/assets/Assets.h"
#include "engine/draw/Markup.h"
#include "engine/draw/SpriteDescription.h"
#include "engine/draw/TextureRegion.h"

namespace engine
{
struct FontDescription
{
    RECORD(FontDescription)
    std::string file;
    std::string bold; // file of the bold font; if empty, letters are thickened
    float scale = 1;  // for fonts that look smaller than others
    float lineHeight = 1.2f;
};

class Font : public Asset
{
  public:
    explicit Font(FontDescription description) : _description(std::move(description)) {}
    const FontDescription& Description() const { return _description; }

  private:
    FontDescription _description;
};

struct FontEffects
{
    RECORD(FontEffects)
    EdgeEffect outline, shadow;
};

class FontMaterial : public Asset
{
  public:
    explicit FontMaterial(FontEffects effects) : _effects(std::move(effects)) {}
    const FontEffects& Effects() const { return _effects; }

  private:
    FontEffects _effects;
};

// Named styles of rich text, at the address "text-styles".
class TextStyleSheet : public Asset
{
  public:
    explicit TextStyleSheet(TextStyles styles) : _styles(std::move(styles)) {}
    const TextStyles& Styles() const { return _styles; }

  private:
    TextStyles _styles;
};

// The pictures that <sprite name=x> can show. The entry "icon-*" stands for all sprites whose names begin with "icon-".
class InlineSprites : public Asset
{
  public:
    explicit InlineSprites(std::map<std::string, Share<Sprite>> sprites) : _sprites(std::move(sprites)) {}
    const Sprite* Find(const std::string& name) const;

  private:
    std::map<std::string, Share<Sprite>> _sprites;
};

// A glyph and its place in a word. Distances are shares of the text's size.
struct ShapedGlyph
{
    std::uint16_t face = 0;
    bool isThickened = false;
    std::uint32_t index = 0;  // number of the glyph in its font
    std::uint32_t letter = 0; // index in the word; several glyphs can make a letter, and several letters a glyph
    float x = 0, y = 0;       // offset from the pen
    float advance = 0;
};

struct GlyphPicture
{
    TextureRegion region;
    float left = 0, bottom = 0, width = 0, height = 0; // in pixels, from the pen on the line
    bool isColored = false;
};

class Glyphs : public EnginePart
{
  public:
    Glyphs();
    ~Glyphs() override;

    const Share<Font>& DefaultFont(); // "font-text", if there is such an asset
    const TextStyles& Styles();

    // Returns a word's glyphs. A word has no blanks where a line could break, and runs in one direction.
    const std::vector<ShapedGlyph>& Shape(const Font& font, bool isBold, std::u32string_view word,
                                          bool isRightToLeft = false);

    // Returns the height of a capital letter, as a share of the text's size.
    float CapitalHeight(const Font& font);

    struct Look
    {
        int pixels = 0; // the size of the text
        bool isSlanted = false;
        float width = 0, soft = 0; // of an outline, in pixels
        bool isOutline = false;    // the glyph as a white shape
    };

    const GlyphPicture& Paint(const ShapedGlyph& glyph, const Look& look);

    // Rounds a size to one of those at which glyphs are painted.
    static int PixelsFor(float size);

    // Draws a short text for a sprite, as large as fits: white, or in an emoji's colours. Can run on any thread.
    Bitmap Draw(const Font* font, const std::string& text, int width, int height);

    void OnStep(Step) override {}

  private:
    struct Faces;
    std::unique_ptr<Faces> _faces;
    Share<Font> _defaultFont;
    Share<TextStyleSheet> _styles;
};
} // namespace engine
