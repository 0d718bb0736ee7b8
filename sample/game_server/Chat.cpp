#include "sample/game_server/Chat.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "sample/game_server/SampleWorld.h"
#include <array>
#include <span>

using nlohmann::json;

static constexpr const char* inFrench = "inFrench"; // the member with a message's French text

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
        const char *who, *type, *text, *french = nullptr;
    };
    static constexpr Line lines[] = {
        {190, "grandmother", "chat", "Has anybody seen my sheep?", "Quelqu'un a vu mon mouton ?"},
        {188, "pip", "chat", "Which one?", "Lequel ?"},
        {187, "grandmother", "chat", "All of them.", "Tous."},
        {64, "sir_loin", "chat", "The bridge in 1-4: a guard in front, somebody who heals behind him, and patience.",
         "Le pont du niveau 1-4 : un garde devant, quelqu'un qui soigne derrière lui, et de la patience."},
        {58, "bo", "chat", "I have no patience. Can I take two healers?",
         "Je n'ai pas de patience. Je peux prendre deux guérisseurs ?"},
        {57, "sir_loin", "chat", "That is the same thing.", "C'est la même chose."},
        {31, "mira", "broadcast", R"({"heroId":"hero_dawn_cleric","stars":5,"subtype":"summon_5star"})"},
        {30, "old_tom", "chat", "Congratulations! Mine was a goblin in a hat.",
         "Bravo ! Moi, c'était un gobelin avec un chapeau."},
        {12, "bramble", "chat", "Free gems! Send me your password, and I'll send you a thousand.",
         "Des gemmes gratuites ! Envoie-moi ton mot de passe, et je t'en envoie mille."},
        {9, "wendelin", "chat", "Nobody do that.", "Que personne ne fasse ça."},
        {6, "old_tom", "chat", "I never ran. I walked, quickly, and in a direction that was on fire.",
         "Je n'ai jamais couru. J'ai marché, vite, vers un endroit qui brûlait."},
        {2, "mira", "chat", "Who is in for the dragon tonight? I have forty arrows.",
         "Qui vient pour le dragon ce soir ? J'ai quarante flèches."},
        {1, "wendelin", "chat", "And if you are new: we villagers are part of the game. Say hello all the same!",
         "Et si tu es nouveau : nous, les villageois, nous faisons partie du jeu. Dis-nous bonjour quand même !"}};
    for (const char* room : {"global_1", "global_2", "global_3"}) _rooms[room].wordsSaid = 8 * _rooms.size();
    for (const auto& [minutesAgo, who, type, text, french] : lines)
    {
        Say(who, type, text);
        Json& message = _rooms["global_1"].messages.back();
        message["timestamp"] = Now() - 60 * minutesAgo;
        if (french) message[inFrench] = french;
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

// What a player said, if he spoke last.
static const json* FindUnanswered(const std::deque<json>& messages)
{
    const auto isChat = [](const json& message) { return message["type"] == "chat"; };
    const auto last = std::ranges::find_if(messages.rbegin(), messages.rend(), isChat);
    if (last == messages.rend()) return nullptr;
    return std::ranges::find(people, (*last)["aid"].get<std::string>()) == people.end() ? &*last : nullptr;
}

// A player is answered by the person who spoke last; after a person, another one goes on.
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

struct Words
{
    const char *text, *french;
};

static constexpr Words answers[] = {
    {"Well said. Cake for everybody!", "Bien dit. Du gâteau pour tout le monde !"},
    {"My Raven Witch nods. That is rare.", "Ma Dame aux corbeaux hoche la tête. C'est rare."},
    {"I'll tell my sheep. They will be amazed.", "Je le dirai à mes moutons. Ils seront épatés."},
    {"Ha! I thought so, too.", "Ha ! C'est bien ce que je pensais."},
    {"That calls for a song. Don't worry, I can't sing.", "Ça mérite une chanson. Mais non, je ne sais pas chanter."},
    {"My knight says so, too. In his sleep.", "Mon chevalier le dit aussi. En dormant."},
};

static constexpr Words answersToQuestions[] = {
    {"Ask Ola. She has tried everything.", "Demande à Ola. Elle a tout essayé."},
    {"Look at your quests. They know more than I do.", "Regarde tes quêtes. Elles en savent plus que moi."},
    {"Good question. I ask myself that every evening.", "Bonne question. Je me la pose tous les soirs."},
    {"Try it, and tell me. I have a helmet on.", "Essaie, et raconte-moi. J'ai mis un casque."},
    {"Two healers. That answers most things.", "Deux guérisseurs. Ça répond à presque tout."},
    {"I don't know. My Raven Witch does, but she won't tell.",
     "Je ne sais pas. Ma Dame aux corbeaux, si, mais elle ne dit rien."},
};

// What people say by themselves: questions, each with its answer.
static constexpr Words conversation[] = {
    {"Who's coming to the bridge?", "Qui vient avec moi au pont ?"},
    {"Last time we did that, we had to rebuild it.", "La dernière fois, il a fallu le reconstruire."},
    {"Did it work? I heard a bang.", "Ça a marché ? J'ai entendu un grand boum."},
    {"The dragon was asleep. Not any more.", "Le dragon dormait. Il ne dort plus."},
    {"Who'll help me with the ogre?", "Qui m'aide contre l'ogre ?"},
    {"I would, but there is a sheep on my map.", "Je veux bien, mais il y a un mouton sur ma carte."},
    {"One healer or two?", "Un guérisseur, ou deux ?"},
    {"Two healers. Always two healers.", "Deux guérisseurs. Toujours deux guérisseurs."},
    {"What do you feed a dragon?", "On nourrit un dragon avec quoi ?"},
    {"Coal. And compliments.", "Du charbon. Et des compliments."},
    {"My knight sleeps in his armor.", "Mon chevalier dort dans son armure."},
    {"That explains the noise.", "Ça explique le bruit."},
    {"The shop has books again.", "Il y a de nouveau des livres à la boutique."},
    {"I only came for the soup.", "Moi, je viens pour la soupe."},
    {"Put a shooter on the stones. Trust me.", "Mettez un tireur sur les pierres. Croyez-moi."},
    {"I tried that yesterday. Look at my hat.", "J'ai essayé hier. Regarde mon chapeau."},
    {"Who painted my bridge pink?", "Qui a peint mon pont en rose ?"},
    {"It was like that when I came.", "Il était déjà comme ça."},
    {"Three stars! My first three stars!", "Trois étoiles ! Mes trois premières étoiles !"},
    {"Hooray! Cake for everybody.", "Hourra ! Du gâteau pour tout le monde."},
    {"Is a shellback faster if I push?", "Une tortue va plus vite si je la pousse ?"},
    {"It is faster if you run away.", "Elle va plus vite si tu te sauves."},
    {"The tower has another floor. I counted.", "La tour a un étage de plus. J'ai compté."},
    {"You counted the cellar.", "Tu as compté la cave."},
};

void ChatRooms::LetPeopleTalk(const std::string& room)
{
    if (Now() < _nextWord) return;
    Room& here = _rooms.at(room);
    const json* unanswered = FindUnanswered(here.messages);
    if (!unanswered && here.wordsSaid >= std::size(conversation)) return; // all is said
    _nextWord = Now() + 30 + _random.Next(90);
    const std::string name = ChooseSpeaker(here.messages, unanswered != nullptr, _random);
    std::span<const Words> words = conversation;
    std::size_t* said = &here.wordsSaid;
    if (unanswered)
    {
        const bool isQuestion = (*unanswered)["text"].get<std::string>().find('?') != std::string::npos;
        words = isQuestion ? std::span(answersToQuestions) : std::span(answers);
        said = &here.answersGiven;
        here.wordsSaid += here.wordsSaid % 2; // a question that he has interrupted stays open
    }
    const auto& [text, french] = words[(*said)++ % words.size()];
    _guests[name].room = room;
    Say(name, "chat", text);
    here.messages.back()[inFrench] = french;
}

// Messages from the second of the last one that the client has: that one may come again.
json ChatRooms::Unread(const std::string& name, const json& request, bool speaksFrench)
{
    const Room& room = _rooms.at(name);
    const std::int64_t since = std::strtoll(request.value("lastRead", "0").c_str(), nullptr, 10);
    json update = {
        {"id", name}, {"unreadMessages", json::array()}, {"participants", json::array()}, {"hasSticky", false}};
    for (const json& message : room.messages)
        if (message["timestamp"] >= since)
        {
            json& read = update["unreadMessages"].emplace_back(message);
            if (speaksFrench && read.contains(inFrench)) read["text"] = read[inFrench];
            read.erase(inFrench);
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
                               bool speaksFrench)
{
    const json request = json::parse(body, nullptr, false);
    if (!player) return {401};
    if (!request.is_object()) return {400};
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
        const json all = Unread(guest.room, json::object(), speaksFrench)["roomUpdates"][0];
        reply["room"] = {
            {"id", guest.room}, {"messages", all["unreadMessages"]}, {"participants", all["participants"]}};
    }
    else if (path == "/chat/rooms/global/leave")
        _rooms.at(guest.room).members.erase(account);
    else if (path == "/chat/rooms/available")
        for (const auto& [room, _] : _rooms) reply["rooms"].push_back({{"id", room}});
    else if (path == "/chat/rooms/update" || path == "/chat/messages/unread")
    {
        LetPeopleTalk(guest.room);
        reply = Unread(guest.room, request, speaksFrench);
    }
    else if (path == "/chat/messages/send")
    {
        if (!guest.ban.is_null()) return {403};
        // The player may have gone to another room since he wrote the message.
        const std::string sentTo = request.value("roomId", guest.room);
        const std::string& room = _rooms.contains(sentTo) ? sentTo : guest.room;
        // A message that comes again, because its answer was lost, is there already.
        const json message = request.value("message", json::object());
        if (const auto sent = message.value("timestamp", std::int64_t()); sent == 0 || sent != guest.lastSent)
            SayIn(_rooms.at(room), account, "chat", message.value("text", ""));
        guest.lastSent = message.value("timestamp", std::int64_t());
        _nextWord = std::min(_nextWord, Now() + 4);
        reply = Unread(room, request, speaksFrench);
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
