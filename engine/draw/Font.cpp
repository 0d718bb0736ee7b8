#include "engine/draw/Font.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Utf8.h"
#include "engine/draw/Shapes.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/Textures.h"
#include "engine/scene/Engine.h"
#include <algorithm>
#include <cmath>
#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <hb-ot.h>
#include <mutex>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace engine
{
REFLECT(FontDescription, void, Field(file), Field(bold), Field(scale), Field(lineHeight))
REFLECT(FontEffects, void, Field(outline), Field(shadow))

namespace
{
constexpr const char* fontFolder = "/usr/share/fonts/";
constexpr const char* textFallback = "truetype/dejavu/DejaVuSans.ttf";
constexpr const char* emojiFont = "truetype/noto/NotoColorEmoji.ttf";
constexpr float emojiScale = 0.85f; // the emoji font draws its pictures larger than letters

struct WordHash
{
    using is_transparent = void;
    std::size_t operator()(std::u32string_view word) const { return std::hash<std::u32string_view>()(word); }
};

using Words = std::unordered_map<std::u32string, std::vector<ShapedGlyph>, WordHash, std::equal_to<>>;

struct Face
{
    std::uint16_t number = 0;
    FT_Face file = nullptr;
    hb_font_t* shaper = nullptr;
    float capitalHeight = 0.7f;
    Words words[2][2]; // [thickened][from right to left]

    bool IsColored() const { return FT_HAS_COLOR(file); }
    bool Has(char32_t code) const
    {
        hb_codepoint_t glyph = 0;
        return hb_font_get_nominal_glyph(shaper, code, &glyph) != 0;
    }
};

// Whether a character belongs to the letters around it, such as a joiner, a bidirectional control or an emoji modifier.
bool IsJoined(char32_t code)
{
    return (code >= 0x200B && code <= 0x200F) || (code >= 0x202A && code <= 0x202E) ||
           (code >= 0x2060 && code <= 0x206F) || code == 0xFE0F || code == 0x20E3 ||
           (code >= 0x1F3FB && code <= 0x1F3FF) || (code >= 0xE0020 && code <= 0xE007F);
}

struct PaintedGlyph
{
    Bitmap picture;
    float left = 0, bottom = 0; // offset from the pen
};

std::u32string ToCodePoints(std::string_view text)
{
    std::u32string codes;
    while (!text.empty()) codes += TakeCodePoint(text);
    return codes;
}
} // namespace

struct Glyphs::Faces
{
    FT_Library library = nullptr;
    std::vector<std::unique_ptr<Face>> all;
    std::map<std::pair<std::string, int>, Face*> byFile;
    FcFontSet* installed = nullptr; // on this machine, best match first; loaded when a letter is missing
    std::unordered_map<std::uint64_t, GlyphPicture> pictures;
    std::mutex lock; // sprites with letters are drawn on other threads

    Faces() { FT_Init_FreeType(&library); }

    ~Faces()
    {
        for (const auto& face : all)
        {
            hb_font_destroy(face->shaper);
            FT_Done_Face(face->file);
        }
        if (installed) FcFontSetDestroy(installed);
        FT_Done_FreeType(library);
    }

    // Opens a font; `index` is its place in a file that has several. Null if it can't be read, which is logged once.
    Face* Open(const std::string& file, int index = 0)
    {
        const auto [place, isNew] = byFile.try_emplace({file, index});
        Face*& known = place->second;
        if (!isNew) return known;
        const std::string path = file.starts_with('/') ? file : fontFolder + file;
        FT_Face opened = nullptr;
        if (FT_New_Face(library, path.c_str(), index, &opened) != 0)
        {
            Logger::Error("A font can't be read", Owner::Tag10, {{"path", path}});
            return known;
        }
        auto face = std::make_unique<Face>();
        face->number = static_cast<std::uint16_t>(all.size());
        face->file = opened;
        hb_blob_t* blob = hb_blob_create_from_file(path.c_str());
        hb_face_t* shapes = hb_face_create(blob, static_cast<unsigned>(index));
        face->shaper = hb_font_create(shapes);
        hb_face_destroy(shapes);
        hb_blob_destroy(blob);
        if (!face->IsColored() && FT_Load_Char(opened, 'H', FT_LOAD_NO_SCALE) == 0)
            face->capitalHeight = static_cast<float>(opened->glyph->metrics.horiBearingY) / opened->units_per_EM;
        known = face.get();
        all.push_back(std::move(face));
        return known;
    }

    Face& Main(const Font& font, bool isBold)
    {
        const FontDescription& description = font.Description();
        Face* face = Open(isBold && !description.bold.empty() ? description.bold : description.file);
        if (!face) face = Open(textFallback);
        if (!face) throw std::runtime_error("There are no fonts");
        return *face;
    }

    // Finds an installed font that has the letter; null if none does.
    Face* FindInstalled(char32_t code)
    {
        if (!installed)
        {
            FcConfig* config = FcInitLoadConfigAndFonts();
            FcPattern* wish = FcNameParse(reinterpret_cast<const FcChar8*>("sans-serif"));
            FcConfigSubstitute(config, wish, FcMatchPattern);
            FcDefaultSubstitute(wish);
            FcResult result = FcResultNoMatch;
            installed = FcFontSort(config, wish, FcFalse, nullptr, &result);
            FcPatternDestroy(wish);
            FcConfigDestroy(config);
        }
        for (int i = 0; installed && i < installed->nfont; i++)
        {
            FcPattern* font = installed->fonts[i];
            FcCharSet* letters = nullptr;
            FcChar8* path = nullptr;
            int index = 0;
            if (FcPatternGetCharSet(font, FC_CHARSET, 0, &letters) != FcResultMatch ||
                !FcCharSetHasChar(letters, code) || FcPatternGetString(font, FC_FILE, 0, &path) != FcResultMatch ||
                FcPatternGetInteger(font, FC_INDEX, 0, &index) != FcResultMatch)
                continue;
            // The upper half of the index names a variant of the font.
            Face* face = Open(reinterpret_cast<const char*>(path), index & 0xFFFF);
            if (face && !face->IsColored() && face->Has(code)) return face;
        }
        return nullptr;
    }

    Face& For(char32_t code, char32_t next, Face& main)
    {
        const bool isColored = next == 0xFE0F || code >= 0x1F000; // text fonts have some emoji too, without colour
        if (!isColored && main.Has(code)) return main;
        Face* emoji = Open(emojiFont);
        if (isColored && emoji && emoji->Has(code)) return *emoji;
        for (Face* other : {&main, Open(textFallback), emoji})
            if (other && other->Has(code)) return *other;
        Face* other = IsJoined(code) ? nullptr : FindInstalled(code);
        return other ? *other : main;
    }

    static void Shape(const Face& face, bool isThickened, bool isRightToLeft, std::u32string_view word,
                      std::size_t first, std::size_t end, std::vector<ShapedGlyph>& glyphs)
    {
        hb_buffer_t* buffer = hb_buffer_create();
        hb_buffer_add_utf32(buffer, reinterpret_cast<const std::uint32_t*>(word.data()), static_cast<int>(word.size()),
                            static_cast<unsigned>(first), static_cast<int>(end - first));
        hb_buffer_set_direction(buffer, isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_guess_segment_properties(buffer); // guesses its script
        // Without ligatures, so that each letter can have its own colour.
        static constexpr hb_feature_t apart[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, HB_FEATURE_GLOBAL_END},
                                                 {HB_TAG('c', 'l', 'i', 'g'), 0, 0, HB_FEATURE_GLOBAL_END}};
        hb_shape(face.shaper, buffer, apart, face.IsColored() ? 0 : 2);

        unsigned count = 0;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
        const float unit =
            (face.IsColored() ? emojiScale : 1) / static_cast<float>(hb_face_get_upem(hb_font_get_face(face.shaper)));
        for (unsigned i = 0; i < count; i++)
            glyphs.push_back({face.number, isThickened && !face.IsColored(), infos[i].codepoint, infos[i].cluster,
                              static_cast<float>(places[i].x_offset) * unit,
                              static_cast<float>(places[i].y_offset) * unit,
                              static_cast<float>(places[i].x_advance) * unit});
        hb_buffer_destroy(buffer);
    }

    // Shapes a word, each letter with a font that has it.
    std::vector<ShapedGlyph> Shape(Face& main, bool isThickened, bool isRightToLeft, std::u32string_view word)
    {
        std::vector<ShapedGlyph> glyphs;
        for (std::size_t first = 0; first < word.size();)
        {
            const auto faceAt = [&](std::size_t i) -> Face& {
                return For(word[i], i + 1 < word.size() ? word[i + 1] : 0, main);
            };
            Face& face = faceAt(first);
            std::size_t end = first + 1;
            while (end < word.size() && (IsJoined(word[end]) || &faceAt(end) == &face)) end++;
            Shape(face, isThickened, isRightToLeft, word, first, end, glyphs);
            first = end;
        }
        return glyphs;
    }

    PaintedGlyph Paint(const ShapedGlyph& glyph, float pixels, bool isSlanted)
    {
        const Face& face = *all[glyph.face];
        FT_GlyphSlot slot = face.file->glyph;
        float scale = 1;
        if (face.IsColored())
        {
            FT_Select_Size(face.file, 0);
            scale = pixels * emojiScale / static_cast<float>(face.file->size->metrics.y_ppem);
            if (FT_Load_Glyph(face.file, glyph.index, FT_LOAD_COLOR) != 0) return {};
        }
        else
        {
            FT_Set_Char_Size(face.file, 0, static_cast<FT_F26Dot6>(pixels * 64), 72, 72);
            if (FT_Load_Glyph(face.file, glyph.index, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) != 0) return {};
            if (glyph.isThickened) FT_Outline_Embolden(&slot->outline, static_cast<FT_Pos>(pixels * 64 / 26));
            const FT_Matrix slant{0x10000, 0x3600, 0, 0x10000};
            if (isSlanted) FT_Outline_Transform(&slot->outline, &slant);
            if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0) return {};
        }

        const FT_Bitmap& from = slot->bitmap;
        const int width = static_cast<int>(from.width), height = static_cast<int>(from.rows);
        PaintedGlyph painted{Bitmap(width, height), static_cast<float>(slot->bitmap_left),
                             static_cast<float>(slot->bitmap_top - height)};
        for (int y = 0; y < height; y++)
        {
            const std::uint8_t* row = from.buffer + y * from.pitch;
            if (from.pixel_mode == FT_PIXEL_MODE_BGRA)
                std::copy_n(row, width * 4, reinterpret_cast<std::uint8_t*>(painted.picture.Row(y)));
            else
                for (int x = 0; x < width; x++) painted.picture.Row(y)[x] = row[x] * 0x01010101u;
        }
        if (scale != 1 && width > 0)
        {
            const auto scaled = [scale](int size) {
                return std::max(1, static_cast<int>(std::lround(static_cast<float>(size) * scale)));
            };
            painted.picture = Resized(painted.picture, scaled(width), scaled(height));
            painted.left *= scale;
        }
        // Emoji are centred on the capital letters.
        if (face.IsColored())
            painted.bottom = std::round(pixels * 0.36f - static_cast<float>(painted.picture.Height()) / 2);
        return painted;
    }
};

