#pragma once
// Finds opponents and plays their matches, for all players whose game servers run in this program.
//
//     const auto matches = MatchServer::Get();                       // runs as long as something holds it
//     const gamemsg::LobbyInfoT lobby = matches->Search({.playerId = ..., .heroes = ..., .level = "pvp_arena_1"});
//     for (const MatchNews& news : matches->TakeNews(playerId)) ...
//
// Clients reach the lobby and the match by WebSockets. They are trusted only with their own moves: everything else
// comes from the game server. Thread-safe.
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "KeltoRules/HeroSnapshot.h"
#include <memory>
#include <optional>

struct MatchSearch
{
    std::string playerId;
    std::vector<sim::HeroSnapshot> heroes;
    std::string level;          // of the battle
    std::string rules;          // how good the opponent may be: a row of SO_MatchmakingRulesData
    std::string code;           // agreed with a friend, or empty
    int mmr = 0, tier = 1;      // of the player
    int score = 0;              // on the leaderboard, for the opponent to see
    bool wantsComputer = false; // without waiting for a player
};

struct MatchNews
{
    enum class Kind
    {
        Began,
        Won,
        Lost,
        Undecided // nobody has won, and it costs nothing
    } kind;

    std::string matchId;
    std::string opponent = {}; // empty for the computer
    int opponentScore = 0;     // before the match
};

class MatchServer
{
  public:
    static std::shared_ptr<MatchServer> Get();

    MatchServer();
    ~MatchServer();

    gamemsg::LobbyInfoT Search(MatchSearch search);                         // ends the player's earlier search or match
    void EndSearch(const std::string& playerId);                            // on whatever device
    void GiveUp(const std::string& playerId);                               // the opponent wins at once
    std::optional<gamemsg::LobbyInfoT> Rejoin(const std::string& playerId); // a lobby that leads back into the match
    std::vector<MatchNews> TakeNews(const std::string& playerId);
    std::optional<gamemsg::MatchInfoT> CurrentMatch(const std::string& playerId) const; // a match that can go on
    void Expect(const std::string& playerId); // the player is restarting the game: the match waits

    // Simulates one of these faults:
    //     stall         for 3 s the player gets no frames
    //     cut           for 3 s nobody answers the player
    //     unconfirmed   the next opponent doesn't confirm
    //     unloaded      the next opponent never finishes loading
    bool MakeTrouble(const std::string& playerId, const std::string& kind);

  private:
    struct State;
    std::unique_ptr<State> _state;
};
