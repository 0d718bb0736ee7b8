#include "engine/draw/Color.h"
#include "ZorvikCore/Numbers.h"
#include <array>
#include <cstdio>
#include <string_view>
#include <utility>

std::string Color::ToText() const
{
    const auto byte = [](float share) { return static_cast<unsigned>(ToInteger<std::uint8_t>(share * 255 + 0.5f)); };
    char text[10];
    std::snprintf(text, sizeof text, "#%02x%02x%02x%02x", byte(r), byte(g), byte(b), byte(a));
    return text;
}

bool Color::FromText(const std::string& text, Color& color)
{
    static constexpr std::array<std::pair<std::string_view, unsigned>, 14> names = {{{"white", 0xffffffff},
                                                                                     {"black", 0x000000ff},
                                                                                     {"red", 0xff0000ff},
                                                                                     {"green", 0x008000ff},
                                                                                     {"lime", 0x00ff00ff},
                                                                                     {"blue", 0x0000ffff},
                                                                                     {"yellow", 0xffff00ff},
                                                                                     {"orange", 0xffa500ff},
                                                                                     {"purple", 0x800080ff},
                                                                                     {"cyan", 0x00ffffff},
                                                                                     {"magenta", 0xff00ffff},
                                                                                     {"grey", 0x808080ff},
                                                                                     {"silver", 0xc0c0c0ff},
                                                                                     {"clear", 0x00000000}}};
    const auto set = [&color](unsigned rgba) {
        const auto share = [rgba](int shift) { return static_cast<float>(rgba >> shift & 0xff) / 255; };
        color = {share(24), share(16), share(8), share(0)};
        return true;
    };
    for (const auto& [name, rgba] : names)
        if (name == text) return set(rgba);

    const std::string_view digits = std::string_view(text).substr(text.starts_with('#') ? 1 : text.size());
    const bool isShort = digits.size() == 3 || digits.size() == 4;
    unsigned rgba = 0;
    for (const char digit : digits)
    {
        const auto value = std::string_view("0123456789abcdefABCDEF").find(digit);
        if (value == std::string_view::npos) return set(0), false;
        const unsigned four = static_cast<unsigned>(value < 16 ? value : value - 6);
        rgba = rgba << 4 | four;
        if (isShort) rgba = rgba << 4 | four;
    }
    if (digits.size() == 3 || digits.size() == 6) return set(rgba << 8 | 0xff);
    if (digits.size() == 4 || digits.size() == 8) return set(rgba);
    return set(0), false;
}
