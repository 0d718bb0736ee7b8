#include "sample/match_server/Lobbies.h"
#include "KeltoGameDataTypes/schema/matches_generated.h"
#include "KeltoSimulation/battle/AiUtility.h"
#include "ZorvikCore/UniqueId.h"
#include "ZorvikCore/Words.h"

using namespace gamemsg;

// All in seconds.
static constexpr double heartbeatEvery = 2, awayAfter = 5, longestSilence = 25, longestWayHere = 20, timeToConfirm = 6,
                        timeToRead = 3, computerAfter = 15;

LobbyInfoT Lobbies::Add(MatchSearch search, std::optional<MatchInfoT> match, double now)
{
    End(search.playerId); // only the latest search counts, on any device
    auto seeker = std::make_shared<Seeker>(Seeker{.search = std::move(search),
                                                  .lobbyId = UniqueId::NewRandom(),
                                                  .secret = UniqueId::NewRandom(),
                                                  .since = now,
                                                  .heard = now,
                                                  .match = std::move(match)});
    _seekers.push_back(seeker);
    LobbyInfoT lobby;
    lobby.LobbyId = seeker->lobbyId;
    lobby.LobbySecret = seeker->secret;
    return lobby;
}

void Lobbies::End(const std::string& playerId)
{
    const auto isPlayer = [&](const auto& seeker) { return seeker->search.playerId == playerId; };
    for (const auto& seeker : _seekers)
        if (isPlayer(seeker)) Enter(*seeker, LobbyState::Cancelled);
    std::erase_if(_seekers, isPlayer);
}

template <class M>
void Lobbies::SendTo(const Seeker& seeker, const M& message) const
{
    LobbyMessageT envelope;
    envelope.MessageId = MessageTypeOf<M>().id;
    envelope.MessageData = PackMessage(message);
    if (seeker.client) _send(seeker.client, PackMessage(envelope));
}

void Lobbies::Enter(Seeker& seeker, LobbyState state) const
{
    seeker.state = state;
    LobbyUpdateMessageT update;
    update.State = state;
    SendTo(seeker, update);
}

std::shared_ptr<Lobbies::Seeker> Lobbies::SeekerOf(int client) const
{
    const auto found = std::ranges::find(_seekers, client, [](const auto& seeker) { return seeker->client; });
    return found == _seekers.end() ? nullptr : *found;
}

void Lobbies::Leave(int client)
{
    std::erase_if(_seekers, [client](const auto& seeker) { return seeker->client == client; });
}

bool Lobbies::Join(int client, const JoinLobbyRequestT& request, double now)
{
    const auto found = std::ranges::find_if(_seekers, [&](const auto& seeker) {
        return request.LobbyId == seeker->lobbyId && request.LobbySecret == seeker->secret &&
               request.PlayerId == seeker->search.playerId;
    });
    if (found == _seekers.end()) return false;
    Seeker& seeker = **found;
    if (seeker.client == 0) seeker.since = now;
    seeker.client = client;
    seeker.heard = now;
    JoinLobbyResponseT reply;
    reply.Success = true;
    SendTo(seeker, reply);
    if (!seeker.proposal) Enter(seeker, seeker.match ? LobbyState::SessionReady : LobbyState::Searching);
    return true;
}

bool Lobbies::Hear(int client, const LobbyMessageT& message, double now)
{
    const auto is = [&]<class M>(const M&) { return message.MessageId == MessageTypeOf<M>().id; };
    if (is(JoinLobbyRequestT()))
    {
        const auto join = ParseMessage<JoinLobbyRequestT>(message.MessageData);
        return join && Join(client, *join, now);
    }
    const auto seeker = SeekerOf(client);
    if (!seeker) return false;
    seeker->heard = now;
    if (is(LobbyMatchConfirmationResponseT()))
    {
        const auto reply = ParseMessage<LobbyMatchConfirmationResponseT>(message.MessageData);
        seeker->hasConfirmed = reply && reply->Success && seeker->proposal;
        return reply != nullptr;
    }
    if (is(GetLobbySessionRequestT()))
    {
        GetLobbySessionResponseT reply;
        reply.Result = seeker->match ? LobbySessionResultType::Success : LobbySessionResultType::SessionNotCreatedYet;
        if (seeker->match) reply.MatchInfo = std::make_shared<MatchInfoT>(*seeker->match);
        SendTo(*seeker, reply);
        return true;
    }
    return is(LobbyHeartbeatResponseT());
}

void Lobbies::Advance(double now)
{
    const auto hasGone = [now](const auto& seeker) {
        return now > seeker->heard + (seeker->client ? longestSilence : longestWayHere);
    };
    for (const auto& seeker : _seekers)
        if (hasGone(seeker)) Enter(*seeker, LobbyState::Cancelled); // else the player would come back still searching
    std::erase_if(_seekers, hasGone);
    for (const auto& seeker : _seekers)
        if (seeker->client && now >= seeker->lastHeartbeat + heartbeatEvery)
        {
            seeker->lastHeartbeat = now;
            SendTo(*seeker, LobbyHeartbeatRequestT());
        }
    for (const auto& seeker : Seekers(_seekers))
        if (const auto proposal = seeker->proposal) Decide(proposal, now);
    FindOpponents(now);
}

