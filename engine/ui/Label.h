#pragma once
// A text in the interface, with tags (Markup.h), inline pictures and links.
//
//     { "type": "Label", "text": "<sprite name=gold> 1,250", "font": "font-title", "material": "outline-dark",
//       "size": 44, "alignment": "Center", "color": "#ffe9a8" }
//
// The text is laid out again when something relevant has changed, at the latest when it is drawn.
#include "engine/draw/TextLayout.h"
#include "engine/ui/Graphic.h"

namespace engine
{
struct CornerColors
{
    RECORD(CornerColors)
    Color topLeft, topRight, bottomLeft, bottomRight;
};

class Label : public Graphic
{
    REFLECTED(Label)
  public:
    const std::string& Text() const { return _text; }
    void SetText(std::string text) { SetWish(*this, _text, std::move(text)); }

    // Shows tags as they are written: for texts by players.
    bool IsPlain() const { return _plain; }
    void SetPlain(bool plain) { SetWish(*this, _plain, plain); }

    const Share<engine::Font>& Font() const { return _font; }
    void SetFont(Share<engine::Font> font) { SetWish(*this, _font, std::move(font)); }
    const Share<FontMaterial>& Material() const { return _material; }
    void SetMaterial(Share<FontMaterial> material) { _material = std::move(material); }
    const Share<InlineSprites>& Sprites() const { return _sprites; }
    void SetSprites(Share<InlineSprites> sprites) { SetWish(*this, _sprites, std::move(sprites)); }

    float Size() const { return _size; }
    void SetSize(float size) { SetWish(*this, _size, size); }
    void SetStyles(FontStyles styles) { SetWish(*this, _styles, styles); }
    bool Wraps() const { return _wraps; }
    void SetWraps(bool wraps) { SetWish(*this, _wraps, wraps); }
    TextOverflow Overflow() const { return _overflow; }
    void SetOverflow(TextOverflow overflow) { _overflow = overflow; }
    TextAlignment Alignment() const { return _alignment; }
    void SetAlignment(TextAlignment alignment) { _alignment = alignment; }

    // Uses the largest size at which the text fits. Before it shrinks, letters may narrow, by a percentage, and lines
    // close up, by hundredths of the size.
    bool AutoSize() const { return _autoSize; }
    void SetAutoSize(bool autoSize) { _autoSize = autoSize; }
    float MinimumFontSize() const { return _minimumFontSize; }
    void SetMinimumFontSize(float size) { _minimumFontSize = size; }
    float MaximumFontSize() const { return _maximumFontSize; }
    void SetMaximumFontSize(float size) { _maximumFontSize = size; }
    void SetNarrowing(float percent) { _narrowing = percent; }
    void SetClosing(float hundredths) { _closing = hundredths; }

    // All in hundredths of the text's size.
    void SetSpacing(float letters, float words, float lines, float paragraphs);

    const Edges& Margins() const { return _margins; }
    void SetMargins(const Edges& margins) { SetWish(*this, _margins, margins); }
    const std::optional<CornerColors>& ColorGradient() const { return _colorGradient; } // of each letter
    void SetColorGradient(std::optional<CornerColors> colors) { _colorGradient = colors; }

    // With TextOverflow::Page, the page that is shown, from 0.
    int ShownPage() const { return _shownPage; }
    void SetShownPage(int page) { _shownPage = page; }
    int PageCount() const { return Layout().PageCount(); }

    // Returns the letters, lines and links, up to date, in the object's own space.
    const TextLayout& Layout() const;

    Vec2 PreferredSize() const override; // its height depends on the current width
    void Draw(const DrawContext& context) const override;

    // Highlights the letters from `first` to before `end`.
    void Mark(std::size_t first, std::size_t end) { _marked = {first, end}; }

    // Fades to a colour, in real time. A later fade replaces this one.
    void FadeColor(const Color& target, float seconds, bool withOpacity);

  private:
    TextSettings Settings() const;
    TextLayout::Source Source() const;
    Rect Room() const;
    Rect OuterRect() const;
    void DrawGlyphs(const DrawContext& context, const EdgeEffect* effect) const;
    void DrawStripes(const DrawContext& context) const;
    Color ColorOf(std::size_t letter, float opacity) const;
    Task<> Fade(Color target, float seconds, int number);

    std::string _text;
    bool _plain = false;
    Share<engine::Font> _font;
    Share<FontMaterial> _material;
    Share<InlineSprites> _sprites;
    float _size = 32;
    FontStyles _styles = FontStyles::None;
    bool _wraps = true;
    TextOverflow _overflow = TextOverflow::Overflow;
    TextAlignment _alignment = TextAlignment::TopLeft;
    bool _autoSize = false;
    float _minimumFontSize = 18, _maximumFontSize = 72, _narrowing = 0, _closing = 0;
    float _letterSpacing = 0, _wordSpacing = 0, _lineSpacing = 0, _paragraphSpacing = 0;
    Edges _margins;
    std::optional<CornerColors> _colorGradient;
    int _shownPage = 0;

    std::pair<std::size_t, std::size_t> _marked; // highlighted letters

    mutable TextLayout _layout;
    int _fadeNumber = 0; // of the latest fade
};
} // namespace engine