// Loads icons when the first text shows them, since there are hundreds.
class ShownIcons : public EnginePart
{
  public:
    const Sprite* Find(const std::string& address)
    {
        const auto [icon, isNew] = _icons.try_emplace(address);
        if (isNew) Engine::Current()->Part<Assets>().ReadShare(TypeOf<Share<Sprite>>(), &icon->second, address);
        return icon->second.get();
    }

    void OnStep(Step) override {}

  private:
    std::map<std::string, Share<Sprite>> _icons;
};

const Sprite* InlineSprites::Find(const std::string& name) const
{
    const auto found = _sprites.find(name);
    if (found == _sprites.end()) return nullptr;
    const bool isIcon = !found->second && name.starts_with("icon-");
    return isIcon ? Engine::Current()->Part<ShownIcons>().Find(name) : found->second.get();
}

Glyphs::Glyphs() : _faces(std::make_unique<Faces>()) {}
Glyphs::~Glyphs() = default;

const Share<Font>& Glyphs::DefaultFont()
{
    if (!_defaultFont) _defaultFont = Engine::Current()->Part<Assets>().LoadNow<Font>("font-text").result;
    if (!_defaultFont) _defaultFont = std::make_shared<Font>(FontDescription{.file = textFallback});
    return _defaultFont;
}

