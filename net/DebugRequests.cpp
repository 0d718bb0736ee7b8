#include "KeltoNetworking/game/debug_generated.h"
#include "net/ServerRequests.h"

namespace gamemsg
{
// Two-line functions, laid out as a table.
// clang-format off

Reply<DebugResponseT> ServerRequests::DebugGiveReward(const Text& reward)
{ return Ask(DebugGiveRewardRequestT{.Reward = reward}); }
Reply<DebugResponseT> ServerRequests::DebugGiveTrophies(const Text& leaderboardId, int quantity)
{ return Ask(DebugGiveLeaderboardScoreRequestT{.LeaderboardId = leaderboardId, .Quantity = quantity}); }
Reply<DebugResponseT> ServerRequests::DebugAwardVarno(const Text& familyElementName)
{ return Ask(DebugAwardVarnoRequestT{.FamilyElementName = familyElementName}); }
Reply<DebugResponseT> ServerRequests::DebugBurnVarno(const Text& varnoId)
{ return Ask(DebugBurnVarnoNftRequestT{.NftId = varnoId}); }
Reply<DebugResponseT> ServerRequests::DebugAwardNftTreasury(const Text& treasuryId)
{ return Ask(DebugAwardNftTreasuryRequestT{.TreasuryId = treasuryId}); }
Reply<DebugResponseT> ServerRequests::DebugAwardNftTome(const Text& tomeId)
{ return Ask(DebugAwardNftTomeRequestT{.TomeId = tomeId}); }
Reply<DebugResponseT> ServerRequests::DebugSendRandomMailboxReward()
{ return Ask(DebugSendRandomMailboxRewardRequestT()); }
Reply<DebugResponseT> ServerRequests::DebugSetCalendarProgress(const Text& calendarId, int progress)
{ return Ask(DebugSetCalendarProgressRequestT{.Id = calendarId, .Progress = progress}); }
Reply<DebugResponseT> ServerRequests::DebugCompleteQuests(const Texts& questIds, bool autoCollect)
{ return Ask(DebugCompleteQuestsRequestT{.QuestIds = questIds, .AutoCollect = autoCollect}); }
Reply<DebugResponseT> ServerRequests::DebugAddBounties(const Texts& bountyDataIds)
{ return Ask(DebugAddBountiesRequestT{.BountyDataIds = bountyDataIds}); }
Reply<DebugResponseT> ServerRequests::DebugAddAccountFlag(const Text& flag)
{ return Ask(DebugAddAccountFlagRequestT{.Flag = flag}); }
Reply<DebugResponseT> ServerRequests::DebugSetAbTestGroup(const Text& testId, const Text& groupId)
{ return Ask(DebugSetAbTestGroupRequestT{.TestId = testId, .GroupId = groupId}); }
Reply<DebugResponseT> ServerRequests::DebugSetTimeOffset(int days, int hours, int minutes)
{ return Ask(DebugSetTimeOffsetRequestT{.Days = days, .Hours = hours, .Minutes = minutes}); }
Reply<DebugResponseT> ServerRequests::DebugSetLastAcceptedTermsVersion(int versionNumber)
{ return Ask(DebugSetAcceptedTermsVersionRequestT{.VersionNumber = versionNumber}); }
Reply<DebugResponseT> ServerRequests::DebugTriggerLeaderboardRollover()
{ return Ask(DebugTriggerLeaderboardRolloverRequestT()); }
Reply<DebugResponseT> ServerRequests::DebugSetMMR(int mmr)
{ return Ask(DebugSetMMRRequestT{.Mmr = mmr}); }
Reply<DebugGetMMRResponseT> ServerRequests::DebugGetMMR()
{ return Ask(DebugGetMMRRequestT()); }

// clang-format on

Reply<DebugResponseT> ServerRequests::DebugGiveCurrency(const Text& currencyId, int quantity)
{
    DebugGiveCurrencyRequestT request;
    request.CurrencyRecord =
        std::make_shared<DebugCurrencyRecordT>(DebugCurrencyRecordT{.CurrencyId = currencyId, .Quantity = quantity});
    return Ask(request);
}

Reply<DebugResponseT> ServerRequests::DebugGiveMultipleCurrencies(
    const std::vector<std::shared_ptr<DebugCurrencyRecordT>>& currencyRecords)
{
    DebugGiveMultipleCurrenciesRequestT request;
    request.CurrencyRecords = currencyRecords;
    return Ask(request);
}

Reply<DebugResponseT> ServerRequests::DebugSetHeroProgression(const HeroUniqueId& heroUniqueId, int level,
                                                              int ascension, int evolution, int skill)
{
    DebugSetHeroProgressionRequestT request;
    request.HeroProgressionRecord = std::make_shared<DebugHeroProgressionRecordT>(
        DebugHeroProgressionRecordT{.Level = level,
                                    .Ascension = ascension,
                                    .Evo = evolution,
                                    .Skill = skill,
                                    .HeroUniqueId = heroUniqueId.ToText()});
    return Ask(request);
}

Reply<DebugResponseT> ServerRequests::DebugSetMultipleHeroesProgression(
    const std::vector<std::shared_ptr<DebugHeroProgressionRecordT>>& heroProgressionRecords)
{
    DebugSetMultipleHeroesProgressionRequestT request;
    request.HeroProgressionRecords = heroProgressionRecords;
    return Ask(request);
}

Reply<DebugResponseT> ServerRequests::DebugSetCampaignProgress(const Text& campaignId, int progress)
{
    DebugSetCampaignProgressRequestT request;
    request.CampaignProgressRecord = std::make_shared<DebugCampaignProgressRecordT>(
        DebugCampaignProgressRecordT{.CampaignId = campaignId, .Progress = progress});
    return Ask(request);
}

Reply<DebugResponseT> ServerRequests::DebugSetMultipleCampaignsProgress(
    const std::vector<std::shared_ptr<DebugCampaignProgressRecordT>>& campaignIdsAndProgress)
{
    DebugSetMultipleCampaignsProgressRequestT request;
    request.CampaignProgressRecords = campaignIdsAndProgress;
    return Ask(request);
}
} // namespace gamemsg
