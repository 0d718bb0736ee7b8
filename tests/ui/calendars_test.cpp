#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "net/ServerCommunicator.h"
#include "services/account/AccountService.h"
#include "services/calendars/CalendarReward.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/calendars/CalendarsDialog.h"
#include "ui/calendars/StandaloneCalendarDialog.h"
#include "ui/calendars/StreakCalendar.h"
#include "ui/calendars/spare/CalendarRewardItem.h"
#include "widgets/Navigation.h"
#include "widgets/TooltipManager.h"

using namespace engine;
using namespace calendars;

namespace
{
class CalendarScreens : public SampleScreens
{
  protected:
    explicit CalendarScreens(Popups popups = Popups::SeenToday) : SampleScreens(popups)
    {
        Finish(Server().DebugSetCampaignProgress("chapter_1_normal", 4)); // opens the calendars
    }

    static net::ServerCommunicator& Server() { return The<net::ServerCommunicator>(); }
    static int Amount(const char* currency) { return The<WalletService>().GetCurrency(currency); }
    static int GoldOfTheFirstDay(const char* calendar)
    {
        return AmountsIn(CalendarReward::GetRewardRows(calendar)->front().RewardItems).at("soft_currency");
    }
    SceneObject* InDialog(const char* path) const { return On(director->GetCurrentDialog(), path); }
};
} // namespace

TEST_F(CalendarScreens, TheWelcomeIsClaimed)
{
    using enum StandaloneCalendarDialog::StandaloneType;
    const int gold = Amount("soft_currency");
    const auto shown = StandaloneCalendarDialog::CheckAndShowAsync(ThreeDay, false);
    Settle("three_days");
    TapOn(InDialog("Panel/Days")->Child(0)->FindChild("Claim"));
    Frames(30);
    Settle("three_days_claimed");
    EXPECT_EQ(Amount("soft_currency"), gold + GoldOfTheFirstDay("calendar_3_day"));
    Wait(5);
    EXPECT_TRUE(shown.Get());
    EXPECT_FALSE(director->GetCurrentDialog());
}

TEST_F(CalendarScreens, AreAllThere)
{
    const auto week =
        StandaloneCalendarDialog::CheckAndShowAsync(StandaloneCalendarDialog::StandaloneType::SevenDay, false);
    Settle("seven_days");
    TapOn(InDialog("Panel/Foot/Claim"));
    Frames(16);
    Settle("seven_days_claimed");
    Wait(5);
    EXPECT_TRUE(week.Get());
    const auto shown = CalendarsDialog::CheckAndShow(false);
    Settle("calendars");
    TapOn(InDialog("Panel/Page")->Child(0)->FindChild("Days")->Child(0));
    Frames(16);
    Settle("calendars_claimed");
    Wait(5);
    Settle("calendars_next");
    EXPECT_TRUE(TestLog::Lines("A tag is being overridden").empty()) << "the last page is still there";
    TapOn(InDialog("Panel/Close"));
    Frames(30);
    Settle("calendars_closing");
    Wait(5);
    EXPECT_TRUE(shown.Get());
}

TEST_F(CalendarScreens, AFutureDayShowsItsReward)
{
    const auto shown = CalendarsDialog::CheckAndShow(false);
    Settle("calendars");
    const auto day = [this](std::size_t i) { return InDialog("Panel/Page")->Child(0)->FindChild("Days")->Child(i); };
    const auto* tooltips = ServicesManager::Get<TooltipManager>();
    const std::pair<std::size_t, bool> taps[] = {{2, true}, {3, true}, {3, false}, {3, true}}; // a second tap hides it
    for (const auto& [tapped, isTold] : taps)
    {
        TapOn(day(tapped));
        Settle("day_told");
        EXPECT_EQ(tooltips->CurrentTarget(), isTold ? day(tapped) : nullptr);
        for (const std::size_t i : {2u, 3u})
            EXPECT_EQ(day(i)->FindChild("Selected")->Active(), isTold && i == tapped) << i;
    }
    TapOn(InDialog("Panel/Close"));
    Wait(6);
}

class CalendarPopups : public CalendarScreens
{
  protected:
    CalendarPopups() : CalendarScreens(Popups::Come) {}

    void ReturnHome()
    {
        Finish(director->PushScreenWithAddress("ui-screen-settings"));
        Finish(director->PopScreen());
        Wait(1);
    }
};

