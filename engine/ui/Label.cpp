#include "engine/ui/Label.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Engine.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include <cmath>

namespace engine
{
REFLECT(CornerColors, void, Field(topLeft), Field(topRight), Field(bottomLeft), Field(bottomRight))
REFLECT(Label, Graphic, Prop(Text, "text"), Field(_plain), Field(_font), Field(_material), Field(_sprites),
        Field(_size), Field(_styles), Field(_wraps), Field(_overflow), Field(_alignment), Field(_autoSize),
        Field(_minimumFontSize), Field(_maximumFontSize), Field(_narrowing), Field(_closing), Field(_letterSpacing),
        Field(_wordSpacing), Field(_lineSpacing), Field(_paragraphSpacing), Field(_margins), Field(_colorGradient),
        Field(_shownPage))

void Label::SetSpacing(float letters, float words, float lines, float paragraphs)
{
    _letterSpacing = letters;
    _wordSpacing = words;
    _lineSpacing = lines;
    _paragraphSpacing = paragraphs;
    LayoutChanged(Host());
}

TextSettings Label::Settings() const
{
    return {.size = _size,
            .styles = _styles,
            .wraps = _wraps,
            .overflow = _overflow,
            .alignment = _alignment,
            .markup = _plain ? Markup::Show : Markup::Read,
            .autoSize = _autoSize,
            .minimumSize = _minimumFontSize,
            .maximumSize = _maximumFontSize,
            .narrowing = _narrowing,
            .closing = _closing,
            .letterSpacing = _letterSpacing,
            .wordSpacing = _wordSpacing,
            .lineSpacing = _lineSpacing,
            .paragraphSpacing = _paragraphSpacing};
}

TextLayout::Source Label::Source() const
{
    return {_text, _font ? _font : Engine::Current()->Part<Glyphs>().DefaultFont(), _sprites};
}

Rect Label::Room() const
{
    return Shrink(Host()->LocalRect(), _margins);
}

const TextLayout& Label::Layout() const
{
    _layout.Set(Source(), Settings(), Room());
    return _layout;
}

Vec2 Label::PreferredSize() const
{
    const Vec2 margins{_margins.left + _margins.right, _margins.top + _margins.bottom};
    if (_text.empty()) return margins;
    const TextSettings settings = Settings();
    const float width = _layout.Measure(Source(), settings, 1e9f).x;
    const float room = Room().width;
    // A label without a width yet may be as wide as it likes.
    const float height = _layout.Measure(Source(), settings, _wraps && room > 0 ? room : 1e9f).y;
    return Vec2{std::ceil(width), std::ceil(height)} + margins;
}

Color Label::ColorOf(std::size_t letter, float opacity) const
{
    const Color color = _layout.RunOf(letter).color.value_or(_color.WithOpacity(1));
    return color.WithOpacity(color.a * _color.a * opacity);
}

// Returns the rectangle around all letters, with room for their outlines and shadows.
Rect Label::OuterRect() const
{
    const TextLine& first = _layout.Lines().front();
    Vec2 min{first.left, first.baseline}, max = min;
    float size = _layout.Size();
    for (const TextLine& line : _layout.Lines())
    {
        min = {std::min(min.x, line.left), std::min(min.y, line.baseline)};
        max = {std::max(max.x, line.right), std::max(max.y, line.baseline)};
        size = std::max(size, line.ascender);
    }
    return {min.x - 2 * size, min.y - 2 * size, max.x - min.x + 4 * size, max.y - min.y + 4 * size};
}

void Label::Draw(const DrawContext& context) const
{
    if (_text.empty()) return;
    Layout();
    if (context.IsHidden(OuterRect())) return;
    if (_material)
        for (const EdgeEffect* effect : {&_material->Effects().shadow, &_material->Effects().outline})
            if (!effect->color.colors.empty()) DrawGlyphs(context, effect);
    DrawStripes(context);
    DrawGlyphs(context, nullptr);
}

void Label::DrawGlyphs(const DrawContext& context, const EdgeEffect* effect) const
{
    auto& glyphs = Engine::Current()->Part<Glyphs>();
    const Matrix& to = context.toPixels;
    const float scale = Length(Vec2{to.x.x, to.x.y});
    const bool isUpright = to.x.y == 0 && to.y.x == 0 && to.x.x > 0 && to.y.y > 0;
    for (const TextLayout::Placed& placed : _layout.Glyphs())
    {
        if (_layout.Letters()[placed.letter].page != _shownPage) continue;
        Color color = ColorOf(placed.letter, context.opacity);
        if (color.a <= 0) continue;
        const float size = placed.size * scale; // in pixels
        Vec2 pen = context.ToPixels({placed.x, placed.y});
        Glyphs::Look look{.pixels = Glyphs::PixelsFor(size), .isSlanted = Has(_styles, FontStyles::Italic)};
        if (effect)
        {
            if (placed.sprite) continue;
            look.isOutline = true;
            look.width = effect->width / 100 * size;
            look.soft = effect->soft / 100 * size;
            pen += effect->offset * (size / 100);
            const Color shade = effect->color.At(0);
            color = shade.WithOpacity(shade.a * color.a);
        }

        TextureId texture;
        Rect place, uv; // the place from the pen, in pixels
        if (placed.sprite)
        {
            texture = placed.sprite->Texture();
            uv = placed.sprite->OuterUv();
            const Edges padding = placed.sprite->Padding() * (size / placed.sprite->Size().y);
            place = Shrink({0, 0, placed.width * scale, size}, padding);
            color = Color{}.WithOpacity(color.a);
        }
        else
        {
            const GlyphPicture& picture = glyphs.Paint(placed.glyph, look);
            if (picture.width == 0) continue;
            texture = picture.region.texture;
            uv = picture.region.uv;
            place = {picture.left, picture.bottom, picture.width, picture.height};
            if (picture.isColored) color = Color{}.WithOpacity(color.a);
            const float stretch = size / static_cast<float>(look.pixels);
            if (isUpright && std::abs(stretch - 1) < 0.03f && _layout.Narrowing() == 1)
                pen = {std::round(pen.x), std::round(pen.y)}; // letters are sharpest on whole pixels
            else
                place = {place.x * stretch * _layout.Narrowing(), place.y * stretch,
                         place.width * stretch * _layout.Narrowing(), place.height * stretch};
        }

        Color corners[4] = {color, color, color, color}; // from the lower left, around
        if (_colorGradient && !effect && !placed.sprite)
        {
            corners[0] = color * _colorGradient->bottomLeft;
            corners[1] = color * _colorGradient->topLeft;
            corners[2] = color * _colorGradient->topRight;
            corners[3] = color * _colorGradient->bottomRight;
        }
        const Vec2 right = isUpright ? Vec2{1, 0} : Vec2{to.x.x, to.x.y} / scale;
        const Vec2 up = isUpright ? Vec2{0, 1} : Vec2{to.y.x, to.y.y} / scale;
        const auto at = [&](float x, float y) { return pen + right * x + up * y; };
        context.list.AddQuad(texture, Blend::Normal,
                             {{at(place.x, place.y), corners[0], uv.Min()},
                              {at(place.x, place.Top()), corners[1], {uv.x, uv.Top()}},
                              {at(place.Right(), place.Top()), corners[2], {uv.Right(), uv.Top()}},
                              {at(place.Right(), place.y), corners[3], {uv.Right(), uv.y}}});
    }
}

// Draws underlines, and the other stripes along letters: highlights and strikethrough.
void Label::DrawStripes(const DrawContext& context) const
{
    const auto& letters = _layout.Letters();
    for (std::size_t i = 0; i < letters.size(); i++)
    {
        const TextLetter& letter = letters[i];
        if (!letter.isShown || letter.page != _shownPage || letter.left == letter.right) continue;
        const TextLine& line = _layout.Lines()[static_cast<std::size_t>(letter.line)];
        const float size = _layout.Size();
        const float pixel = 1 / Length(Vec2{context.toPixels.y.x, context.toPixels.y.y});
        const auto add = [&](float bottom, float top, const Color& color) {
            bottom = std::min(bottom, top - pixel); // a thinner stripe could fall between two rows of pixels
            const auto at = [&](float x, float y) { return Vertex{context.ToPixels({x, y}), color, {}}; };
            context.list.AddQuad(
                0, Blend::Normal,
                {at(letter.left, bottom), at(letter.left, top), at(letter.right, top), at(letter.right, bottom)});
        };
        const Color color = ColorOf(i, context.opacity);
        if (Has(_styles, FontStyles::Highlight) || (i >= _marked.first && i < _marked.second))
            add(letter.bottom, letter.top, {1, 0.9f, 0.2f, 0.35f * color.a});
        if (Has(_styles, FontStyles::Underline) || _layout.RunOf(i).isUnderlined)
            add(line.baseline - size * 0.14f, line.baseline - size * 0.08f, color);
        if (Has(_styles, FontStyles::Strikethrough))
            add(line.baseline + size * 0.24f, line.baseline + size * 0.3f, color);
    }
}

void Label::FadeColor(const Color& target, float seconds, bool withOpacity)
{
    Fade(withOpacity ? target : target.WithOpacity(_color.a), seconds, ++_fadeNumber).Forget();
}

Task<> Label::Fade(Color target, float seconds, int number)
{
    const Color start = _color;
    for (float time = 0; time < seconds; time += static_cast<float>(MainLoop::UnscaledFrameTime()))
    {
        _color = Lerp(start, target, time / seconds);
        co_await NextFrame();
        if (number != _fadeNumber) co_return;
    }
    _color = target;
}
} // namespace engine
