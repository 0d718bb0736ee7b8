#pragma once
// What the chat's service tells the screens: messages with who wrote them, and news of them.
#include "ZorvikCore/Event.h"
#include "ui/chat/ChatBackend.h"

namespace chat
{
// Not changed once it is there. What others wrote is hostile: it is shown by MessageBuilder (ChatMessages.h).
struct ChatMessageModel
{
    std::string Id; // empty for what the game made itself
    bool IsSticky = false;
    std::string Text; // of a player: one line, and not too long
    std::int64_t Timestamp = 0;
    std::string Type; // "chat", "broadcast", "sticky", "banAnnouncement", "unbanAnnouncement", "error"
    std::string AccountId;

    // Of a broadcast or an announcement.
    std::string Slot, Hero, Equipment, Data, Subtype;
    int Stars = 0, Level = 0, Ascension = 0;

    PlayerService::PlayerInfo Sender; // nothing where nobody knows him

    bool IsFrom(const std::string& accountId) const; // in any letter case

    static ChatMessageModel FromJson(const ChatMessageModelJson& json);
};
using ChatMessage = std::shared_ptr<const ChatMessageModel>;

namespace ChatEvents
{
// There are other messages, or fewer, in the player's room.
struct RoomUpdated : Event<RoomUpdated, const std::string& /*the room*/>
{
};

struct RoomJoined : Event<RoomJoined, const std::string&>
{
};

// Those whom the player has just blocked or unblocked.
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