TEST_F(CalendarPopups, OpenByThemselvesOnceADayOneForEachReturn)
{
    for (const char* expected : {"three_day_calendar", "seven_day_calendar", "calendars"})
    {
        ReturnHome();
        ASSERT_EQ(director->GetCurrentDialogKey(), expected);
        TapOn(InDialog("Panel/Close"));
        Wait(6);
        EXPECT_EQ(director->GetCurrentDialogKey(), "");
    }
    ReturnHome();
    EXPECT_EQ(director->GetCurrentDialogKey().find("calendar"), std::string::npos); // it may be the shop's turn
}

TEST_F(CalendarPopups, OpenWhenThePlayerComesHomeFromAnotherPlace)
{
    Finish(GoHome(NavigationInstruction::From(std::vector<std::string>{"ui-screen-settings"})));
    Wait(1);
    EXPECT_EQ(director->GetCurrentScreenKey(), "settings");
    EXPECT_EQ(director->GetCurrentDialogKey(), "");
    Finish(director->PopScreen());
    Wait(1);
    EXPECT_EQ(director->GetCurrentDialogKey(), "three_day_calendar");
}

TEST_F(CalendarScreens, LeavingDuringAClaimGivesTheRewardOnce)
{
    const int gold = Amount("soft_currency");
    const auto shown = CalendarsDialog::CheckAndShow(false);
    Settle("calendars");
    Server().SetCanRetryNetworkErrors();
    Server().DebugForceExpireSession();
    TapOn(InDialog("Panel/Page")->Child(0)->FindChild("Days")->Child(0));
    auto* dialog = director->GetCurrentDialog();
    for (int i = 0; i < 3; i++) dialog->DialogDidCancel().Forget();
    Wait(6);
    EXPECT_TRUE(shown.Get());
    EXPECT_EQ(Amount("soft_currency"),
              gold + GoldOfTheFirstDay("calendar_week") + GoldOfTheFirstDay("calendar_harvest"));
    EXPECT_EQ(director->GetCurrentDialogKey(), "");
    EXPECT_FALSE(CalendarsDialog::ShowRedDot());
}

TEST_F(CalendarScreens, TheThirdDayBringsAHeroThatIsCelebrated)
{
    using enum StandaloneCalendarDialog::StandaloneType;
    Finish(Server().DebugSetCalendarProgress("calendar_3_day", 3));
    Finish(The<AccountService>().UpdateCalendarRecords(true));
    for (const int day : {1, 2}) Finish(The<AccountService>().ClaimCalendarRewardItem("calendar_3_day", day));
    const auto shown = StandaloneCalendarDialog::CheckAndShowAsync(ThreeDay, false);
    Settle("third_day");
    TapOn(InDialog("Panel/Days")->Child(2)->FindChild("Claim"));
    Wait(8);
    EXPECT_TRUE(shown.Get());
    ASSERT_EQ(director->GetCurrentScreenKey(), "hero_preview");
    Settle("third_day_hero");
    TapOn(On(director->GetCurrentScreen(), "Column/Buttons/Collect"));
    Wait(2);
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
    EXPECT_FALSE(StandaloneCalendarDialog::ShowRedDot(ThreeDay));

    auto* account = ServicesManager::Get<AccountService>();
    EXPECT_TRUE(CalendarReward::ShouldShowCalendar("calendar_3_day"));
    Finish(Server().DebugSetTimeOffset(1, 0, 0));
    Finish(account->UpdateCalendarRecords(true));
    EXPECT_FALSE(CalendarReward::ShouldShowCalendar("calendar_3_day")); // there is nothing more to come
}

TEST_F(CalendarScreens, AStreakGrowsAndBreaks)
{
    using enum StandaloneCalendarDialog::StandaloneType;
    const std::pair<int, int> days[] = {{0, 1}, {1, 2}, {2, 3}, {4, 1}}; // the fourth one is missed
    for (const auto& [day, streak] : days)
    {
        Finish(Server().DebugSetTimeOffset(day, 0, 0));
        Finish(The<AccountService>().StartupTaskInitAccount(&Server()));
        const auto shown = StandaloneCalendarDialog::CheckAndShowAsync(SevenDay, true);
        Frames(60);
        const auto* calendar = director->GetCurrentDialog()->Host()->Get<StreakCalendarViewModel>();
        EXPECT_EQ(calendar->StreakProgress().StreakBroken, day == 4) << day;
        EXPECT_TRUE(CalendarReward::IsCalendarClaimable("new_player_7_day_calendar")) << day;
        Settle(("day_" + std::to_string(day)).c_str());
        Wait(4);
        EXPECT_EQ(calendar->DaysInStreak(), streak);
        director->GetCurrentDialog()->Host()->SetActive(false); // as a page does when its tab is left
        director->GetCurrentDialog()->Host()->SetActive(true);
        EXPECT_TRUE(InDialog("Panel/Streak")->Active());
        const auto* bar = InDialog("Panel/Bar");
        for (int i = 1; i <= 7; i++)
            EXPECT_EQ(bar->FindChild("N" + std::to_string(i) + "/On")->Active(), i <= streak) << day << ": " << i;
        EXPECT_FLOAT_EQ(bar->Get<Slider>()->Value(), static_cast<float>(streak - 1) / 6);
        TapOn(InDialog("Panel/Close")); // claims what is left
        Wait(5);
        EXPECT_TRUE(shown.Get());
        EXPECT_FALSE(CalendarReward::IsCalendarClaimable("new_player_7_day_calendar"));
        EXPECT_FALSE(Finish(StandaloneCalendarDialog::CheckAndShowAsync(SevenDay, true))); // once a day
    }
}

