#include "sample/game_server/Chat.h"
#include "KeltoGameDataTypes/runtime/StringDataUtility.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "sample/game_server/SampleWorld.h"
#include <array>

using nlohmann::json;

// Marks villagers' messages: their text is a key, translated into each reader's language.
static constexpr const char* isKey = "isKey";

static std::int64_t Now()
{
    return DateTime::UtcNow().UnixSeconds();
}

std::shared_ptr<ChatRooms> ChatRooms::Get()
{
    static std::mutex lock;
    static std::weak_ptr<ChatRooms> open;
    const std::scoped_lock guard(lock);
    auto rooms = open.lock();
    if (!rooms) open = rooms = std::make_shared<ChatRooms>();
    return rooms;
}

ChatRooms::ChatRooms()
{
    struct Line
    {
        int minutesAgo;
        const char *who, *type, *text;
    };
    static constexpr Line lines[] = {
        {190, "grandmother", "chat", "villagers_before_1"},
        {188, "pip", "chat", "villagers_before_2"},
        {187, "grandmother", "chat", "villagers_before_3"},
        {64, "sir_loin", "chat", "villagers_before_4"},
        {58, "bo", "chat", "villagers_before_5"},
        {57, "sir_loin", "chat", "villagers_before_6"},
        {31, "mira", "broadcast", R"({"heroId":"hero_dawn_cleric","stars":5,"subtype":"summon_5star"})"},
        {30, "old_tom", "chat", "villagers_before_7"},
        {12, "bramble", "chat", "villagers_before_8"},
        {9, "wendelin", "chat", "villagers_before_9"},
        {6, "old_tom", "chat", "villagers_before_10"},
        {2, "mira", "chat", "villagers_before_11"},
        {1, "wendelin", "chat", "villagers_before_12"}};
    for (const char* room : {"global_1", "global_2", "global_3"}) _rooms[room].wordsSaid = 8 * _rooms.size();
    for (const auto& [minutesAgo, who, type, text] : lines)
    {
        Say(who, type, text);
        Json& message = _rooms["global_1"].messages.back();
        message["timestamp"] = Now() - 60 * minutesAgo;
        message[isKey] = type == std::string_view("chat");
    }
}

void ChatRooms::Say(const std::string& account, const std::string& type, const std::string& text)
{
    SayIn(_rooms.at(_guests[account].room), account, type, text);
}

void ChatRooms::SayIn(Room& room, const std::string& account, const std::string& type, const std::string& text)
{
    auto& messages = room.messages;
    messages.push_back({{"id", std::to_string(++_lastId)},
                        {"isSticky", type == "sticky"},
                        {"text", text},
                        {"timestamp", Now()},
                        {"type", type},
                        {"aid", account}});
    if (messages.size() > 100) messages.pop_front();
}

std::shared_ptr<gamemsg::PlayerLookupInfoT> ChatRooms::ProfileOf(const std::string& account)
{
    const std::scoped_lock guard(_lock);
    const auto guest = _guests.find(account);
    return guest == _guests.end() ? nullptr : guest->second.profile;
}

void ChatRooms::KeepScore(const std::string& account, const std::string& leaderboard, int score)
{
    const std::scoped_lock guard(_lock);
    _guests[account].scores[leaderboard] = score;
}

std::optional<int> ChatRooms::ScoreOf(const std::string& account, const std::string& leaderboard)
{
    const std::scoped_lock guard(_lock);
    const auto guest = _guests.find(account);
    if (guest == _guests.end()) return {};
    const auto score = guest->second.scores.find(leaderboard);
    return score == guest->second.scores.end() ? std::nullopt : std::optional(score->second);
}

ChatRooms::Guest& ChatRooms::Know(const SamplePlayer& player)
{
    Guest& guest = _guests[player.account.Id];
    guest.profile = std::make_shared<gamemsg::PlayerLookupInfoT>(player.Profile());
    return guest;
}

