#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "ZorvikCore/TimeService.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointers.h"
#include "net/ServerCommunicator.h"
#include "services/above/IQuestToasts.h"
#include "services/mail/MailService.h"
#include "services/quests/QuestService.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/quests/ObjectivesScreen.h"
#include "ui/quests/ObjectivesViewModel.h"
#include "ui/quests/OnboardingQuests.h"
#include "ui/quests/QuestRow.h"
#include "ui/quests/spare/ClassicObjectives.h"
#include "ui/quests/spare/QuestToast.h"
#include "widgets/NavigationController.h"

using namespace engine;
using namespace quests;

namespace
{
class QuestScreens : public SampleScreens
{
  protected:
    static net::ServerCommunicator& Server() { return The<net::ServerCommunicator>(); }
    static QuestService& Service() { return The<QuestService>(); }
    static int Amount(const char* currency) { return The<WalletService>().GetCurrency(currency); }
    static Amounts RewardOf(const char* quest) { return AmountsIn(Quest::GetData(quest)->Reward); }

    // Opens all quests.
    QuestScreens()
    {
        Finish(Server().DebugSetCampaignProgress("chapter_1_normal", 4));
        Finish(Service().RefreshAllQuests());
    }

    void Finished(std::initializer_list<const char*> quests)
    {
        Finish(Server().DebugCompleteQuests(gamemsg::Texts(quests.begin(), quests.end()), false));
        Finish(Service().RefreshAllQuests());
    }

    void GoTo(const char* way)
    {
        Finish(NavigationController::DirectNavigationCheck(way));
        Settle("quests");
    }

    ObjectivesViewModel& Shown() const { return *director->GetCurrentScreen()->Host()->Get<ObjectivesViewModel>(); }

    SceneObject* RowOf(const std::string& quest) const
    {
        for (auto* row : director->GetCurrentScreen()->Host()->GetInChildren<ObjectivesQuestViewModel>())
            if (row->Id() == quest) return row->Host();
        return nullptr;
    }

    void Collect(const char* quest)
    {
        SceneObject* row = RowOf(quest);
        ASSERT_TRUE(row) << quest;
        TapOn(row->FindChild("Action"));
    }
};

class NewPlayer : public SampleScreens
{
};
} // namespace

TEST_F(NewPlayer, GetsTrialsWithTheLevelsThatOpenThem)
{
    const auto& quests = The<QuestService>();
    EXPECT_FALSE(quests.HasActiveQuests(data::QuestSuperCategory::Trials));
    Finish(ObjectivesScreenController::Show(data::QuestSuperCategory::Trials));
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Settle("all_open");
    EXPECT_TRUE(quests.HasActiveQuests(data::QuestSuperCategory::Trials));
    EXPECT_TRUE(director->GetCurrentScreen()->Host()->Get<ObjectivesViewModel>()->CurrentSelectedCategory());
}

TEST(QuestModelTest, ShowsProgressAsItsRowSays)
{
    using enum QuestModel::Progress;
    struct Case
    {
        float value;
        std::vector<Text> operation;
        QuestModel::Progress progress;
        float shown;
    };
    const Case cases[] = {{2500, {"divide", "1000", "1"}, Rounded, 2.5f},
                          {5, {"divide", "2"}, Rounded, 2}, // halves round to even
                          {7, {"divide", "2"}, Rounded, 4},
                          {7, {"DIVIDE", "2"}, Rounded, 7}, // a word in capitals names no operation
                          {5, {"divide", "2"}, Exact, 2.5f},
                          {3, {"Multiply", "2"}, Rounded, 6},
                          {40, {"percent", "50"}, Rounded, 40},
                          {40, {"divide", "0"}, Rounded, 40},
                          {0.6f, {}, Rounded, 1},
                          {0.6f, {}, Exact, 0.6f}};
    for (const Case& c : cases)
        EXPECT_FLOAT_EQ(QuestModel::ApplyProgressOperationToValue(c.value, c.operation, c.progress), c.shown);
}