TEST_F(CalendarScreens, AStreakIsRightThoughItsRecordComesLate)
{
    StandaloneCalendarDialog::Show(StandaloneCalendarDialog::StandaloneType::SevenDay).Forget();
    Wait(3);
    Finish(Server().DebugSetCalendarProgress("new_player_7_day_calendar", 3));
    Finish(The<AccountService>().UpdateCalendarRecords(true));
    EXPECT_FLOAT_EQ(InDialog("Panel/Bar")->Get<Slider>()->Value(), 2.0f / 6);
}

TEST_F(CalendarScreens, RowsOfRewardsShowTheirProgress)
{
    using enum CalendarReward::RewardState;
    SceneObject* cell = Open(R"({ "name": "Day", "components": [
        { "type": "CalendarRewardItem", "baseParent": "@./", "claimableGlow": "@./Glow", "itemImage": "@./Icon",
          "itemFrame": "@./Frame", "itemMask": "@./Mask", "itemBackground": "@./Back", "checkmark": "@./Check",
          "itemAmountText": "@./Amount", "dayText": "@./Text" },
        { "type": "CalendarDayProgressNode", "regressIcon": "@./Regress", "offIcon": "@./Off" } ], "children": [
        { "name": "Glow", "components": [ { "type": "Image" } ] }, { "name": "Icon", "components": [ { "type": "Image" } ] },
        { "name": "Frame", "components": [ { "type": "Image" } ] }, { "name": "Back", "components": [ { "type": "Image" } ] },
        { "name": "Mask", "active": false, "components": [ { "type": "Image" } ] },
        { "name": "Check", "components": [ { "type": "Image" } ] }, { "name": "Regress", "components": [ { "type": "Image" } ] },
        { "name": "Off", "components": [ { "type": "Image" } ] },
        { "name": "Amount", "components": [ { "type": "ZorvikText", "ThemeName": "text-quiet" } ] },
        { "name": "Text", "components": [ { "type": "ZorvikText", "ThemeName": "text-quiet" } ] } ] })");
    const auto textOf = [cell](const char* name) { return cell->FindChild(name)->Get<ZorvikText>()->Text(); };
    struct Case
    {
        int day;
        CalendarReward::RewardState state;
        const char *text, *amount;
        bool isClaimed, isOff, isBehind;
    };
    const Case cases[] = {{1, PastClaimed, "Yours", "500", true, false, false},
                          {1, Claimable, "Collect", "500", false, false, false},
                          {3, FutureClaimed, "Day 3", "", true, true, true},
                          {3, NotYetClaimable, "Day 3", "", false, true, true}};
    auto rows = *CalendarReward::GetRewardRows("calendar_3_day");
    rows[0].RewardItems = "currency soft_currency 500";
    for (const Case& c : cases)
    {
        const auto& row = rows[static_cast<std::size_t>(c.day - 1)];
        cell->Get<CalendarRewardItem>()->Init(row, c.state, {}, cell->Get<CalendarDayProgressNode>(), 2);
        Wait(0.1);
        EXPECT_EQ(textOf("Text"), c.text);
        EXPECT_EQ(textOf("Amount"), c.amount);
        EXPECT_EQ(cell->FindChild("Glow")->Active(), c.state == Claimable);
        EXPECT_EQ(cell->FindChild("Check")->Active(), c.isClaimed);
        EXPECT_EQ(cell->FindChild("Off")->Active(), c.isOff);
        EXPECT_EQ(cell->FindChild("Regress")->Active(), c.isBehind);
        EXPECT_EQ(cell->FindChild("Mask")->Active(), c.day == 3); // day 3 brings a hero
        for (const char* image : {"Icon", "Back"})
            EXPECT_TRUE(c.state == NotYetClaimable || cell->FindChild(image)->Get<Image>()->GetSprite()) << image;
    }
}
