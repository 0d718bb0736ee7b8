// What only a hacked client asks of the sample's game server: too much, too little, the same twice, or nothing.
#include "KeltoGameDataTypes/runtime/HeroScore.h"
#include "KeltoNetworking/game/account_generated.h"
#include "KeltoNetworking/game/bounties_generated.h"
#include "KeltoNetworking/game/calendars_generated.h"
#include "KeltoNetworking/game/collectibles_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/equipment_generated.h"
#include "KeltoNetworking/game/heroes_generated.h"
#include "KeltoNetworking/game/mail_generated.h"
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "KeltoNetworking/game/profile_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "KeltoNetworking/game/tutorials_generated.h"
#include "sample/game_server/SamplePlayer.h"
#include "sample/match_server/ServerGameData.h"
#include "tests/support/Support.h"
#include <random>

using namespace gamemsg;

namespace
{
class HackedClient : public testing::Test
{
  protected:
    const ServerGameData data{GameDataFolders::BesideProgram()};
    SamplePlayer player{data};
    std::mt19937 luck{5};

    template <class T>
    void Spoil(T& value)
    {
        if constexpr (std::is_same_v<T, bool>)
            value = luck() % 2;
        else if constexpr (std::is_same_v<T, Text> || std::is_same_v<T, std::string>)
        {
            static const std::vector<std::string> texts{"",
                                                        "1",
                                                        "2",
                                                        "11",
                                                        "-1",
                                                        "99999999999",
                                                        "9223372036854775807",
                                                        "\xff",
                                                        "level_1_1",
                                                        "offer_gold",
                                                        "team_1",
                                                        "bounty_1",
                                                        "battle_1",
                                                        "soft_currency",
                                                        "mail_1",
                                                        "quest_daily_login",
                                                        "calendar_3_day",
                                                        "chapter_1_normal",
                                                        "recruitment_tome",
                                                        "hero hero_sun_lancer 2147483647",
                                                        "loottable forge_gear -3",
                                                        "leaderboard_arena",
                                                        "bounty_cat",
                                                        "gear_vigor",
                                                        "dungeon_gold",
                                                        "pvp_arena_1"};
            value = texts[luck() % texts.size()];
        }
        else if constexpr (std::is_enum_v<T>)
            value = static_cast<T>(luck() % 9 - 1);
        else if constexpr (std::is_arithmetic_v<T>)
        {
            const T extremes[] = {
                std::numeric_limits<T>::lowest(), std::numeric_limits<T>::max(), T(-1), T(0), T(1), T(3)};
            value = extremes[luck() % std::size(extremes)];
        }
        else if constexpr (requires { value.emplace_back(); })
            for (auto left = luck() % 4; left > 0; left--)
            {
                typename T::value_type one{};
                if constexpr (requires { *one; }) one = std::make_shared<typename T::value_type::element_type>();
                Spoil(one);
                value.push_back(value.empty() || luck() % 3 ? one : typename T::value_type(value.front()));
            }
        else if constexpr (requires { value.use_count(); })
        {
            if (!value && luck() % 3 == 0) return;
            value = std::make_shared<typename T::element_type>();
            Spoil(*value);
        }
        else
            fields::ForEach<T>([&](auto field) { Spoil(field.Of(value)); });
    }

    template <class T>
    void Ask()
    {
        if (HasFatalFailure()) return;
        T request;
        Spoil(request);
        const std::string_view name = MessageTypeOf<T>().name;
        try
        {
            player.Answer({.MessageType = MessageTypeOf<T>().id, .MessageData = PackMessage(request)});
        }
        catch (const std::exception& error)
        {
            ADD_FAILURE() << name << ": " << error.what();
        }
        for (const auto& [id, pair] : player.wallet) ASSERT_GE(pair.Quantity, 0) << id << " after " << name;
        for (const auto& [id, hero] : player.heroes)
        {
            ASSERT_GE(hero.Level, 1) << "after " << name;
            ASSERT_LE(hero.Level, KeltoSystems::Hero::GetLevelCap(hero.Id, hero.Evolution, data)) << "after " << name;
        }
        for (const auto& [id, run] : player.runs) ASSERT_LE(run.Stars, 3) << "after " << name;
    }

