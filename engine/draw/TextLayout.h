#pragma once
// Lays out a text in a rectangle: lines, pages, and the places of letters and links. Set only does what is necessary:
// nothing if nothing has changed, and it doesn't parse and shape the text again just for another size or rectangle.
#include "engine/draw/Font.h"

namespace engine
{
// Sums of a horizontal and a vertical part: 513 is left (1) and in the middle (512).
enum class TextAlignment : int
{
    TopLeft = 257,
    Top = 258,
    TopRight = 260,
    TopJustified = 264,
    Left = 513,
    Center = 514,
    Right = 516,
    Justified = 520,
    BottomLeft = 1025,
    Bottom = 1026,
    BottomRight = 1028
};

enum class TextOverflow : int
{
    Overflow = 0,
    Ellipsis = 1,
    Masking = 2,
    Truncate = 3,
    Scroll = 4,
    Page = 5,
    Linked = 6 // overflow modes that have no implementation of their own truncate
};

// Flags, which can be combined.
enum class FontStyles : int
{
    None = 0,
    Bold = 1,
    Italic = 2,
    Underline = 4,
    LowerCase = 8,
    UpperCase = 16,
    SmallCaps = 32,
    Strikethrough = 64,
    Superscript = 128,
    Subscript = 256,
    Highlight = 512
};

constexpr bool Has(FontStyles styles, FontStyles style)
{
    return (static_cast<int>(styles) & static_cast<int>(style)) != 0;
}

struct TextSettings
{
    float size = 32;
    FontStyles styles = FontStyles::None;
    bool wraps = true;
    TextOverflow overflow = TextOverflow::Overflow;
    TextAlignment alignment = TextAlignment::TopLeft;
    Markup markup = Markup::Read;

    // Uses the largest size that fits. Before text shrinks, letters narrow and lines close up by up to these amounts.
    bool autoSize = false;
    float minimumSize = 18, maximumSize = 72;
    float narrowing = 0; // percent
    float closing = 0;   // hundredths of the size, like all spacing

    float letterSpacing = 0, wordSpacing = 0, lineSpacing = 0, paragraphSpacing = 0;

    friend bool operator==(const TextSettings&, const TextSettings&) = default;
};

struct TextLetter
{
    char32_t code = 0;
    float left = 0, right = 0, bottom = 0, top = 0; // bottom and top: descender and ascender
    int line = 0, page = 0;
    bool isShown = true; // not cut off
    bool isRightToLeft = false;
};

struct TextLine
{
    std::size_t first = 0, end = 0; // letters
    std::size_t shownEnd = 0;       // the letters from here on were cut off
    bool hasEllipsis = false;
    float width = 0, ascender = 0, descender = 0;
    float left = 0, right = 0; // around all letters, even blanks at the end
    float baseline = 0;
    int page = 0;
    bool isRightToLeft = false; // the base direction of its paragraph

    float End() const { return isRightToLeft ? left : right; } // where the text would continue
};

class TextLayout
{
  public:
    struct Source
    {
        const std::string& text;
        const Share<Font>& font;
        const Share<InlineSprites>& sprites;
    };

    void Set(const Source& source, const TextSettings& settings, const Rect& rect);

    // Returns the size of the text if it may be at most this wide.
    Vec2 Measure(const Source& source, const TextSettings& settings, float width);

    const std::vector<TextLetter>& Letters() const { return _letters; } // in the space of the rectangle
    const std::vector<TextLine>& Lines() const { return _lines; }       // at least one
    const std::vector<TextLink>& Links() const { return _marked.links; }
    const TextRun& RunOf(std::size_t letter) const { return _marked.runs[_marked.letters[letter].run]; }
    int PageCount() const { return _lines.back().page + 1; }
    float Size() const { return _size; } // the size that is used

    struct Placed
    {
        ShapedGlyph glyph;
        const Sprite* sprite = nullptr; // in place of the glyph
        std::size_t letter = 0;
        float x = 0, y = 0; // position of the pen
        float size = 0, width = 0;
    };

    const std::vector<Placed>& Glyphs() const { return _placed; }

    float Narrowing() const { return _narrow; } // horizontal scale of the glyphs

  private:
    struct Item // a letter before it is placed
    {
        float advance = 0; // share of its size
        float scale = 1;   // factor for the size, for small capitals
        std::uint32_t firstGlyph = 0, glyphCount = 0;
        std::int8_t level = 0, paragraphLevel = 0; // bidi levels: odd ones run from right to left
        const Sprite* sprite = nullptr;
    };

    void Prepare(const Source& source, const TextSettings& settings);
    void FindDirections();
    void ShapeWords(const Source& source, FontStyles styles);
    float SizeOf(std::size_t letter, float size) const;
    float WidthOf(std::size_t letter, float size, float narrow) const;
    void EndLine(std::size_t first, std::size_t end, float size, float narrow, std::vector<TextLine>& lines) const;
    bool Break(float size, float narrow, float width, std::vector<TextLine>& lines) const;
    float GapBelow(const TextLine& line, float size, float closing) const;
    Vec2 Extent(const std::vector<TextLine>& lines, float size, float closing) const;
    void ChooseSize(Vec2 room);
    void SplitPages(float height);
    void CutOff(Vec2 room);
    void Place(const Rect& rect);
    std::size_t SolidEnd(const TextLine& line) const;
    void OrderLetters(const TextLine& line);
    void PlaceLine(TextLine& line, int number, const Rect& rect);
    void AddGlyph(const ShapedGlyph& glyph, std::size_t letter, float x, float y, float size);

    // The arguments of the last Set.
    std::string _text;
    Share<Font> _font;
    Share<InlineSprites> _sprites;
    TextSettings _settings;
    Rect _rect;
    bool _isSet = false;

    MarkedText _marked;
    std::vector<Item> _items; // one for each letter
    bool _isTurned = false;   // some text runs from right to left
    std::vector<int> _order;  // the letters of the line that is being placed, from left to right
    std::vector<ShapedGlyph> _glyphs;
    std::vector<ShapedGlyph> _ellipsis;
    float _ellipsisWidth = 0;
    float _ascender = 0, _descender = 0; // shares of the size
    float _fontScale = 1;

    float _size = 0, _narrow = 1, _closing = 0;
    std::vector<TextLine> _lines, _trial;
    std::vector<TextLetter> _letters;
    std::vector<Placed> _placed;
};
} // namespace engine
