#pragma once
// The chat rooms of this machine. They last as long as the program: whoever plays on the same server meets there, and
// some of the sample's people, who talk now and then and answer.
//
//     if (http.url.starts_with("/chat/")) return chat.Answer(http.url, AccountOf(http), http.body);
#include "ZorvikCore/PcgRandom.h"
#include "ZorvikCore/WebRequestSender.h"
#include <deque>
#include <functional>
#include <map>
#include <nlohmann/json.hpp>

struct SamplePlayer;

class ChatRooms
{
  public:
    explicit ChatRooms(std::function<std::int64_t()> unixSeconds);

    HttpResponse Answer(const std::string& path, const std::string& account, const std::string& body);

    // Everybody in the account's room reads it. Players only write "chat"; the other types are the server's.
    void Say(const std::string& account, const std::string& type, const std::string& text);
    void Announce(SamplePlayer& player); // his best new heroes
    void Ban(const std::string& account, const std::string& reason, int seconds);

  private:
    using Json = nlohmann::json;

    struct Room
    {
        std::deque<Json> messages; // the latest 100
        std::map<std::string, std::int64_t> members;
    };

    struct Guest
    {
        std::string room = "global_1";
        std::int64_t lastSent = 0; // by his own clock
        Json mutedPlayers = Json::array();
        Json ban;
    };

    Json Unread(const std::string& account, const Json& request);
    void LetPeopleTalk(const std::string& room);
    void EndBans();

    std::function<std::int64_t()> _now;
    std::map<std::string, Room> _rooms;
    std::map<std::string, Guest> _guests;
    std::int64_t _lastId = 0, _nextWord = 0;
    PcgRandom _random;
};
