#include "sample/match_server/MatchServer.h"
#include "KeltoSimulation/battle/AiUtility.h"
#include "ZorvikCore/Cancellation.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Logger.h"
#include "sample/match_server/Lobbies.h"
#include "sample/match_server/Match.h"
#include "sample/match_server/ServerGameData.h"
#include "sample/servers/WebSocketServer.h"
#include <mutex>
#include <thread>

using namespace gamemsg;

// Limits that our own client never comes near.
static constexpr std::size_t largestMessage = 4096;
static constexpr int mostMessagesInASecond = 200;
static constexpr double lengthOfTrouble = 3; // seconds

// One lock for all: nothing here takes long.
struct MatchServer::State
{
    // Finds the clients that send too much.
    struct Paces
    {
        struct Pace
        {
            double second = 0;
            int messages = 0;
        };
        std::map<int, Pace> clients;

        bool IsTooMuch(int client, std::size_t bytes)
        {
            const double now = Clock::Seconds();
            Pace& pace = clients[client];
            if (now >= pace.second + 1) pace = {now, 0};
            return bytes > largestMessage || ++pace.messages > mostMessagesInASecond;
        }
    };

    mutable std::mutex lock;
    ServerGameData gameData;
    std::map<std::string, std::vector<MatchNews>> news;
    std::vector<std::unique_ptr<Match>> matches;
    Paces seekerPaces, playerPaces;
    bool nextNeverLoads = false;
    Lobbies lobbies{gameData, [this](int client, auto message) { lobbyServer.Send(client, message); },
                    [this](const auto& players, const auto& ai) { return Begin(players, ai); }};

    WebSocketServer lobbyServer{
        {.message = [this](int client,
                           auto message) { Guard(lobbyServer, client, [&] { return HearSeeker(client, message); }); },
         .closed =
             [this](int client, auto) {
                 const std::scoped_lock guard(lock);
                 seekerPaces.clients.erase(client);
                 lobbies.Leave(client);
             }}};
    WebSocketServer matchServer{
        {.message = [this](int client,
                           auto message) { Guard(matchServer, client, [&] { return HearPlayer(client, message); }); },
         .closed =
             [this](int client, auto) {
                 const std::scoped_lock guard(lock);
                 playerPaces.clients.erase(client);
                 for (const auto& match : matches) match->Leave(client);
             }}};
    const CancellationSource ended;
    std::thread thread{[this] { Run(); }};

    ~State()
    {
        ended.Cancel();
        thread.join();
    }

    LobbyInfoT Open(MatchSearch search, std::optional<MatchInfoT> match)
    {
        LobbyInfoT lobby = lobbies.Add(std::move(search), std::move(match), Clock::Seconds());
        lobby.LobbyAddress = lobbyServer.Url();
        return lobby;
    }

    // Calls `hear`, and disconnects the client unless that returns true.
    template <class F>
    void Guard(WebSocketServer& server, int client, F hear)
    {
        const std::scoped_lock guard(lock);
        bool mayStay = false;
        try
        {
            mayStay = hear();
        }
        catch (const std::exception&)
        {
            Logger::Exception(std::current_exception(), "Exception in the match server", Owner::Default);
        }
        if (!mayStay) server.Close(client);
    }

    bool HearSeeker(int client, std::span<const std::uint8_t> bytes)
    {
        const auto message = seekerPaces.IsTooMuch(client, bytes.size()) ? nullptr : ParseMessage<LobbyMessageT>(bytes);
        return message && lobbies.Hear(client, *message, Clock::Seconds());
    }

    bool HearPlayer(int client, std::span<const std::uint8_t> bytes)
    {
        const double now = Clock::Seconds();
        if (playerPaces.IsTooMuch(client, bytes.size()))
        {
            for (const auto& match : matches) match->ThrowOut(client);
            return false;
        }
        const auto message = ParseMessage<matchmsg::PvpMessageT>(bytes);
        if (!message) return false;
        for (const auto& match : matches)
            if (match->Hear(client, *message, now)) return true;
        if (message->MessageId == MessageTypeOf<matchmsg::HeartbeatRequestT>().id) return true; // the login follows
        if (message->MessageId != MessageTypeOf<matchmsg::LoginRequestT>().id) return false;
        const auto login = ParseMessage<matchmsg::LoginRequestT>(message->MessageData);
        return login &&
               std::ranges::any_of(matches, [&](const auto& match) { return match->LogIn(client, *login, now); });
    }

