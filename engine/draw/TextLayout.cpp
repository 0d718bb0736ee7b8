#include "engine/draw/TextLayout.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Engine.h"
#include <algorithm>
#include <clocale>
#include <cwctype>
#include <fribidi/fribidi.h>
#include <numeric>

namespace engine
{
REFLECT_ENUM(TextAlignment, TopLeft, Top, TopRight, TopJustified, Left, Center, Right, Justified, BottomLeft, Bottom,
             BottomRight)
REFLECT_ENUM(TextOverflow, Overflow, Ellipsis, Masking, Truncate, Scroll, Page, Linked)
REFLECT_ENUM(FontStyles, None, Bold, Italic, Underline, LowerCase, UpperCase, SmallCaps, Strikethrough, Superscript,
             Subscript, Highlight)

namespace
{
constexpr float smallCapital = 0.8f, raisedSize = 0.6f;
constexpr float spriteHeight = 1.15f; // share of the text's size

bool IsBlank(char32_t code)
{
    return code == ' ' || code == '\t' || code == 0x200B || code == 0x3000;
}

// Whether a line may break on either side of a character, as in Chinese, which has no spaces between words.
bool IsIdeograph(char32_t code)
{
    return (code >= 0x2E80 && code < 0xA000) || (code >= 0xF900 && code < 0xFB00) ||
           (code >= 0xFF00 && code < 0xFF61) || (code >= 0x20000 && code < 0x32000);
}

// Whether French puts a space before this mark, where no line may break.
bool ClosesPhrase(char32_t code)
{
    return code == '!' || code == '?' || code == ':' || code == ';' || code == '%' || code == 0xBB; // »
}

bool OpensPhrase(char32_t code)
{
    return code == 0xAB; // «
}

bool IsDigit(char32_t code)
{
    return code >= '0' && code <= '9';
}

char32_t InCase(char32_t code, bool isUpper)
{
    static const locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    const auto wide = static_cast<wint_t>(code);
    return static_cast<char32_t>(isUpper ? towupper_l(wide, letters) : towlower_l(wide, letters));
}

// Whether a character is a bidirectional control, which changes the direction of the text around it.
bool TurnsOthers(char32_t code)
{
    return (code >= 0x202A && code <= 0x202E) || (code >= 0x2066 && code <= 0x2069);
}

bool HasFlag(TextAlignment alignment, int flags)
{
    return (static_cast<int>(alignment) & flags) != 0;
}
} // namespace

void TextLayout::Prepare(const Source& source, const TextSettings& settings)
{
    if (_font == source.font && _sprites == source.sprites && _text == source.text &&
        _settings.markup == settings.markup && _settings.styles == settings.styles)
        return;
    _isSet = false;
    _text = source.text;
    _font = source.font;
    _sprites = source.sprites;
    _settings.markup = settings.markup;
    _settings.styles = settings.styles;

    auto& glyphs = Engine::Current()->Part<engine::Glyphs>();
    ReadMarkup(source.text, settings.markup, glyphs.Styles(), _marked);
    ShapeWords(source, settings.styles);
    _fontScale = source.font->Description().scale;
    // Capital letters are centred in their line, whatever the font's metrics say.
    const float capital = glyphs.CapitalHeight(*source.font) * _fontScale;
    _descender = (source.font->Description().lineHeight - capital) / 2;
    _ascender = capital + _descender;
}

// Finds out which letters run from right to left. Players' texts have their own direction, and don't affect ours.
void TextLayout::FindDirections()
{
    const std::vector<MarkedLetter>& letters = _marked.letters;
    _isTurned = false;
    // Fast path: no letter runs from right to left if its code point is below those of Hebrew.
    if (std::ranges::none_of(letters, [](const MarkedLetter& letter) { return letter.code >= 0x590; })) return;
    std::vector<FriBidiChar> codes;
    std::vector<std::size_t> places; // the index of each letter among the codes
    for (std::size_t first = 0; first < letters.size(); first += places.size())
    {
        codes.clear();
        places.clear();
        bool isQuoted = false;
        for (std::size_t i = first; i < letters.size() && (i == first || letters[i - 1].code != '\n'); i++)
        {
            if (letters[i].isQuoted != isQuoted) codes.push_back(isQuoted ? FRIBIDI_CHAR_PDI : FRIBIDI_CHAR_FSI);
            isQuoted = letters[i].isQuoted;
            places.push_back(codes.size());
            codes.push_back(TurnsOthers(letters[i].code) ? FRIBIDI_CHAR_ZWNJ : letters[i].code);
        }
        const auto count = static_cast<FriBidiStrIndex>(codes.size());
        std::vector<FriBidiCharType> types(codes.size());
        std::vector<FriBidiBracketType> brackets(codes.size());
        std::vector<FriBidiLevel> levels(codes.size());
        FriBidiParType paragraph = FRIBIDI_PAR_ON; // initially undecided: it gets the direction of its first letter
        fribidi_get_bidi_types(codes.data(), count, types.data());
        fribidi_get_bracket_types(codes.data(), count, types.data(), brackets.data());
        if (fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &paragraph, levels.data()) <= 1)
            continue;
        _isTurned = true;
        for (std::size_t i = 0; i < places.size(); i++)
        {
            _items[first + i].level = levels[places[i]];
            _items[first + i].paragraphLevel = FRIBIDI_IS_RTL(paragraph) ? 1 : 0;
        }
    }
}

