#include "ZorvikCore/Words.h"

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
