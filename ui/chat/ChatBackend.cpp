#include "ui/chat/ChatBackend.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/WebRequestSender.h"
#include "net/above/ILogin.h"
#include "services/account/AccountService.h"
#include "shell/Settings.h"
#include <nlohmann/json.hpp>

namespace chat
{
REFLECT(PlayerInfoJsonBase, void, Field(avatar), Field(inRoomSince), Field(level), Field(power))
REFLECT(PlayerInfoJson, PlayerInfoJsonBase, Field(aid), Field(discriminator), Field(sn))
REFLECT(ChatMessageModelJson, void, Field(id), Field(isSticky), Field(text), Field(timestamp), Field(type), Field(aid))
REFLECT(RoomUpdates, void, Field(id), Field(unreadMessages), Field(members), Field(previousMembers),
        Field(participants), Field(hasSticky))
REFLECT(Room, void, Field(id), Field(messages), Field(participants))
REFLECT(ChatSettings, void, Field(mutedPlayers))
REFLECT(Ban, void, Field(id), Field(accountId), Field(reason), Field(expiration), Field(issued), Field(timeRemaining))
REFLECT(Broadcast, void, Field(heroId), Field(equipmentId), Field(slot), Field(data), Field(stars), Field(ascension),
        Field(level), Field(subtype))

REFLECT(LaunchRequest, void, Field(lastRead), Field(playerInfo), Field(language))
REFLECT(RoomsGlobalJoinRequest, void, Field(language), Field(lastRead), Field(playerInfo))
REFLECT(RoomsJoinRequest, RoomsGlobalJoinRequest, Field(roomId))
REFLECT(RoomsLeaveRequest, void, Field(lastRead))
REFLECT(RoomUpdateRequest, void, Field(lastRead), Field(playerInfo))
REFLECT(RoomAvailableRequest, void, Field(language), Field(lastRead))
REFLECT(ChatMessageSendRequest, void, Field(roomId), Field(lastRead), Field(message))
REFLECT(ChatMessageUnreadRequest, void, Field(lastRead))
REFLECT(ChatMessageReportRequest, void, Field(lastRead), Field(messageId), Field(roomId))
REFLECT(ChatSettingsBlockRequest, void, Field(playerInfo))

REFLECT(Response, void, Field(success), Field(retry))
REFLECT(LaunchResponse, Response, Field(chatSettings), Field(stickies), Field(bans))
REFLECT(GlobalRoomJoinResponse, Response, Field(room))
REFLECT(ChatMessageUnreadResponse, Response, Field(roomUpdates))
REFLECT(ChatMessageSendResponse, ChatMessageUnreadResponse, Field(errorCode))
REFLECT(ChatMessageReportResponse, Response)
REFLECT(RoomAvailableResponse, Response, Field(rooms))
REFLECT(ChatSettingsBlockResponse, Response, Field(chatSettings))

PlayerInfoJsonBase PlayerInfoJsonBase::CreateForLocalPlayer()
{
    PlayerInfoJsonBase card{.inRoomSince = "0", .level = -1};
    bool isFallback = false;
    const auto& account = The<AccountService>();
    account.TryGetAccountAvatar(card.avatar, isFallback);
    card.level = account.GetLevel();
    return card;
}

PlayerInfoJson PlayerInfoJson::FromLookupInfo(const gamemsg::PlayerLookupInfoT& player)
{
    PlayerInfoJson card;
    card.avatar = player.AccountAvatar;
    card.aid = player.AccountId;
    card.sn = player.ScreenName;
    card.discriminator = player.Discriminator;
    card.level = player.AccountLevel;
    return card;
}

// Returns the address from the settings, or else that of the local game server; empty if there is no chat. Only safe
// addresses are accepted, because the server there gets the player's token.
static std::string Address(const net::ILogin& login)
{
    const std::string& set = Settings::Current().ChatAddress;
    std::string address = set.empty() ? login.GameServerUrl() : set;
    if (!(set.empty() ? IsThisMachine(address) : KeepsSecrets(address))) return "";
    while (address.ends_with('/')) address.pop_back();
    return address;
}

// Fills a reply from the servers' answer. Members of the wrong type stay empty.
bool ChatBackend::Read(const std::string& path, const std::string& request, const std::string& answer,
                       const ValueType& type, void* reply)
{
    const auto json = nlohmann::json::parse(answer, nullptr, false);
    if (json.is_object())
    {
        JsonReader().Read(type, reply, json);
        Logger::Verbose("[[Chat:" + path + "]] \n>>>\n\t" + request + "\n<<<\n\t" + answer, Owner::Default);
    }
    else
        Logger::Error(
            "Failed to parse chat response", Owner::Default,
            {{"url", path}, {"postData", request}, {"responseData", answer}, {"hasLastLoginResponseToken", "True"}});
    return json.is_object();
}

// Sends a request. Returns nullopt if the servers refuse it, or can't be reached.
Task<std::optional<std::string>> ChatBackend::TrySend(std::string path, std::string request, int attempts)
{
    for (int attempt = 1;; attempt++)
    {
        const auto& login = The<net::ILogin>();
        std::string token;
        if (!login.TryGetToken(token) || token.empty())
        {
            Logger::Error("Chat was given an empty access token", Owner::Default);
            co_return std::nullopt;
        }
        const std::string address = Address(login);
        if (address.empty()) co_return std::nullopt;
        try
        {
            const HttpHeaders headers{{"Content-Type", "application/json"}, {"Authorization", "Bearer " + token}};
            const auto answer = co_await WebRequestSender::SendHttpRequest({"POST", address + path, headers, request});
            co_return answer && answer->IsSuccess() ? std::optional(answer->body) : std::nullopt;
        }
        catch (const HttpFailure& failure)
        {
            if (failure.reason == HttpFailure::Reason::TimedOut) co_return std::nullopt;
        }
        if (attempt >= attempts) break;
        co_await Delay(5);
    }
    Logger::Warning("Failed too many chat retries", Owner::Default);
    co_return std::nullopt;
}
} // namespace chat