void TextLayout::ShapeWords(const Source& source, FontStyles styles)
{
    auto& glyphs = Engine::Current()->Part<engine::Glyphs>();
    const std::vector<MarkedLetter>& letters = _marked.letters;
    const bool isBold = Has(styles, FontStyles::Bold);
    _items.assign(letters.size(), {});
    FindDirections();
    _glyphs.clear();
    std::u32string word;
    for (std::size_t first = 0; first < letters.size();)
    {
        const TextRun& run = _marked.runs[letters[first].run];
        std::size_t end = first + 1;
        if (!run.sprite.empty())
        {
            Item& item = _items[first];
            item.sprite = source.sprites ? source.sprites->Find(run.sprite) : nullptr;
            if (item.sprite) item.advance = spriteHeight * item.sprite->Size().x / item.sprite->Size().y / _fontScale;
        }
        else if (letters[first].code != '\n')
        {
            const auto belongs = [&](std::size_t i) {
                const TextRun& other = _marked.runs[letters[i].run];
                return !IsBlank(letters[i].code) && letters[i].code != '\n' && other.sprite.empty() &&
                       other.isBold == run.isBold && _items[i].level == _items[first].level;
            };
            if (belongs(first))
                while (end < letters.size() && belongs(end)) end++;
            word.clear();
            for (std::size_t i = first; i < end; i++)
            {
                char32_t code = letters[i].code;
                if (Has(styles, FontStyles::LowerCase)) code = InCase(code, false);
                if (Has(styles, FontStyles::SmallCaps) && InCase(code, true) != code) _items[i].scale = smallCapital;
                if (Has(styles, FontStyles::UpperCase) || Has(styles, FontStyles::SmallCaps)) code = InCase(code, true);
                word += code;
            }
            for (const ShapedGlyph& glyph :
                 glyphs.Shape(*source.font, isBold || run.isBold, word, _items[first].level % 2 != 0))
            {
                Item& item = _items[first + glyph.letter];
                if (item.glyphCount++ == 0) item.firstGlyph = static_cast<std::uint32_t>(_glyphs.size());
                item.advance += glyph.advance;
                _glyphs.push_back(glyph);
            }
        }
        first = end;
    }
    _ellipsis = glyphs.Shape(*source.font, isBold, U"…");
    _ellipsisWidth = 0;
    for (const ShapedGlyph& glyph : _ellipsis) _ellipsisWidth += glyph.advance;
}

float TextLayout::SizeOf(std::size_t letter, float size) const
{
    const TextRun& run = _marked.runs[_marked.letters[letter].run];
    const bool isRaised =
        Has(_settings.styles, FontStyles::Superscript) || Has(_settings.styles, FontStyles::Subscript);
    return (run.size > 0 ? run.size : size) * run.scale * (isRaised ? raisedSize : 1);
}

float TextLayout::WidthOf(std::size_t letter, float size, float narrow) const
{
    const Item& item = _items[letter];
    if (item.advance == 0) return 0;
    const float spacing = _settings.letterSpacing + (IsBlank(_marked.letters[letter].code) ? _settings.wordSpacing : 0);
    return SizeOf(letter, size) * (item.advance * item.scale * _fontScale * narrow + spacing / 100);
}

// Returns where the line ends without the blanks after its last word, which take no room.
std::size_t TextLayout::SolidEnd(const TextLine& line) const
{
    std::size_t end = line.shownEnd;
    while (end > line.first && (IsBlank(_marked.letters[end - 1].code) || _marked.letters[end - 1].code == '\n')) end--;
    return end;
}

