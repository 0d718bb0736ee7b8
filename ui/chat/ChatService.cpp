#include "ui/chat/ChatService.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "services/GameDefs.h"
#include "services/Mark.h"
#include "services/account/AccountService.h"
#include "toolkit/AppLoopEvents.h"
#include "ui/chat/ChatTexts.h"
#include "ui/chat/Html.h"
#include "widgets/BadWordFilter.h"

namespace chat
{
static const MadeForPlayer<ChatService> made;

static constexpr std::size_t mostMessages = 100;

static std::string LocalAccount()
{
    return The<AccountService>().GetId();
}

ChatService::ChatService()
{
    SystemsStarted::RegisterListener<&ChatService::OnSystemsStarted>(this);
    net::AccessTokenUpdated::RegisterListener<&ChatService::OnTokenUpdated>(this);
    AppLoopEvents::OnApplicationQuit::RegisterListener<&ChatService::OnQuit>(this);
    KeepUpToDate().Forget();
}

// --- the connection

void ChatService::OnSystemsStarted()
{
    if (!_launch.IsRunning()) _launch = Launch(ChatBackend::usualAttempts);
}

bool ChatService::Note(bool success)
{
    _isConnected = _isConnected && success;
    return success;
}

Task<> ChatService::Launch(int attempts)
{
    {
        const Mark connecting(_isConnecting);
        co_await Connect(attempts);
    }
    ChatEvents::RoomUpdated::Fire(_roomId); // even if the servers haven't answered
}

Task<> ChatService::Connect(int attempts)
{
    const auto reply = co_await ChatBackend::TrySendRequest<LaunchResponse>("/chat/launch", LaunchRequest(), attempts);
    if (!reply.success) co_return;
    _isConnected = true;
    SetBan(reply.bans.empty() ? std::nullopt : std::optional(reply.bans.front()));
    if (!reply.stickies.empty())
    {
        _globalStickyMessage = std::make_shared<ChatMessageModel>(ChatMessageModel::FromJson(reply.stickies.front()));
        ChatEvents::GlobalAnnouncementUpdated::Fire();
    }
    OnSettings(reply.chatSettings);
    UpdateAnnouncement();
    OnRoomJoined(co_await ChatBackend::TrySendRequest<GlobalRoomJoinResponse>("/chat/rooms/global/join",
                                                                              RoomsGlobalJoinRequest(), attempts));
}

// Connects if necessary, and returns whether the chat is connected. Also waits for a launch that is already running.
Task<bool> ChatService::RelaunchIfApplicable()
{
    if (_isConnected && !_roomId.empty()) co_return true;
    if (!_launch.IsRunning())
    {
        Logger::Info("Attempting Chat Relaunch", Owner::Default, {}, ReportingMethod::LocalOnly);
        _launch = Launch(1);
        ChatEvents::RoomUpdated::Fire(_roomId);
    }
    co_await WhenAny(_launch, Delay(10));
    co_return _isConnected && !_roomId.empty();
}

// Sends the player's profile to the servers. A new session brings the token first, so this waits for avatar and level.
Task<> ChatService::RefreshProfile()
{
    if (_roomId.empty()) co_return;
    while (!The<AccountService>().IsInitied()) co_await net::ServerCommunicator::NextSession();
    OnUnreadMessages(co_await ChatBackend::TrySendRequest<ChatMessageUnreadResponse>(
        "/chat/rooms/update", RoomUpdateRequest{.lastRead = std::to_string(_lastRead)}));
}

void ChatService::OnQuit()
{
    if (!_roomId.empty())
        ChatBackend::TrySendRequest<Response>("/chat/rooms/global/leave", RoomsLeaveRequest(), 1).Forget();
}

// Polls for messages, less often the quieter the room is, and not while the game is suspended.
Task<> ChatService::KeepUpToDate()
{
    for (;; _secondsSinceLastRefresh++)
    {
        co_await GameDelay(1);
        if (_roomId.empty()) continue;
        CheckBanEnd();
        UpdateAnnouncement();
        const auto& rates = SO_GameDefs::Current().CHAT_MESSAGE_REFRESH_RATE;
        const int seconds = rates.empty() ? 30 : rates[std::min(_refreshRateIndex, rates.size() - 1)];
        if (!_subscribers.empty() && _secondsSinceLastRefresh >= seconds) GetUnreadMessages().Forget();
    }
}

// --- rooms

Task<std::vector<std::string>> ChatService::GetAvailableRooms()
{
    const auto reply = co_await ChatBackend::TrySendRequest<RoomAvailableResponse>(
        "/chat/rooms/available", RoomAvailableRequest{.lastRead = std::to_string(_lastRead)});
    std::vector<std::string> ids;
    for (const Room& room : reply.rooms) ids.push_back(room.id);
    co_return ids;
}

Task<bool> ChatService::JoinRoom(std::string roomId)
{
    RoomsJoinRequest request;
    request.roomId = roomId;
    const auto reply = co_await ChatBackend::TrySendRequest<GlobalRoomJoinResponse>("/chat/rooms/global/join", request);
    co_return OnRoomJoined(reply);
}

bool ChatService::OnRoomJoined(const GlobalRoomJoinResponse& reply)
{
    if (!Note(reply.success)) return false;
    _roomId = reply.room.id;
    _messages.clear();
    _unknownSenders.clear();
    _readInThat.clear();
    _lastRead = 0;
    Read(reply.room.messages, Age::Old);
    ChatEvents::RoomJoined::Fire(_roomId);
    return true;
}

// --- reading

Task<> ChatService::GetUnreadMessages()
{
    if (_isReading) co_return;
    const Mark reading(_isReading);
    _secondsSinceLastRefresh = 0;
    OnUnreadMessages(co_await ChatBackend::TrySendRequest<ChatMessageUnreadResponse>(
        "/chat/messages/unread", ChatMessageUnreadRequest{.lastRead = std::to_string(_lastRead)}));
}

void ChatService::OnUnreadMessages(ChatMessageUnreadResponse reply)
{
    if (!Note(reply.success) || reply.roomUpdates.empty()) return;
    const std::int64_t before = _lastRead;
    const std::size_t known = _readInThat.size();
    for (const RoomUpdates& updates : reply.roomUpdates) OnRoomUpdate(updates);
    const bool isQuiet = before == _lastRead && known == _readInThat.size();
    _refreshRateIndex = isQuiet ? _refreshRateIndex + 1 : 0;
}

void ChatService::OnRoomUpdate(const RoomUpdates& updates)
{
    _secondsSinceLastRefresh = 0;
    if (!updates.hasSticky && std::exchange(_globalStickyMessage, nullptr))
        ChatEvents::GlobalAnnouncementUpdated::Fire();
    if (updates.id == _roomId) Read(updates.unreadMessages, Age::New); // the player may have left that room meanwhile
}

// Adds new messages. Skips known ones, because the servers send those of the last second again.
void ChatService::Read(const std::vector<ChatMessageModelJson>& messages, Age age)
{
    bool hasNews = age == Age::Old;
    for (const auto& json : messages)
    {
        if (json.id.empty())
            Logger::Warning("Unread chat message has no id", Owner::Default,
                            {{"aid", json.aid}, {"id", json.id}, {"text", json.text}, {"type", json.type}});
        if (json.timestamp < _lastRead) continue;
        if (json.timestamp > _lastRead) _readInThat.clear();
        _lastRead = json.timestamp;
        const bool isNew = _readInThat.insert(json.id.empty() ? json.aid + " " + json.text : json.id).second;
        if (!isNew || (age == Age::Old && json.type.ends_with("Announcement"))) continue;
        Add(ChatMessageModel::FromJson(json));
        hasNews = true;
    }
    if (hasNews) FindSenders().Forget();
}

void ChatService::Add(ChatMessageModel message)
{
    const bool isMine = message.IsFrom(LocalAccount());
    if (message.Type == "banAnnouncement" || message.Type == "unbanAnnouncement")
    {
        if (!isMine) return;
        const bool isBan = message.Type == "banAnnouncement";
        SetBan(isBan ? std::optional(Ban{.reason = message.Text}) : std::nullopt);
        if (isBan) CheckBanPopup();
        return;
    }
    const auto added = std::make_shared<ChatMessageModel>(std::move(message));
    if (added->Type == "sticky")
    {
        _globalStickyMessage = added;
        ChatEvents::GlobalAnnouncementUpdated::Fire();
        return;
    }
    if (added->Type != "chat" && added->Type != "broadcast") return; // unknown types come from later versions
    added->Sender = The<PlayerService>().GetPlayerInfo(added->AccountId);

    // The server's message replaces the one that was shown when the player sent it.
    const auto shown = std::ranges::find_if(_messages, [&](const ChatMessage& one) {
        return isMine && !added->Id.empty() && one->Id.empty() && one->Text == added->Text;
    });
    if (shown != _messages.end())
    {
        _unanswered.erase(*shown);
        _messages.erase(shown);
    }
    // Messages that the player has written since then stay below it.
    const auto isUnanswered = [&](const ChatMessage& one) { return _unanswered.contains(one); };
    _messages.insert(added->Id.empty() ? _messages.end() : std::ranges::find_if(_messages, isUnanswered), added);
    if (_messages.size() > mostMessages) _messages.erase(_messages.begin());
}

// Looks up the senders of messages. Messages from the servers are only shown after that, even if nobody was
// found.
Task<> ChatService::FindSenders()
{
    std::vector<std::string> ids;
    for (const ChatMessage& message : _messages)
        if (!message->Sender && !_unknownSenders.contains(message->AccountId)) ids.push_back(message->AccountId);
    if (!ids.empty())
    {
        const auto found = co_await The<PlayerService>().FetchPlayerInfos(ids);
        for (const std::string& id : ids)
            if (!found.contains(id)) _unknownSenders.insert(id);
        for (ChatMessage& message : _messages)
            if (const auto sender = found.find(message->AccountId); !message->Sender && sender != found.end())
            {
                auto known = std::make_shared<ChatMessageModel>(*message);
                known->Sender = sender->second;
                message = known;
            }
    }
    ChatEvents::RoomUpdated::Fire(_roomId);
}

// Returns the messages in order: one whose sender is still being looked up holds back the later ones. Only what the
// player has just written appears at once.
std::vector<ChatMessage> ChatService::GetAllMessages() const
{
    std::vector<ChatMessage> messages;
    bool areKnown = true;
    for (const ChatMessage& message : _messages)
    {
        areKnown = areKnown && (message->Sender || _unknownSenders.contains(message->AccountId));
        if ((areKnown || _unanswered.contains(message)) && !IsBlocked(message->AccountId) && MessageIsValid(*message))
            messages.push_back(message);
    }
    return messages;
}

bool ChatService::IsQuiet() const
{
    return std::ranges::none_of(_messages, [this](const ChatMessage& message) {
        return !IsBlocked(message->AccountId) && MessageIsValid(*message);
    });
}

// --- writing

static Task<ChatMessageSendResponse> SendAfter(Task<bool> before, ChatMessageSendRequest request)
{
    co_await before; // so that messages are sent in the order in which they were written
    co_return co_await ChatBackend::TrySendRequest<ChatMessageSendResponse>("/chat/messages/send", request);
}

std::string ChatService::PendingMessage() const
{
    const auto unsent = _unsent.find(_roomId);
    return unsent == _unsent.end() || unsent->second.texts.empty() ? "" : unsent->second.texts.front();
}

void ChatService::SetPendingMessage(std::string text)
{
    auto& texts = _unsent[_roomId].texts;
    if (texts.empty()) texts.emplace_back();
    texts.front() = std::move(text);
}

void ChatService::TakePendingMessage()
{
    Unsent& unsent = _unsent[_roomId];
    if (!unsent.texts.empty()) unsent.texts.pop_front();
    if (unsent.cameBack > 0) unsent.cameBack--;
}

// Shows the message at once, and removes it if it can't be sent.
Task<bool> ChatService::SendMessageToGlobalRoom(std::string text)
{
    const std::string room = _roomId;
    const std::string clean = BadWordFilter::Replace(text, "****");
    _lastSent = std::max(_lastSent + 1, DateTime::UtcNow().UnixSeconds()); // unique, to tell identical texts apart
    const ChatMessageModelJson json{
        .text = HtmlEncode(clean), .timestamp = _lastSent, .type = "chat", .aid = LocalAccount()};
    Add(ChatMessageModel::FromJson(json));
    const ChatMessage shown = _messages.back();
    _unanswered.insert(shown);
    ChatEvents::RoomUpdated::Fire(_roomId);

    Completion<bool> sent;
    const auto before = std::exchange(_sending, sent.Get());
    const auto reply =
        co_await SendAfter(before, {.roomId = room, .lastRead = std::to_string(_lastRead), .message = json});
    const bool isUnheard = _unanswered.erase(shown) > 0; // otherwise the message arrived, and only the reply was lost
    if (Note(reply.success))
    {
        if (_ban) SetBan({}); // a banned player couldn't write
        if (!reply.roomUpdates.empty()) OnRoomUpdate(reply.roomUpdates.front());
        _refreshRateIndex = 0;
    }
    else if (isUnheard)
    {
        std::erase(_messages, shown);
        Unsent& unsent = _unsent[room];
        unsent.texts.insert(unsent.texts.begin() + unsent.cameBack++, text);
        ChatEvents::RoomUpdated::Fire(_roomId);
    }
    sent.Set(reply.success);
    co_return reply.success || !isUnheard;
}
} // namespace chat
