#pragma once
// What the chat's service tells the screens: messages with who wrote them, and news of them.
#include "ZorvikCore/Event.h"
#include "ui/chat/ChatBackend.h"

namespace chat
{
// Messages don't change once they are there. Players' texts are hostile: MessageBuilder (ChatTexts.h) shows them.
struct ChatMessageModel
{
    std::string Id; // empty for messages that the game made itself
    bool IsSticky = false;
    std::string Text; // of a player's message: one line, and not too long
    std::int64_t Timestamp = 0;
    std::string Type; // "chat", "broadcast", "sticky", "banAnnouncement", "unbanAnnouncement", "error"
    std::string AccountId;

    // Only for broadcasts and announcements.
    std::string Slot, Hero, Equipment, Data, Subtype;
    int Stars = 0, Level = 0, Ascension = 0;

    PlayerService::PlayerInfo Sender; // nothing where nobody knows the sender

    bool IsFrom(const std::string& accountId) const; // in any letter case

    static ChatMessageModel FromJson(const ChatMessageModelJson& json);
};
using ChatMessage = std::shared_ptr<const ChatMessageModel>;

namespace ChatEvents
{
// The player's room has other messages, or fewer.
struct RoomUpdated : Event<RoomUpdated, const std::string& /*the room*/>
{
};

struct RoomJoined : Event<RoomJoined, const std::string&>
{
};

// The accounts that the player has just blocked, and unblocked.
struct PlayerBlockedStatusChanged
    : Event<PlayerBlockedStatusChanged, const std::set<std::string>&, const std::set<std::string>&>
{
};

struct LocalBanUpdated : Event<LocalBanUpdated>
{
};

struct GlobalAnnouncementUpdated : Event<GlobalAnnouncementUpdated>
{
};
} // namespace ChatEvents
} // namespace chat