const TextStyles& Glyphs::Styles()
{
    if (!_styles) _styles = Engine::Current()->Part<Assets>().LoadNow<TextStyleSheet>("text-styles").result;
    if (!_styles) _styles = std::make_shared<TextStyleSheet>(TextStyles());
    return _styles->Styles();
}

const std::vector<ShapedGlyph>& Glyphs::Shape(const Font& font, bool isBold, std::u32string_view word,
                                              bool isRightToLeft)
{
    const std::lock_guard guard(_faces->lock);
    Face& main = _faces->Main(font, isBold);
    const bool isThickened = isBold && font.Description().bold.empty();
    Words& words = main.words[isThickened][isRightToLeft];
    if (const auto known = words.find(word); known != words.end()) return known->second;
    if (words.size() > 5000) words.clear(); // clocks and counters keep adding new ones
    return words.emplace(word, _faces->Shape(main, isThickened, isRightToLeft, word)).first->second;
}

float Glyphs::CapitalHeight(const Font& font)
{
    const std::lock_guard guard(_faces->lock);
    return _faces->Main(font, false).capitalHeight;
}

int Glyphs::PixelsFor(float size)
{
    const int step = size <= 64 ? 1 : size <= 128 ? 2 : 4;
    return std::clamp(static_cast<int>(std::lround(size / static_cast<float>(step))) * step, 4, 320);
}

