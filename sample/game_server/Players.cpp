// Other players. Those listed here are invented: they talk in the chat, and stand on the leaderboards, where the player
// can overtake them. Opponents in matches are real players.
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/mail_generated.h"
#include "KeltoNetworking/game/players_generated.h"
#include "ZorvikCore/Format.h"
#include "sample/game_server/Chat.h"
#include "sample/game_server/SamplePlayer.h"

using namespace gamemsg;

namespace
{
struct Person
{
    const char *id, *name, *avatar;
    int level, score;
};

// Sorted from the best to the worst.
constexpr Person people[] = {{"ottilie", "Ottilie", "hero_raven_witch", 10, 320},
                             {"brook", "Brook", "hero_tide_dancer", 10, 301},
                             {"sir_loin", "Sir Loin", "hero_ember_knight", 10, 284},
                             {"wendelin", "Wendelin", "hero_tide_dancer", 8, 262},
                             {"mossy", "Mossy", "hero_moss_healer", 10, 247},
                             {"old_tom", "Tom", "hero_ember_knight", 9, 230},
                             {"lark", "Lark", "hero_thorn_archer", 9, 214},
                             {"grandmother", "Willow", "hero_moss_healer", 9, 199},
                             {"mira", "Mira", "hero_thorn_archer", 5, 185},
                             {"juniper", "Juniper", "hero_sun_lancer", 8, 172},
                             {"bramble", "Bramble", "hero_night_blade", 3, 160},
                             {"pip", "Pip", "hero_ember_mage", 8, 149},
                             {"nettle", "Nettle", "hero_night_blade", 8, 138},
                             {"the_baker", "The Baker", "hero_tide_guard", 7, 128},
                             {"bo", "Bo", "hero_sun_lancer", 4, 118},
                             {"hazel", "Hazel", "hero_dawn_cleric", 7, 109},
                             {"captain", "Captain Wobble", "hero_tide_guard", 7, 100},
                             {"ash", "Ash", "hero_ember_mage", 6, 92},
                             {"clementine", "Clementine", "hero_dawn_cleric", 6, 84},
                             {"twig", "Twig", "hero_thorn_archer", 6, 76},
                             {"marigold", "Marigold", "hero_sun_lancer", 5, 69},
                             {"two_socks", "Two Socks", "hero_raven_witch", 5, 62},
                             {"fern", "Fern", "hero_moss_healer", 5, 55},
                             {"ludo", "Ludo", "hero_ember_knight", 5, 48},
                             {"pebble", "Pebble", "hero_tide_guard", 4, 41},
                             {"odette", "Odette", "hero_tide_dancer", 4, 34},
                             {"crumb", "Crumb", "", 3, 27},
                             {"rook", "Rook", "hero_raven_witch", 3, 20},
                             {"dandelion", "Dandelion", "hero_dawn_cleric", 2, 12},
                             {"newt", "Newt", "hero_night_blade", 1, 5}};

constexpr const char* tower = "leaderboard_tower";

using Lines = std::vector<std::shared_ptr<LeaderboardLineRecordT>>;

struct LeaderboardRecords
{
    std::int64_t week = 0;
    ById<SamplePlayer::Standing> standings;
    ById<ById<int>> opponents; // by leaderboard: this week's opponents, with their scores as last seen
    ById<PlayerLookupInfoT> known;
};

// Returns the key of this week's scores. A player whose week ends last still finds the others' old scores under it.
std::string InThisWeek(SamplePlayer& player, const std::string& leaderboard)
{
    return leaderboard + " " + std::to_string(player.Of<LeaderboardRecords>().week);
}

// In the tower everybody has a few stars, and nobody has all.
int ScoreOf(const Person& person, const std::string& leaderboard)
{
    return leaderboard == tower ? 1 + (person.score - 1) / 40 : person.score;
}

int ScoreOf(SamplePlayer& player, const std::string& leaderboard)
{
    if (leaderboard != tower) return player.StandingOn(leaderboard).score;
    int stars = 0;
    for (const auto& [id, run] : player.runs)
        if (const auto* level = player.rows.GetItem<SO_LevelData>(id); level && level->CampaignId == "challenge_tower")
            stars += run.Stars;
    return stars;
}

// On equal scores, real players rank below the invented ones, in the same order for everybody. No score, no rank.
Lines Rank(SamplePlayer& player, const std::string& leaderboard)
{
    Lines lines;
    const auto add = [&](const Text& id, int points) {
        lines.push_back(std::make_shared<LeaderboardLineRecordT>(
            LeaderboardLineRecordT{.AccountId = id,
                                   .IsRequestingPlayer = id == player.account.Id,
                                   .Rank = static_cast<int>(lines.size()) + 1,
                                   .Score = points}));
    };
    std::vector<std::pair<int, std::string>> all;
    const auto place = [&](const std::string& id, int score) {
        all.emplace(std::ranges::upper_bound(all, score, std::greater(), [](const auto& one) { return one.first; }),
                    score, id);
    };
    for (const Person& person : people) place(person.id, ScoreOf(person, leaderboard));
    const auto rooms = ChatRooms::Get();
    const std::string inThisWeek = InThisWeek(player, leaderboard);
    ById<int> players;
    for (auto& [id, score] : player.Of<LeaderboardRecords>().opponents[leaderboard])
        players[id] = score = rooms->ScoreOf(id, inThisWeek).value_or(score);
    const int own = players[player.account.Id] = ScoreOf(player, leaderboard);
    rooms->KeepScore(player.account.Id, inThisWeek, own);
    for (const auto& [id, score] : players) place(id, score);
    for (const auto& [score, id] : all)
        if (score > 0) add(id, score);
    return lines;
}

const LeaderboardLineRecordT* FindOwnLine(const Lines& lines)
{
    const auto line = std::ranges::find_if(lines, [](const auto& one) { return one->IsRequestingPlayer; });
    return line == lines.end() ? nullptr : line->get();
}

// Mails the earned rewards: those of the first bracket that covers this rank or tier.
void SendResult(SamplePlayer& player, const char* mailbox, const std::string& leaderboard,
                const data::LeaderboardsDataT& tier, int target, const LeaderboardLineRecordT& line)
{
    MessagesInfoT* letter = player.SendMail(mailbox);
    if (!letter) return;
    if (const auto* brackets = player.gameData.GetItem<SO_LeaderboardRewardsData>(tier.LeaderboardRewards))
    {
        const auto reaches = [=](const auto& bracket) { return bracket.Target >= target; };
        const auto bracket = std::ranges::find_if(*brackets, reaches);
        if (bracket != brackets->end()) letter->Attachments = ReadRewards(bracket->Rewards);
    }
    const SamplePlayer::Standing& standing = player.StandingOn(leaderboard);
    letter->Data = std::make_shared<ExtendedDataT>(ExtendedDataT{.LeaderboardId = leaderboard,
                                                                 .LeaderboardRank = line.Rank,
                                                                 .LeaderboardScore = line.Score,
                                                                 .LeaderboardTier = tier.TierId,
                                                                 .LeaderboardSeasonalMaxTier = standing.bestTier,
                                                                 .LeaderboardPostSeasonRolloverTier = standing.tier,
                                                                 .LeaderboardSeasonFinalTier = standing.tier});
}
} // namespace

