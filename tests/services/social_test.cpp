// Mail, other players, leaderboards, bounties, events and notifications.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoNetworking/game/envelopes_generated.h"
#include "KeltoNetworking/game/mail_generated.h"

#include "ZorvikCore/TimeService.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "services/account/AccountService.h"
#include "services/account/LocalNotificationScheduling.h"
#include "services/bounties/BountyService.h"
#include "services/calendars/LiveEventService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/mail/MailService.h"
#include "services/players/LeaderboardService.h"
#include "services/players/Leaderboards.h"
#include "services/players/PlayerService.h"
#include "tests/support/SampleGameTest.h"
#include "toolkit/LocalNotificationsService.h"

namespace
{
struct Requests : Object
{
    std::string asked;

    Requests() { net::NetworkSendRequest::RegisterListener<&Requests::OnRequest>(this); }
    void OnRequest(const gamemsg::RequestT& request)
    {
        asked += std::string(gamemsg::Messages().GetMessageName(request.MessageType)) + " ";
    }
};

struct Social : SampleGame
{
    Owned<Requests> requests = Make<Requests>();

    Social() { Wait(0.2); } // for the requests of the start
};
} // namespace

TEST_F(Social, LettersAreClaimedAndRefreshed)
{
    auto* mail = ServicesManager::Get<MailService>();
    ASSERT_EQ(mail->GetMessages().size(), 1u);
    EXPECT_TRUE(mail->HasUnclaimedMessage());
    const auto letter = mail->GetMessages()[0];
    EXPECT_FALSE(letter->attachments.empty());
    EXPECT_TRUE(Finish(mail->ClaimMessages({letter->messageId}))->Success);
    Wait(0.1);
    EXPECT_FALSE(mail->HasUnclaimedMessage());

    mail->StartSlowRefreshTimer();
    mail->StartQuickRefreshTimer();
    mail->StartSlowRefreshTimer();
    requests->asked.clear();
    for (int i = 0; i < 4 * 299; i++) Frame(0.25);
    EXPECT_EQ(requests->asked.find("GetMail"), std::string::npos);
    for (int i = 0; i < 4 * 4; i++, RunUntil(&WebRequestSender::IsIdle)) Frame(0.25);
    EXPECT_NE(requests->asked.find("GetMail"), std::string::npos);
}

TEST_F(Social, PlayersAreFetchedOnceForAWhile)
{
    auto* players = ServicesManager::Get<PlayerService>();
    const std::string me = The<AccountService>().GetId();
    requests->asked.clear();
    EXPECT_EQ(players->GetPlayerInfo(me)->AccountLevel, 1);
    EXPECT_EQ(Finish(players->FetchPlayerInfos({me, ""})).size(), 1u);
    EXPECT_EQ(requests->asked, "");

    EXPECT_EQ(Finish(players->FetchPlayerInfos({"nobody", me, "nobody"})).size(), 1u);
    EXPECT_EQ(requests->asked, "GetPlayerLookupRequest ");
    EXPECT_EQ(TestLog::Lines("Couldn't find accountId even after fetching from server.").size(), 1u);

    // The player's own profile is always up to date, even after the others are forgotten.
    Finish(The<net::ServerCommunicator>().DebugGiveCurrency("account_xp_currency", 500));
    Wait(0.1);
    EXPECT_GT(players->GetPlayerInfo(me)->AccountLevel, 1);
    clock.Advance(3600);
    EXPECT_GT(players->GetPlayerInfo(me)->AccountLevel, 1);
    EXPECT_TRUE(players->GetPlayerInfo(me)->Discriminator);
}

TEST_F(Social, LeaderboardsAreKeptAndEndInTime)
{
    auto* boards = ServicesManager::Get<LeaderboardService>();
    EXPECT_EQ(boards->GetLeaderboardEndTime("leaderboard_arena"), DateTime::Max()); // not known yet
    const auto arena = Finish(boards->GetLeaderboard("leaderboard_arena"));
    ASSERT_TRUE(arena);
    EXPECT_EQ(Finish(boards->GetLeaderboard("leaderboard_arena")), arena);
    EXPECT_NE(Finish(boards->GetLeaderboard("leaderboard_arena", true)), arena);
    EXPECT_FALSE(Finish(boards->GetLeaderboard("nonsense")));

    // A season of four weeks; its tiers end each Monday.
    const DateTime monday = boards->GetLeaderboardTierEndTime("leaderboard_arena", 1);
    EXPECT_EQ(monday.DayOfWeek(), 1);
    EXPECT_EQ(monday.TimeOfDay(), TimeSpan());
    const int daysAfter = (boards->GetLeaderboardEndTime("leaderboard_arena") - monday).Days();
    EXPECT_TRUE(daysAfter % 7 == 0 && daysAfter <= 21) << daysAfter;
    EXPECT_EQ(boards->GetLeaderboardTierEndTime("leaderboard_arena", 99), DateTime::Max());
}