    template <class... Requests>
    void AskAll()
    {
        (Ask<Requests>(), ...);
    }
};
} // namespace

TEST_F(HackedClient, GetsNoMoreThanThereIs)
{
    player.isLive = false; // nobody to play against
    for (int i = 0; i < 300; i++)
        AskAll<
            AccountInitRequestT, AcknowledgePromotionStatusRequestT, AddAccountSeenEntityRequestT, AscendHeroRequestT,
            BurnVarnoRequestT, BuyDungeonPassRequestT, CalculateQuestResetTimersRequestT, CheckCampaignResetsRequestT,
            CheckEnergyRegenRequestT, CheckEquipEnergyRegenRequestT, CheckPlannedMaintenanceRequestT,
            CheckPopUpOffersRequestT, CheckPvpEnergyRegenRequestT, ClaimBountyRequestT, ClaimCalendarRewardRequestT,
            ClaimChapterStarRewardsRequestT, ClaimMailRequestT, ClaimMultipleBountiesRequestT, CompleteQuestRequestT,
            CompleteQuestsRequestT, DebugAddAccountFlagRequestT, DebugAddBountiesRequestT, DebugAwardNftTomeRequestT,
            DebugAwardNftTreasuryRequestT, DebugAwardVarnoRequestT, DebugBurnVarnoNftRequestT,
            DebugCompleteQuestsRequestT, DebugGetMMRRequestT, DebugGiveCurrencyRequestT,
            DebugGiveLeaderboardScoreRequestT, DebugGiveMultipleCurrenciesRequestT, DebugGiveRewardRequestT,
            DebugSendRandomMailboxRewardRequestT, DebugSetAcceptedTermsVersionRequestT,
            DebugSetCalendarProgressRequestT, DebugSetCampaignProgressRequestT, DebugSetHeroProgressionRequestT,
            DebugSetMMRRequestT, DebugSetMultipleCampaignsProgressRequestT, DebugSetMultipleHeroesProgressionRequestT,
            DebugSetTimeOffsetRequestT, DebugTriggerLeaderboardRolloverRequestT, EndBattleRequestT,
            EndTutorialRecordRequestT, EnsureNftWalletRequestT, EquipmentBurnRequestT, EquipmentEquipRequestT,
            EquipmentLevelUpRequestT, EquipmentUnequipRequestT, EvolveHeroRequestT, FindMatchRequestT,
            GetABTestGroupsRequestT, GetActiveShopOffersRequestT, GetAllAutoLogStatusRequestT, GetAutoPlayLogRequestT,
            GetBountiesRequestT, GetCalendarRewardsRequestT, GetChapterStarRewardsRequestT, GetCurrenciesRequestT,
            GetCurrentMatchRequestT, GetLeaderboardDataRequestT, GetLevelRunInfoRequestT, GetMailRequestT,
            GetMatchRewardsRequestT, GetPlayerLookupRequestT, GetTeamsRequestT, GetTutorialRecordsRequestT,
            LevelUpAccountRequestT, LevelUpHeroRequestT, LocalNotificationsAuthorizationRequestT, LoginRequestT,
            PingRequestT, ProgressQuestsRequestT, QuestsInitRequestT, RankUpHeroSkillRequestT, RemoveTeamRequestT,
            RevealNftRequestT, SessionUpdatedRequestT, SetAccountAvatarRequestT, SetAccountNameRequestT,
            SetAccountPvpRegionRequestT, SetAutoPlayLogRequestT, SetLastAcceptedTermsVersionRequestT,
            SetLastTeamUsedRequestT, SetTeamRequestT, SetUseActionCamsRequestT, StartBattleRequestT,
            StartBountyRequestT, StartQuestsRequestT, StoreInitRequestT, TryPurchaseRequestT,
            UpdateNotifiedStoreOffersRequestT, UpdatePopUpOfferRequestT, UpdateTimespannedStoreOffersRequestT,
            WorldInitRequestT>();
}
