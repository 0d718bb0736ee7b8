// Letters, and the leaderboards that write some of them.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoGameDataTypes/schema/social_generated.h"
#include "ZorvikCore/TimeService.h"
#include "engine/ui/Label.h"
#include "net/ServerCommunicator.h"
#include "net/above/ILogin.h"
#include "services/mail/MailService.h"
#include "services/players/LeaderboardService.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ListBinding.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/players/LeaderboardModels.h"
#include "ui/players/LeaderboardRewardsDialog.h"
#include "ui/players/LeaderboardsScreen.h"
#include "ui/players/SeasonResetDialog.h"
#include "widgets/FloatyText.h"
#include "widgets/GenericDialog.h"
#include "widgets/GrantedRewards.h"
#include "widgets/NavigationController.h"

using namespace engine;
using namespace players;

namespace
{
class Mailbox : public SampleScreens
{
  protected:
    static net::ServerCommunicator& Server() { return The<net::ServerCommunicator>(); }
    static int Balance(const char* id) { return The<WalletService>().GetCurrency(id); }

    static std::vector<SceneObject*> Rows(const SceneObject* list)
    {
        return list->GetInChildren<ListBinding>().front()->Rows();
    }

    static int LettersIn(const SceneObject* mailbox)
    {
        return mailbox->FindChild("Letters")->Get<RecyclingGrid>()->Count();
    }

    // Returns the week's prize for the places 4 to 10 in the bronze league.
    static int PrizeOfTheFourth()
    {
        return AmountsIn(Row<SO_LeaderboardRewardsData>("league_bronze")->at(2).Rewards).at("arena_coin");
    }

    // Ends the week with the player in fourth place in the bronze league.
    void EndWeek()
    {
        Finish(Server().DebugGiveTrophies("leaderboard_arena", 270));
        Finish(Server().DebugTriggerLeaderboardRollover());
    }
};
} // namespace

TEST_F(Mailbox, TheWeeksResultIsALetterWithAPrize)
{
    Finish(Server().DebugSetCampaignProgress("chapter_1_normal", 1)); // before that there is no mailbox
    EndWeek();
    TapOn(On(director->GetCurrentScreen(), "Left/Mail"));
    Settle("mailbox");
    const SceneObject* mailbox = director->GetCurrentScreen()->Host();
    ASSERT_EQ(LettersIn(mailbox), 2);
    const auto lettersStandSideBySide = [&] {
        const auto& letters = *mailbox->FindChild("Letters")->Get<RecyclingGrid>();
        return letters.CellOf(0)->Position().y == letters.CellOf(1)->Position().y;
    };
    EXPECT_FALSE(lettersStandSideBySide());
    const Vec2 upright = engine->Part<Screen>().Size();
    engine->Part<Screen>().SetSize({1920, 1080});
    Settle("mailbox-wide");
    EXPECT_TRUE(lettersStandSideBySide());
    engine->Part<Screen>().SetSize(upright);
    Settle("mailbox-upright");
    Finish(director->PushDialogWithAddress("ui-screen-mailbox_message", false,
                                           The<MailService>().GetMessages().back()->messageId));
    Settle("letter");
    const SceneObject* letter = director->GetCurrentDialog()->Host();
    auto* body = letter->FindChild("Panel/Content/Letter/Content/Body")->Get<ZorvikText>();
    const std::string text = body->Text();
    EXPECT_NE(text.find("place in the Bronze league: 4. Your trophies: 270."), text.npos) << text;
    EXPECT_NE(text.find("you play in the Silver league"), text.npos) << text;
    EXPECT_EQ(text.find("{{"), text.npos) << text;
    body->SetText(std::string(100, '\n'));
    Settle("long_letter");
    const SceneObject* claim = letter->FindChild("Panel/Buttons/Claim");
    EXPECT_GT(LocalToScreen(*claim, claim->LocalRect().Center())->y, 0); // also below a long letter
    TapOn(claim);
    Settle("claimed");
    EXPECT_EQ(Balance("arena_coin"), PrizeOfTheFourth());
    Finish(director->PopAllDialogs(false));
    Settle("mailbox_again");

    const int gold = Balance("soft_currency");
    const auto welcome = AmountsIn(Row<SO_MailboxesData>("mail_welcome")->Rewards);
    TapOn(mailbox->FindChild("ClaimAll"));
    Settle("all_claimed");
    Finish(director->PopAllDialogs(false)); // closes the rewards
    Settle("all_seen");
    EXPECT_EQ(Balance("soft_currency"), gold + welcome.at("soft_currency"));
    EXPECT_TRUE(mailbox->FindChild("Letters/Empty")->Active());
    EXPECT_FALSE(mailbox->FindChild("ClaimAll")->Get<ZorvikButton>()->Interactable());
    Finish(director->PopAllDialogs(false)); // in case another dialog has opened
    Settle("all_seen");
    TapOn(Rows(mailbox->FindChild("Tabs")).at(1));
    Settle("read_letters");
    EXPECT_EQ(LettersIn(mailbox), 2);
}

