// Every request that the sample's game server answers.
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "KeltoNetworking/game/account_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/bounties_generated.h"
#include "KeltoNetworking/game/calendars_generated.h"
#include "KeltoNetworking/game/campaigns_generated.h"
#include "KeltoNetworking/game/collectibles_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/equipment_generated.h"
#include "KeltoNetworking/game/heroes_generated.h"
#include "KeltoNetworking/game/mail_generated.h"
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "KeltoNetworking/game/players_generated.h"
#include "KeltoNetworking/game/profile_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "KeltoNetworking/game/tutorials_generated.h"
#include "KeltoRules/AutoPlayLog.h"
#include "KeltoRules/BattleLog.h"
#include "net/above/IStoreBadges.h"
#include "net/above/ITeams.h"
#include "sample/game_server/Chat.h"
#include "sample/game_server/SampleGameServer.h"
#include "tests/net/GameServer.h"
#include "tests/support/Amounts.h"
#include "tests/support/SampleGameData.h"

namespace
{
struct HomeServices : Service, ITeams, IStoreBadges
{
    std::vector<Text> collectibles; // that the latest reply changed
    std::string badges;
    bool hasResetFestival = false;

    HomeServices()
    {
        ServicesManager::Share<ITeams>(this);
        ServicesManager::Share<IStoreBadges>(this);
        NetworkReceiveResponse::RegisterListener<&HomeServices::OnResponse>(this);
    }

    std::optional<int> GetTeamSlot(const std::string&) const override { return 0; }
    void UpdateNotifiedStoreBadges(const std::vector<Text>& offers, const Text&) override { badges = offers.at(0); }
    void OnResponse(const ResponseT& response)
    {
        if (!response.Updates) return;
        collectibles = response.Updates->NftUpdates;
        hasResetFestival |= std::ranges::count(response.Updates->ResetQuests, "quest_festival_battles") > 0;
    }
};

class SampleServer : public Communication
{
  protected:
    ManualClock clock{DateTime(2024, 1, 9, 20).Ticks()}; // a Tuesday
    SampleGameServer sample;
    SampleGameData gameData;
    HomeServices* home = ServicesManager::Set<HomeServices>(Make<HomeServices>());

    SampleServer()
    {
        player->url = sample.Url();
        player->platform = {{.succeeded = true, .token = SampleGameServer::playersToken}};
        RunFlow(Communicator()->Initialize(true));
        Communicator()->SetCanRetryNetworkErrors();
    }

    // Returns the reply, and expects success if the reply reports that at all.
    template <class T>
    T Ask(Reply<T> reply)
    {
        const auto message = RunFlow(std::move(reply));
        const std::string name(MessageTypeOf<T>().name);
        if (!message)
        {
            ADD_FAILURE() << "no " << name;
            return {};
        }
        if constexpr (requires { message->Result; }) EXPECT_EQ(static_cast<int>(message->Result), 0) << name;
        if constexpr (requires { message->Success; }) EXPECT_TRUE(message->Success) << name;
        return *message;
    }

    std::vector<Text> Award(const Text& reward)
    {
        Ask(Communicator()->DebugGiveReward(reward));
        return home->collectibles;
    }

    template <class T>
    static std::vector<std::shared_ptr<T>> ListOf(const T& record)
    {
        return {std::make_shared<T>(record)};
    }
};
} // namespace

