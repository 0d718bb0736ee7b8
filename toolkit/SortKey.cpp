#include "toolkit/SortKey.h"
#include "ZorvikCore/Utf8.h"
#include "ZorvikCore/Words.h"
#include <hb.h>

// The letters without accents; ligatures have two. Empty for characters that stay as they are.
static std::string PlainLetters(char32_t character)
{
    if (character == U'Æ' || character == U'æ') return "ae";
    if (character == U'Œ' || character == U'œ') return "oe";
    if (character == U'ß') return "ss";
    hb_codepoint_t letter = 0, accent = 0;
    const bool hasAccent = hb_unicode_decompose(hb_unicode_funcs_get_default(), character, &letter, &accent);
    return hasAccent && letter < 0x80 ? std::string(1, static_cast<char>(letter)) : "";
}

std::string SortKey(std::string_view name)
{
    std::string plain;
    for (std::string_view rest = name; !rest.empty();)
    {
        const std::string_view before = rest;
        const std::string letters = PlainLetters(TakeCodePoint(rest));
        plain += letters.empty() ? before.substr(0, before.size() - rest.size()) : letters;
    }
    return ToLower(plain) + '\0' + ToLower(name);
}
