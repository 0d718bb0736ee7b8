#include "ui/chat/ChatModels.h"
#include "ZorvikCore/Utf8.h"
#include "ZorvikCore/Words.h"
#include "ui/chat/Html.h"

namespace chat
{
static constexpr std::size_t longestMessage = 300;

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