TEST_F(QuestScreens, NearlyIsntDone)
{
    for (const int missing : {1, 0}) // of 20,000, which are shown in thousands
    {
        const auto quest = QuestModel::Make({"quest_role_defenders", 20000 - missing}, QuestModel::Progress::Rounded);
        EXPECT_EQ(quest->CurrentProgress, quest->MaxProgress);
        EXPECT_EQ(quest->CanBeCollected(), missing == 0);
    }
}

TEST_F(QuestScreens, TheDaysQuestsAreCollected)
{
    GoTo("ui-screen-objectives | missions | daily");
    const int gold = Amount("soft_currency"), gems = Amount("hard_currency");
    Collect("quest_daily_login");
    Collect("quest_daily_login"); // collecting again has no effect
    Frames(20);
    Settle("collected");
    EXPECT_EQ(Amount("soft_currency"), gold + RewardOf("quest_daily_login").at("soft_currency"));
    EXPECT_EQ(Amount("hard_currency"), gems + RewardOf("quest_daily_login").at("hard_currency"));
    EXPECT_FALSE(RowOf("quest_daily_login"));
    EXPECT_TRUE(TestLog::Lines("A tag is being overridden").empty());

    Finished({"quest_daily_battles", "quest_daily_energy", "quest_daily_enemies", "quest_daily_training"});
    Settle("finished");
    for (int i = 0; i < 2; i++) // the quests, then the milestones that they fill
    {
        TapOn(On(director->GetCurrentScreen(), "Content/Foot/CollectAll"));
        Frames(40);
        Settle(i ? "milestones" : "all");
    }
    int allGems = 0;
    for (const char* quest : {"quest_daily_login", "quest_daily_energy", "quest_daily_meter_5"})
        allGems += RewardOf(quest).at("hard_currency");
    EXPECT_EQ(Amount("hard_currency"), gems + allGems);
}

TEST_F(QuestScreens, WhatWasntCollectedInTimeComesByMail)
{
    auto& mail = The<MailService>();
    const std::size_t letters = mail.GetMessages().size();
    Finished({"quest_daily_battles", "quest_daily_energy"});
    clock.Advance(25 * 3600);
    Settle("next_day");
    Finish(mail.UpdateLatestMessages());
    ASSERT_EQ(mail.GetMessages().size(), letters + 1);
    const auto& letter = *mail.GetMessages().back();
    EXPECT_EQ(letter.subject, "mail_quest_rewards");
    const int gold = Amount("soft_currency");
    int waiting = 0;
    for (const LootReward& reward : letter.attachments)
        if (reward.Id == "soft_currency") waiting += reward.Amount;
    EXPECT_GE(waiting, RewardOf("quest_daily_battles").at("soft_currency"));
    Finish(mail.ClaimMessages({letter.messageId}));
    EXPECT_EQ(Amount("soft_currency"), gold + waiting);

    Finished({"quest_newcomer_1_1"});
    clock.Advance(8 * 24 * 3600); // the newcomers' week is over
    Settle("next_week");
    Finish(mail.UpdateLatestMessages());
    const auto isThere = [](const auto& one) {
        return one->subject == "mail_quest_rewards" &&
               std::ranges::count(one->attachments, "soft_currency", &LootReward::Id);
    };
    EXPECT_EQ(std::ranges::count_if(mail.GetMessages(), isThere), 2);
}

TEST_F(QuestScreens, RoutesOpenATab)
{
    using enum data::QuestCategory;
    const std::pair<const char*, data::QuestCategory> ways[] = {{"missions | Weekly", Weekly},
                                                                {"monthly", Monthly}, // its super-category is known
                                                                {"trials", CustomA},
                                                                {"Trials | customJ", CustomJ},
                                                                {"missions | customJ", Achievement},
                                                                {"", Achievement}};
    for (const auto& [way, category] : ways)
    {
        GoTo((std::string("ui-screen-objectives | ") + way).c_str());
        ASSERT_EQ(director->GetCurrentScreenKey(), "objectives");
        EXPECT_EQ(Shown().CurrentSelectedCategory()->Category, category) << way;
    }
}