void TextLayout::EndLine(std::size_t first, std::size_t end, float size, float narrow,
                         std::vector<TextLine>& lines) const
{
    TextLine line{.first = first, .end = end, .shownEnd = end};
    const std::size_t solid = SolidEnd(line);
    float largest = first == end ? size : 0;
    for (std::size_t i = first; i < end; i++)
    {
        largest = std::max(largest, SizeOf(i, size));
        if (i < solid) line.width += WidthOf(i, size, narrow);
    }
    line.ascender = largest * _ascender;
    line.descender = largest * _descender;
    lines.push_back(line);
}

// Breaks the text into lines. True if a word had to be cut.
bool TextLayout::Break(float size, float narrow, float width, std::vector<TextLine>& lines) const
{
    lines.clear();
    bool isCut = false;
    std::size_t first = 0, possible = 0; // where the line starts, and where it could end
    std::size_t spare = 0;               // the second choice: a break between a number and its word
    float pen = 0;
    for (std::size_t i = 0; i < _items.size(); i++)
    {
        const char32_t code = _marked.letters[i].code;
        if (code == '\n')
        {
            EndLine(first, i + 1, size, narrow, lines);
            first = possible = i + 1;
            pen = 0;
            continue;
        }
        if (i > first && IsIdeograph(code)) possible = i;
        const float letter = WidthOf(i, size, narrow);
        if (!IsBlank(code) && pen + letter > width + 0.01f && i > first)
        {
            if (possible <= first) possible = spare;
            if (possible <= first)
            {
                possible = i;
                isCut = true;
            }
            EndLine(first, possible, size, narrow, lines);
            first = possible;
            i = first - 1;
            pen = 0;
            continue;
        }
        pen += letter;
        const char32_t before = i > 0 ? _marked.letters[i - 1].code : 0;
        const char32_t after = i + 1 < _items.size() ? _marked.letters[i + 1].code : 0;
        if (IsBlank(code) && !ClosesPhrase(after) && !OpensPhrase(before)) (IsDigit(before) ? spare : possible) = i + 1;
        if ((code == '-' && !IsDigit(after)) || IsIdeograph(code)) possible = i + 1;
    }
    if (first < _items.size() || _items.empty() || _marked.letters.back().code == '\n')
        EndLine(first, _items.size(), size, narrow, lines);
    return isCut;
}

float TextLayout::GapBelow(const TextLine& line, float size, float closing) const
{
    const bool endsParagraph = line.end > line.first && _marked.letters[line.end - 1].code == '\n';
    return (_settings.lineSpacing + (endsParagraph ? _settings.paragraphSpacing : 0) - closing) / 100 * size;
}

Vec2 TextLayout::Extent(const std::vector<TextLine>& lines, float size, float closing) const
{
    Vec2 extent;
    for (const TextLine& line : lines)
    {
        extent.x = std::max(extent.x, line.width);
        extent.y += line.ascender + line.descender;
        if (&line != &lines.back()) extent.y += GapBelow(line, size, closing);
    }
    return extent;
}

Vec2 TextLayout::Measure(const Source& source, const TextSettings& settings, float width)
{
    Prepare(source, settings);
    if (_settings != settings)
    {
        _settings = settings;
        _isSet = false;
    }
    const float size = settings.autoSize ? settings.maximumSize : settings.size;
    Break(size, 1, width, _trial);
    return Extent(_trial, size, 0);
}

void TextLayout::ChooseSize(Vec2 room)
{
    _size = _settings.size;
    _narrow = 1;
    _closing = 0;
    if (!_settings.autoSize) return;

    const auto fits = [&](float size, float share) {
        const float narrow = 1 - _settings.narrowing / 100 * share, closing = _settings.closing * share;
        if (Break(size, narrow, _settings.wraps ? room.x : 1e9f, _trial)) return false;
        const Vec2 extent = Extent(_trial, size, closing);
        return extent.x <= room.x + 0.01f && extent.y <= room.y + 0.01f;
    };
    _size = _settings.maximumSize;
    if (fits(_size, 0)) return;
    const bool canTighten = _settings.narrowing != 0 || _settings.closing != 0;
    if (!canTighten || !fits(_size, 1))
    {
        // Only tries whole sizes, so that labels can share glyphs.
        int low = 0, high = std::max(0, static_cast<int>(_settings.maximumSize - _settings.minimumSize) + 1);
        while (high - low > 1)
        {
            const int middle = (low + high) / 2;
            (fits(_settings.minimumSize + static_cast<float>(middle), 1) ? low : high) = middle;
        }
        _size = _settings.minimumSize + static_cast<float>(low);
    }
    if (!canTighten) return;
    float share = 0;
    while (share < 1 && !fits(_size, share)) share += 0.25f;
    _narrow = 1 - _settings.narrowing / 100 * share;
    _closing = _settings.closing * share;
}

