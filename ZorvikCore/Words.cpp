#include "ZorvikCore/Words.h"
#include "ZorvikCore/Utf8.h"

std::vector<std::string> Split(std::string_view text, std::string_view separators, EmptyParts empty)
{
    std::vector<std::string> parts;
    for (std::size_t start = 0; start <= text.size();)
    {
        const std::size_t end = std::min(text.find_first_of(separators, start), text.size());
        if (end > start || empty == EmptyParts::Keep) parts.emplace_back(text.substr(start, end - start));
        start = end + 1;
    }
    return parts;
}

std::string_view Trim(std::string_view text)
{
    constexpr std::string_view white = " \t\r\n\v\f";
    const auto first = std::min(text.find_first_not_of(white), text.size());
    return text.substr(first, text.find_last_not_of(white) + 1 - first);
}

std::string ToLower(std::string_view text)
{
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
    return lower;
}

// Returns a letter without its accent; empty for characters that stay as they are.
static std::string_view PlainLetters(char32_t letter)
{
    switch (letter)
    {
    case U'Æ':
    case U'æ': return "ae";
    case U'Œ':
    case U'œ': return "oe";
    case U'ß': return "ss";
    case U'ÿ': return "y";
    default: break;
    }
    constexpr std::string_view plain = "aaaaaa ceeeeiiiidnooooo ouuuuy  "; // from À on, and again from à on
    if (letter < U'À' || letter > U'ÿ') return {};
    const std::string_view found = plain.substr((letter - U'À') % plain.size(), 1);
    return found == " " ? std::string_view() : found;
}

std::string ToPlainLetters(std::string_view text)
{
    std::string plain;
    while (!text.empty())
    {
        const std::string_view before = text;
        const std::string_view letters = PlainLetters(TakeCodePoint(text));
        plain += letters.empty() ? before.substr(0, before.size() - text.size()) : letters;
    }
    return ToLower(plain);
}

std::string SortKey(std::string_view name)
{
    return ToPlainLetters(name) + '\0' + ToLower(name);
}
