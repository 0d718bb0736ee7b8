#pragma once
// The protocol between the game and the chat servers: a request and a reply for each operation, both JSON.
//
//     const auto reply = co_await ChatBackend::TrySendRequest<RoomAvailableResponse>(
//         "/chat/rooms/available", RoomAvailableRequest{.lastRead = "0"});
//     if (!reply.success) ...                       // all its other fields are empty then
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Json.h"
#include "services/players/PlayerService.h"
#include <optional>

namespace chat
{
// A player's profile in the chat.
struct PlayerInfoJsonBase
{
    RECORD(PlayerInfoJsonBase)
    std::string avatar;
    std::string inRoomSince;
    int level = 0, power = 0;

    static PlayerInfoJsonBase CreateForLocalPlayer();
    bool operator==(const PlayerInfoJsonBase&) const = default;
};

struct PlayerInfoJson : PlayerInfoJsonBase
{
    RECORD(PlayerInfoJson)
    std::string aid; // the id of the player's account
    std::string discriminator;
    std::string sn; // the player's name

    static PlayerInfoJson FromLookupInfo(const gamemsg::PlayerLookupInfoT& player);
    bool operator==(const PlayerInfoJson&) const = default;
};

struct ChatMessageModelJson
{
    RECORD(ChatMessageModelJson)
    std::string id;
    bool isSticky = false;
    std::string text;
    std::int64_t timestamp = 0; // seconds since 1970
    std::string type;
    std::string aid;
};

struct RoomUpdates
{
    RECORD(RoomUpdates)
    std::string id;
    std::vector<ChatMessageModelJson> unreadMessages; // oldest first
    std::vector<PlayerInfoJson> members, previousMembers;
    std::vector<std::string> participants;
    bool hasSticky = false;
};

struct Room
{
    RECORD(Room)
    std::string id;
    std::vector<ChatMessageModelJson> messages; // oldest first
    std::vector<std::string> participants;
};

struct ChatSettings
{
    RECORD(ChatSettings)
    std::optional<std::vector<PlayerInfoJson>> mutedPlayers; // nullopt if the servers don't send them
};

struct Ban
{
    RECORD(Ban)
    std::string id, accountId, reason;
    std::string expiration; // seconds since 1970
    std::string issued, timeRemaining;
};

// What a broadcast or announcement is about. It is sent as the text of its message.
struct Broadcast
{
    RECORD(Broadcast)
    std::string heroId, equipmentId, slot, data;
    int stars = 0, ascension = 0, level = 0;
    std::string subtype; // a row of SO_ChatBroadcastsData
};

// --- requests. `lastRead` is the time of the last message that was read, "0" to get all.

struct LaunchRequest
{
    RECORD(LaunchRequest)
    std::string lastRead = "0";
    PlayerInfoJsonBase playerInfo = PlayerInfoJsonBase::CreateForLocalPlayer();
    std::string language = "en-US";
};

struct RoomsGlobalJoinRequest
{
    RECORD(RoomsGlobalJoinRequest)
    std::string language = "en-US";
    std::string lastRead = "0";
    PlayerInfoJsonBase playerInfo = PlayerInfoJsonBase::CreateForLocalPlayer();
};

struct RoomsJoinRequest : RoomsGlobalJoinRequest
{
    RECORD(RoomsJoinRequest)
    std::string roomId;
};

struct RoomsLeaveRequest
{
    RECORD(RoomsLeaveRequest)
    std::string lastRead = "0";
};

struct RoomUpdateRequest
{
    RECORD(RoomUpdateRequest)
    std::string lastRead;
    PlayerInfoJsonBase playerInfo = PlayerInfoJsonBase::CreateForLocalPlayer();
};

struct RoomAvailableRequest
{
    RECORD(RoomAvailableRequest)
    std::string language = "en-US";
    std::string lastRead;
};

struct ChatMessageSendRequest
{
    RECORD(ChatMessageSendRequest)
    std::string roomId, lastRead;
    ChatMessageModelJson message;
};

struct ChatMessageUnreadRequest
{
    RECORD(ChatMessageUnreadRequest)
    std::string lastRead;
};

struct ChatMessageReportRequest
{
    RECORD(ChatMessageReportRequest)
    std::string lastRead, messageId, roomId;
};

struct ChatSettingsBlockRequest
{
    RECORD(ChatSettingsBlockRequest)
    PlayerInfoJson playerInfo;
};

// --- replies

struct Response
{
    RECORD(Response)
    bool success = false;
    bool retry = false;
};

struct LaunchResponse : Response
{
    RECORD(LaunchResponse)
    ChatSettings chatSettings;
    std::vector<ChatMessageModelJson> stickies;
    std::vector<Ban> bans;
};

struct GlobalRoomJoinResponse : Response
{
    RECORD(GlobalRoomJoinResponse)
    Room room;
};

struct ChatMessageUnreadResponse : Response
{
    RECORD(ChatMessageUnreadResponse)
    std::vector<RoomUpdates> roomUpdates;
};

struct ChatMessageSendResponse : ChatMessageUnreadResponse
{
    RECORD(ChatMessageSendResponse)
    std::string errorCode;
};

struct ChatMessageReportResponse : Response
{
    RECORD(ChatMessageReportResponse)
};

struct RoomAvailableResponse : Response
{
    RECORD(RoomAvailableResponse)
    std::vector<Room> rooms;
};

struct ChatSettingsBlockResponse : Response
{
    RECORD(ChatSettingsBlockResponse)
    ChatSettings chatSettings;
};

struct ChatBackend
{
    static constexpr int usualAttempts = 4; // tries without a connection, five seconds apart

    template <class T, class R>
    static Task<T> TrySendRequest(std::string path, R request, int attempts = usualAttempts)
    {
        const std::string body = WriteJson(request);
        const auto answer = co_await TrySend(path, body, attempts);
        T reply;
        reply.success = answer && Read(path, body, *answer, TypeOf<T>(), &reply);
        co_return reply;
    }

  private:
    static Task<std::optional<std::string>> TrySend(std::string path, std::string request, int attempts);
    static bool Read(const std::string& path, const std::string& request, const std::string& answer,
                     const ValueType& type, void* reply);
};
} // namespace chat
