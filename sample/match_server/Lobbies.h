#pragma once
// Players who are looking for a match, each in a lobby of their own, and who fits whom. Not thread-safe.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoNetworking/Messages.h"
#include "KeltoNetworking/game/lobby_generated.h"
#include "sample/match_server/MatchServer.h"
#include <functional>

class Lobbies
{
  public:
    using Send = std::function<void(int client, std::span<const std::uint8_t> message)>;
    // Begins a match of two players, or of one against the computer. Returns what each player needs to join, in the
    // same order.
    using Begin = std::function<std::vector<gamemsg::MatchInfoT>(const std::vector<const MatchSearch*>& players,
                                                                 const std::string& aiLogicId)>;

    Lobbies(const IGameDataProvider& gameData, Send send, Begin begin)
        : _gameData(gameData), _send(std::move(send)), _begin(std::move(begin))
    {
    }

    gamemsg::LobbyInfoT Add(MatchSearch search, std::optional<gamemsg::MatchInfoT> match, double now);
    void End(const std::string& playerId); // the player's search
    bool IsEmpty() const { return _seekers.empty(); }

    // Returns false if the client has to be disconnected.
    bool Hear(int client, const gamemsg::LobbyMessageT& message, double now);
    void Leave(int client);
    void Advance(double now);

    bool nextRefuses = false; // the next opponent doesn't confirm

  private:
    struct Proposal
    {
        double deadline;
        std::string aiLogicId; // of the computer opponent, if there is one
        bool isRefused = false;
    };

    struct Seeker
    {
        MatchSearch search;
        std::string lobbyId, secret;
        int client = 0;
        double since, heard, lastHeartbeat = 0;
        double freeFrom = 0; // no new opponent before this time: the player is reading that the last one wasn't ready
        gamemsg::LobbyState state{};
        std::shared_ptr<Proposal> proposal;
        bool hasConfirmed = false;
        std::optional<gamemsg::MatchInfoT> match;
    };

    using Seekers = std::vector<std::shared_ptr<Seeker>>;

    template <class M>
    void SendTo(const Seeker& seeker, const M& message) const;
    void Enter(Seeker& seeker, gamemsg::LobbyState state) const;
    std::shared_ptr<Seeker> SeekerOf(int client) const;

    bool Join(int client, const gamemsg::JoinLobbyRequestT& request, double now);
    void FindOpponents(double now);
    bool Fits(const Seeker& one, const Seeker& other, double now) const;
    std::string FindComputer(const Seeker& seeker) const;
    void Propose(const Seekers& players, const std::string& aiLogicId, double now);
    void Decide(const std::shared_ptr<Proposal>& proposal, double now);

    const IGameDataProvider& _gameData;
    const Send _send;
    const Begin _begin;
    Seekers _seekers; // in the order in which they came
};