TEST_F(Mailbox, AClaimedLetterIsntThereTwiceWhileTheNewOnesAreOnTheirWay)
{
    const auto letter = The<MailService>().GetMessages().front();
    ASSERT_TRUE(letter->IsUnclaimed());
    Finish(The<MailService>().ClaimMessages({letter->messageId}));
    EXPECT_FALSE(The<MailService>().GetMessage(letter->messageId)->IsUnclaimed());
}

TEST_F(Mailbox, ANoteAboutRewardsLiesBelowTheNextWindow)
{
    GrantedRewards::Show({{LootReward::LootType::Currency, "soft_currency", 200}}).Forget();
    Wait(0.3);
    const SceneObject* note = nullptr;
    engine->Walk(Inactive::Skip, [&](const SceneObject& object) {
        if (object.Get<FloatyTextItemMulti>()) note = &object;
    });
    ASSERT_TRUE(note);
    const SceneObject& home = *director->GetCurrentScreen()->Host();
    EXPECT_FALSE(note->IsBelow(home));
    GenericDialog::Show("title_shop_inline", "desc_inventory_full");
    Wait(0.5);
    EXPECT_TRUE(note->IsBelow(home));
}

TEST_F(Mailbox, LeaderboardsShowThePlayersRank)
{
    Finish(Server().DebugSetCampaignProgress("chapter_1_normal", 4));
    Finish(Server().DebugSetCampaignProgress("chapter_2_normal", 4));
    Finish(ShowRoute("ui-screen-leaderboards"));
    auto* model = director->GetCurrentScreen()->Host()->Get<LeaderboardsViewModel>();
    TapOn(Rows(director->GetCurrentScreen()->Host()->FindChild("Tabs")).at(1));
    Settle("ladder_before");
    EXPECT_TRUE(model->IsUnranked());
    EXPECT_TRUE(model->LeaderboardHeader()->Rewards.empty()) << "no league's reward is earned yet";
    Finish(director->PopScreen());

    Finish(Server().DebugGiveTrophies("leaderboard_arena", 210));
    Finish(ShowRoute("ui-screen-leaderboards"));
    Settle("ranking");
    model = director->GetCurrentScreen()->Host()->Get<LeaderboardsViewModel>();
    ASSERT_GE(model->Tabs()->Count(), 2u);
    ASSERT_EQ(model->LeaderboardEntries()->Count(), 32u); // thirty others, and a divider behind the first ten
    const auto* me = dynamic_cast<LeaderboardPlayerRecordEntryModel*>((*model->LeaderboardEntries())[7].get());
    ASSERT_TRUE(me);
    EXPECT_TRUE(me->IsLocalPlayer);
    EXPECT_TRUE(dynamic_cast<LeaderboardDividerEntryModel*>((*model->LeaderboardEntries())[10].get()));
    EXPECT_EQ(model->LeaderboardHeader()->Rewards.at(0)->Amount, PrizeOfTheFourth());
    const auto rows = director->GetCurrentScreen()->Host()->GetInChildren<LeaderboardEntryViewModel>();
    ASSERT_FALSE(rows.empty());
    for (const auto* row : rows) // names are never read as markup: "<size=300%>ADMIN"
        EXPECT_TRUE(row->Host()->FindChild("Name")->Get<Label>()->IsPlain());

    TapOn(Rows(director->GetCurrentScreen()->Host()->FindChild("Tabs")).at(1));
    Settle("ladder");
    ASSERT_EQ(model->LeaderboardEntries()->Count(), 4u);
    const auto* bronze = dynamic_cast<LeaderboardTierRecordEntryModel*>((*model->LeaderboardEntries())[3].get());
    EXPECT_TRUE(bronze->IsCurrentPlayerTier);
    EXPECT_FALSE(model->IsUnranked());
    EXPECT_EQ(bronze->IconAddress, "icon-league_bronze");
    EXPECT_EQ(bronze->Rewards.at(0)->Amount,
              AmountsIn(Row<SO_LeaderboardRewardsData>("arena_leagues")->front().Rewards).at("arena_coin"));

    Finish(LeaderboardRewardsDialogController::Show(model->LeaderboardHeader()));
    Settle("prizes");
    const auto groups = Rows(director->GetCurrentDialog()->Host()->FindChild("Panel/Content/Groups"));
    ASSERT_EQ(groups.size(), 4u);
    EXPECT_EQ(groups[0]->FindChild("Title")->Get<ZorvikText>()->Text(), "Bronze league");

    Finish(director->PopAllDialogs(false));
    Finish(WebRequestSender::SendHttpRequest({"GET", The<net::ILogin>().GameServerUrl() + "trouble/down"}));
    const Task<> refresh = model->Refresh();
    TabPressed::Fire((*model->Tabs())[1]->Data); // what the player chooses meanwhile stays
    Finish(refresh);
    EXPECT_EQ(model->LeaderboardEntries()->Count(), 4u) << "what was known goes without a connection";
    Finish(director->PopScreen());
    Finish(ShowRoute("ui-screen-leaderboards"));
    Settle("no_ranking");
    model = director->GetCurrentScreen()->Host()->Get<LeaderboardsViewModel>();
    EXPECT_TRUE(model->IsEmpty());
    EXPECT_EQ(model->EmptyText(), Translate("network_unable_to_connect_desc"));
}