void TextLayout::SplitPages(float height)
{
    int page = 0;
    float used = 0;
    for (TextLine& line : _lines)
    {
        const float own = line.ascender + line.descender;
        if (used > 0 && used + own > height + 0.01f)
        {
            page++;
            used = 0;
        }
        line.page = page;
        used += own + GapBelow(line, _size, _closing);
    }
}

void TextLayout::CutOff(Vec2 room)
{
    // Counts the lines that fit. The first line always stays.
    std::size_t count = 0;
    for (float used = 0; count < _lines.size(); count++)
    {
        used += _lines[count].ascender + _lines[count].descender;
        if (count > 0 && used > room.y + 0.01f) break;
        used += GapBelow(_lines[count], _size, _closing);
    }
    const bool isShortened = count < _lines.size();
    _lines.resize(count);

    for (TextLine& line : _lines)
    {
        const bool isLast = isShortened && &line == &_lines.back();
        if (line.width <= room.x + 0.01f && !isLast) continue;
        line.hasEllipsis = _settings.overflow == TextOverflow::Ellipsis;
        const float ellipsis = line.hasEllipsis ? _ellipsisWidth * _fontScale * _size * _narrow : 0;
        line.width = 0;
        line.shownEnd = line.first;
        while (line.shownEnd < line.end)
        {
            const float letter = WidthOf(line.shownEnd, _size, _narrow);
            if (line.width + letter + ellipsis > room.x + 0.01f) break;
            line.width += letter;
            line.shownEnd++;
        }
        while (line.shownEnd > line.first && WidthOf(line.shownEnd - 1, _size, _narrow) > 0 &&
               IsBlank(_marked.letters[line.shownEnd - 1].code))
            line.width -= WidthOf(--line.shownEnd, _size, _narrow);
        line.width += ellipsis;
    }
}

void TextLayout::Set(const Source& source, const TextSettings& settings, const Rect& rect)
{
    Prepare(source, settings);
    if (_isSet && _settings == settings && _rect == rect) return;
    _settings = settings;
    _rect = rect;
    _isSet = true;

    ChooseSize(rect.Size());
    Break(_size, _narrow, settings.wraps ? rect.width : 1e9f, _lines);
    if (settings.overflow == TextOverflow::Page)
        SplitPages(rect.height);
    else if (settings.overflow != TextOverflow::Overflow)
        CutOff(rect.Size());
    Place(rect);
}

void TextLayout::Place(const Rect& rect)
{
    _letters.assign(_items.size(), {.isShown = false});
    _placed.clear();
    for (std::size_t first = 0; first < _lines.size();)
    {
        // Finds the lines of this page, and their height.
        std::size_t end = first;
        float height = 0;
        for (; end < _lines.size() && _lines[end].page == _lines[first].page; end++)
            height += (end > first ? GapBelow(_lines[end - 1], _size, _closing) : 0) + _lines[end].ascender +
                      _lines[end].descender;

        float top = rect.Top();
        if (HasFlag(_settings.alignment, 1024))
            top = rect.y + height;
        else if (!HasFlag(_settings.alignment, 256))
            top = rect.y + (rect.height + height) / 2;
        for (; first < end; first++)
        {
            TextLine& line = _lines[first];
            line.baseline = top - line.ascender;
            PlaceLine(line, static_cast<int>(first), rect);
            // Letters that were cut off lie at the end of their line.
            const std::size_t next = first + 1 < _lines.size() ? _lines[first + 1].first : _items.size();
            for (std::size_t i = line.shownEnd; i < next; i++)
                _letters[i] = {.code = _marked.letters[i].code,
                               .left = line.End(),
                               .right = line.End(),
                               .bottom = line.baseline - line.descender,
                               .top = top,
                               .line = static_cast<int>(first),
                               .page = line.page,
                               .isShown = false};
            top = line.baseline - line.descender - GapBelow(line, _size, _closing);
        }
    }
}