const GlyphPicture& Glyphs::Paint(const ShapedGlyph& glyph, const Look& look)
{
    const auto quarters = [](float width) { return std::min<std::uint64_t>(255, std::lround(width * 4)); };
    const std::uint64_t key =
        static_cast<std::uint64_t>(glyph.index) << 44 | static_cast<std::uint64_t>(glyph.face) << 36 |
        static_cast<std::uint64_t>(look.pixels) << 20 | quarters(look.width) << 12 | quarters(look.soft) << 4 |
        (look.isOutline ? 4 : 0) | (look.isSlanted ? 2 : 0) | (glyph.isThickened ? 1 : 0);
    const auto [place, isNew] = _faces->pictures.try_emplace(key);
    GlyphPicture& picture = place->second;
    if (!isNew) return picture;

    std::unique_lock guard(_faces->lock);
    const PaintedGlyph painted = _faces->Paint(glyph, static_cast<float>(look.pixels), look.isSlanted);
    const bool isColored = !look.isOutline && _faces->all[glyph.face]->IsColored();
    guard.unlock();
    if (painted.picture.Width() == 0) return picture;
    // Adds a transparent rim, so that the glyph's edge stays smooth when it is drawn between pixels.
    const int rim = 1 + (look.isOutline ? std::max(0, static_cast<int>(std::ceil(look.width + look.soft / 2))) : 0);
    Bitmap rimmed(painted.picture.Width() + 2 * rim, painted.picture.Height() + 2 * rim);
    PutOver(rimmed, painted.picture, rim, rim);
    if (look.isOutline)
    {
        const Field field = Field::OfOpacity(rimmed);
        for (int y = 0; y < rimmed.Height(); y++)
            for (int x = 0; x < rimmed.Width(); x++)
                rimmed.Row(y)[x] = ToPixel(Color{}.WithOpacity(field.Cover(x, y, look.width, look.soft)));
    }
    const auto border = static_cast<float>(rim);
    picture = {Engine::Current()->Part<Textures>().Add(rimmed),
               painted.left - border,
               painted.bottom - border,
               static_cast<float>(rimmed.Width()),
               static_cast<float>(rimmed.Height()),
               isColored};
    return picture;
}

