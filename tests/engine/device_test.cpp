#include "engine/device/Application.h"
#include "engine/device/CredentialStore.h"
#include "engine/device/Device.h"
#include "engine/device/Notifications.h"
#include "engine/device/Preferences.h"
#include "engine/draw/Screen.h"
#include "tests/support/Support.h"
#include <cstdlib>
#include <fstream>
#include <poll.h>
#include <unistd.h>

using namespace engine;

namespace
{
class DeviceTest : public testing::Test
{
  protected:
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("kelto-device-test" + std::to_string(getpid()));
    Owned<Engine> engine;

    DeviceTest() { Restart(); }
    ~DeviceTest() override
    {
        engine->Close();
        DeleteTree(folder);
    }

    void Restart()
    {
        if (engine) engine->Close();
        engine = Make<Engine>();
        engine->Part<Folders>().writable = folder / "data";
        engine->Part<Folders>().keys = folder / "keys";
    }
};
} // namespace

TEST_F(DeviceTest, PreferencesOutliveTheProgram)
{
    auto* preferences = &engine->Part<Preferences>();
    preferences->Set("name", "");
    preferences->Set("level", 7);
    preferences->Set("volume", 1.0f);
    preferences->Set("gone", 1);
    preferences->Delete("gone");
    Restart();
    preferences = &engine->Part<Preferences>();
    EXPECT_EQ(preferences->Text("name"), "");
    EXPECT_EQ(preferences->Integer("level"), 7);
    EXPECT_EQ(preferences->Number("volume"), 1.0f);
    EXPECT_FALSE(preferences->Has("gone"));
    EXPECT_FALSE(preferences->Text("level"));

    // The preferences are also stored when the program is killed in the background.
    preferences->Set("level", 8);
    FocusChanged::Fire(false);
    EXPECT_NE(ReadFile(folder / "data/preferences.json")->find("\"level\": 8"), std::string::npos);

    // What another game with this folder has written is kept.
    WriteFile(folder / "data/preferences.json", R"({ "level": 9, "language": "fr" })");
    preferences->Set("volume", 0.5f);
    Restart();
    preferences = &engine->Part<Preferences>();
    EXPECT_EQ(preferences->Integer("level"), 9);
    EXPECT_EQ(preferences->Text("language"), "fr");
    EXPECT_EQ(preferences->Number("volume"), 0.5f);

    Restart();
    WriteFile(folder / "data/preferences.json", "{ \"level\": ");
    EXPECT_FALSE(engine->Part<Preferences>().Has("level"));
    EXPECT_EQ(TestLog::Lines("The preferences can't be read").size(), 1u);
    const auto broken = ListFiles(folder / "data", "*.broken");
    ASSERT_EQ(broken.size(), 1u);
    EXPECT_EQ(std::filesystem::status(broken[0]).permissions(), std::filesystem::perms(0600)); // for nobody else
    EXPECT_FALSE(ReadFile(folder)); // a folder can be opened, but not read
}

TEST_F(DeviceTest, SecretsAreUnreadableOnDisk)
{
    EXPECT_TRUE(engine->Part<CredentialStore>().Set("token", "open sesame"));
    Restart();
    EXPECT_EQ(engine->Part<CredentialStore>().Get("token"), "open sesame");
    const auto file = folder / "data/credentials";
    std::string stored = ReadFile(file).value();
    EXPECT_EQ(stored.find("sesame"), std::string::npos);
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600));

    stored.back() ^= 1;
    WriteFile(file, stored);
    Restart();
    EXPECT_FALSE(engine->Part<CredentialStore>().Get("token"));
    EXPECT_EQ(TestLog::Lines("The stored credentials can't be read").size(), 1u);
}

TEST_F(DeviceTest, SecretsThatCouldntBeWrittenAreWrittenLater)
{
    const auto obstacle = folder / "data/credentials.new";
    std::filesystem::create_directories(obstacle);
    EXPECT_FALSE(engine->Part<CredentialStore>().Set("token", "open sesame"));
    std::filesystem::remove(obstacle);
    FocusChanged::Fire(true);
    EXPECT_TRUE(std::filesystem::exists(folder / "data/credentials"));
    Restart();
    EXPECT_EQ(engine->Part<CredentialStore>().Get("token"), "open sesame");
}

TEST_F(DeviceTest, TheBrowserGetsOnlyWebAddresses)
{
    // A browser that records what it is asked for.
    const auto install = [this](const char* browser) {
        WriteFile(folder / "xdg-open", browser);
        std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    };
    install("#!/bin/sh\necho \"$@\" > \"$0.asked\"\n");
    setenv("PATH", (folder.string() + ":" + std::getenv("PATH")).c_str(), 1);
    const auto& device = engine->Part<Device>();
    for (const char* bad : {"file:///etc/passwd", "--help", "https://", "javascript:alert(1)", "https://a b"})
        EXPECT_FALSE(RunFlow(device.OpenBrowser(bad))) << bad;
    EXPECT_TRUE(RunFlow(device.OpenBrowser("https://example.com/?a=$(id)&b=';'")));
    EXPECT_EQ(ReadFile(folder / "xdg-open.asked"), "https://example.com/?a=$(id)&b=';'\n");
    install("#!/bin/sh\nexit 3\n"); // there is no browser
    EXPECT_FALSE(RunFlow(device.OpenBrowser("https://example.com")));
    EXPECT_FALSE(Launch({"no-such-program"}));
}

