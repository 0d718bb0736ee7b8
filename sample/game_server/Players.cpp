// Other players. These are invented: they talk in the chat, and stand on the leaderboards, where he can overtake them.
// Those in matches are real ones.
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

// The best first.
constexpr Person people[] = {{"ottilie", "Ottilie", "hero_raven_witch", 41, 320},
                             {"brook", "Brook", "hero_tide_dancer", 38, 301},
                             {"sir_loin", "Sir Loin", "hero_ember_knight", 36, 284},
                             {"wendelin", "Wendelin", "hero_tide_dancer", 26, 262},
                             {"mossy", "Mossy", "hero_moss_healer", 34, 247},
                             {"old_tom", "Old Tom", "hero_ember_knight", 31, 230},
                             {"lark", "Lark", "hero_thorn_archer", 30, 214},
                             {"grandmother", "Grandmother Willow", "hero_moss_healer", 29, 199},
                             {"mira", "Mira", "hero_thorn_archer", 12, 185},
                             {"juniper", "Juniper", "hero_sun_lancer", 27, 172},
                             {"quill", "Quill", "hero_night_blade", 7, 160},
                             {"pip", "Pip", "hero_ember_mage", 25, 149},
                             {"nettle", "Nettle", "hero_night_blade", 24, 138},
                             {"the_baker", "The Baker", "hero_tide_guard", 22, 128},
                             {"bo", "Bo", "hero_sun_lancer", 9, 118},
                             {"hazel", "Hazel", "hero_dawn_cleric", 21, 109},
                             {"captain", "Captain Wobble", "hero_tide_guard", 20, 100},
                             {"ash", "Ash", "hero_ember_mage", 19, 92},
                             {"clementine", "Clementine", "hero_dawn_cleric", 18, 84},
                             {"twig", "Twig", "hero_thorn_archer", 17, 76},
                             {"marigold", "Marigold", "hero_sun_lancer", 16, 69},
                             {"two_socks", "Two Socks", "hero_raven_witch", 15, 62},
                             {"fern", "Fern", "hero_moss_healer", 14, 55},
                             {"ludo", "Ludo", "hero_ember_knight", 12, 48},
                             {"pebble", "Pebble", "hero_tide_guard", 11, 41},
                             {"odette", "Odette", "hero_tide_dancer", 10, 34},
                             {"crumb", "Crumb", "", 8, 27},
                             {"rook", "Rook", "hero_raven_witch", 6, 20},
                             {"dandelion", "Dandelion", "hero_dawn_cleric", 4, 12},
                             {"newt", "Newt", "hero_night_blade", 2, 5}};

constexpr const char* tower = "leaderboard_tower";

using Lines = std::vector<std::shared_ptr<LeaderboardLineRecordT>>;

struct LeaderboardRecords
{
    std::int64_t week = 0;
    ById<SamplePlayer::Standing> standings;
};

// In the tower everybody has a few stars.
int ScoreOf(const Person& person, const std::string& leaderboard)
{
    return leaderboard == tower ? 1 + person.score / 40 : person.score;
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

// The player stands behind who has as much. Without a score he has no rank.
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
    int left = ScoreOf(player, leaderboard);
    for (const Person& person : people)
    {
        const int score = ScoreOf(person, leaderboard);
        if (left > score) add(player.account.Id, std::exchange(left, 0));
        add(person.id, score);
    }
    if (left > 0) add(player.account.Id, left);
    return lines;
}

const LeaderboardLineRecordT* FindHim(const Lines& lines)
{
    const auto line = std::ranges::find_if(lines, [](const auto& one) { return one->IsRequestingPlayer; });
    return line == lines.end() ? nullptr : line->get();
}

// What this rank has earned, by a letter.
void SendResult(SamplePlayer& player, const std::string& leaderboard, const data::LeaderboardsDataT& tier,
                const LeaderboardLineRecordT& line)
{
    MessagesInfoT* letter = player.SendMail(leaderboard == tower ? "mail_tower_result" : "mail_league_result");
    if (!letter) return;
    if (const auto* brackets = player.gameData.GetItem<SO_LeaderboardRewardsData>(tier.LeaderboardRewards))
        for (const auto& bracket : *brackets)
            if (bracket.Target >= line.Rank)
            {
                letter->Attachments = ReadRewards(bracket.Rewards);
                break;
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

// The best of a league go up, the last ones down.
static void EndWeek(SamplePlayer& player)
{
    for (const std::string_view key : player.gameData.GetResource<SO_LeaderboardsData>()->GetKeys())
    {
        const std::string id(key);
        const auto& tiers = *player.gameData.GetItem<SO_LeaderboardsData>(id);
        SamplePlayer::Standing& standing = player.StandingOn(id);
        const auto lines = Rank(player, id);
        const auto* line = FindHim(lines);
        const auto tier = std::ranges::find(tiers, standing.tier, &data::LeaderboardsDataT::TierId);
        if (!line || tier == tiers.end()) continue;
        const bool goesUp = tier->TierPromoteRank != -1 && line->Rank <= tier->TierPromoteRank;
        const bool goesDown = tier->TierDemoteRank != -1 && line->Rank >= tier->TierDemoteRank;
        standing.tier += goesUp - goesDown;
        standing.bestTier = std::max(standing.bestTier, standing.tier);
        standing.promotion = goesUp     ? PromotionStatusCode::Promoted
                             : goesDown ? PromotionStatusCode::Demoted
                                        : PromotionStatusCode::Unchanged;
        SendResult(player, id, *tier, *line);
        standing.score = 0;
    }
}

void SamplePlayer::CheckLeaderboardWeek()
{
    std::int64_t& week = Of<LeaderboardRecords>().week;
    if (std::exchange(week, WeekOf(Now())) != week) EndWeek(*this);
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
        return ChatRooms::Get()->ProfileOf(id);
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
        reply.SeasonMaxTier = standing.bestTier;
        reply.LastAcknowledgedTier = standing.acknowledgedTier;
        reply.PromotionStatus = standing.promotion;
        if (const int weeks = tiers->front().RolloverCount; weeks > 0)
            reply.RolloversReamiaing = weeks - static_cast<int>(WeekOf(player.Now()) % weeks);
        const Lines lines = Rank(player, request.LeaderboardId);
        if (request.LeaderboardId != tower)
        {
            reply.AllScores = lines;
            return reply;
        }
        // A long one: the best, and those around him.
        const auto* mine = FindHim(lines);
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
        player.StandingOn(request.LeaderboardId).score += request.Quantity;
        return {.Success = true};
    }

    DebugResponseT Answer(const DebugTriggerLeaderboardRolloverRequestT&)
    {
        EndWeek(player);
        return {.Success = true};
    }
};
} // namespace

static void LearnPlayers(SamplePlayer& player)
{
    player.Of<LeaderboardRecords>().week = WeekOf(player.Now());
    player.Learn<GetPlayerLookupRequestT, GetLeaderboardDataRequestT, AcknowledgePromotionStatusRequestT,
                 DebugGiveLeaderboardScoreRequestT, DebugTriggerLeaderboardRolloverRequestT>(Players{player});
}

static const SampleFeature players(&LearnPlayers);