    // Returns an empty list if the level allows no match.
    std::vector<MatchInfoT> Begin(const std::vector<const MatchSearch*>& searches, const std::string& ai)
    {
        try
        {
            return BeginMatch(searches, ai);
        }
        catch (const std::exception&)
        {
            Logger::Exception(std::current_exception(), "There can be no match", Owner::Default);
            return {};
        }
    }

    std::vector<MatchInfoT> BeginMatch(const std::vector<const MatchSearch*>& searches, const std::string& ai)
    {
        std::vector<Match::Player> players;
        for (const MatchSearch* search : searches)
            players.push_back({.id = search->playerId, .heroes = search->heroes, .score = search->score});
        if (!ai.empty()) players.push_back({ai, sim::AiUtility::ExtractTeamFromLogicId(ai, gameData), ai});
        players.back().neverLoads = std::exchange(nextNeverLoads, false);
        auto match = std::make_unique<Match>(
            gameData, searches.front()->level, std::move(players),
            [this](int client, auto message) { matchServer.Send(client, message); },
            [this](const std::string& player, const MatchNews& what) { news[player].push_back(what); });
        std::vector<MatchInfoT> infos;
        for (const MatchSearch* search : searches) infos.push_back(match->InfoFor(search->playerId, matchServer.Url()));
        matches.push_back(std::move(match));
        return infos;
    }

    // Returns false if the match can't go on: its players notice the silence.
    static bool Advance(Match& match, double now)
    {
        try
        {
            match.Advance(now);
            return true;
        }
        catch (const std::exception&)
        {
            Logger::Exception(std::current_exception(), "Exception in a match", Owner::Default);
            return false;
        }
    }

    void Run()
    {
        for (bool isIdle = true; !ended.Token().WaitFor(isIdle ? 0.01 : 0.002);)
        {
            const std::scoped_lock guard(lock);
            const double now = Clock::Seconds();
            lobbies.Advance(now);
            std::erase_if(matches, [&](const auto& match) { return !Advance(*match, now) || match->IsForgotten(now); });
            isIdle = matches.empty();
        }
    }
};

MatchServer::MatchServer() : _state(std::make_unique<State>()) {}

MatchServer::~MatchServer() = default;

std::shared_ptr<MatchServer> MatchServer::Get()
{
    static std::mutex lock;
    static std::weak_ptr<MatchServer> running;
    const std::scoped_lock guard(lock);
    auto server = running.lock();
    if (!server) running = server = std::make_shared<MatchServer>();
    return server;
}

LobbyInfoT MatchServer::Search(MatchSearch search)
{
    GiveUp(search.playerId);
    const std::scoped_lock guard(_state->lock);
    return _state->Open(std::move(search), {});
}

void MatchServer::EndSearch(const std::string& playerId)
{
    const std::scoped_lock guard(_state->lock);
    _state->lobbies.End(playerId);
}

void MatchServer::GiveUp(const std::string& playerId)
{
    const std::scoped_lock guard(_state->lock);
    for (const auto& match : _state->matches) match->GiveUp(playerId);
}

std::optional<LobbyInfoT> MatchServer::Rejoin(const std::string& playerId)
{
    {
        const std::scoped_lock guard(_state->lock);
        for (const auto& match : _state->matches) match->Welcome(playerId);
    }
    auto match = CurrentMatch(playerId);
    if (!match) return {};
    const std::scoped_lock guard(_state->lock);
    return _state->Open({.playerId = playerId}, std::move(match));
}

std::vector<MatchNews> MatchServer::TakeNews(const std::string& playerId)
{
    const std::scoped_lock guard(_state->lock);
    return std::exchange(_state->news[playerId], {});
}

std::optional<MatchInfoT> MatchServer::CurrentMatch(const std::string& playerId) const
{
    const std::scoped_lock guard(_state->lock);
    for (const auto& match : _state->matches)
        if (match->CanGoOn() && match->Has(playerId)) return match->InfoFor(playerId, _state->matchServer.Url());
    return {};
}

void MatchServer::Expect(const std::string& playerId)
{
    const std::scoped_lock guard(_state->lock);
    for (const auto& match : _state->matches) match->Expect(playerId);
}

bool MatchServer::MakeTrouble(const std::string& playerId, const std::string& kind)
{
    const std::scoped_lock guard(_state->lock);
    const double until = Clock::Seconds() + lengthOfTrouble;
    if (kind == "unconfirmed")
        _state->lobbies.nextRefuses = true;
    else if (kind == "unloaded")
        _state->nextNeverLoads = true;
    else if (kind == "stall" || kind == "cut")
        for (const auto& match : _state->matches)
            kind == "cut" ? match->Cut(playerId, until) : match->Stall(playerId, until);
    else
        return false;
    return true;
}