PlayerLookupInfoT SamplePlayer::Profile() const
{
    return {.AccountId = account.Id,
            .ScreenName = account.AccountName,
            .Discriminator = Format("{0:D4}", _number + 1),
            .AccountAvatar = account.AccountAvatar,
            .AccountLevel = account.Level};
}

SamplePlayer::Standing& SamplePlayer::StandingOn(const std::string& leaderboard)
{
    return Of<LeaderboardRecords>().standings[leaderboard];
}

void SamplePlayer::SetScore(const std::string& leaderboard, int score)
{
    StandingOn(leaderboard).score = score;
    ChatRooms::Get()->KeepScore(account.Id, InThisWeek(*this, leaderboard), score);
}

// Ends the season: rewards its best tier, in addition to the week's result, and begins another one.
static void EndSeason(SamplePlayer& player, const std::string& id, const data::LeaderboardsDataT& season)
{
    SamplePlayer::Standing& standing = player.StandingOn(id);
    if (standing.isInSeason) SendResult(player, "mail_season_result", id, season, standing.bestTier, {});
    standing.bestTier = standing.tier;
    standing.isInSeason = false;
}

// Ends the week on all leaderboards: the best of a league are promoted, the last ones demoted.
static void EndWeeks(SamplePlayer& player, std::int64_t ended, std::int64_t next)
{
    for (const std::string_view key : player.gameData.GetResource<SO_LeaderboardsData>()->GetKeys())
    {
        const std::string id(key);
        const auto& tiers = *player.gameData.GetItem<SO_LeaderboardsData>(id);
        SamplePlayer::Standing& standing = player.StandingOn(id);
        const auto lines = Rank(player, id);
        const auto* line = FindOwnLine(lines);
        const auto tier = std::ranges::find(tiers, standing.tier, &data::LeaderboardsDataT::TierId);
        if (line && tier != tiers.end())
        {
            const bool goesUp = tier->TierPromoteRank != -1 && line->Rank <= tier->TierPromoteRank;
            const bool goesDown = tier->TierDemoteRank != -1 && line->Rank >= tier->TierDemoteRank;
            standing.tier += goesUp - goesDown;
            standing.bestTier = std::max(standing.bestTier, standing.tier);
            standing.promotion = goesUp     ? PromotionStatusCode::Promoted
                                 : goesDown ? PromotionStatusCode::Demoted
                                            : PromotionStatusCode::Unchanged;
            standing.isInSeason = true;
            SendResult(player, id == tower ? "mail_tower_result" : "mail_league_result", id, *tier, line->Rank, *line);
            standing.score = 0;
        }
        const int weeks = tiers.front().RolloverCount;
        if (weeks > 0 && ended / weeks != next / weeks) EndSeason(player, id, tiers.front());
    }
    player.Of<LeaderboardRecords>().opponents.clear();
}