TEST_F(SampleServer, AnswersTheStartup)
{
    auto* ask = Communicator();
    EXPECT_EQ(Ask(ask->AccountInit(false, "", 0)).AccountDetails->Id, "sample_player");
    Ask(ask->GetCurrencies());
    Ask(ask->CheckForPlannedMaintenance());
    Ask(ask->EnsureNftWallet());
    Ask(ask->GetABTestGroups());
    Ask(ask->TutorialInit());
    Ask(ask->StartTutorialRecord("tutorial_team"));
    Ask(ask->EndTutorialRecord("tutorial_team"));
    EXPECT_FALSE(Ask(ask->GetTutorialRecords()).TutorialIds.empty());
    Ask(ask->SendTutorialTelemetryRequest({}));
    Ask(ask->QuestsInit());
    Ask(ask->GetTeam());
    Ask(ask->WorldInit(true));
    Ask(ask->StoreInit());
    Ask(ask->GetAutoLogsStatus());
    EXPECT_EQ(Ask(ask->GetBounties()).Bounties.size(), 2u);
    Ask(ask->CheckForLevelUnlocks());

    Ask(ask->AddAccountSeenEntities({"enemy_goblin"}));
    Ask(ask->SetUseActionCams(true));
    Ask(ask->SetLastAcceptedTermsVersion(2));
    Ask(ask->AccountAcceptsNotificationsChange(true));
    Ask(ask->SetAccountAvatar("hero_sun_lancer"));
    Ask(ask->SetPrefferedPvpRegion(3));
    Ask(ask->DebugSetLastAcceptedTermsVersion(3));
    Ask(ask->DebugAddAccountFlag("Tester"));
    const auto again = Ask(ask->AccountInit(false, "", 0));
    EXPECT_EQ(again.SeenEntities, Texts{"enemy_goblin"});
    EXPECT_EQ(again.AccountDetails->LastAcceptedTermsVersion, 3);
    EXPECT_EQ(again.AccountDetails->Flags, Texts{"tester"}); // in lower case, as the client looks it up
    EXPECT_EQ(again.AccountDetails->PreferredPvpRegion, 3);

    Ask(ask->DebugGiveCurrency("account_xp_currency", 500));
    Ask(ask->LevelUpAccount());
    Ask(ask->CheckEnergyRegen());
    Ask(ask->CheckPvpEnergyRegen());
    Ask(ask->CheckEquipEnergyRegen());
    Ask(ask->CheckCampaignResets());

    ask->DebugForceExpireSession();
    EXPECT_TRUE(RunUntil([&] { return Communicator() != ask; }));
}

TEST_F(SampleServer, LetsThePlayerFightForStars)
{
    auto* ask = Communicator();
    Ask(ask->SetTeam("", "Mine", 0, HeroIds{HeroUniqueId("7")}));
    ask->SetLastTeamUsedInfo("team_1", "level_1_1", "chapter_1_normal");
    ask->SetLastTeamUsedInfo("team_of_the_arena", "pvp_arena_1", "dungeon_pvp");
    EXPECT_EQ(Ask(ask->WorldInit(false)).LastTeamId, "team_1");
    Ask(ask->RemoveTeam("team_1"));
    Ask(ask->DebugGiveCurrency("energy", 1000)); // for all these battles, whatever they cost

    sim::BattleLog battle{.levelId = "level_1_1", .durationInSecs = 150};
    battle.playerLogs = {{.playerId = "me", .won = true, .starsEarned = 3}};
    Ask(ask->EndBattle(Ask(ask->StartBattle("level_1_1", false, {HeroUniqueId("7")})).BattleId, "me", battle));
    Ask(ask->EndBattle(Ask(ask->StartBattle("level_1_2", false, {HeroUniqueId("7")})).BattleId, "me", battle));
    EXPECT_EQ(Ask(ask->GetLevelRunsData({"level_1_1", "level_1_2"})).LevelRunInfos.at(0)->Stars, 3);
    const auto stars = AmountsIn(gameData.GetItem<SO_StarRewardsData>("stars_normal_3")->Reward);
    EXPECT_EQ(Ask(ask->ClaimChapterStarRewards("stars_normal_3")).Rewards.at(0)->Amount, stars.at("soft_currency"));
    EXPECT_EQ(RunFlow(ask->ClaimChapterStarRewards("stars_normal_3"))->Result,
              ClaimChapterStarRewardsResult::ErrorAlreadyClaimed);
    EXPECT_EQ(RunFlow(ask->ClaimChapterStarRewards("stars_normal_24"))->Result,
              ClaimChapterStarRewardsResult::ErrorInsufficentStars);
    EXPECT_EQ(Ask(ask->GetChapterStarRewardsData()).StarRewardsInfos.at(0)->RewardsCollected, Texts{"stars_normal_3"});

    sim::AutoplaySimLog log;
    log.levelId = "level_1_1";
    log.heroesUsed = {{.Id = "hero_sun_lancer", .HeroUniqueId = HeroUniqueId("7")}};
    Ask(ask->SetAutoPlayLog(log));
    EXPECT_EQ(Ask(ask->GetAutoPlayLog("level_1_1")).Team->HeroUniqueIds, Texts{"7"});
    Ask(ask->DebugBurnVarno("7"));
    EXPECT_TRUE(Ask(ask->GetAutoLogsStatus()).Statuses.at(0)->HeroWasDeleted);

    // The mine comes after the first chapter. It is closed on Tuesdays, except for new players.
    Ask(ask->DebugSetCampaignProgress("chapter_1_normal", 3));
    for (const char* level : {"dungeon_gold_1", "level_2_1"})
        EXPECT_EQ(RunFlow(ask->StartBattle(level, false, {}))->Result, StartBattleResult::ErrorLevelLocked);
    Ask(ask->EndBattle(Ask(ask->StartBattle("level_1_4", false, {})).BattleId, "me", battle));
    Ask(ask->StartBattle("level_2_1", false, {}));
    Ask(ask->StartBattle("dungeon_gold_1", false, {}));
    Ask(ask->DebugSetTimeOffset(7, 0, 0));
    EXPECT_EQ(RunFlow(ask->StartBattle("dungeon_gold_1", false, {}))->Result, StartBattleResult::ErrorLevelLocked);
    Ask(ask->DebugGiveCurrency("hard_currency", 100));
    Ask(ask->BuyDungeonPass("dungeon_gold"));
    EXPECT_EQ(RunFlow(ask->BuyDungeonPass("dungeon_gold"))->Result, BuyDungeonPassResult::ErrorPassAlreadyActive);
    Ask(ask->StartBattle("dungeon_gold_1", false, {}));

    Ask(ask->DebugSetCampaignProgress("chapter_1_normal", 2));
    Ask(ask->DebugSetMultipleCampaignsProgress(
        ListOf(DebugCampaignProgressRecordT{.CampaignId = "chapter_2_normal", .Progress = 4})));
    Ask(ask->StartBattle("level_1_3", false, {}));
}

