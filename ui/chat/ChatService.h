#pragma once
// The global chat. The player is in one room at a time; its messages are fetched while a view is subscribed.
//
//     auto& chat = The<ChatService>();
//     chat.Subscribe(this);                                        // polls for new messages until Unsubscribe
//     for (const auto& message : chat.GetAllMessages()) ...        // oldest first; again on ChatEvents::RoomUpdated
//     if (!co_await chat.SendMessageToGlobalRoom(text)) ...        // if it fails, the text is pending again
//
// The chat connects after the login, and when the player opens it. Most requests to the servers are tasks that return
// whether they succeeded.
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
    Task<bool> RelaunchIfApplicable(); // connects if necessary; returns whether it worked, after ten seconds at most

    void Subscribe(const void* view) { _subscribers.insert(view); }
    void Unsubscribe(const void* view) { _subscribers.erase(view); }

    // --- rooms and messages (ChatService.cpp)
    const std::string& CurrentGlobalRoomId() const { return _roomId; } // empty before the first room is joined
    Task<std::vector<std::string>> GetAvailableRooms();
    Task<bool> JoinRoom(std::string roomId);

    std::vector<ChatMessage> GetAllMessages() const; // without those of blocked players
    bool IsQuiet() const;                            // the room has no messages that the player would see
    Task<bool> SendMessageToGlobalRoom(std::string text);
    Task<> GetUnreadMessages();

    // What the player has written in this room but not sent. Texts that couldn't be sent come back one by one, in
    // order, before the current draft.
    std::string PendingMessage() const;
    void SetPendingMessage(std::string text);
    void TakePendingMessage(); // removes the pending text: the next one takes its place

    // --- bans, blocked players, announcements (ChatModeration.cpp)
    const std::optional<Ban>& GetLocalBanStatus() const { return _ban; }
    std::string GetBanText() const; // says how long the player is still banned, and why
    void CheckBanPopup();           // tells the player about a ban, once

    Task<bool> BlockPlayer(PlayerInfoJson player);
    Task<bool> UnblockPlayer(PlayerInfoJson player);
    const std::vector<PlayerInfoJson>& GetBlockedPlayers() const { return _blockedPlayers; }
    bool IsBlocked(const std::string& accountId) const;
    bool MayReport() const; // false after too many reports within five minutes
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
        Old // old messages, whose announcements of bans are out of date
    };
    void Read(const std::vector<ChatMessageModelJson>& messages, Age age);
    void Add(ChatMessageModel message);
    Task<> FindSenders();
    bool Note(bool success); // notes whether the servers answered, and returns `success`

    void SetBan(std::optional<Ban> ban);
    Task<> ShowBan();
    void CheckBanEnd();
    Task<bool> ChangeBlocked(Task<bool> before, std::string path, PlayerInfoJson player);
    void OnSettings(const ChatSettings& settings);
    void UpdateAnnouncement();

    Task<> _launch = DoneTask();
    Task<bool> _sending = DoneTask(true); // ends when the last message has been sent
    bool _isConnected = false, _isConnecting = false, _isReading = false;
    std::set<const void*> _subscribers;

    std::string _roomId;
    std::vector<ChatMessage> _messages;    // oldest first
    std::set<std::string> _unknownSenders; // accounts that weren't found
    std::int64_t _lastRead = 0;            // when the last known message was sent, by the servers' clock in seconds:
    std::set<std::string> _readInThat;     // the known messages of that second
    std::int64_t _lastSent = 0;
    struct Unsent
    {
        std::deque<std::string> texts; // the first is pending
        std::ptrdiff_t cameBack = 0;   // how many of the first texts couldn't be sent
    };
    std::map<std::string, Unsent> _unsent; // by room
    std::set<ChatMessage> _unanswered;     // the player's messages, until their request ends or a poll contains them
    double _secondsSinceLastRefresh = 0;
    std::size_t _refreshRateIndex = 0;

    std::optional<Ban> _ban;
    bool _hasShownBannedPopup = false;
    Ref<ScreenDialogController> _banNotice;
    std::vector<PlayerInfoJson> _blockedPlayers;
    Task<bool> _blocking = DoneTask(true); // ends when the last change to them has been answered
    DateTime _reportRefreshTime;
    int _reportsMadeSinceLastRefresh = 0;

    ChatMessage _globalStickyMessage, _csvStickyMessage;
    std::string _announcementId; // the row of the game data's message
};
} // namespace chat