Bitmap Glyphs::Draw(const Font* font, const std::string& text, int width, int height)
{
    const std::u32string codes = ToCodePoints(text);
    static const Font emoji{FontDescription{.file = emojiFont}};
    std::unique_lock guard(_faces->lock);
    const auto shaped = _faces->Shape(_faces->Main(font ? *font : emoji, false), false, false, codes);
    if (shaped.empty() || width <= 0 || height <= 0) return {};

    // Draws the glyphs large, then reduces the picture to the wanted size.
    const Face& face = *_faces->all[shaped.front().face];
    const float size = face.IsColored() ? static_cast<float>(face.file->available_sizes[0].y_ppem >> 6) / emojiScale
                                        : static_cast<float>(height) * 1.5f;
    std::vector<PaintedGlyph> painted;
    float pen = 0, left = 1e9f, right = -1e9f, bottom = 1e9f, top = -1e9f;
    for (const ShapedGlyph& glyph : shaped)
    {
        PaintedGlyph& one = painted.emplace_back(_faces->Paint(glyph, size, false));
        one.left = std::round(one.left + pen + glyph.x * size);
        pen += glyph.advance * size;
        if (one.picture.Width() == 0) continue;
        left = std::min(left, one.left);
        right = std::max(right, one.left + static_cast<float>(one.picture.Width()));
        bottom = std::min(bottom, one.bottom);
        top = std::max(top, one.bottom + static_cast<float>(one.picture.Height()));
    }
    if (right <= left) return {};
    Bitmap whole(static_cast<int>(right - left), static_cast<int>(top - bottom));
    for (const PaintedGlyph& one : painted)
        PutOver(whole, one.picture, static_cast<int>(one.left - left),
                static_cast<int>(top - one.bottom) - one.picture.Height());
    guard.unlock();
    const float scale =
        std::min(static_cast<float>(width) / (right - left), static_cast<float>(height) / (top - bottom));
    return Resized(whole, std::max(1, static_cast<int>((right - left) * scale)),
                   std::max(1, static_cast<int>((top - bottom) * scale)));
}

// --- reading

const bool registered = [] {
    Assets::Register<Font>(
        "font", [](const AssetSource& source) { return std::make_shared<Font>(source.As<FontDescription>()); });
    Assets::Register<FontMaterial>("fontmaterial", [](const AssetSource& source) {
        return std::make_shared<FontMaterial>(source.As<FontEffects>());
    });
    Assets::Register<TextStyleSheet>("stylesheet", [](const AssetSource& source) {
        return std::make_shared<TextStyleSheet>(source.As<TextStyles>());
    });
    Assets::Register<InlineSprites>("inlineset", [](const AssetSource& source) {
        nlohmann::json named = source.json;
        const bool hasIcons = named.erase("icon-*") > 0;
        auto sprites = AssetSource{source.address, named, source.assets}.As<std::map<std::string, Share<Sprite>>>();
        if (hasIcons)
            for (const std::string& address : source.assets.Addresses<Sprite>())
                if (address.starts_with("icon-")) sprites.try_emplace(address);
        return std::make_shared<InlineSprites>(std::move(sprites));
    });
    return true;
}();
} // namespace engine
