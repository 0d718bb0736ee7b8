// Other players. These stand on the leaderboards, where he can overtake them; those in matches are real ones.
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "sample/game_server/SamplePlayer.h"
#include "sample/match_server/MatchServer.h"

using namespace gamemsg;

namespace
{
struct Rival
{
    const char *id, *name, *avatar;
    int level, score;
};

constexpr Rival rivals[] = {
    {"rival_1", "Ottilie", "hero_raven_witch", 21, 320},   {"rival_2", "Brook", "hero_tide_dancer", 18, 260},
    {"rival_3", "Sir Loin", "hero_ember_knight", 17, 210}, {"rival_4", "Mossy", "hero_moss_healer", 14, 170},
    {"rival_5", "Lark", "hero_thorn_archer", 12, 130},     {"rival_6", "Old Tom", "hero_tide_guard", 9, 95},
    {"rival_7", "Juniper", "hero_sun_lancer", 8, 60},      {"rival_8", "Pip", "hero_ember_mage", 5, 35},
    {"rival_9", "Nettle", "hero_night_blade", 3, 15}};

struct Players
{
    SamplePlayer& player;

    GetPlayerLookupResponseT Answer(const GetPlayerLookupRequestT& request)
    {
        GetPlayerLookupResponseT reply;
        const auto add = [&](const Text& id, const Text& name, const char* discriminator, const Text& avatar,
                             int level) {
            if (Contains(request.AccountIds, id))
                reply.Results.push_back(
                    std::make_shared<PlayerLookupInfoT>(PlayerLookupInfoT{.AccountId = id,
                                                                          .ScreenName = name,
                                                                          .Discriminator = discriminator,
                                                                          .AccountAvatar = avatar,
                                                                          .AccountLevel = level}));
        };
        const AccountDetailsT& account = player.account;
        add(account.Id, account.AccountName, "0001", account.AccountAvatar, account.Level);
        for (const Rival& rival : rivals) add(rival.id, rival.name, "0002", rival.avatar, rival.level);
        for (const Text& id : request.AccountIds)
            if (const auto opponent = id == account.Id ? nullptr : MatchServer::ProfileOf(id))
                reply.Results.push_back(opponent);
        return reply;
    }

    // The player stands behind who has as much.
    std::vector<std::shared_ptr<LeaderboardLineRecordT>> Rank(int score) const
    {
        std::vector<std::shared_ptr<LeaderboardLineRecordT>> lines;
        const auto add = [&](const Text& id, int points) {
            lines.push_back(std::make_shared<LeaderboardLineRecordT>(
                LeaderboardLineRecordT{.AccountId = id,
                                       .IsRequestingPlayer = id == player.account.Id,
                                       .Rank = static_cast<int>(lines.size()) + 1,
                                       .Score = points}));
        };
        const Rival* next = std::ranges::find_if(rivals, [&](const Rival& rival) { return rival.score < score; });
        for (const Rival& rival : rivals)
        {
            if (&rival == next) add(player.account.Id, score);
            add(rival.id, rival.score);
        }
        if (next == std::end(rivals)) add(player.account.Id, score);
        return lines;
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
        const SamplePlayer::Standing& standing = player.standings[request.LeaderboardId];
        reply.LeaderboardId = request.LeaderboardId;
        reply.CurrentTier = standing.tier;
        reply.SeasonMaxTier = standing.bestTier;
        reply.LastAcknowledgedTier = standing.acknowledgedTier;
        reply.PromotionStatus = standing.promotion;
        reply.RolloversReamiaing = tiers->front().RolloverCount;
        reply.AllScores = Rank(standing.score);
        return reply;
    }

    AcknowledgePromotionStatusResponseT Answer(const AcknowledgePromotionStatusRequestT& request)
    {
        const auto place = player.standings.find(request.LeaderboardId);
        if (place == player.standings.end()) return {};
        place->second.acknowledgedTier = place->second.tier;
        place->second.promotion = PromotionStatusCode::Acknowledged;
        return {.Success = true};
    }
};
} // namespace

static void LearnPlayers(SamplePlayer& player)
{
    player.Learn<GetPlayerLookupRequestT, GetLeaderboardDataRequestT, AcknowledgePromotionStatusRequestT>(
        Players{player});
}

static const SampleFeature players(&LearnPlayers);
