#pragma once
// The chat rooms of this program, which exist as long as something holds them. All players on its servers meet there,
// and some villagers, who chat and answer by themselves: sample/data/texts/*/villagers.json.
//
//     const std::shared_ptr<ChatRooms> chat = ChatRooms::Get();
//     if (http.url.starts_with("/chat/")) return chat->Answer(http.url, PlayerOf(http), http.body, language);
//
// Each server may call the rooms on its own thread.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/PcgRandom.h"
#include "ZorvikCore/WebRequestSender.h"
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <nlohmann/json.hpp>
#include <optional>

struct SamplePlayer;

namespace gamemsg
{
struct PlayerLookupInfoT;
}

class ChatRooms
{
  public:
    static std::shared_ptr<ChatRooms> Get();
    ChatRooms();

    HttpResponse Answer(const std::string& path, SamplePlayer* player, const std::string& body,
                        data::Language language);
    void Meet(SamplePlayer& player); // keeps the player's profile, and announces their best new heroes
    void Ban(const std::string& account, const std::string& reason, int seconds);
    std::shared_ptr<gamemsg::PlayerLookupInfoT> ProfileOf(const std::string& account); // null if unknown

    // The players' scores on the leaderboards, as last seen.
    void KeepScore(const std::string& account, const std::string& leaderboard, int score);
    std::optional<int> ScoreOf(const std::string& account, const std::string& leaderboard);

  private:
    using Json = nlohmann::json;
    using Translate = std::function<std::string(const std::string& key)>; // into the reader's language

    struct Room
    {
        std::deque<Json> messages; // the latest 100
        std::map<std::string, std::int64_t> members;
        std::size_t wordsSaid = 0; // the progress of the villagers' conversation in this room
        std::size_t answersGiven = 0;
    };

    struct Guest
    {
        std::string room = "global_1";
        std::int64_t lastSent = 0; // time of the latest message, by the player's clock
        Json ban;
        std::shared_ptr<gamemsg::PlayerLookupInfoT> profile;
        std::map<std::string, int> scores; // by leaderboard and week
    };

    Guest& Know(const SamplePlayer& player);

    // Posts a text in the account's room. Players only write "chat"; the other types are the server's.
    void Say(const std::string& account, const std::string& type, const std::string& text);
    void SayIn(Room& room, const std::string& account, const std::string& type, const std::string& text);
    Json Unread(const std::string& room, const Json& request, const Translate& translate);
    void LetPeopleTalk(const std::string& room, const Translate& translate);
    void EndBans();

    std::mutex _lock;
    std::map<std::string, Room> _rooms;
    std::map<std::string, Guest> _guests;
    std::int64_t _lastId = 0, _nextWord = 0;
    PcgRandom _random;
};
