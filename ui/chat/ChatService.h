#pragma once
// The global chat: the player is in one room, reads it while a view shows it, and writes.
//
//     auto& chat = The<ChatService>();
//     chat.Subscribe(this);                                        // until Unsubscribe it looks for new messages
//     for (const auto& message : chat.GetAllMessages()) ...        // oldest first; again on ChatEvents::RoomUpdated
//     if (!co_await chat.SendMessageToGlobalRoom(text)) ...        // the text is pending again
//
// The chat connects when the player has logged in, and when he opens it. Requests to the servers are tasks that tell
// whether they worked.
#include "ui/chat/ChatModels.h"
#include <deque>
#include <map>
#include <set>

namespace data
{
struct ChatAnnouncementsDataT;
}

class ScreenDialogController;

namespace chat
{
class ChatService : public GameService
{
  public:
    ChatService();

    bool CurrentlyConnected() const { return _isConnected; }
    bool IsConnecting() const { return _isConnecting; }
    Task<bool> RelaunchIfApplicable(); // whether the chat is connected, after ten seconds at most

    void Subscribe(const void* view) { _subscribers.insert(view); }
    void Unsubscribe(const void* view) { _subscribers.erase(view); }

    // --- rooms and messages (ChatService.cpp)
    const std::string& CurrentGlobalRoomId() const { return _roomId; } // empty before the first
    Task<std::vector<std::string>> GetAvailableRooms();
    Task<bool> JoinRoom(std::string roomId);

    std::vector<ChatMessage> GetAllMessages() const; // without those of blocked players
    bool IsQuiet() const;                            // nobody has said anything in the room that the player would read
    Task<bool> SendMessageToGlobalRoom(std::string text);
    Task<> GetUnreadMessages();

    // What the player has written in this room and not sent. Texts that couldn't be sent come back one by one, in their
    // order, before the text that he writes by then.
    std::string PendingMessage() const;
    void SetPendingMessage(std::string text);
    void TakePendingMessage(); // the next text takes its place

    // --- bans, blocked players, announcements (ChatModeration.cpp)
    const std::optional<Ban>& GetLocalBanStatus() const { return _ban; }
    std::string GetBanText() const; // until when, and why
    void CheckBanPopup();           // tells the player of his ban, once

    Task<bool> BlockPlayer(PlayerInfoJson player);
    Task<bool> UnblockPlayer(PlayerInfoJson player);
    const std::vector<PlayerInfoJson>& GetBlockedPlayers() const { return _blockedPlayers; }
    bool IsBlocked(const std::string& accountId) const;
    bool MayReport() const; // only so often within five minutes
    Task<bool> ReportPlayer(std::string roomId, std::string messageId);

    ChatMessage GetStickyMessage() const;                        // the server's, or else that of the game data
    const data::ChatAnnouncementsDataT* GetAnnouncement() const; // the row of the game data's message

  private:
    void OnSystemsStarted();
    void OnTokenUpdated(const std::string&) { RefreshProfile().Forget(); }
    void OnQuit();
    Task<> Launch(int attempts);
    Task<> Connect(int attempts);
    Task<> RefreshProfile();
    Task<> KeepUpToDate();

    void OnUnreadMessages(ChatMessageUnreadResponse reply);
    void OnRoomUpdate(const RoomUpdates& updates);
    bool OnRoomJoined(const GlobalRoomJoinResponse& reply);
    enum class Age
    {
        New,
        Old // announcements of bans are out of date
    };
    void Read(const std::vector<ChatMessageModelJson>& messages, Age age);
    void Add(ChatMessageModel message);
    Task<> FindSenders();
    bool Note(bool success); // whether the servers answered

    void SetBan(std::optional<Ban> ban);
    Task<> ShowBan();
    void CheckBanEnd();
    void OnSettings(const ChatSettings& settings);
    void UpdateAnnouncement();

    Task<> _launch = DoneTask();
    Task<bool> _sending = DoneTask(true); // ends with the last message
    bool _isConnected = false, _isConnecting = false, _isReading = false;
    std::set<const void*> _subscribers;

    std::string _roomId;
    std::vector<ChatMessage> _messages;    // oldest first
    std::set<std::string> _unknownSenders; // accounts that nobody knows
    std::int64_t _lastRead = 0;            // by the servers' clock, which counts whole seconds:
    std::set<std::string> _readInThat;     // the messages of that second
    std::int64_t _lastSent = 0;
    struct Unsent
    {
        std::deque<std::string> texts; // the first is pending
        std::ptrdiff_t cameBack = 0;   // so many of the first texts couldn't be sent
    };
    std::map<std::string, Unsent> _unsent; // by room
    std::set<ChatMessage> _unanswered;     // the player's, until an answer or a poll tells of them
    double _secondsSinceLastRefresh = 0;
    std::size_t _refreshRateIndex = 0;

    std::optional<Ban> _ban;
    bool _hasShownBannedPopup = false;
    Ref<ScreenDialogController> _banNotice;
    std::vector<PlayerInfoJson> _blockedPlayers;
    DateTime _reportRefreshTime;
    int _reportsMadeSinceLastRefresh = 0;

    ChatMessage _globalStickyMessage, _csvStickyMessage;
    std::string _announcementId; // the row of the game data's message
};
} // namespace chat