TEST_F(SampleServer, LetsThePlayerRaiseHeroes)
{
    auto* ask = Communicator();
    std::vector<std::shared_ptr<DebugCurrencyRecordT>> currencies;
    for (const char* id : {"soft_currency", "xp_currency", "water_shard", "defender_notes"})
        currencies.push_back(
            std::make_shared<DebugCurrencyRecordT>(DebugCurrencyRecordT{.CurrencyId = id, .Quantity = 10000}));
    Ask(ask->DebugGiveMultipleCurrencies(currencies));

    const auto guards = Award("hero hero_tide_guard 4");
    ASSERT_EQ(guards.size(), 4u);
    const HeroUniqueId hero(guards[0]);
    Ask(ask->DebugSetHeroProgression(hero, 8, 0, 1, 1));
    Ask(ask->LevelUpHero(hero, 2));
    EXPECT_EQ(home->collectibles, Texts{guards[0]});
    EXPECT_EQ(RunFlow(ask->LevelUpHero(hero, 1))->Result, LevelUpHeroResult::ErrorHeroIsMaxLevel);
    Ask(ask->RankUpHeroSkill(hero));
    Ask(ask->AscendHero(hero, HeroUniqueId(guards[1])));
    EXPECT_EQ(RunFlow(ask->EvolveHero(hero, {HeroUniqueId(guards[1])}))->Result, EvolveHeroResult::ErrorBadFodder);
    Ask(ask->EvolveHero(hero, {HeroUniqueId(guards[2])}));
    Ask(ask->LevelUpHero(hero, 5));
    Ask(ask->UpdateHeroData(guards[0]));
    Ask(ask->DebugSetMultipleHeroesProgression(
        ListOf(DebugHeroProgressionRecordT{.Level = 5, .Evo = 1, .Skill = 1, .HeroUniqueId = guards[3]})));
    Ask(ask->BurnVarno(HeroUniqueId(guards[3])));

    const auto gear = Award("equipment gear_vigor 3");
    ASSERT_EQ(gear.size(), 3u);
    Ask(ask->EquipEquipment(gear[0], hero));
    EXPECT_EQ(RunFlow(ask->BurnVarno(hero))->Result, BurnVarnoResult::ErrorVarnoIsEquipped);
    int takenOff = 0; // its slot is random
    for (const auto slot : {data::EquipmentSlot::Weapon, data::EquipmentSlot::Helmet, data::EquipmentSlot::Chest,
                            data::EquipmentSlot::Boots})
        takenOff += RunFlow(ask->UnequipEquipment(hero, slot))->Result == EquipmentUnequipResult::Success;
    EXPECT_EQ(takenOff, 1);
    Ask(ask->LevelUpEquipment(gear[0], {gear[1]}));
    EXPECT_EQ(RunFlow(ask->BurnEquipment(gear[1]))->Result, EquipmentBurnResult::ErrorMissingEquipment);
    Ask(ask->BurnEquipment(gear[2]));

    EXPECT_FALSE(RunFlow(ask->DebugAwardNftTome("unwritten_tome"))->Success);
    Ask(ask->DebugAwardNftTome("recruitment_tome"));
    const Text book = home->collectibles.at(0);
    Ask(ask->RevealNft(book));
    Ask(ask->SetTeam("", "From a book", 0, HeroIds{HeroUniqueId(book)}));
    Ask(ask->StartBattle("level_1_1", false, {HeroUniqueId(book)}));
    Ask(ask->DebugAwardNftTreasury("treasury"));
    Ask(ask->DebugAwardVarno("family_ember"));
    EXPECT_EQ(home->collectibles.size(), 2u);
    Ask(ask->DebugAwardVarno("family_ember_fire"));
}