void ChatRooms::Meet(SamplePlayer& player)
{
    const std::scoped_lock guard(_lock);
    Know(player);
    for (const std::string& hero : std::exchange(player.summoned, {}))
        if (const auto* row = player.gameData.GetItem<SO_HeroData>(hero); row && row->NatStar >= 4)
            Say(player.account.Id, "broadcast",
                json{{"heroId", hero},
                     {"stars", row->NatStar},
                     {"subtype", "summon_" + std::to_string(row->NatStar) + "star"}}
                    .dump());
}

void ChatRooms::Ban(const std::string& account, const std::string& reason, int seconds)
{
    const std::scoped_lock guard(_lock);
    _guests[account].ban = {{"id", std::to_string(++_lastId)},
                            {"accountId", account},
                            {"reason", reason},
                            {"issued", std::to_string(Now())},
                            {"expiration", std::to_string(Now() + seconds)},
                            {"timeRemaining", std::to_string(seconds / 60) + " min"}};
    Say(account, "banAnnouncement", reason);
}

void ChatRooms::EndBans()
{
    for (auto& [account, guest] : _guests)
        if (!guest.ban.is_null() && std::stoll(guest.ban["expiration"].get<std::string>()) <= Now())
        {
            guest.ban = nullptr;
            Say(account, "unbanAnnouncement", "");
        }
}

static constexpr std::array people = {"mira", "old_tom", "wendelin", "pip", "grandmother"};

// Returns the last chat message if a player wrote it; otherwise null.
static const json* FindUnanswered(const std::deque<json>& messages)
{
    const auto isChat = [](const json& message) { return message["type"] == "chat"; };
    const auto last = std::ranges::find_if(messages.rbegin(), messages.rend(), isChat);
    if (last == messages.rend()) return nullptr;
    return std::ranges::find(people, (*last)["aid"].get<std::string>()) == people.end() ? &*last : nullptr;
}

// A player is answered by the villager who spoke last. If no player waits for an answer, another villager speaks.
static std::string ChooseSpeaker(const std::deque<json>& messages, bool isAnswer, PcgRandom& random)
{
    const std::size_t steps = isAnswer ? 0 : 1 + static_cast<std::size_t>(random.Next(people.size() - 1));
    for (auto message = messages.rbegin(); message != messages.rend(); ++message)
    {
        if ((*message)["type"] != "chat") continue;
        const auto last = std::ranges::find(people, (*message)["aid"].get<std::string>());
        if (last != people.end())
            return people.at((static_cast<std::size_t>(last - people.begin()) + steps) % people.size());
    }
    return people.at(steps);
}

// If no player waits for an answer, villagers talk among themselves: questions, each followed by its answer.
void ChatRooms::LetPeopleTalk(const std::string& room, const Translate& translate)
{
    if (Now() < _nextWord) return;
    Room& here = _rooms.at(room);
    const json* unanswered = FindUnanswered(here.messages);
    std::string words = "villagers_talk_";
    std::size_t* said = &here.wordsSaid;
    if (unanswered)
    {
        const bool isQuestion = (*unanswered)["text"].get<std::string>().find('?') != std::string::npos;
        words = isQuestion ? "villagers_guess_" : "villagers_answer_";
        said = &here.answersGiven;
    }
    std::size_t count = 0;
    while (!translate(words + std::to_string(count + 1)).empty()) count++;
    if (count == 0 || (!unanswered && *said >= count)) return; // nothing is left to say
    if (unanswered) here.wordsSaid += here.wordsSaid % 2;      // skips the answer to a question that was interrupted
    _nextWord = Now() + 30 + _random.Next(90);
    const std::string name = ChooseSpeaker(here.messages, unanswered != nullptr, _random);
    _guests[name].room = room;
    Say(name, "chat", words + std::to_string((*said)++ % count + 1));
    here.messages.back()[isKey] = true;
}