void SamplePlayer::RankOpponent(const std::string& leaderboard, const std::string& player, int score)
{
    auto& records = Of<LeaderboardRecords>();
    records.opponents[leaderboard][player] = score;
    const auto rooms = ChatRooms::Get();
    rooms->KeepScore(player, InThisWeek(*this, leaderboard), score);
    if (const auto profile = rooms->ProfileOf(player)) records.known[player] = *profile;
}

void SamplePlayer::CheckLeaderboardWeek()
{
    const std::int64_t now = WeekOf(Now()), ended = Of<LeaderboardRecords>().week;
    if (ended < now) EndWeeks(*this, ended, now); // the clock may have been set back
    Of<LeaderboardRecords>().week = now;
}

namespace
{
struct Players
{
    SamplePlayer& player;

    GetPlayerLookupResponseT Answer(const GetPlayerLookupRequestT& request)
    {
        GetPlayerLookupResponseT reply;
        for (const Text& id : request.AccountIds)
            if (auto found = Find(id)) reply.Results.push_back(std::move(found));
        return reply;
    }

    std::shared_ptr<PlayerLookupInfoT> Find(const Text& id) const
    {
        if (id == player.account.Id) return std::make_shared<PlayerLookupInfoT>(player.Profile());
        const auto person = std::ranges::find(people, id.Str(), &Person::id);
        if (person != std::end(people))
            return std::make_shared<PlayerLookupInfoT>(PlayerLookupInfoT{.AccountId = id,
                                                                         .ScreenName = person->name,
                                                                         .Discriminator = "0002",
                                                                         .AccountAvatar = person->avatar,
                                                                         .AccountLevel = person->level});
        if (auto present = ChatRooms::Get()->ProfileOf(id)) return present;
        const auto& known = player.Of<LeaderboardRecords>().known;
        const auto past = known.find(id);
        return past == known.end() ? nullptr : std::make_shared<PlayerLookupInfoT>(past->second);
    }

    GetLeaderboardDataResponseT Answer(const GetLeaderboardDataRequestT& request)
    {
        GetLeaderboardDataResponseT reply;
        const auto* tiers = player.gameData.GetItem<SO_LeaderboardsData>(request.LeaderboardId);
        if (!tiers)
        {
            reply.Result = LeaderboardRequestResult::ErrorInvalidLeaderboard;
            return reply;
        }
        player.CheckLeaderboardWeek();
        const SamplePlayer::Standing& standing = player.StandingOn(request.LeaderboardId);
        reply.LeaderboardId = request.LeaderboardId;
        reply.CurrentTier = standing.tier;
        reply.LastAcknowledgedTier = standing.acknowledgedTier;
        reply.PromotionStatus = standing.promotion;
        if (const int weeks = tiers->front().RolloverCount; weeks > 0)
            reply.RolloversReamiaing = weeks - static_cast<int>(WeekOf(player.Now()) % weeks);
        const Lines lines = Rank(player, request.LeaderboardId);
        const auto* mine = FindOwnLine(lines);
        reply.SeasonMaxTier = standing.isInSeason || mine ? standing.bestTier : -1; // -1: no best league yet
        if (request.LeaderboardId != tower)
        {
            reply.AllScores = lines;
            return reply;
        }
        // The tower's list is long: sends only the best, and the lines around the player.
        for (const auto& line : lines)
        {
            if (line->Rank <= 10) reply.TopScores.push_back(line);
            if (mine && std::abs(line->Rank - mine->Rank) <= 2) reply.NearbyScores.push_back(line);
        }
        return reply;
    }

    AcknowledgePromotionStatusResponseT Answer(const AcknowledgePromotionStatusRequestT& request)
    {
        auto& standings = player.Of<LeaderboardRecords>().standings;
        const auto place = standings.find(request.LeaderboardId);
        if (place == standings.end()) return {};
        place->second.acknowledgedTier = place->second.tier;
        place->second.promotion = PromotionStatusCode::Acknowledged;
        return {.Success = true};
    }

    DebugResponseT Answer(const DebugGiveLeaderboardScoreRequestT& request)
    {
        if (!player.gameData.GetItem<SO_LeaderboardsData>(request.LeaderboardId) || request.LeaderboardId == tower)
            return {}; // in the tower, only stars count
        const std::int64_t score = player.StandingOn(request.LeaderboardId).score + std::int64_t(request.Quantity);
        player.SetScore(request.LeaderboardId, static_cast<int>(std::clamp<std::int64_t>(score, 0, 1'000'000)));
        return {.Success = true};
    }

    DebugResponseT Answer(const DebugTriggerLeaderboardRolloverRequestT&)
    {
        const std::int64_t week = WeekOf(player.Now());
        EndWeeks(player, week, week + 1);
        return {.Success = true};
    }
};
} // namespace

static void LearnPlayers(SamplePlayer& player)
{
    player.Of<LeaderboardRecords>().week = WeekOf(player.Now());
    player.Learn<DebugGiveLeaderboardScoreRequestT, DebugTriggerLeaderboardRolloverRequestT>(Players{player});
    player.LearnQuestions<GetPlayerLookupRequestT, GetLeaderboardDataRequestT, AcknowledgePromotionStatusRequestT>(
        Players{player});
}

static const SampleFeature players(&LearnPlayers);