TEST_F(SampleServer, RewardsThePlayerFromDayToDay)
{
    auto* ask = Communicator();
    const auto claim = [&](int day) {
        return Ask(ask->ClaimCalendarRewards(ListOf(CalendarDayT{.CalendarId = "calendar_3_day", .Day = day})));
    };
    Ask(ask->AccountInit(false, "", 0));
    const auto welcome = AmountsIn(gameData.GetItem<SO_CalendarRewardsData>("days_welcome")->front().RewardItems);
    EXPECT_EQ(claim(1).Rewards.at(0)->Amount, welcome.at("soft_currency"));
    EXPECT_EQ(claim(1).FailedClaims.size(), 1u);
    EXPECT_EQ(claim(2).FailedClaims.size(), 1u);
    EXPECT_EQ(Ask(ask->ClaimMailMessages({Ask(ask->GetAllMailMessages()).Messages.at(0)->MessageId})).Rewards.size(),
              4u);
    Ask(ask->DebugSendRandomMailboxReward());

    Ask(ask->StartQuests({"quest_daily_login", "quest_chain_1", "quest_daily_battles"}));
    Ask(ask->ProgressQuests({"quest_daily_login", "quest_chain_1"}, {1, 1}));
    Ask(ask->CompleteQuest("quest_daily_login"));
    EXPECT_EQ(Ask(ask->CompleteQuests({"quest_chain_1", "quest_daily_battles"})).CompletedQuestIds,
              Texts{"quest_chain_1"});
    Ask(ask->DebugCompleteQuests({"quest_daily_battles"}, true));
    Ask(ask->CalculateQuestResetTimers());

    Ask(ask->DebugAddBounties({"bounty_cat", "bounty_cat", "bounty_cat"}));
    const auto board = [&] {
        Texts bounties;
        for (const auto& bounty : Ask(ask->GetBounties()).Bounties) bounties.push_back(bounty->UniqueId);
        return bounties;
    };
    const Texts cats = board();
    ASSERT_EQ(cats.size(), 3u);
    Ask(ask->StartBounty(cats.at(0), {HeroUniqueId("1")}));
    EXPECT_FALSE(RunFlow(ask->StartBounty(cats.at(1), {HeroUniqueId("1")}))->Success) << "the hero is away";
    Ask(ask->StartBounty(cats.at(1), {HeroUniqueId("2")}));
    EXPECT_FALSE(RunFlow(ask->ClaimBounty(cats[0]))->Success) << "the hero is still away";

    Ask(ask->DebugSetTimeOffset(1, 0, 0));
    EXPECT_EQ(RunFlow(ask->CheckCampaignResets())->Result, CheckCampaignResetsResult::ResetDaily);
    const Texts next = board(); // with new ones, if there is room
    EXPECT_EQ(Texts(next.begin(), next.begin() + 2), (Texts{cats[0], cats[1]}));
    EXPECT_EQ(std::ranges::count(next, cats[2]), 0);
    const auto thanks = AmountsIn(gameData.GetItem<SO_BountyBoardData>("bounty_cat")->Rewards);
    EXPECT_EQ(Ask(ask->ClaimBounty(cats[0])).Rewards.at(0)->Amount, thanks.at("soft_currency"));
    EXPECT_EQ(Ask(ask->ClaimMultipleBounties({cats[1]})).ClaimedBountyUniqueIds, Texts{cats[1]});
    const auto calendars = [&] {
        std::string days;
        for (const auto& calendar : Ask(ask->GetCalendarRewardsRecords()).Calendars)
            days += calendar->Id.Str() + " " + std::to_string(calendar->Progress) + "/" +
                    std::to_string(calendar->Unlocked) + ", ";
        return days;
    };
    EXPECT_EQ(calendars(),
              "calendar_3_day 2/2, calendar_harvest 2/2, calendar_week 2/2, new_player_7_day_calendar 2/2, ");
    EXPECT_EQ(claim(2).Rewards.at(0)->Id, "recruitment_tome");
    Ask(ask->DebugSetTimeOffset(3, 0, 0));
    EXPECT_EQ(calendars(),
              "calendar_3_day 1/2, calendar_harvest 3/3, calendar_week 3/3, new_player_7_day_calendar 1/2, ");
    Ask(ask->DebugSetCalendarProgress("calendar_3_day", 3));
    const Text hero = claim(3).Rewards.at(0)->UniqueId;
    Ask(ask->StartBattle("level_1_1", false, {HeroUniqueId(hero)}));

    // Quests that are open at weekends start over with each, also for a player who is away between them.
    for (const int saturday : {4, 11})
    {
        Ask(ask->DebugSetTimeOffset(saturday, 0, 0));
        RunFlow(ask->CheckCampaignResets());
        EXPECT_EQ(home->hasResetFestival, saturday == 11);
        Ask(ask->DebugCompleteQuests({"quest_festival_battles"}, true));
    }
}

