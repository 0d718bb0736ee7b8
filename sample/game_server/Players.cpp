// Other players. There are none here: the player leads every leaderboard and finds no match.
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "sample/game_server/SamplePlayer.h"

using namespace gamemsg;

namespace
{
struct Players
{
    SamplePlayer& player;

    GetPlayerLookupResponseT Answer(const GetPlayerLookupRequestT& request)
    {
        GetPlayerLookupResponseT reply;
        const AccountDetailsT& account = player.account;
        if (Contains(request.AccountIds, account.Id))
            reply.Results.push_back(
                std::make_shared<PlayerLookupInfoT>(PlayerLookupInfoT{.AccountId = account.Id,
                                                                      .ScreenName = account.AccountName,
                                                                      .Discriminator = "0001",
                                                                      .AccountAvatar = account.AccountAvatar,
                                                                      .AccountLevel = account.Level}));
        return reply;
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
        reply.AllScores.push_back(std::make_shared<LeaderboardLineRecordT>(LeaderboardLineRecordT{
            .AccountId = player.account.Id, .IsRequestingPlayer = true, .Rank = 1, .Score = standing.score}));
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

    FindMatchResponseT Answer(const FindMatchRequestT&)
    {
        FindMatchResponseT reply;
        reply.Result = FindMatchResult::InternalError;
        return reply;
    }

    GetCurrentMatchResponseT Answer(const GetCurrentMatchRequestT&)
    {
        GetCurrentMatchResponseT reply;
        reply.Result = GetCurrentMatchResult::NotInAMatch;
        return reply;
    }

    GetMatchRewardsResponseT Answer(const GetMatchRewardsRequestT&)
    {
        GetMatchRewardsResponseT reply;
        reply.Result = GetMatchRewardsResult::SessionDoesNotExist;
        return reply;
    }
};
} // namespace

static void LearnPlayers(SamplePlayer& player)
{
    player.Learn<GetPlayerLookupRequestT, GetLeaderboardDataRequestT, AcknowledgePromotionStatusRequestT,
                 FindMatchRequestT, GetCurrentMatchRequestT, GetMatchRewardsRequestT>(Players{player});
}

static const SampleFeature players(&LearnPlayers);
