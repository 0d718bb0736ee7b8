// Matches between players. What the client says about them is ignored: the match server reports how they ended.
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/mail_generated.h"
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "KeltoRules/HeroMessages.h"
#include "sample/game_server/SamplePlayer.h"

using namespace gamemsg;

namespace
{
constexpr int trophiesForVictory = 12, trophiesForDefeat = -6, mmrAtStake = 25;

struct Arena
{
    struct Match
    {
        std::string eventId;
        bool isFriendly = false; // costs nothing, and earns nothing
        std::optional<GetMatchRewardsResponseT> result;
        bool isAgainstPlayer = false;
        bool isGivenUp = false; // by the player, who knows the outcome
    };

    Match next; // the match that the player is searching for
    ById<Match> matches;
    int mmr = 1000;
    std::optional<MatchNews> unseen; // the end of the latest match, until the player has received its result
    DateTime unseenSince;
};

struct Matchmaking
{
    SamplePlayer& player;

    FindMatchResponseT Answer(const FindMatchRequestT& request)
    {
        using enum FindMatchResult;
        FindMatchResponseT reply;
        reply.Result = InternalError;
        if (request.TeamId.Str().empty() && player.HasSearched())
            if (const auto lobby = player.Matches().Rejoin(player.account.Id))
            {
                reply.Result = LobbyCreated;
                reply.Lobby = std::make_shared<LobbyInfoT>(*lobby);
                return reply;
            }
        const auto& events = *player.gameData.GetResource<SO_PvpEventData>();
        const data::PvpEventDataT* event = nullptr;
        std::string eventId;
        for (const std::string_view id : events.GetKeys())
            if (const auto* row = player.gameData.GetItem<SO_PvpEventData>(id);
                row->LevelCombatId == request.LevelId && player.IsOpen(row->Timespans))
            {
                event = row;
                eventId = id;
            }
        const auto* level = event ? player.rows.GetItem<SO_LevelData>(event->LevelCombatId) : nullptr;
        const auto team = player.teams.find(request.TeamId);
        if (!level || team == player.teams.end()) return reply;

        MatchSearch search{.playerId = player.account.Id,
                           .level = level->GameplayData,
                           .rules = eventId,
                           .code = request.MatchCode,
                           .mmr = player.Of<Arena>().mmr,
                           .tier = player.StandingOn(event->LeaderboardId).tier,
                           .score = player.StandingOn(event->LeaderboardId).score,
                           .wantsComputer = request.Mode == MatchType::PvP_1vb};
        for (const Text& id : team->second.HeroUniqueIds)
        {
            if (id.Str().empty()) continue;
            const HeroSnapshotT* hero = player.Hero(id);
            auto snapshot = hero ? sim::BuildHeroSnapshotFromNetMessage(*hero) : std::nullopt;
            if (!snapshot)
            {
                reply.Result = MissingHero;
                return reply;
            }
            search.heroes.push_back(std::move(*snapshot));
        }
        const bool isFriendly = !search.code.empty();
        if (!AreDifferent(team->second.HeroUniqueIds))
            reply.Result = MissingHero;
        else if (search.heroes.empty() ||
                 search.heroes.size() > static_cast<std::size_t>(player.constants.PvPTeamSize()))
            reply.Result = BadTeamSize;
        else if (!isFriendly && !CanPay(*level))
            reply.Result = InsufficientEnergy;
        else
        {
            reply.Result = LobbyCreated;
            player.Of<Arena>().next = {.eventId = eventId, .isFriendly = isFriendly};
            if (player.isLive) reply.Lobby = std::make_shared<LobbyInfoT>(player.Matches().Search(std::move(search)));
        }
        return reply;
    }

    bool CanPay(const data::LevelDataT& level) const
    {
        return std::ranges::all_of(ReadAmounts(level.Cost),
                                   [&](const Amount& price) { return player.Balance(price.id) >= price.count; });
    }

