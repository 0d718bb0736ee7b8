#include "net/ServerRequests.h"
#include "KeltoNetworking/game/account_tables.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/bounties_generated.h"
#include "KeltoNetworking/game/calendars_generated.h"
#include "KeltoNetworking/game/campaigns_generated.h"
#include "KeltoNetworking/game/collectibles_generated.h"
#include "KeltoNetworking/game/equipment_generated.h"
#include "KeltoNetworking/game/heroes_tables.h"
#include "KeltoNetworking/game/mail_generated.h"
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "KeltoNetworking/game/players_generated.h"
#include "KeltoNetworking/game/profile_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "KeltoNetworking/game/session_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "KeltoNetworking/game/tutorials_generated.h"
#include "KeltoRules/AutoPlayLog.h"
#include "KeltoRules/HeroMessages.h"
#include "ZorvikCore/Logger.h"
#include "net/above/IStoreBadges.h"
#include "net/above/ITeams.h"
#include <algorithm>

namespace gamemsg
{
namespace
{
using flatbuffers::FlatBufferBuilder;
using flatbuffers::Offset;
using flatbuffers::String;

Offset<String> Packed(FlatBufferBuilder& builder, const Text& text)
{
    return text ? builder.CreateString(text.Str()) : 0;
}

// Packs a list. A missing one is left out: it means something other than the empty list that object forms would send.
Offset<flatbuffers::Vector<Offset<String>>> Packed(FlatBufferBuilder& builder, const std::optional<Texts>& texts)
{
    if (!texts) return 0;
    std::vector<Offset<String>> packed;
    for (const Text& text : *texts) packed.push_back(builder.CreateString(text.Str()));
    return builder.CreateVector(packed);
}

template <class T>
std::vector<std::uint8_t> Finished(FlatBufferBuilder& builder, Offset<T> root)
{
    builder.Finish(root);
    const auto bytes = builder.GetBufferSpan();
    return {bytes.begin(), bytes.end()};
}

AutoPlayCommandT ToMessage(const sim::AutoPlayClientCommand& command)
{
    using enum sim::AutoPlayClientCommand::CommandType;
    AutoPlayCommandT message{.StepTimeMs = command.timestamp.stepTimeMs,
                             .CommandType = static_cast<CommandType>(command.type),
                             .StepId = command.timestamp.stepId};
    if (command.type != Gadget) message.HeroUniqueId = command.heroUniqueId.ToText();
    if (command.type == Deploy || command.type == Gadget)
    {
        message.TileX = command.tile.x;
        message.TileY = command.tile.y;
    }
    if (command.type == Deploy && command.facing != data::Facing::NONE)
        message.Facing = static_cast<DeployFacing>(static_cast<int>(command.facing) - 1);
    return message;
}

UnitDeathLogT ToMessage(const sim::UnitDeathLog& death)
{
    return {.StepTimeMs = death.timestamp.stepTimeMs,
            .IsHero = death.isHero,
            .UnitId = death.unitId,
            .StepId = death.timestamp.stepId,
            .LifetimeMs = death.lifetimeMs,
            .EntityHandle = death.isHero ? 0 : death.spawnId};
}
} // namespace

// Two-line functions, laid out as a table.
// clang-format off

// The account and its wallet.
Reply<AccountInitResponseT> ServerRequests::AccountInit(bool migrate3DayCalendar, const Text& calendarStartDate,
                                                        int calendarProgress)
{ return Ask(AccountInitRequestT{.Migrate3DayCalendar = migrate3DayCalendar,
                                 .CalendarStreakStartDate = calendarStartDate, .CalendarProgress = calendarProgress}); }
Reply<AddAccountSeenEntityResponseT> ServerRequests::AddAccountSeenEntities(const Texts& seenIds)
{ return Ask(AddAccountSeenEntityRequestT{.Entities = seenIds}); }
Reply<LevelUpAccountResponseT> ServerRequests::LevelUpAccount()
{ return Ask(LevelUpAccountRequestT()); }
Reply<CheckEnergyRegenResponseT> ServerRequests::CheckEnergyRegen()
{ return Ask(CheckEnergyRegenRequestT()); }
Reply<CheckPvpEnergyRegenResponseT> ServerRequests::CheckPvpEnergyRegen()
{ return Ask(CheckPvpEnergyRegenRequestT()); }
Reply<CheckEquipEnergyRegenResponseT> ServerRequests::CheckEquipEnergyRegen()
{ return Ask(CheckEquipEnergyRegenRequestT()); }
Reply<CheckCampaignResetsResponseT> ServerRequests::CheckCampaignResets()
{ return Ask(CheckCampaignResetsRequestT()); }
Reply<SetUseActionCamsResponseT> ServerRequests::SetUseActionCams(bool useActionCams)
{ return Ask(SetUseActionCamsRequestT{.UseActionCams = useActionCams}); }
Reply<SetLastAcceptedTermsVersionResponseT> ServerRequests::SetLastAcceptedTermsVersion(int acceptedVersion)
{ return Ask(SetLastAcceptedTermsVersionRequestT{.AcceptedVersion = acceptedVersion}); }
Reply<LocalNotificationsAuthorizationResponseT> ServerRequests::AccountAcceptsNotificationsChange(bool hasAuth)
{ return Ask(LocalNotificationsAuthorizationRequestT{.HasAuth = hasAuth}); }
Reply<SetAccountAvatarResponseT> ServerRequests::SetAccountAvatar(const Text& avatar)
{ return Ask(SetAccountAvatarRequestT{.AccountAvatar = avatar}, Sending::RenewsToken); }
Reply<SetAccountPvpRegionResponseT> ServerRequests::SetPrefferedPvpRegion(int region)
{ return Ask(SetAccountPvpRegionRequestT{.Region = region}, Sending::RenewsToken); }
Reply<CheckPlannedMaintenanceResponseT> ServerRequests::CheckForPlannedMaintenance()
{ return Ask(CheckPlannedMaintenanceRequestT()); }

// Collectibles.
Reply<EnsureNftWalletResponseT> ServerRequests::EnsureNftWallet()
{ return Ask(EnsureNftWalletRequestT()); }
Reply<RevealNftResponseT> ServerRequests::RevealNft(const Text& nftId)
{ return Ask(RevealNftRequestT{.NftId = nftId}); }
Reply<UpdateHeroDataResponseT> ServerRequests::UpdateHeroData(const Text& nftId)
{ return Ask(UpdateHeroDataRequestT{.HeroUniqueId = nftId}, Sending::AtOnce); }
Reply<BurnVarnoResponseT> ServerRequests::BurnVarno(const HeroUniqueId& nftId)
{ return Ask(BurnVarnoRequestT{.NftId = nftId.ToText()}); }

// Tutorials.
Reply<TutorialInitResponseT> ServerRequests::TutorialInit()
{ return Ask(TutorialInitRequestT()); }
Reply<GetTutorialRecordsResponseT> ServerRequests::GetTutorialRecords()
{ return Ask(GetTutorialRecordsRequestT()); }
Reply<StartTutorialRecordResponseT> ServerRequests::StartTutorialRecord(const Text& tutorialId)
{ return Ask(StartTutorialRecordRequestT{.TutorialId = tutorialId}); }
Reply<EndTutorialRecordResponseT> ServerRequests::EndTutorialRecord(const Text& tutorialId)
{ return Ask(EndTutorialRecordRequestT{.TutorialId = tutorialId}); }
Reply<TutorialTelemetryResponseT> ServerRequests::SendTutorialTelemetryRequest(const TutorialTelemetryRequestT& request)
{ return Ask(request); }

// Login calendars and mail.
Reply<GetCalendarRewardsResponseT> ServerRequests::GetCalendarRewardsRecords()
{ return Ask(GetCalendarRewardsRequestT()); }
Reply<GetMailResponseT> ServerRequests::GetAllMailMessages()
{ return Ask(GetMailRequestT()); }
Reply<ClaimMailResponseT> ServerRequests::ClaimMailMessages(const Texts& messageIds)
{ return Ask(ClaimMailRequestT{.Messages = messageIds}); }

// Other players.
Reply<GetLeaderboardDataResponseT> ServerRequests::GetLeaderboardData(const Text& leaderboardId)
{ return Ask(GetLeaderboardDataRequestT{.LeaderboardId = leaderboardId}, Sending::AtOnce); }
Reply<AcknowledgePromotionStatusResponseT> ServerRequests::AcknowledgeLeaderboardPromotion(const Text& leaderboardId)
{ return Ask(AcknowledgePromotionStatusRequestT{.LeaderboardId = leaderboardId}); }

// Campaigns.
Reply<WorldInitResponseT> ServerRequests::WorldInit(bool endPreviousBattles)
{ return Ask(WorldInitRequestT{.EndPreviousBattles = endPreviousBattles}); }
Reply<CheckForLevelUnlocksResponseT> ServerRequests::CheckForLevelUnlocks()
{ return Ask(CheckForLevelUnlocksRequestT()); }
Reply<GetLevelRunInfoResponseT> ServerRequests::GetLevelRunsData(const Texts& levelIds)
{ return Ask(GetLevelRunInfoRequestT{.LevelIds = levelIds}, Sending::AtOnce); }
Reply<BuyDungeonPassResponseT> ServerRequests::BuyDungeonPass(const Text& campaignId)
{ return Ask(BuyDungeonPassRequestT{.CampignId = campaignId}); }
Reply<GetChapterStarRewardsResponseT> ServerRequests::GetChapterStarRewardsData()
{ return Ask(GetChapterStarRewardsRequestT()); }
Reply<ClaimChapterStarRewardsResponseT> ServerRequests::ClaimChapterStarRewards(const Text& rewardId)
{ return Ask(ClaimChapterStarRewardsRequestT{.RewardId = rewardId}); }
Reply<GetABTestGroupsResponseT> ServerRequests::GetABTestGroups()
{ return Ask(GetABTestGroupsRequestT()); }

// Heroes and teams.
Reply<RemoveTeamResponseT> ServerRequests::RemoveTeam(const Text& teamId)
{ return Ask(RemoveTeamRequestT{.TeamId = teamId}); }
Reply<LevelUpHeroResponseT> ServerRequests::LevelUpHero(const HeroUniqueId& heroUniqueId, int levels)
{ return Ask(LevelUpHeroRequestT{.Levels = levels, .HeroUniqueId = heroUniqueId.ToText()}); }
Reply<AscendHeroResponseT> ServerRequests::AscendHero(const HeroUniqueId& heroUniqueId,
                                                      const HeroUniqueId& heroToConsume)
{ return Ask(AscendHeroRequestT{.HeroUniqueId = heroUniqueId.ToText(),
                                .HeroUniqueIdToConsume = heroToConsume.ToText()}); }
Reply<EvolveHeroResponseT> ServerRequests::EvolveHero(const HeroUniqueId& heroUniqueId, const HeroIds& heroesToConsume)
{ return Ask(EvolveHeroRequestT{.HeroUniqueId = heroUniqueId.ToText(),
                                .HeroUniqueIdsToConsume = HeroUniqueId::CreateStringList(heroesToConsume)}); }
Reply<RankUpHeroSkillResponseT> ServerRequests::RankUpHeroSkill(const HeroUniqueId& heroUniqueId)
{ return Ask(RankUpHeroSkillRequestT{.HeroUniqueId = heroUniqueId.ToText()}); }

// Equipment.
Reply<EquipmentEquipResponseT> ServerRequests::EquipEquipment(const Text& equipmentId, const HeroUniqueId& varnoId)
{ return Ask(EquipmentEquipRequestT{.EquipmentId = equipmentId, .VarnoId = varnoId.ToText()}); }
Reply<EquipmentUnequipResponseT> ServerRequests::UnequipEquipment(const HeroUniqueId& varnoId, data::EquipmentSlot slot)
{ return Ask(EquipmentUnequipRequestT{.VarnoId = varnoId.ToText(), .Slot = slot}); }
Reply<EquipmentLevelUpResponseT> ServerRequests::LevelUpEquipment(const Text& equipmentId, const Texts& fodderIds)
{ return Ask(EquipmentLevelUpRequestT{.EquipmentId = equipmentId, .FodderIds = fodderIds}); }
Reply<EquipmentBurnResponseT> ServerRequests::BurnEquipment(const Text& equipmentId)
{ return Ask(EquipmentBurnRequestT{.EquipmentId = equipmentId}); }

// The shop.
Reply<StoreInitResponseT> ServerRequests::StoreInit()
{ return Ask(StoreInitRequestT()); }
Reply<GetActiveShopOffersResponseT> ServerRequests::GetActiveOfferIds()
{ return Ask(GetActiveShopOffersRequestT()); }
Reply<UpdateTimespannedStoreOffersResponseT> ServerRequests::UpdateStoreOffersRequest(const Texts& offerIds)
{ return Ask(UpdateTimespannedStoreOffersRequestT{.OfferIds = offerIds}); }
Reply<CheckPopUpOffersResponseT> ServerRequests::GetPopUpOffers()
{ return Ask(CheckPopUpOffersRequestT()); }
Reply<UpdatePopUpOfferResponseT> ServerRequests::UpdatePopUpOffer(const Text& offerId)
{ return Ask(UpdatePopUpOfferRequestT{.Id = offerId}); }
Reply<TryPurchaseResponseT> ServerRequests::TryPurchase(const Text& offerId, const Text& storePopup, bool wasAutoRetry)
{ return Ask(TryPurchaseRequestT{.OfferId = offerId, .PopupOffer = storePopup, .PurchaseAttemptId = "unavailable",
                                 .WasAutoRetry = wasAutoRetry}); }

// Quests.
Reply<QuestsInitResponseT> ServerRequests::QuestsInit()
{ return Ask(QuestsInitRequestT()); }
Reply<StartQuestsResponseT> ServerRequests::StartQuests(const Texts& questIds)
{ return Ask(StartQuestsRequestT{.QuestIds = questIds}); }
Reply<CompleteQuestResponseT> ServerRequests::CompleteQuest(const Text& questId)
{ return Ask(CompleteQuestRequestT{.QuestId = questId}); }
Reply<CompleteQuestsResponseT> ServerRequests::CompleteQuests(const Texts& questIds)
{ return Ask(CompleteQuestsRequestT{.QuestIds = questIds}); }
Reply<CalculateQuestResetTimersResponseT> ServerRequests::CalculateQuestResetTimers()
{ return Ask(CalculateQuestResetTimersRequestT()); }

// Bounty boards.
Reply<GetBountiesResponseT> ServerRequests::GetBounties()
{ return Ask(GetBountiesRequestT()); }
Reply<StartBountyResponseT> ServerRequests::StartBounty(const Text& bountyUniqueId, const HeroIds& varnoIds)
{ return Ask(StartBountyRequestT{.BountyUniqueId = bountyUniqueId,
                                 .VarnoIds = HeroUniqueId::CreateStringList(varnoIds)}); }
Reply<ClaimBountyResponseT> ServerRequests::ClaimBounty(const Text& bountyUniqueId)
{ return Ask(ClaimBountyRequestT{.BountyUniqueId = bountyUniqueId}); }
Reply<ClaimMultipleBountiesResponseT> ServerRequests::ClaimMultipleBounties(const Texts& bountyUniqueIds)
{ return Ask(ClaimMultipleBountiesRequestT{.BountyUniqueIds = bountyUniqueIds}); }

// The logs for playing levels automatically.
Reply<AutoPlayLogResponseT> ServerRequests::GetAutoPlayLog(const Text& levelId)
{ return Ask(GetAutoPlayLogRequestT{.LevelId = levelId}); }
Reply<GetAllAutoLogStatusResponseT> ServerRequests::GetAutoLogsStatus()
{ return Ask(GetAllAutoLogStatusRequestT()); }

// Matches between players.
Reply<FindMatchResponseT> ServerRequests::FindMatch(MatchType matchType, const Text& leaderboardId, const Text& teamId,
                                                    const Text& levelId, const Text& matchCode, int preferredRegion)
{ return Ask(FindMatchRequestT{.LeaderboardId = leaderboardId, .LevelId = levelId, .Mode = matchType, .TeamId = teamId,
                               .MatchCode = matchCode, .PreferredRegion = preferredRegion}); }
Reply<StartingMultiplayerDataResponseT> ServerRequests::StartingMultiplayer(const Texts& heroes, const Text& opponentId,
                                                                            const Text& sessionId, const Text& levelId)
{ return Ask(StartingMultiplayerDataRequestT{.SessionId = sessionId, .Opponent = opponentId, .Level = levelId,
                                             .Heroes = heroes}); }
Reply<SettleUpMultiplayerTransactionResponseT> ServerRequests::SettleUpMultiplayerEnergy()
{ return Ask(SettleUpMultiplayerTransactionRequestT()); }
Reply<GetCurrentMatchResponseT> ServerRequests::GetCurrentMatch()
{ return Ask(GetCurrentMatchRequestT()); }

// clang-format on

Reply<GetCurrenciesResponseT> ServerRequests::GetCurrencies(const std::optional<Texts>& currencyIds)
{
    FlatBufferBuilder builder;
    const auto request = CreateGetCurrenciesRequest(builder, Packed(builder, currencyIds));
    return Asked{this, {&MessageTypeOf<GetCurrenciesRequestT>(), Finished(builder, request)}};
}

Reply<ClaimCalendarRewardResponseT> ServerRequests::ClaimCalendarRewards(
    const std::vector<std::shared_ptr<CalendarDayT>>& calendarDays)
{
    ClaimCalendarRewardRequestT request;
    request.CalendarDays = calendarDays;
    return Ask(request);
}

Reply<GetPlayerLookupResponseT> ServerRequests::GetPlayerLookupData(const Texts& accountIds)
{
    if (accountIds.empty()) return DoneTask(std::make_shared<GetPlayerLookupResponseT>());
    return Ask(GetPlayerLookupRequestT{.AccountIds = accountIds});
}

void ServerRequests::SetLastTeamUsedInfo(const Text& teamId, const Text& levelId, const Text& campaignId)
{
    const auto* teams = ServicesManager::Get<net::ITeams>();
    if (!teams || teams->GetTeamSlot(teamId).value_or(-1) < 0) return; // unknown, or made for automatic play
    Reply<SetLastTeamUsedResponseT>(
        Ask(SetLastTeamUsedRequestT{.LevelId = levelId, .CampaignId = campaignId, .TeamId = teamId}))
        .Forget();
}

Reply<GetTeamsResponseT> ServerRequests::GetTeam(const std::optional<Texts>& teamIds)
{
    FlatBufferBuilder builder;
    const auto request = CreateGetTeamsRequest(builder, Packed(builder, teamIds));
    return Asked{this, {&MessageTypeOf<GetTeamsRequestT>(), Finished(builder, request)}};
}

Reply<SetTeamResponseT> ServerRequests::SetTeam(const Text& teamId, const Text& name, int teamSlot,
                                                const std::optional<HeroIds>& heroUniqueIds)
{
    std::optional<Texts> heroes;
    if (heroUniqueIds) heroes = HeroUniqueId::CreateStringList(*heroUniqueIds);
    FlatBufferBuilder builder;
    const auto request = CreateSetTeamRequest(builder, Packed(builder, teamId), Packed(builder, name), teamSlot,
                                              Packed(builder, heroes));
    return Asked{this, {&MessageTypeOf<SetTeamRequestT>(), Finished(builder, request)}};
}

Reply<ProgressQuestsResponseT> ServerRequests::ProgressQuests(const Texts& questIds, const std::vector<int>& progress)
{
    ProgressQuestsRequestT request{.QuestIds = questIds, .Progress = progress};
    const std::size_t count = std::min(questIds.size(), progress.size());
    request.QuestIds.resize(count);
    request.Progress.resize(count);
    return Ask(request);
}

static Task<> TakeBadgesOff(Reply<UpdateNotifiedStoreOffersResponseT> reply)
{
    const auto offers = co_await reply;
    if (auto* store = ServicesManager::Get<net::IStoreBadges>())
        store->UpdateNotifiedStoreBadges(offers->OfferIds, offers->NextNotifyTime);
}

void ServerRequests::UpdateNotifiedStoreOffers(const Texts& offerIds, int intervalMinutes)
{
    TakeBadgesOff(Ask(UpdateNotifiedStoreOffersRequestT{.OfferIds = offerIds, .IntervalMinutes = intervalMinutes}))
        .Forget();
}

Reply<AutoPlayLogResponseT> ServerRequests::SetAutoPlayLog(const sim::AutoplaySimLog& log)
{
    SetAutoPlayLogRequestT request;
    request.LevelId = log.levelId;
    request.RandomizationSeed = log.randomizationSeed.value_or(0);
    for (const sim::AutoPlayClientCommand& command : log.commands)
        request.Commands.push_back(std::make_shared<AutoPlayCommandT>(ToMessage(command)));
    for (const sim::UnitDeathLog& death : log.deaths)
        request.Deaths.push_back(std::make_shared<UnitDeathLogT>(ToMessage(death)));
    for (const sim::HeroSnapshot& hero : log.heroesUsed)
        request.Heroes.push_back(sim::BuildNetMessageFromHeroSnapshot<HeroSnapshotT>(hero));
    request.EnemyIds = log.enemyIds;
    request.RuneIds = log.runeIds;
    request.GadgetIds = log.gadgetIds;
    request.WaveCompletionTimes = log.waveCompletionTimes;
    return Ask(request);
}

Reply<GetMatchRewardsResponseT> ServerRequests::GetMatchRewards(const Text& matchId)
{
    if (matchId.Str().empty())
    {
        Logger::Error("Trying te get pvp rewards for an null or blank match id", Owner::Default);
        auto failure = std::make_shared<GetMatchRewardsResponseT>();
        failure->Result = GetMatchRewardsResult::Failure;
        return DoneTask(std::move(failure));
    }
    return Ask(GetMatchRewardsRequestT{.MatchId = matchId});
}
} // namespace gamemsg
