#include "ZorvikCore/Utf8.h"

namespace
{
std::size_t Units(char32_t codePoint)
{
    return codePoint > 0xFFFF ? 2 : 1;
}
} // namespace

char32_t TakeCodePoint(std::string_view& text)
{
    const auto first = static_cast<unsigned char>(text.front());
    const std::size_t length = first < 0x80 ? 1 : first < 0xC2 ? 0 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    char32_t codePoint = length == 1 ? first : first & (0x7Fu >> length);
    bool isValid = length > 0 && length <= text.size();
    for (std::size_t i = 1; isValid && i < length; i++)
    {
        const auto next = static_cast<unsigned char>(text[i]);
        isValid = (next & 0xC0) == 0x80;
        codePoint = codePoint << 6 | (next & 0x3F);
    }
    // Rejects overlong forms, halves of surrogate pairs, and numbers beyond the last code point.
    if ((length == 3 && codePoint < 0x800) || (length == 4 && codePoint < 0x10000) ||
        (codePoint >= 0xD800 && codePoint < 0xE000) || codePoint > 0x10FFFF)
        isValid = false;
    text.remove_prefix(isValid ? length : 1);
    return isValid ? codePoint : U'\uFFFD';
}

std::size_t Utf16Length(std::string_view text)
{
    std::size_t units = 0;
    while (!text.empty()) units += Units(TakeCodePoint(text));
    return units;
}

std::string_view Utf16Prefix(std::string_view text, std::size_t units)
{
    std::string_view rest = text;
    while (!rest.empty())
    {
        std::string_view after = rest;
        const std::size_t needed = Units(TakeCodePoint(after));
        if (needed > units) break;
        units -= needed;
        rest = after;
    }
    return text.substr(0, text.size() - rest.size());
}

bool BeginsLetter(std::string_view text, std::size_t at)
{
    if (at == 0 || at >= text.size()) return true;
    if ((text[at] & 0xC0) == 0x80) return false;
    const std::string_view before = text.substr(0, at);
    std::string_view rest = text.substr(at);
    const char32_t code = TakeCodePoint(rest);
    const bool isAccent = (code >= 0x300 && code < 0x370) || code == 0x20E3;
    const bool isLook = (code >= 0xFE00 && code < 0xFE10) || (code >= 0x1F3FB && code < 0x1F400); // such as a skin tone
    const bool isTag = code >= 0xE0020 && code < 0xE0080;
    constexpr std::string_view joiner = "\u200D";
    if (isAccent || isLook || isTag || code == 0x200D || before.ends_with(joiner)) return false;
    // A flag consists of two letters from a range of their own.
    constexpr std::string_view flagLetter = "\xF0\x9F\x87";
    bool isFirst = true;
    if (!text.substr(at).starts_with(flagLetter)) return true;
    for (std::size_t i = at; i >= 4 && text.substr(i - 4).starts_with(flagLetter); i -= 4) isFirst = !isFirst;
    return isFirst;
}

std::u16string ToUtf16(std::string_view text)
{
    std::u16string units;
    while (!text.empty())
    {
        const char32_t codePoint = TakeCodePoint(text);
        if (codePoint > 0xFFFF) units += static_cast<char16_t>(0xD7C0 + (codePoint >> 10));
        units += static_cast<char16_t>(codePoint > 0xFFFF ? 0xDC00 + (codePoint & 0x3FF) : codePoint);
    }
    return units;
}