TEST_F(Mailbox, AGapLiesBetweenTheBestAndThoseNearby)
{
    using Records = std::vector<LeaderboardService::LeaderboardRecord>;
    const std::pair<int, std::size_t> cases[] = {{4, 0}, {57, 3}}; // two share the first place
    for (const auto& [nearby, gap] : cases)
    {
        const auto board = std::make_shared<LeaderboardService::LeaderboardData>(
            LeaderboardService::LeaderboardData{.Id = "leaderboard_tower",
                                                .TopRecords = Records{{"lark", 1}, {"pip", 1}, {"mira", 3}},
                                                .NearbyRecords = Records{{"nettle", nearby}, {"hazel", nearby + 1}}});
        const auto entries = Finish(LeaderboardUtilities::GetPlayerRecordEntries(board));
        ASSERT_EQ(entries.size(), gap ? 6u : 5u);
        for (std::size_t i = 0; i < entries.size(); i++)
            EXPECT_EQ(std::dynamic_pointer_cast<LeaderboardDividerEntryModel>(entries[i]) != nullptr, gap && i == gap);
    }
}

TEST_F(Mailbox, TheEndOfAWeekIsAnnouncedOnce)
{
    EndWeek();
    auto status = Finish(LeaderboardUtilities::GetSeasonStatus("leaderboard_arena", true));
    ASSERT_TRUE(status);
    EXPECT_EQ(status->PromotionStatus, gamemsg::PromotionStatusCode::Promoted);
    EXPECT_GT(status->SeasonEndTime, TimeService::UTCNow());
    Finish(SeasonResetDialogController::Show(status));
    Settle("promoted");
    const SceneObject* dialog = director->GetCurrentDialog()->Host();
    EXPECT_EQ(dialog->FindChild("Panel/Content/Name")->Get<ZorvikText>()->Text(), "Silver league");
    TapOn(dialog->FindChild("Panel/Buttons/Close"));
    Settle("told");
    EXPECT_FALSE(director->GetCurrentDialog());
    status = Finish(LeaderboardUtilities::GetSeasonStatus("leaderboard_arena", false));
    EXPECT_EQ(status->PromotionStatus, gamemsg::PromotionStatusCode::Acknowledged);
}