// Returns the messages since the second of the latest one that the client has: that one may be sent again.
json ChatRooms::Unread(const std::string& name, const json& request, const Translate& translate)
{
    const Room& room = _rooms.at(name);
    const std::int64_t since = std::strtoll(request.value("lastRead", "0").c_str(), nullptr, 10);
    json update = {
        {"id", name}, {"unreadMessages", json::array()}, {"participants", json::array()}, {"hasSticky", false}};
    for (const json& message : room.messages)
        if (message["timestamp"] >= since)
        {
            json& read = update["unreadMessages"].emplace_back(message);
            if (read.value(isKey, false)) read["text"] = translate(read["text"]);
            read.erase(isKey);
        }
    for (const auto& [member, _] : room.members) update["participants"].push_back(member);
    return {{"success", true}, {"roomUpdates", json::array({update})}};
}

namespace
{
struct BlockedPlayers
{
    ById<std::string> cards; // the blocked players as the client knows them, by account
};

json ListBlocked(SamplePlayer& player)
{
    json list = json::array();
    for (const auto& [account, card] : player.Of<BlockedPlayers>().cards) list.push_back(json::parse(card));
    return {{"mutedPlayers", list}};
}
} // namespace

HttpResponse ChatRooms::Answer(const std::string& path, SamplePlayer* player, const std::string& body,
                               data::Language language)
{
    const json request = json::parse(body, nullptr, false);
    if (!player) return {401};
    if (!request.is_object()) return {400};
    const Translate translate = [&](const std::string& key) {
        std::string text;
        StringDataUtility::GetTextForPlayer(player->gameData.GetResource<SO_StringData>(), key, language, text);
        return text;
    };
    const std::scoped_lock guard(_lock);
    EndBans();
    const std::string account = player->account.Id;
    Guest& guest = Know(*player);
    json reply = {{"success", true}};
    if (path == "/chat/launch")
        reply.update({{"chatSettings", ListBlocked(*player)},
                      {"stickies", json::array()},
                      {"bans", guest.ban.is_null() ? json::array() : json::array({guest.ban})}});
    else if (path == "/chat/rooms/global/join")
    {
        if (const auto room = request.value("roomId", guest.room); _rooms.contains(room)) guest.room = room;
        _rooms.at(guest.room).members[account] = Now();
        const json all = Unread(guest.room, json::object(), translate)["roomUpdates"][0];
        reply["room"] = {
            {"id", guest.room}, {"messages", all["unreadMessages"]}, {"participants", all["participants"]}};
    }
    else if (path == "/chat/rooms/global/leave")
        _rooms.at(guest.room).members.erase(account);
    else if (path == "/chat/rooms/available")
        for (const auto& [room, _] : _rooms) reply["rooms"].push_back({{"id", room}});
    else if (path == "/chat/rooms/update" || path == "/chat/messages/unread")
    {
        LetPeopleTalk(guest.room, translate);
        reply = Unread(guest.room, request, translate);
    }
    else if (path == "/chat/messages/send")
    {
        if (!guest.ban.is_null()) return {403};
        // The player may have changed rooms since writing the message.
        const std::string sentTo = request.value("roomId", guest.room);
        const std::string& room = _rooms.contains(sentTo) ? sentTo : guest.room;
        // Ignores a message that the client sends again because the answer was lost.
        const json message = request.value("message", json::object());
        if (const auto sent = message.value("timestamp", std::int64_t()); sent == 0 || sent != guest.lastSent)
            SayIn(_rooms.at(room), account, "chat", message.value("text", ""));
        guest.lastSent = message.value("timestamp", std::int64_t());
        _nextWord = std::min(_nextWord, Now() + 4);
        reply = Unread(room, request, translate);
    }
    else if (path == "/chat/settings/mute" || path == "/chat/settings/unmute")
    {
        const json card = request.value("playerInfo", json::object());
        auto& blocked = player->Of<BlockedPlayers>().cards;
        blocked.erase(card.value("aid", ""));
        if (path.ends_with("/mute")) blocked[card.value("aid", "")] = card.dump();
        reply["chatSettings"] = ListBlocked(*player);
    }
    else if (path != "/chat/messages/report")
        return {404};
    return JsonReply(reply);
}