TEST(LeaderboardRules, RanksDecideOnPromotionAndDemotion)
{
    using namespace LeaderboardUtilities;
    Rows rows(3);
    for (int i = 0; i < 3; i++) rows[static_cast<std::size_t>(i)].TierId = 2 - i; // the parent, tier 0, comes last
    rows[0].TierPromoteRank = 5;
    rows[0].TierDemoteRank = 5;
    rows[1].TierPromoteRank = rows[1].TierDemoteRank = -1;
    EXPECT_EQ(GetParent(&rows), &rows[2]);
    EXPECT_EQ(GetTier(&rows, 1), &rows[1]);
    EXPECT_EQ(GetTier(&rows, 9), &rows[0]);
    EXPECT_EQ(GetPostTierRolloverTierId(&rows, 2, 4), 3);
    EXPECT_EQ(GetPostTierRolloverTierId(&rows, 2, 5), 1); // demotion takes precedence
    EXPECT_EQ(GetPostTierRolloverTierId(&rows, 1, 1), 1);
    EXPECT_FALSE(GetParent(nullptr));
}

TEST_F(Social, EachHeroMeetsOneRequirementOfAKind)
{
    auto* bounties = ServicesManager::Get<BountyService>();
    Finish(The<net::ServerCommunicator>().DebugAddBounties({"bounty_caravan"}));
    Finish(bounties->RefreshBountyBoard());
    const auto list = bounties->GetBountyList();
    const auto caravan =
        std::ranges::find_if(list, [](const auto& bounty) { return bounty->DataId == "bounty_caravan"; });
    ASSERT_NE(caravan, list.end());
    const auto& needs = (*caravan)->Requirements;
    ASSERT_EQ(needs.size(), 2u); // two roles
    const auto& owned = The<HeroService>().GetAllOwnedHeroes();
    const auto having = [&](const BountyRequirement& need, bool has) {
        std::vector<HeroUniqueId> ids;
        for (const HeroRecord& hero : owned)
            if (BountyService::VarnoMeetsReq(*need, *hero, *Hero::GetHeroData(hero->HeroId)) == has)
                ids.push_back(hero->HeroUniqueId);
        return ids;
    };
    const auto first = having(needs[0], true), second = having(needs[1], true);
    ASSERT_GE(first.size(), 2u);
    std::vector<BountyRequirement> unmet;
    EXPECT_FALSE(bounties->VarnosMeetRequirements((*caravan)->UniqueId, {first[0], first[1]}, &unmet));
    EXPECT_EQ(unmet, std::vector{needs[1]});
    EXPECT_FALSE(bounties->VarnosMeetRequirements((*caravan)->UniqueId, {first[0], second[0]}, &unmet));
    EXPECT_TRUE(unmet.empty()); // but there are too few
    const BountyService::HeroIds team{second[0], first[1], first[0]};
    EXPECT_TRUE(Finish(bounties->TryStartBounty((*caravan)->UniqueId, team)));
    EXPECT_TRUE(bounties->VarnoIsInUse(first[0]));
    EXPECT_FALSE(Finish(bounties->TryStartBounty((*caravan)->UniqueId, team)));
}

TEST_F(Social, EventsFollowTheirDaysAndWhatIsUnlocked)
{
    const auto* events = ServicesManager::Get<LiveEventService>();
    const auto has = [&](const char* id) {
        return std::ranges::any_of(events->GetLiveEventMarqueeEvents(), [&](auto& event) { return event->Id == id; });
    };
    EXPECT_FALSE(has("event_meadow")); // a beginner has enough to look at
    Finish(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_1_normal", 1));
    Wait(0.1);
    EXPECT_TRUE(has("event_meadow"));
    EXPECT_FALSE(has("event_opening")); // is over
    EXPECT_FALSE(has("event_tower"));   // is locked
    EXPECT_EQ(has("event_festival"), TimeService::UTCNow().DayOfWeek() % 6 == 0);
    const auto& meadow = *events->GetActiveEvents().back();
    const auto rewards = AmountsIn(Row<SO_EventData>("event_meadow")->PreviewRewards);
    EXPECT_EQ(meadow.Rewards[0].Amount, rewards.at("hard_currency"));
    EXPECT_FALSE(meadow.Rewards[0].Name.empty());
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Social, NotificationsRemindAPlayerWhoIsAway)
{
    auto* notifications = ServicesManager::Get<LocalNotificationsService>();
    notifications->RegisterForNotifications();
    Wait(0.5);
    notifications->ScheduleAllLocalNotifications();
    const auto& scheduled = engine->Part<engine::Notifications>().Scheduled();
    const auto find = [&](const char* id) {
        return std::ranges::find_if(scheduled, [&](auto& note) { return note.data.find(id) != note.data.npos; });
    };
    EXPECT_EQ(find("notif_energy"), scheduled.end());   // energy is full
    EXPECT_EQ(find("notif_calendar"), scheduled.end()); // locked
    ASSERT_NE(find("notif_away"), scheduled.end());
    EXPECT_NEAR((find("notif_away")->time.ToLocal() - DateTime::Now()).TotalDays(), 3, 0.01);
    EXPECT_NE(find("\"notif_festival\""), scheduled.end()); // next Saturday

    const DateTime noon(2024, 1, 5, 12);
    EXPECT_EQ(LocalNotificationScheduling::AddOffset("-1:0", noon), DateTime(2024, 1, 5, 11));
    EXPECT_EQ(LocalNotificationScheduling::AddOffset("1:2:3", noon), DateTime(2024, 1, 6, 14, 3));
    EXPECT_EQ(LocalNotificationScheduling::AddOffset("30", noon), DateTime(2024, 1, 5, 12, 30));
}
