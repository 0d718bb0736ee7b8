#include "ui/chat/ChatModels.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Utf8.h"
#include "ZorvikCore/Words.h"
#include <array>
#include <charconv>

namespace chat
{
static constexpr std::size_t longestMessage = 300;

static constexpr std::array<std::pair<std::string_view, char>, 5> entities{
    {{"&amp;", '&'}, {"&lt;", '<'}, {"&gt;", '>'}, {"&quot;", '"'}, {"&#39;", '\''}}};

std::string HtmlEncode(std::string_view text)
{
    std::string encoded;
    for (const char letter : text)
    {
        const auto entity = std::ranges::find(entities, letter, &std::pair<std::string_view, char>::second);
        if (entity == entities.end())
            encoded += letter;
        else
            encoded += entity->first;
    }
    return encoded;
}

// "#8364" or "#x20ac"; 0 for what is none.
static char32_t ReadNumber(std::string_view name)
{
    if (!name.starts_with('#')) return 0;
    const bool isHex = name.size() > 1 && (name[1] == 'x' || name[1] == 'X');
    name.remove_prefix(isHex ? 2 : 1);
    std::uint32_t code = 0;
    const auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), code, isHex ? 16 : 10);
    const bool isLetter = code > 0 && code <= 0x10ffff && (code < 0xd800 || code > 0xdfff);
    return error == std::errc() && end == name.data() + name.size() && isLetter ? code : 0;
}

static void AppendCodePoint(std::string& text, char32_t code)
{
    const auto add = [&](char32_t bits) { text += static_cast<char>(bits); };
    const auto rest = [&](int shift) { add(0x80 | (code >> shift & 0x3f)); };
    if (code < 0x80) return add(code);
    if (code < 0x800)
        add(0xc0 | code >> 6);
    else if (code < 0x10000)
        add(0xe0 | code >> 12), rest(6);
    else
        add(0xf0 | code >> 18), rest(12), rest(6);
    rest(0);
}

std::string HtmlDecode(std::string_view text)
{
    std::string decoded;
    while (!text.empty())
    {
        const std::size_t end = text.front() == '&' ? text.substr(0, 12).find(';') : std::string_view::npos;
        const std::string_view found = text.substr(0, end == std::string_view::npos ? 0 : end + 1);
        const auto entity = std::ranges::find(entities, found, &std::pair<std::string_view, char>::first);
        const char32_t code = found.empty() ? 0 : ReadNumber(found.substr(1, found.size() - 2));
        if (entity != entities.end())
            decoded += entity->second;
        else if (found == "&apos;")
            decoded += '\'';
        else if (found == "&nbsp;")
            decoded += ' ';
        else if (code)
            AppendCodePoint(decoded, code);
        else
        {
            decoded += text.front();
            text.remove_prefix(1);
            continue;
        }
        text.remove_prefix(found.size());
    }
    return decoded;
}

static std::string InOneLine(std::string text)
{
    for (char& letter : text)
        if (static_cast<unsigned char>(letter) < ' ') letter = ' ';
    return std::string(Utf16Prefix(text, longestMessage));
}

bool ChatMessageModel::IsFrom(const std::string& accountId) const
{
    return ToLower(AccountId) == ToLower(accountId);
}

ChatMessageModel ChatMessageModel::FromJson(const ChatMessageModelJson& json)
{
    const std::string type = ToLower(json.type);
    const bool hasPayload = type == "broadcast" || type == "sticky";
    Broadcast payload;
    if (hasPayload) ReadJson(json.text, payload);
    const std::string text = HtmlDecode(json.text);
    return {.Id = json.id,
            .IsSticky = json.isSticky,
            .Text = hasPayload ? text : InOneLine(text),
            .Timestamp = json.timestamp,
            .Type = json.type.empty() ? "chat" : json.type,
            .AccountId = json.aid,
            .Slot = payload.slot,
            .Hero = payload.heroId,
            .Equipment = payload.equipmentId,
            .Data = payload.data,
            .Subtype = payload.subtype,
            .Stars = payload.stars,
            .Level = payload.level,
            .Ascension = payload.ascension};
}
} // namespace chat
