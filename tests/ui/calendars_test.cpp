#include "net/ServerCommunicator.h"
#include "services/account/AccountService.h"
#include "services/calendars/CalendarReward.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleScreensTest.h"
#include "ui/calendars/CalendarsDialog.h"
#include "ui/calendars/StandaloneCalendarDialog.h"
#include "ui/calendars/StreakCalendar.h"

using namespace engine;
using namespace calendars;

namespace
{
class CalendarScreens : public SampleScreens
{
  protected:
    static net::ServerCommunicator& Server() { return *ServicesManager::Get<net::ServerCommunicator>(); }
    static int Amount(const char* currency) { return ServicesManager::Get<WalletService>()->GetCurrency(currency); }
    SceneObject* InDialog(const char* path) const { return On(director->GetCurrentDialog(), path); }
    void Wait(double seconds) { Frames(static_cast<int>(seconds * 60)); }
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
    EXPECT_EQ(Amount("soft_currency"), gold + 500);
    Wait(7);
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
    Wait(7);
    EXPECT_TRUE(week.Get());
    const auto shown = CalendarsDialog::CheckAndShow(false);
    Settle("calendars");
    TapOn(InDialog("Panel/Page")->Child(0)->FindChild("Days")->Child(0));
    Frames(16);
    Settle("calendars_claimed");
    Wait(7);
    Settle("calendars_next");
    TapOn(InDialog("Panel/Close"));
    Frames(30);
    Settle("calendars_closing");
    Wait(7);
    EXPECT_TRUE(shown.Get());
}
