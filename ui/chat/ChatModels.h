#pragma once
// What the chat service gives to the screens: messages with their senders, and events.
#include "ZorvikCore/Event.h"
#include "ui/chat/ChatBackend.h"

namespace chat
{
// An immutable message. Texts from players aren't safe to show as they are: use MessageBuilder (ChatTexts.h).
struct ChatMessageModel
{
    std::string Id; // empty for messages created by the game itself
    bool IsSticky = false;
    std::string Text; // if written by a player, one line of limited length
    std::int64_t Timestamp = 0;
    std::string Type; // "chat", "broadcast", "sticky", "banAnnouncement", "unbanAnnouncement", "error"
    std::string AccountId;

    // Only set for broadcasts and announcements.
    std::string Slot, Hero, Equipment, Data, Subtype;
    int Stars = 0, Level = 0, Ascension = 0;

    PlayerService::PlayerInfo Sender; // null if the sender is unknown

    bool IsFrom(const std::string& accountId) const; // case-insensitive

    static ChatMessageModel FromJson(const ChatMessageModelJson& json);
};
using ChatMessage = std::shared_ptr<const ChatMessageModel>;

namespace ChatEvents
{
// Fired when the messages of the player's room, or the connection to it, may have changed.
struct RoomUpdated : Event<RoomUpdated, const std::string& /*the room*/>
{
};

struct RoomJoined : Event<RoomJoined, const std::string&>
{
};

// Fired with the accounts that are newly blocked, and those no longer blocked.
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