// --- who plays whom

void Lobbies::FindOpponents(double now)
{
    const auto isFree = [now](const auto& seeker) {
        return seeker->state == LobbyState::Searching && seeker->client && !seeker->proposal &&
               now >= seeker->freeFrom && now < seeker->heard + awayAfter; // silent players are asked later
    };
    for (std::size_t i = 0; i < _seekers.size(); i++)
    {
        const auto seeker = _seekers[i];
        if (!isFree(seeker)) continue;
        const auto opponent =
            std::find_if(_seekers.begin() + static_cast<std::ptrdiff_t>(i) + 1, _seekers.end(),
                         [&](const auto& other) { return isFree(other) && Fits(*seeker, *other, now); });
        if (opponent != _seekers.end())
            Propose({seeker, *opponent}, {}, now);
        else if (seeker->search.wantsComputer || (seeker->search.code.empty() && now >= seeker->since + computerAfter))
            if (const std::string computer = FindComputer(*seeker); !computer.empty()) Propose({seeker}, computer, now);
    }
}

// A friend's code in a comparable form: keyboards capitalise the first letter and add a space after the word, and many
// players leave out accents.
static std::string AsAgreed(std::string_view code)
{
    std::string word = ToPlainLetters(code);
    std::erase(word, ' ');
    return word;
}

// Whether two players can be matched. Friends always can. The longer a player waits, the wider the choice of opponents.
bool Lobbies::Fits(const Seeker& one, const Seeker& other, double now) const
{
    const MatchSearch &a = one.search, &b = other.search;
    if (a.level != b.level || a.code.empty() != b.code.empty() || a.wantsComputer || b.wantsComputer) return false;
    if (!a.code.empty()) return AsAgreed(a.code) == AsAgreed(b.code);
    const auto* rules = _gameData.GetItem<SO_MatchmakingRulesData>(a.rules);
    if (!rules) return true;
    const double waited = now - std::min(one.since, other.since);
    const data::MatchmakingRulesDataT* rule = nullptr;
    for (const auto& row : *rules)
        if (row.ElapsedSeconds <= waited) rule = &row;
    return rule && std::abs(a.mmr - b.mmr) <= rule->MaxMmrDelta && std::abs(a.tier - b.tier) <= rule->MaxTierDelta;
}

// Returns a computer opponent for the player's tier, or for the next lower one that has any. They are listed one tier
// higher: the first ones are for matches that are openly against the computer, and have other names.
std::string Lobbies::FindComputer(const Seeker& seeker) const
{
    for (int tier = seeker.search.tier + 1; tier >= 0; tier--)
        if (const auto logic = sim::AiUtility::TryGenAiLogicIdFromSeed(seeker.search.level, tier, _gameData))
            return *logic;
    return {};
}

void Lobbies::Propose(const Seekers& players, const std::string& aiLogicId, double now)
{
    const auto proposal = std::make_shared<Proposal>(Proposal{
        .deadline = now + timeToConfirm, .aiLogicId = aiLogicId, .isRefused = std::exchange(nextRefuses, false)});
    for (const auto& player : players)
    {
        player->proposal = proposal;
        player->hasConfirmed = false;
        Enter(*player, LobbyState::AwaitingConfirmation);
        SendTo(*player, LobbyMatchConfirmationRequestT());
    }
}

void Lobbies::Decide(const std::shared_ptr<Proposal>& proposal, double now)
{
    Seekers players;
    for (const auto& seeker : _seekers)
        if (seeker->proposal == proposal) players.push_back(seeker);
    const bool isComplete = players.size() == (proposal->aiLogicId.empty() ? 2 : 1);
    const bool isAgreed = isComplete && !proposal->isRefused &&
                          std::ranges::all_of(players, [](const auto& p) { return p->hasConfirmed; });
    if (!isAgreed && isComplete && now < proposal->deadline) return;

    for (const auto& player : players) player->proposal = nullptr;
    if (isAgreed)
    {
        std::vector<const MatchSearch*> searches;
        for (const auto& player : players)
        {
            Enter(*player, LobbyState::AwaitingSessionCreation);
            searches.push_back(&player->search);
        }
        const auto matches = _begin(searches, proposal->aiLogicId);
        for (std::size_t i = 0; i < players.size(); i++)
        {
            if (i < matches.size()) players[i]->match = matches[i];
            Enter(*players[i], i < matches.size() ? LobbyState::SessionReady : LobbyState::Cancelled);
        }
        return;
    }
    // A player who was silent all the time hasn't refused: the phone may be ringing. Before the deadline, the other
    // player has left.
    const auto mayStay = [&](const Seeker& player) {
        return player.hasConfirmed || now < proposal->deadline || player.heard < proposal->deadline - timeToConfirm;
    };
    for (const auto& player : players)
        if (mayStay(*player))
        {
            player->freeFrom = now + timeToRead;
            Enter(*player, LobbyState::ReenteringQueue);
            Enter(*player, LobbyState::Searching);
        }
        else
        {
            Enter(*player, LobbyState::Cancelled);
            std::erase(_seekers, player);
        }
}