TEST_F(QuestScreens, AFestivalsLastRewardCanBeCollectedWhenAllElseIsDone)
{
    const DateTime now = TimeService::UTCNow();
    Finish(Server().DebugSetTimeOffset((6 - now.DayOfWeek() + 7) % 7, 0, 0)); // Saturday
    Wait(1);
    GoTo("ui-screen-objectives | limited | event");
    Settle("festival");
    Finished({"quest_festival_battles", "quest_festival_goblins", "quest_festival_summon"});
    Settle("festival_done");
    TapOn(On(director->GetCurrentScreen(), "Content/Foot/CollectAll"));
    Wait(1);
    Settle("festival_last");
    ASSERT_TRUE(Shown().CurrentSelectedCategory());
    EXPECT_TRUE(Shown().CurrentSelectedCategory()->Quests.empty());
    Collect("quest_festival");
    Wait(1);
    EXPECT_TRUE(Service().IsQuestCollected("quest_festival"));
}

TEST_F(QuestScreens, NothingIsLostWhenTheSessionExpiresMeanwhile)
{
    GoTo("ui-screen-objectives | missions | daily");
    const int gold = Amount("soft_currency");
    Server().SetCanRetryNetworkErrors();
    Server().DebugForceExpireSession();
    Collect("quest_daily_login");
    Wait(2);
    Settle("after_expiry");
    EXPECT_EQ(Amount("soft_currency"), gold + RewardOf("quest_daily_login").at("soft_currency"));
    EXPECT_TRUE(Service().IsQuestCollected("quest_daily_login"));
    EXPECT_FALSE(ZorvikButton::IsPerformingAction());
}

TEST_F(QuestScreens, HomeNamesTheNextStepOfABeginner)
{
    const auto chain = [this] { return On(director->GetCurrentScreen(), "QuestChain/Panel/Quest"); };
    Settle("chain");
    for (const char* quest : {"quest_chain_1", "quest_chain_2"})
    {
        ASSERT_EQ(chain()->Get<ObjectivesQuestViewModel>()->Id(), quest);
        Finished({quest});
        Settle("chain_finished");
        TapOn(chain()->FindChild("Action"));
        bool wasFree = false;
        for (int i = 0; i < 60 && chain()->Get<ObjectivesQuestViewModel>()->Id() == quest; i++)
        {
            WaitOnSlowLine(0.2);
            wasFree |= !ZorvikButton::IsPerformingAction();
        }
        EXPECT_TRUE(wasFree) << "all buttons wait for the next quest";
        Frames(30);
        Settle(quest);
        EXPECT_EQ(director->GetCurrentScreenKey(), "home");
        Finish(director->PopAllDialogs(false));
    }
    EXPECT_EQ(chain()->Get<ObjectivesQuestViewModel>()->Id(), "quest_chain_3");
    EXPECT_TRUE(chain()->Active());
}

TEST_F(QuestScreens, TheFirstDaysHaveAPageEach)
{
    Finished({"quest_newcomer_1_1"});
    GoTo("ui-screen-onboarding_quests");
    Settle("first_days");
    const auto rows = director->GetCurrentDialog()->Host()->GetInChildren<ObjectivesQuestViewModel>();
    ASSERT_EQ(rows.size(), 4u); // the last one, and those of the first day
    EXPECT_EQ(rows[0]->Icon(), "icon-tide_dancer");
    for (auto* row : rows)
        if (row->CanClaim()) TapOn(row->Host()->FindChild("Action"));
    Frames(30);
    Settle("first_days_collected");
    EXPECT_TRUE(Service().IsQuestCollected("quest_newcomer_1_1"));

    const DateTime now = TimeService::UTCNow();
    Finish(Server().DebugSetTimeOffset(0, 23 - now.Hour(), 60 - now.Minute())); // the midnight after joining
    Wait(1);
    Settle("second_day");
    const auto* days = director->GetCurrentDialog()->Host()->Get<OnboardingQuestsViewModel>();
    EXPECT_EQ(days->Pages()->Count(), 2u);
}