    GetCurrentMatchResponseT Answer(const GetCurrentMatchRequestT&)
    {
        GetCurrentMatchResponseT reply;
        reply.Result = GetCurrentMatchResult::NotInAMatch;
        if (!player.HasSearched()) return reply;
        if (const auto match = player.Matches().CurrentMatch(player.account.Id))
        {
            player.Matches().Expect(player.account.Id); // the game sends this request when it restarts
            reply.Result = GetCurrentMatchResult::Success;
            reply.Match = std::make_shared<MatchInfoT>(*match);
        }
        else
        {
            player.Matches().EndSearch(player.account.Id); // on another device, where nobody would play the match
            player.SettleMatches();                        // it may have ended while the player was deciding
        }
        return reply;
    }

    GetMatchRewardsResponseT Answer(const GetMatchRewardsRequestT& request)
    {
        GetMatchRewardsResponseT reply;
        auto& arena = player.Of<Arena>();
        const auto match = arena.matches.find(request.MatchId);
        if (match != arena.matches.end() && match->second.result)
        {
            player.OnceArrived([&player = player] { player.Of<Arena>().unseen.reset(); });
            return *match->second.result;
        }
        const bool hasBegun = match != arena.matches.end();
        const auto current =
            player.HasSearched() ? player.Matches().CurrentMatch(player.account.Id) : std::optional<MatchInfoT>();
        if (current && current->MatchId == request.MatchId) // a client that asks before the end has left for good
        {
            if (hasBegun) match->second.isGivenUp = true; // otherwise a letter will tell the player
            player.Matches().GiveUp(player.account.Id);
        }
        reply.Result = hasBegun ? GetMatchRewardsResult::MatchNotFinished : GetMatchRewardsResult::SessionDoesNotExist;
        return reply;
    }

    void Hear(const MatchNews& news) const
    {
        Arena& arena = player.Of<Arena>();
        const bool isNew = !arena.matches.contains(news.matchId);
        Arena::Match& match = arena.matches[news.matchId];
        if (isNew) match = arena.next;
        match.isAgainstPlayer |= !news.opponent.empty();
        const auto* event = player.gameData.GetItem<SO_PvpEventData>(match.eventId);
        if (!event || match.result) return;
        if (news.kind == MatchNews::Kind::Began)
        {
            if (isNew && !match.isFriendly) player.Pay(PriceOf(*event));
            return;
        }
        if (player.isLive)
        {
            player.WriteOfMatch();
            if (!match.isGivenUp) arena.unseen = news;
            arena.unseenSince = player.Now();
        }
        if (news.kind == MatchNews::Kind::Undecided)
        {
            match.result.emplace();
            if (match.isFriendly || isNew) return; // it cost nothing, or never began
            player.Count(data::QuestObjective::MultiplayerMatchFinished);
            for (const Amount& paid : PriceOf(*event)) player.Add(paid.id, paid.count);
        }
        else
        {
            const bool won = news.kind == MatchNews::Kind::Won;
            match.result = Reward(*event, match.isFriendly, won);
            if (!match.isFriendly && !news.opponent.empty())
                player.RankOpponent(event->LeaderboardId, news.opponent, ScoreAfter(news.opponentScore, !won));
        }
    }

    std::vector<Amount> PriceOf(const data::PvpEventDataT& event) const
    {
        return ReadAmounts(player.rows.GetItem<SO_LevelData>(event.LevelCombatId)->Cost);
    }

    void WriteOf(const MatchNews& news) const
    {
        using enum MatchNews::Kind;
        const Arena::Match& match = player.Of<Arena>().matches[news.matchId];
        MessagesInfoT* letter = player.SendMail(news.kind == Won    ? "mail_match_won"
                                                : news.kind == Lost ? "mail_match_lost"
                                                                    : "mail_match_undecided");
        if (const auto* event = player.gameData.GetItem<SO_PvpEventData>(match.eventId); letter && event)
            letter->Data = std::make_shared<ExtendedDataT>(
                ExtendedDataT{.LeaderboardId = event->LeaderboardId, .LeaderboardScore = match.result->TrophiesEarned});
    }

    static int ScoreAfter(int before, bool won)
    {
        return std::max(before + (won ? trophiesForVictory : trophiesForDefeat), 0);
    }