TEST_F(SampleServer, SellsAndRanks)
{
    auto* ask = Communicator();
    EXPECT_FALSE(Ask(ask->GetActiveOfferIds()).Offers.empty());
    EXPECT_EQ(Ask(ask->UpdateStoreOffersRequest({"offer_weekend", "offer_gold"})).IsActive,
              (std::vector<bool>{false, true}));
    EXPECT_TRUE(Ask(ask->UpdatePopUpOffer("offer_starter")).UpdatedPopUp);
    EXPECT_EQ(Ask(ask->GetPopUpOffers()).Popups.size(), 1u);
    ask->UpdateNotifiedStoreOffers({"offer_gold"}, 60);
    const auto price = AmountsIn(gameData.GetItem<SO_StoreOfferData>("offer_starter")->front().Price);
    Ask(ask->DebugGiveCurrency("hard_currency", price.at("hard_currency")));
    EXPECT_EQ(Ask(ask->TryPurchase("offer_starter", "", false)).Rewards.size(), 3u);
    EXPECT_EQ(home->badges, "offer_gold");

    EXPECT_EQ(Ask(ask->GetPlayerLookupData({"sample_player"})).Results.at(0)->ScreenName, "Player");
    Ask(ask->DebugGiveCurrency("account_xp_currency", 500));
    Ask(ask->LevelUpAccount());
    EXPECT_EQ(ChatRooms::Get()->ProfileOf("sample_player")->AccountLevel, 2) << "others see the current level";
    Ask(ask->GetLeaderboardData("leaderboard_arena"));
    Ask(ask->DebugGiveTrophies("leaderboard_arena", 50));
    const auto lines = Ask(ask->GetLeaderboardData("leaderboard_arena")).AllScores;
    const auto mine = std::ranges::find_if(lines, [](const auto& line) { return line->IsRequestingPlayer; });
    ASSERT_NE(mine, lines.end());
    EXPECT_EQ((*mine)->Score, 50);
    EXPECT_EQ((*mine)->Rank, 24); // above the one with 48
    Ask(ask->DebugGiveTrophies("leaderboard_arena", 200));
    Ask(ask->DebugTriggerLeaderboardRollover());
    Ask(ask->AcknowledgeLeaderboardPromotion("leaderboard_arena"));
    EXPECT_EQ(Ask(ask->GetLeaderboardData("leaderboard_arena")).LastAcknowledgedTier, 1);
    EXPECT_EQ(Ask(ask->GetAllMailMessages()).Messages.back()->Data->LeaderboardRank, 5); // with a score of 250
    Ask(ask->DebugGiveTrophies("leaderboard_arena", 30));
    Ask(ask->DebugSetTimeOffset(10, 0, 0)); // the next week ends by itself
    EXPECT_EQ(Ask(ask->GetAllMailMessages()).Messages.back()->Data->LeaderboardTier, 1);
    Ask(ask->DebugSetTimeOffset(50, 0, 0)); // and so does the season
    const auto season = Ask(ask->GetAllMailMessages()).Messages.back();
    EXPECT_EQ(season->Subject, "mail_season_result");
    const auto silver = AmountsIn(gameData.GetItem<SO_LeaderboardRewardsData>("arena_leagues")->at(1).Rewards);
    EXPECT_EQ(season->Attachments.at(0)->Amount, silver.at("arena_coin"));
    Ask(ask->DebugSetMMR(1200));
    EXPECT_EQ(Ask(ask->DebugGetMMR()).Mmr, 1200);

    // There is nobody to play against.
    EXPECT_EQ(RunFlow(ask->GetCurrentMatch())->Result, GetCurrentMatchResult::NotInAMatch);
    EXPECT_EQ(RunFlow(ask->FindMatch(MatchType::PvP_1v1, "leaderboard_arena", "team", "pvp_arena_1", "", 1))->Result,
              FindMatchResult::InternalError);
    EXPECT_EQ(RunFlow(ask->GetMatchRewards("match"))->Result, GetMatchRewardsResult::SessionDoesNotExist);
    Ask(ask->StartingMultiplayer({"7"}, "somebody", "session", "pvp_arena_1"));
    Ask(ask->SettleUpMultiplayerEnergy());
}