// Otherwise the game's server would think the player is present, and a script would wait for more of the game's output.
TEST_F(DeviceTest, ALaunchedProgramInheritsNoOpenFiles)
{
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    std::fflush(stdout);
    const int terminal = dup(STDOUT_FILENO);
    dup2(ends[1], STDOUT_FILENO);
    const bool isLaunched = Launch({"sleep", "5"});
    dup2(terminal, STDOUT_FILENO);
    close(terminal);
    close(ends[1]);
    pollfd reader{ends[0], POLLIN, 0};
    EXPECT_TRUE(isLaunched);
    EXPECT_EQ(poll(&reader, 1, 0), 1) << "somebody may still write";
    close(ends[0]);
    EXPECT_EQ(OutputOf({"echo", "heard"}), "heard\n");
}

namespace
{
class LinkHearer : public Object
{
  public:
    std::string heard;
    LinkHearer() { AppLinkOpened::RegisterListener<&LinkHearer::OnLink>(this); }
    void OnLink(const std::string& link) { heard += link + " "; }
};
} // namespace

TEST_F(DeviceTest, LinksReachTheRunningProgram)
{
    const auto hearer = Make<LinkHearer>();
    const auto place = folder / std::string(200, 'x'); // longer than the address of a socket
    EXPECT_FALSE(AppLinks::HandOver(place, "game://early"));
    engine->Part<AppLinks>().Listen(place);
    EXPECT_TRUE(AppLinks::HandOver(place, "game://play?code=1"));
    engine->Frame();
    EXPECT_EQ(hearer->heard, "game://play?code=1 ");
    const std::string longLink = "game://login?token=" + std::string(9000, 'x');
    EXPECT_TRUE(AppLinks::HandOver(place, longLink));
    engine->Frame();
    EXPECT_EQ(hearer->heard, "game://play?code=1 " + longLink + " ");
}

TEST_F(DeviceTest, ADesktopCanPassForAPhone)
{
    engine->Part<Screen>().SetSize({1080, 2400});
    auto& device = engine->Part<Device>();
    EXPECT_GT(device.facts.memoryMegabytes, 0);
    EXPECT_GT(device.FreeDiskMegabytes(), 0);
    EXPECT_EQ(device.Orientation(), Orientation::Portrait);
    device.facts.insetTop = 60;
    device.facts.reachability = Reachability::Mobile;
    EXPECT_EQ(device.SafeArea(), (Rect{0, 0, 1080, 2340}));
    EXPECT_EQ(device.Reachability(), Reachability::Mobile);
}

TEST_F(DeviceTest, NotificationsComeInTimeAndWithPermission)
{
    ManualClock clock;
    auto& notifications = engine->Part<Notifications>();
    std::string shown;
    notifications.show = [&shown](const Notification& notification) { shown += notification.title + " "; };
    notifications.AddChannel("rewards", Importance::High);
    EXPECT_EQ(notifications.GetPermission(), Permission::RequestPending);
    engine->Frame();
    EXPECT_EQ(notifications.GetPermission(), Permission::Allowed);
    for (const int minutes : {3, 1, 2})
        notifications.Schedule({.channel = "rewards",
                                .title = std::to_string(minutes),
                                .time = DateTime::UtcNow() + TimeSpan::FromMinutes(minutes)});
    clock.Advance(130);
    engine->Frame();
    EXPECT_EQ(shown, "1 2 ");
    notifications.CancelAll();
    clock.Advance(130);
    engine->Frame();
    EXPECT_EQ(shown, "1 2 ");
}

TEST_F(DeviceTest, NotificationsOutlastTheProgram)
{
    const auto file = folder / "data/notifications.json";
    const auto schedule = [this](const char* title, double minutes) {
        auto& notifications = engine->Part<Notifications>();
        notifications.AddChannel("rewards", Importance::High);
        engine->Frame();
        notifications.Schedule({.channel = "rewards",
                                .title = title,
                                .data = "energy",
                                .time = DateTime::UtcNow() + TimeSpan::FromMinutes(minutes)});
    };
    std::string shown;
    const auto show = [&](const Notification& notification) {
        shown += notification.title + " " + notification.data + "; ";
        if (notification.title == "full") std::filesystem::remove(file); // as if the game ran again
    };
    {
        ManualClock earlier(DateTime::UtcNow().Ticks() - TimeSpan::FromHours(1).Ticks());
        schedule("later", 40);
        schedule("full", 20);
        schedule("soon", 10);
        Restart();
        engine->Part<Notifications>(); // a short run, in which nobody asks the player
        Restart();
        EXPECT_EQ(engine->Part<Notifications>().Scheduled().size(), 3u);
        EXPECT_FALSE(std::filesystem::exists(file)) << "the game itself shows them now";
        schedule("now", 0.1);
        engine->Close();
    }
    Notifications::ShowWhenDue(file, show);
    EXPECT_EQ(shown, "now energy; soon energy; full energy; ");
}