    GetMatchRewardsResponseT Reward(const data::PvpEventDataT& event, bool isFriendly, bool won) const
    {
        GetMatchRewardsResponseT result;
        result.Result = GetMatchRewardsResult::Success;
        player.CountBattle(*player.rows.GetItem<SO_LevelData>(event.LevelCombatId), won);
        if (isFriendly) return result;
        player.Count(data::QuestObjective::MultiplayerMatchFinished);
        int& mmr = player.Of<Arena>().mmr;
        mmr = std::max(mmr + (won ? mmrAtStake : -mmrAtStake), 0);
        const int before = player.StandingOn(event.LeaderboardId).score, after = ScoreAfter(before, won);
        player.SetScore(event.LeaderboardId, after);
        result.TrophiesEarned = after - before;
        for (const auto& row : *player.gameData.GetResource<SO_PvpRewardData>())
            player.Give(ReadRewards(won ? row.VictoryRewards : row.DefeatRewards), result.Rewards,
                        RewardCategory::Regular);
        return result;
    }

    // The price of a match is paid when it begins, so there is nothing to do here.
    StartingMultiplayerDataResponseT Answer(const StartingMultiplayerDataRequestT&) { return {}; }
    SettleUpMultiplayerTransactionResponseT Answer(const SettleUpMultiplayerTransactionRequestT&) { return {}; }

    DebugResponseT Answer(const DebugSetMMRRequestT& request)
    {
        const bool isPossible = request.Mmr >= 0 && request.Mmr <= 10'000;
        if (isPossible) player.Of<Arena>().mmr = request.Mmr;
        return {.Success = isPossible};
    }

    DebugGetMMRResponseT Answer(const DebugGetMMRRequestT&) { return {.Mmr = player.Of<Arena>().mmr}; }
};
} // namespace

bool SamplePlayer::HasNews()
{
    if (!_matches) return false;
    const auto news = _matches->TakeNews(account.Id);
    _news.insert(_news.end(), news.begin(), news.end());
    return !_news.empty();
}

void SamplePlayer::HearNews()
{
    for (const MatchNews& match : _news) HearOfMatch(match);
}

void SamplePlayer::HearOfMatch(const MatchNews& match)
{
    Matchmaking{*this}.Hear(match);
}

// Called when the player is back. Closing the game loses an open match, just as leaving does: otherwise the player
// would keep the trophies. But if the servers stopped in the middle of a match against another player, nobody has lost.
// A letter reports an end that the player hasn't seen.
void SamplePlayer::SettleMatches()
{
    if (!isLive) return;
    Arena& arena = Of<Arena>();
    if (std::ranges::any_of(arena.matches, [](const auto& match) { return !match.second.result; }))
    {
        const auto current = Matches().CurrentMatch(account.Id); // the player may still rejoin it
        if (HasNews()) HearNews();                               // a match may have ended just now
        for (const auto& [id, match] : arena.matches)
            if (!match.result && (!current || current->MatchId != id))
                HearOfMatch({match.isAgainstPlayer ? MatchNews::Kind::Undecided : MatchNews::Kind::Lost, id});
    }
    WriteOfMatch();
}

void SamplePlayer::WriteOfMatch(double after)
{
    Arena& arena = Of<Arena>();
    if (!arena.unseen || (Now() - arena.unseenSince).TotalSeconds() < after) return;
    Matchmaking{*this}.WriteOf(*std::exchange(arena.unseen, {}));
}

MatchServer& SamplePlayer::Matches()
{
    if (!_matches) _matches = MatchServer::Get();
    return *_matches;
}

static void LearnMatches(SamplePlayer& player)
{
    player.Learn<FindMatchRequestT, DebugSetMMRRequestT>(Matchmaking{player});
    player.LearnQuestions<GetCurrentMatchRequestT, GetMatchRewardsRequestT, StartingMultiplayerDataRequestT,
                          SettleUpMultiplayerTransactionRequestT, DebugGetMMRRequestT>(Matchmaking{player});
}

static const SampleFeature matches(&LearnMatches);
