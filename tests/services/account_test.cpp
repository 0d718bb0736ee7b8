#include "ZorvikCore/TimeService.h"
#include "net/ServerCommunicator.h"
#include "services/account/AccountEvents.h"
#include "services/account/AccountService.h"
#include "services/account/FeatureUnlocks.h"
#include "services/calendars/CalendarReward.h"
#include "services/calendars/TimeSpanHelper.h"
#include "tests/support/SampleGameTest.h"

namespace
{
struct Heard : Object
{
    int days = 0, accounts = 0;
    void OnDay() { days++; }
    void OnAccount() { accounts++; }
};

class Accounts : public SampleGame
{
  protected:
    AccountService* account = ServicesManager::Get<AccountService>();
    net::ServerCommunicator* server = ServicesManager::Get<net::ServerCommunicator>();
};
} // namespace

TEST_F(Accounts, KnowThePlayerAsSoonAsTheGameHasStarted)
{
    EXPECT_TRUE(account->IsInitied());
    EXPECT_EQ(account->GetLevel(), 1);
    EXPECT_NE(account->GetId(), "unknown");
    EXPECT_TRUE(FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Settings));
    EXPECT_EQ(FeatureUnlocks::ToSystemIDString(data::SystemId::OnboardingQuestChain), "onboarding_quest_chain");
    EXPECT_EQ(AccountService::GetInstallId().size(), 32u);
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Accounts, TellEachNewDayOnce)
{
    Owned<Heard> heard = Make<Heard>();
    DailyReset::RegisterListener<&Heard::OnDay>(heard.get());
    Wait(1);
    EXPECT_EQ(heard->days, 0);
    const DateTime today = TimeService::UTCNow().Date();
    Finish(server->DebugSetTimeOffset(1, 0, 0));
    Wait(1);
    EXPECT_EQ(TimeService::UTCNow().Date(), today + TimeSpan::FromDays(1));
    EXPECT_EQ(heard->days, 1);
}