void TextLayout::OrderLetters(const TextLine& line)
{
    _order.resize(line.shownEnd - line.first);
    std::iota(_order.begin(), _order.end(), static_cast<int>(line.first));
    if (!_isTurned) return;
    std::vector<FriBidiCharType> types(_order.size(), FRIBIDI_TYPE_ON);
    std::fill(types.begin() + static_cast<long>(SolidEnd(line) - line.first), types.end(), FRIBIDI_TYPE_WS);
    std::vector<FriBidiLevel> levels;
    for (std::size_t i = line.first; i < line.shownEnd; i++) levels.push_back(_items[i].level);
    std::ignore = fribidi_reorder_line(FRIBIDI_FLAGS_DEFAULT, types.data(), static_cast<FriBidiStrIndex>(types.size()),
                                       0, line.isRightToLeft ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR, levels.data(),
                                       nullptr, _order.data());
}

void TextLayout::PlaceLine(TextLine& line, int number, const Rect& rect)
{
    const float room = rect.width - line.width;
    line.left = rect.x;
    if (HasFlag(_settings.alignment, 2 | 32)) line.left += room / 2;
    if (HasFlag(_settings.alignment, 4)) line.left += room;
    const std::size_t solid = SolidEnd(line);
    float blank = 0; // how much wider each blank of a justified line is
    const bool endsParagraph = line.end == _items.size() || _marked.letters[line.end - 1].code == '\n';
    if (room > 0 && (HasFlag(_settings.alignment, 16) || (HasFlag(_settings.alignment, 8) && !endsParagraph)))
    {
        const auto letters = _marked.letters.begin();
        const auto blanks = std::count_if(letters + static_cast<long>(line.first), letters + static_cast<long>(solid),
                                          [](const MarkedLetter& letter) { return IsBlank(letter.code); });
        if (blanks > 0) blank = room / static_cast<float>(blanks);
    }

    float raised = 0;
    if (Has(_settings.styles, FontStyles::Superscript)) raised = 0.55f;
    if (Has(_settings.styles, FontStyles::Subscript)) raised = -0.2f;
    const auto widthOf = [&](std::size_t i) {
        return WidthOf(i, _size, _narrow) + (IsBlank(_marked.letters[i].code) ? blank : 0);
    };
    const auto addEllipsis = [&](float x) {
        const std::size_t last = line.shownEnd > line.first ? line.shownEnd - 1 : line.first;
        for (const ShapedGlyph& glyph : _ellipsis)
        {
            AddGlyph(glyph, last, x, line.baseline, _size * _fontScale);
            x += glyph.advance * _size * _fontScale * _narrow;
        }
        return x;
    };
    line.isRightToLeft = line.first < line.end && _items[line.first].paragraphLevel == 1;
    if (line.isRightToLeft)
    {
        for (std::size_t i = solid; i < line.shownEnd; i++) line.left -= widthOf(i);
        if (line.hasEllipsis) line.left = addEllipsis(line.left);
    }
    OrderLetters(line);
    float pen = line.left;
    for (const int next : _order)
    {
        const auto i = static_cast<std::size_t>(next);
        const Item& item = _items[i];
        const char32_t code = _marked.letters[i].code;
        const float size = SizeOf(i, _size), width = widthOf(i);
        const float y = line.baseline + raised * size;
        _letters[i] = {code,   pen,       pen + width, y - size * _descender, y + size * _ascender,
                       number, line.page, true,        item.level % 2 != 0};
        const float drawn = size * item.scale * _fontScale;
        float x = pen;
        for (std::uint32_t g = item.firstGlyph; g < item.firstGlyph + item.glyphCount; g++)
        {
            if (!IsBlank(code)) AddGlyph(_glyphs[g], i, x, y, drawn);
            x += _glyphs[g].advance * drawn * _narrow;
        }
        if (item.sprite)
            _placed.push_back({{},
                               item.sprite,
                               i,
                               pen,
                               y + (_ascender - _descender - spriteHeight) / 2 * size,
                               size * spriteHeight,
                               item.advance * drawn * _narrow});
        pen += width;
    }
    line.right = pen;
    if (line.hasEllipsis && !line.isRightToLeft) addEllipsis(pen);
}

void TextLayout::AddGlyph(const ShapedGlyph& glyph, std::size_t letter, float x, float y, float size)
{
    _placed.push_back({glyph, nullptr, letter, x + glyph.x * size * _narrow, y + glyph.y * size, size, 0});
}
} // namespace engine