TEST_F(QuestScreens, AToastShowsProgressAndLetsTouchesThrough)
{
    Finish(Service().RefreshAllQuests());
    Finish(Server().ProgressQuests({"quest_daily_battles", "quest_daily_enemies"}, {1, 30}));
    Frames(30);
    Settle("toast");
    const SceneObject* notes = director->GetCanvas()->Host()->FindChild("Overlays/Toast(Clone)/Notes");
    ASSERT_TRUE(notes && notes->Active());
    const SceneObject& name = *On(director->GetCurrentScreen(), "Player/Name");
    EXPECT_LT(WorldCorners(*notes)[2].y, WorldCorners(name)[0].y) << "it covers the player's name";
    std::vector<SceneObject*> hits;
    Pointers::HitTest(LocalToScreen(*notes, notes->LocalRect().Center()).value(), hits);
    EXPECT_TRUE(std::ranges::none_of(hits, [&](const SceneObject* hit) { return hit->IsBelow(*notes); }));
    GoTo("ui-screen-objectives"); // this screen has no room for toasts
    EXPECT_FALSE(notes->Active());
}

TEST_F(QuestScreens, TheFirstNoteMayComeWhereAScreenHasNoRoomForIt)
{
    GoTo("ui-screen-objectives");
    ServicesManager::Get<IQuestToasts>()->Show({{"quest_daily_enemies", 30}});
    Settle("no_room");
    const SceneObject* notes = director->GetCanvas()->Host()->FindChild("Overlays/Toast(Clone)/Notes");
    ASSERT_TRUE(notes);
    EXPECT_FALSE(notes->Active());
    EXPECT_EQ(notes->GetInChildren<ObjectivesQuestViewModel>(Inactive::Include).front()->Id(), "quest_daily_enemies");
}

TEST_F(QuestScreens, TheLastNotesAreSeenAgainAsTheQuestsAreNow)
{
    const auto scroll = [&] { return On(director->GetCurrentScreen(), "Bar/Quests"); };
    GoTo("ui-screen-shop");
    EXPECT_FALSE(scroll()->Active()) << "there is nothing to tell";
    Finish(Server().ProgressQuests({"quest_daily_enemies"}, {30}));
    Wait(8);
    ASSERT_TRUE(scroll()->Active());
    const SceneObject* toast = director->GetCanvas()->Host()->FindChild("Overlays/Toast(Clone)");
    ASSERT_TRUE(toast && !toast->Active());
    TapOn(scroll());
    Settle("notes_again");
    EXPECT_TRUE(toast->Active());
    EXPECT_EQ(toast->GetInChildren<ObjectivesQuestViewModel>().front()->Id(), "quest_daily_enemies");

    Wait(8);
    Finish(Server().ProgressQuests({"quest_daily_enemies"}, {50}));
    Wait(8);
    Finish(Server().ProgressQuests({"quest_daily_enemies"}, {80}));
    Frames(30);
    EXPECT_FALSE(toast->Active()) << "it was done before";
}

TEST_F(QuestScreens, ADayThatIsStillClosedIsNotAnnounced)
{
    GoTo("ui-screen-shop");
    Finish(Server().ProgressQuests({"quest_newcomer_2_2"}, {100}));
    Wait(1);
    EXPECT_FALSE(On(director->GetCurrentScreen(), "Bar/Quests")->Active());
    EXPECT_FALSE(OnboardingQuestsDialog::HaveCollectableQuestsAvailable());

    Finish(Server().DebugSetTimeOffset(1, 0, 0));
    Wait(1);
    EXPECT_TRUE(OnboardingQuestsDialog::HaveCollectableQuestsAvailable());
}

