#include "engine/device/Application.h"
#include "tests/support/Support.h"
#include "tests/support/TimeZone.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/LocalNotificationsService.h"

using namespace engine;

namespace
{
class LocalNotifications : public testing::Test
{
  protected:
    ManualClock clock;
    Owned<Engine> engine = Make<Engine>();
    Notifications& device = engine->Part<Notifications>();
    LocalNotificationsService* service = nullptr;

    LocalNotifications()
    {
        engine->Part<AppLoopEventSource>();
        device.show = [](const Notification&) {};
        service = ServicesManager::Set<LocalNotificationsService>(Make<LocalNotificationsService>());
    }

    ~LocalNotifications() override
    {
        ServicesManager::Delete<LocalNotificationsService>();
        engine->Close();
    }

    void Register(const char* channel)
    {
        service->RegisterForNotificationChannel(channel, Importance::High);
        for (int i = 0; i < 3; i++) engine->Frame();
    }

    bool Schedule(double hoursFromNow, const char* channel = "gifts") const
    {
        return service->ScheduleLocalNotification(DateTime::UtcNow() + TimeSpan::FromHours(hoursFromNow), "Title",
                                                  "Text", "data", channel);
    }
};

struct Listener : Object
{
    std::string heard;
    Listener() { NotificationEvents::RegistrationChanged::RegisterListener<&Listener::OnChanged>(this); }
    void OnChanged(bool registered) { heard += registered ? "yes " : "no "; }
};
} // namespace

TEST_F(LocalNotifications, AreScheduledWhenTheGameIsLeft)
{
    EXPECT_FALSE(Schedule(1)); // the player wasn't asked yet
    Register("gifts");
    Register("events");
    int scheduled = 0;
    service->OnScheduleNotifications = [&] { scheduled += Schedule(1); };
    FocusChanged::Fire(false);
    FocusChanged::Fire(false);
    EXPECT_EQ(scheduled, 2);
    EXPECT_EQ(device.Scheduled().size(), 1);
    FocusChanged::Fire(true);
    EXPECT_EQ(device.Scheduled().size(), 0);

    EXPECT_FALSE(Schedule(0));
    EXPECT_FALSE(Schedule(240));
    EXPECT_TRUE(Schedule(239));
    EXPECT_TRUE(Schedule(1, "unknown"));
    EXPECT_EQ(device.Scheduled().back().channel, "gifts");
    EXPECT_EQ(TestLog::Lines("Changing local notif channel").size(), 1);
}

TEST_F(LocalNotifications, ComeInTimeInTheNightInWhichSummerTimeEnds)
{
    const TimeZone zone;
    clock.SetUtcTicks(DateTime(2024, 10, 27, 0, 45).Ticks());
    Register("gifts");
    std::string shown;
    device.show = [&shown](const Notification& note) { shown += note.title; };
    const DateTime later = (DateTime::UtcNow() + TimeSpan::FromMinutes(30)).ToLocal(); // 2:15, half an hour after 2:45
    EXPECT_TRUE(service->ScheduleLocalNotification(later, "Title", "Text", "data", "gifts"));
    for (const char* expected : {"", "Title"})
    {
        clock.Advance(1000);
        engine->Frame();
        EXPECT_EQ(shown, expected);
    }
}

TEST_F(LocalNotifications, RegistrationReportsTheAnswer)
{
    const auto listener = Make<Listener>();
    device.answer = Permission::Denied;
    Register("gifts");
    EXPECT_EQ(listener->heard, "no ");
    EXPECT_TRUE(service->HasRegistered());
    Register("gifts"); // asks again
    EXPECT_EQ(listener->heard, "no no ");
    service->ResetRegistration();
    EXPECT_FALSE(service->HasRegistered());
    device.answer = Permission::Allowed;
    Register("gifts");
    Register("gifts");
    EXPECT_EQ(listener->heard, "no no no yes ");
    EXPECT_TRUE(service->HasAuth());
}