TEST_F(QuestScreens, ASingleQuestIsShownInALine)
{
    SceneObject* line = Open(R"({ "name": "Toast", "active": false, "components": [
        { "type": "QuestToast", "titleText": "@./Text", "animator": "@./" },
        { "type": "Animator", "controller": "quest-toast-moves" } ], "children": [
        { "name": "Text", "components": [ { "type": "ZorvikText", "ThemeName": "text-quiet" } ] } ] })");
    const auto* quest = Quest::GetData("quest_daily_battles");
    const auto showing = line->Get<quests::QuestToast>()->Init(quest);
    EXPECT_TRUE(line->Active());
    Frames(30); // until the font is loaded
    EXPECT_EQ(line->FindChild("Text")->Get<ZorvikText>()->Text(),
              "Done: Win " + std::to_string(quest->ObjectiveValue) + " campaign battles.");
    Wait(6);
    EXPECT_FALSE(showing.IsRunning() || line->ActiveSelf());
}

TEST_F(QuestScreens, GroupsFollowTheirParents)
{
    QuestRecords quests;
    for (const char* id :
         {"quest_stars_1_1", "quest_daily_login", "quest_stars_2_1", "quest_stars_1_2", "quest_stars_1_3"})
        quests.push_back(std::make_shared<QuestInstance>(QuestInstance{id}));
    std::map<std::string, QuestRecord> last;
    std::string order;
    for (const QuestRecord& quest : ObjectivesScreen::SortQuestInstances(quests, last)) order += quest->Id + " ";
    EXPECT_EQ(order, "quest_stars_1_3 quest_stars_1_1 quest_stars_1_2 quest_stars_2_1 quest_daily_login ");
    EXPECT_EQ(last["quest_stars_1_3"]->Id, "quest_stars_1_2");
}

TEST_F(QuestScreens, TheOlderScreenCollectsItsMilestonesByItself)
{
    Finish(ObjectivesScreen::Show(nullptr));
    Settle("old_beginners");
    TapOn(On(director->GetCurrentScreen(), "Tabs/Viewport/Content/Quests"));
    Settle("old_day");
    EXPECT_EQ(static_cast<ObjectivesScreen*>(director->GetCurrentScreen())->GetCurrentSelectedCategory(),
              data::QuestCategory::Daily);
    Finished({"quest_daily_login", "quest_daily_battles"});
    for (const char* quest : {"quest_daily_login", "quest_daily_battles"})
    {
        Collect(quest);
        Frames(30);
        Settle("old_collected");
    }
    EXPECT_TRUE(Service().IsQuestCollected("quest_daily_meter_2"));
    Finished({"quest_daily_energy"});
    Wait(12); // until the rewards have been seen
    EXPECT_TRUE(On(director->GetCurrentScreen(), "Collect")->Get<ZorvikButton>()->Interactable());
}

TEST_F(QuestScreens, ATabOfTheOlderScreenStaysAwayWithTheLastOfItsQuests)
{
    Finish(ObjectivesScreen::Show(nullptr));
    auto& screen = *static_cast<ObjectivesScreen*>(director->GetCurrentScreen());
    ASSERT_TRUE(Finish(screen.TryNavigate("CustomF", nullptr)));
    Finished({"quest_role_defenders"});
    Finish(Service().CompleteQuest("quest_role_defenders"));
    Wait(1);
    ASSERT_TRUE(Service().IsQuestCollected("quest_role_defenders"));
    EXPECT_TRUE(Finish(screen.TryNavigate("Daily", nullptr)));
    EXPECT_FALSE(Finish(screen.TryNavigate("CustomF", nullptr)));
}
